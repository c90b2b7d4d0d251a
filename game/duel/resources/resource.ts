// The two resources of a battle and the rules that always hold for them.
import { atLeastZero, clamp, roundStored } from '../../base/numbers.ts';
import type { DuelBattle, DuelResource, DuelResourceState, DuelSide } from '../types.ts';
import { deriveDuelResourcesFromProfile } from './derivation.ts';

export function initializeDuelResourceState(
  battle: Pick<DuelBattle, 'left' | 'right' | 'battleId' | 'seed'> &
    Partial<Pick<DuelBattle, 'replayKey' | 'round'>>,
): DuelResourceState {
  return {
    schema: 'vesk-battle-runtime-resource-state',
    version: '0.1.0-candidate',
    status: 'CANDIDATE',
    battleId: battle.battleId,
    seed: battle.seed,
    replayKey: battle.replayKey ?? '',
    round: battle.round ?? 0,
    p1: deriveDuelResourcesFromProfile(battle.left, null, 'left'),
    p2: deriveDuelResourcesFromProfile(battle.right, null, 'right'),
    resourceLog: [],
    residualLog: [],
  };
}

/** The live record of a side; callers change it in place. */
export function getDuelResourcePair(
  { resourceState }: Pick<DuelBattle, 'resourceState'>,
  side: DuelSide,
): DuelResource {
  return side === 'left' ? resourceState.p1 : resourceState.p2;
}

/** Called after every change of HP, CE or domain load. */
export function clampDuelResource(resource: DuelResource): void {
  if (isWithoutCe(resource)) {
    Object.assign(resource, { ce: 0, maxCe: 0, ceRegen: 0, regenRatio: 0 });
    delete resource.temporaryCeOverCap;
  }
  resource.hp = roundStored(clamp(amount(resource.hp), 0, getHpCap(resource)), 1);
  resource.ce = roundStored(clamp(amount(resource.ce), 0, getCeCap(resource)), 1);

  const hpAbove = roundStored(resource.hp - atLeastZero(resource.maxHp), 1);
  if (hpAbove > 0) resource.temporaryHpOverCap = hpAbove;
  else delete resource.temporaryHpOverCap;
  const ceAbove = roundStored(resource.ce - atLeastZero(resource.maxCe), 1);
  if (ceAbove > 0) resource.temporaryCeOverCap = ceAbove;
  else delete resource.temporaryCeOverCap;

  const { domain } = resource;
  const threshold = atLeastZero(domain.threshold);
  domain.load = threshold > 0 ? roundStored(atLeastZero(domain.load), 1) : 0;
  domain.meltdownRisk = threshold > 0 ? roundStored(clamp(domain.load / threshold, 0, 1.5), 4) : 0;
}

/** Answers the change that was really made. */
export function changeStability(resource: DuelResource, by: number): number {
  const before = resource.stability;
  resource.stability = roundStored(clamp(before + by, 0, 1), 4);
  return roundStored(resource.stability - before, 4);
}

export function isWithoutCe(resource: Pick<DuelResource, 'isZeroCe' | 'hasCe'>): boolean {
  return resource.isZeroCe || !resource.hasCe;
}

/** How far a side can be healed: above the maximum only where an effect has lifted it. */
export function getHpCap(resource: DuelResource): number {
  return atLeastZero(resource.maxHp) + atLeastZero(resource.temporaryHpOverCap);
}

export function getCeCap(resource: DuelResource): number {
  return atLeastZero(resource.maxCe) + atLeastZero(resource.temporaryCeOverCap);
}

/** A number that went astray counts as none, so that it cannot spread. */
const amount = (value: number | undefined): number => value || 0;
