// A fight at the tower as it stands: which of its three scenes is on, and what a scene must say about a turn.
import type { DuelAction, DuelBattle } from '../../../duel/types.ts';
import { getEffectivePhaseRound, isVelinBattle } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { getVelinBossRound } from '../contract/battle.ts';
import type { BossIntent } from '../contract/types.ts';
import {
  getTowerBossMechanic,
  type HuntStage,
  INVERSE_ID,
  type PuzzleStage,
  type RitualStage,
  type TowerTactic,
} from './mechanic.ts';
import type { TowerResponseWindow, TowerState } from './state.ts';

interface Standing<Kind, Stage> {
  kind: Kind;
  stage: Stage;
  battle: VelinBattle;
  state: TowerState;
  turn: number;
}

export type RitualScene = Standing<'pivrenna', RitualStage>;
export type HuntScene = Standing<'gorvash', HuntStage>;
export type PuzzleScene = Standing<'klothwin', PuzzleStage>;
export type TowerScene = RitualScene | HuntScene | PuzzleScene;

export interface TowerRules {
  /** With a gap where the document has none. */
  intents(): (BossIntent | undefined)[];
  tactics(): TowerTactic[];
  /** The tactics for which an ordinary card stands. */
  answersOf?(action: DuelAction): string[];
  /** What the state's answers do to the damage that the player takes. */
  window?(): Omit<TowerResponseWindow, 'turn' | 'phase'> & { label: string };
  /** The scene's status on the boss. */
  status(): { label: string; value: number };
  /** Moves the meters by the state's answers, and tells what happened. */
  count(): string[];
}

/** Looking changes nothing. Null in another battle, and before this one has started. */
export function lookAtTower(battle: DuelBattle): TowerScene | null {
  const mechanic = getTowerBossMechanic(battle);
  if (!mechanic || !isVelinBattle(battle)) return null;
  const { towerInteraction: state, phase } = battle.activityContext;
  if (state?.id !== mechanic.id) return null;
  const standing = { battle, state, turn: getTowerInteractionTurn(battle) };
  if (mechanic.id === INVERSE_ID) return { ...standing, kind: 'klothwin', stage: mechanic.interaction };
  return phase < 2
    ? { ...standing, kind: 'pivrenna', stage: mechanic.phase1 }
    : { ...standing, kind: 'gorvash', stage: mechanic.phase2 };
}

/** The hunt begins at 1 again, in the very round in which the ritual ended. */
function getTowerInteractionTurn(battle: VelinBattle): number {
  return battle.activityContext.phase < 2 ? getVelinBossRound(battle) : getEffectivePhaseRound(battle) + 1;
}
