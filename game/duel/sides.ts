// The two sides of a battle: who stands there, which of them the viewer plays, and what he calls them.
import { getDuelActionTurnNumber } from './turns.ts';
import {
  type DuelBattle,
  type DuelCharacterProfile,
  type DuelResource,
  type DuelSide,
  type OnlineFields,
  otherSide,
} from './types.ts';

/** Where somebody sits who looks at a battle; empty outside online play. */
export type DuelViewer = OnlineFields['onlinePlayerSide'];

export interface DuelSideResources {
  actorSide: DuelSide;
  actor: DuelResource;
  opponent: DuelResource;
}

export const PROXY_NOTICE = '布丽默拉代打中';

export function getDuelProfileForSide(
  battle: Pick<DuelBattle, DuelSide>,
  side: DuelSide,
): DuelCharacterProfile {
  return battle[side];
}

/** The live records: a scenario may replace them at an end check, so ask again after one. */
export function getDuelSideResources(
  battle: DuelBattle,
  side: DuelSide = getDuelControlledSide(battle),
): DuelSideResources {
  const { p1, p2 } = battle.resourceState;
  return side === 'right'
    ? { actorSide: side, actor: p2, opponent: p1 }
    : { actorSide: side, actor: p1, opponent: p2 };
}

/** Only the right seat of an online battle plays the right side. A spectator looks over the left one's shoulder. */
export function getDuelControlledSide(battle: OnlineFields, viewer: DuelViewer = viewerOf(battle)): DuelSide {
  return viewer === 'right' ? 'right' : 'left';
}

/** Whatever belongs to neither side is the battlefield's. */
export function getDuelPerspectiveSideLabel(
  side: DuelSide | 'neutral' | '',
  battle: OnlineFields,
  viewer: DuelViewer = viewerOf(battle),
): string {
  if (side !== 'left' && side !== 'right') return '战场';
  if (viewer === 'spectator') return side === 'left' ? '左方' : '右方';
  return side === getDuelControlledSide(battle, viewer) ? '我方' : '对方';
}

/**
 * A card, a domain and a verdict speak to their owner: "你把咒力打入对方的节奏". To anybody else the log has named him
 * already, and in his mouth 对方 may be the reader.
 */
export function retellForViewer(sentence: string, owner: DuelSide, battle: DuelBattle): string {
  if (!battle.onlineSpectator && owner === getDuelControlledSide(battle)) return sentence;
  return sentence
    .replace(/^你/, '')
    .replace(/我方|对方|对手/g, (word) =>
      getDuelPerspectiveSideLabel(word === '我方' ? owner : otherSide(owner), battle),
    );
}

/** The summoned general fights in this side's place. */
export function isBlimmerathProxyActive(battle: DuelBattle, side: DuelSide): boolean {
  return battle.blimmerathProxy?.[side]?.active === true;
}

/** Why the side may play no card in the coming turn; empty when it may. */
export function getActiveDuelHandLockMessage(
  battle: DuelBattle,
  side: DuelSide = getDuelControlledSide(battle),
): string {
  if (isBlimmerathProxyActive(battle, side)) return PROXY_NOTICE;
  const lock = battle.handLockMessages?.[side];
  return lock?.round === getDuelActionTurnNumber(battle) ? lock.message : '';
}

/** Only the owner of a boss room plays its battle. Each of the others looks on. */
export const watchesRaid = ({ onlineWaitsForOwner }: Raid): boolean => onlineWaitsForOwner === true;

type Raid = Partial<Pick<DuelBattle, 'onlineWaitsForOwner'>>;

function viewerOf(battle: OnlineFields & Raid): DuelViewer {
  if (watchesRaid(battle)) return 'spectator';
  return battle.mode === 'online' ? battle.onlinePlayerSide : '';
}
