// What the CPU knows about each technique: which of its cards to play when, and in which order. One row a family;
// a card gets the points of every family that it belongs to.
import { sum } from '../../base/numbers.ts';
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import { getSpecialEffectId } from '../constitutions/actions.ts';
import { shellLayers } from '../constitutions/marks.ts';
import { RELIABLE_HIT_RATE } from '../hand/worth/estimate.ts';
import { getFrameCounter } from '../stocks/frames.ts';
import { getStock } from '../stocks/stocks.ts';
import { getVirtualMass } from '../stocks/virtual-mass.ts';
import { hasReverseCursedTechniqueOutputAccess } from '../techniques/reverse-technique.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';

interface SynergyFamily {
  has(card: JudgedCard): boolean;
  /** The points of the card wherever it stands ... */
  points?(card: JudgedCard, now: Situation): number[];
  /** ... and those of its place behind these cards. */
  behind?(before: Sequence, card: JudgedCard, now: Situation): number;
}

const MOST_FRAMES = 24;

/** The points, where the condition holds. */
export function when(holds: unknown, points: number): number {
  return holds ? points : 0;
}

function says(words: RegExp): (card: JudgedCard) => boolean {
  const isSaid = wordTest(collectDuelActionSearchText, words);
  return ({ action }) => isSaid(action);
}

const saysWall = says(/护主|护身|防御|guard|intercept|盾|壁|墙|壳|屏障/);
const saysGeneral = says(/布丽默拉|blimmerath/);
const saysAdaptation = says(/调伏|调幅|适应|法轮|adapt/);
const saysGuardian = says(/守护|护卫|防御|guard|intercept|萨洛芬|奎布瑞|德姆布|蕾珀丝|式神/);
const saysDomain = says(/维斯特哈|领域|domain/);
const saysFurnace = says(/炉火开门|furnace|灶[·・]?开/);
const saysDismantle = says(/解|dismantle/);
const saysCleave = says(/捌|cleave/);
const saysProjection = says(/projection_sorcery|投射|帧/);
const saysStarRage = says(/star_rage|星之怒|虚拟质量|佩尔德|黑洞/);
const saysBlood = says(/blood_manipulation|赤血|咒力化血|血铸咒力|穿血|血刃/);

const SYNERGY_FAMILIES: Readonly<Record<string, SynergyFamily>> = {
  expansion: {
    has: (card) => card.isExpansion,
    points: (_card, { own, other }) => [other.domainAccess ? 520 : 110, when(own.domainActive, -220)],
    behind: (before, _card, { other }) =>
      other.domainAccess ? opening(before, 260, -260) : opening(before, 36, -30),
  },

  functional: {
    has: (card) => card.isFunctional,
    points: ({ block, healing }, now) => [
      when(now.strategy === 'DEFENSE' && block > 0, 18 + block * 0.12),
      when(healing > 0, now.hpShare < 0.62 ? 28 + healing * 0.5 : healing * 0.18),
    ],
    behind: (before) => opening(before, 18, 8),
  },

  stockedCurses: {
    has: (card) => card.isPlacement,
    points(card, now) {
      const { guardRules, unitStats } = card.action;
      const guard = guardRules?.priority ?? unitStats?.guardPriority ?? 0;
      return [
        58,
        when(saysWall(card), isPressed(now, 0.68) ? 96 : 46),
        Math.min(50, card.block * 0.9 + guard * 1.4),
        when(isPressed(now, 0.5), 44),
      ];
    },
    behind: (before) => (before.every((earlier) => earlier.isPlacement) ? 28 : 0),
  },

  tenShadows: {
    has: (card) => card.isTenShadows,
    points: (card, now) => [
      62,
      when(summons(card), 72),
      when(saysGeneral(card), 90),
      when(saysAdaptation(card), 52),
      when(saysGuardian(card), isPressed(now, 0.62) ? 42 : 24),
      when(saysDomain(card), 42),
    ],
    behind: (before) => opening(before, 24, 0),
  },

  shrine: {
    has: (card) => card.isBossShrine,
    points: (card, { strategy, other }) => [
      135,
      Math.min(140, card.expectedDamage * 0.45),
      when(saysFurnace(card), strategy === 'KILL' || other.hp < 0.45 * other.maxHp ? 95 : 24),
      when(saysDismantle(card), 42),
      when(saysCleave(card), 54),
    ],
    behind: (before) => (before.some((earlier) => earlier.isTenShadows) ? 36 : 0),
  },

  projection: {
    has: (card) => card.action.projectionSorcery !== undefined || saysProjection(card),
    points({ action, block, expectedDamage }, now) {
      const { effect, frameGain = 0, frameCost = 0 } = action.projectionSorcery ?? {};
      const frames = getFrameCounter(now.battle, now.actor.side, 'frame');
      return [
        when(frameGain > 0, Math.min(26, frameGain * 5 + (MOST_FRAMES - frames) * 0.7)),
        when(effect === 'frame_shield' && isPressed(now, 0.58), 24 + block * 0.35),
        when(effect === 'self_bind', isPressed(now, 0.5) ? 18 : -18),
        when(frameCost > 0 && frames - frameCost < 8 && now.strategy !== 'KILL', -18),
        when(frames >= MOST_FRAMES - 1 && expectedDamage > 0, 34),
      ];
    },
    behind: (before, card) =>
      when(isOverdrive(card) && before.length > 0, 22) +
      when(card.isProjectionAttack && before.some(gathersSpeed), 18),
  },

  starRage: {
    has: (card) => Boolean(card.action.starRageEffect) || saysStarRage(card),
    points({ action }, now) {
      const { starRageEffect: effect, starRageSummonMassCost = 0, starRageMassGain = 0 } = action;
      const mass = getVirtualMass(now.battle, now.actor.side);
      return [
        when(effect === 'mass_defense', isPressed(now, 0.55) ? 30 : 8),
        when(effect === 'pelldryx', mass >= starRageSummonMassCost ? 24 : -20),
        when(starRageMassGain > 0, Math.max(6, 18 - mass * 1.5)),
        when(effect === 'black_hole', mass >= 5 ? 50 + mass * 5 : -80),
        when(effect === 'black_hole' && isTooHurtToPay(now, 0.42), -36),
      ];
    },
    behind: (before, { action }) =>
      when(action.starRageEffect === 'mass_attack', before.some((earlier) => earlier.isAttack) ? -12 : 28),
  },

  blood: {
    has: (card) => Boolean(card.action.bloodConversion) || saysBlood(card),
    points(card, now) {
      const { bloodConversion: conversion, bloodResource, bloodHpCostRatio = 0 } = card.action;
      const { hpShare, ceShare, battle, actor } = now;
      const role = bloodResource?.role;
      const blood = getStock(battle, actor.side, 'blood');
      const pierce = getStock(battle, actor.side, 'pierce');
      const toHp = hpShare < 0.65 && ceShare > 0.22 ? 34 : blood < 3 ? 10 : -8;
      const toCe = ceShare < 0.42 && hpShare > 0.52 ? 32 : blood < 3 && hpShare > 0.6 ? 12 : -24;
      return [
        when(conversion === 'ce_to_hp', toHp),
        when(conversion === 'hp_to_ce', toCe),
        when(isBloodAttack(card), pierce * 7 + blood * 5),
        when(role === 'blood_builder', blood < 5 ? 30 : -12),
        when(role === 'pierce_builder', blood >= 1 && pierce < 4 ? 34 : -30),
        when(role === 'blood_burst', blood >= 3 ? 18 + blood * 7 : -100),
        when(role === 'pierce_finisher', pierce >= 2 ? 22 + pierce * 9 : -100),
        when(role === 'blood_guard', blood >= 2 && isPressed(now, 0.62) ? 42 : -18),
        when(bloodHpCostRatio > 0 && isTooHurtToPay(now, 0.36), -28),
      ];
    },
    behind: (before, card) =>
      when(isBloodAttack(card) && before.some(({ action }) => action.bloodConversion), 16),
  },

  shell: {
    has: ({ action }) => getSpecialEffectId(action) === 'curse_positive_energy_shell',
    // Whoever puts out the reverse technique ends a bare spirit with one card.
    points: (_card, { actor, opponent, battle }) => [
      when(hasReverseCursedTechniqueOutputAccess(opponent, battle), shellLayers(actor) > 0 ? 60 : 600),
    ],
  },

  summon: {
    has: summons,
    behind: (before) => opening(before, 20, 8),
  },

  resource: {
    has: ({ action, type }) => action.resourceSpec !== undefined || type.includes('resource'),
    points: (_card, now) => [now.ceShare < 0.5 ? 20 : 10],
  },

  aim: {
    has: (card) => card.damage > 0,
    points: ({ damage, hitRate }, { strategy }) => [
      Math.min(0, hitRate - RELIABLE_HIT_RATE) * Math.min(damage, 640) * (strategy === 'KILL' ? 0.75 : 1.05),
      when(hitRate >= 0.82, 8 + Math.min(damage, 260) * 0.06),
    ],
  },
};

/** The card's synergy behind any sequence. What does not depend on the sequence is worked out here, once. */
export function prepareSynergy(card: JudgedCard, now: Situation): (before: Sequence) => number {
  const families = Object.values(SYNERGY_FAMILIES).filter((family) => family.has(card));
  const anywhere = sum(families.flatMap((family) => family.points?.(card, now) ?? []));
  return (before) => anywhere + sum(families.map((family) => family.behind?.(before, card, now) ?? 0));
}

function opening(before: Sequence, asFirstCard: number, later: number): number {
  return before.length === 0 ? asFirstCard : later;
}

function isPressed({ strategy, hpShare }: Situation, below: number): boolean {
  return strategy === 'DEFENSE' || hpShare < below;
}

/** For a kill any price is paid. */
function isTooHurtToPay({ strategy, hpShare }: Situation, below: number): boolean {
  return strategy !== 'KILL' && hpShare < below;
}

function summons({ action, type }: JudgedCard): boolean {
  return action.summonSpec !== undefined || type.includes('summon');
}

function isOverdrive({ action }: JudgedCard): boolean {
  return action.projectionSorcery?.effect === 'overdrive';
}

function gathersSpeed(card: JudgedCard): boolean {
  return (card.action.projectionSorcery?.frameGain ?? 0) > 0 || isOverdrive(card);
}

function isBloodAttack({ action, expectedDamage }: JudgedCard): boolean {
  return !action.bloodConversion && expectedDamage > 0;
}
