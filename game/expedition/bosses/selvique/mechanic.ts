// The two fights against 塞维克, as the document sets them and as a battle keeps them.
import { clamp } from '../../../base/numbers.ts';
import { number, oneOf, optional, record, text } from '../../../base/shape.ts';
import { getEncounter } from '../../battle/scene.ts';
import { withDefaults } from '../../document/fields.ts';
import { mechanicReader, readNumbers, readThreeStages } from '../contract/mechanic.ts';
import { SCENE_STATE_FIELDS } from '../contract/state.ts';
import type { Scene, SceneState } from '../contract/types.ts';

/** Of the encounter and of its mechanic. */
export const LAST_STAND_ID = 'fenstrow_selvique_last_stand';
export const SELVIQUE_MECHANIC_IDS = [LAST_STAND_ID, 'selvique_final_canon'];

const METERS = { pressure: 0, maxPressure: 5, openingProgress: 0, maxOpeningProgress: 3 };
const OUTCOME_METHODS = ['', 'damage', 'survival', 'canon_finale'] as const;

export const getSelviqueBossMechanic = mechanicReader((written) => {
  const { schema, id, mode } = withDefaults(written, { schema: '', id: '', mode: '' });
  if (schema !== 'vesk.velin.selvique-boss.v1' || !SELVIQUE_MECHANIC_IDS.includes(id)) return null;
  const scales = { responseIncomingScale: 0.78, safeIncomingScale: 0.9, missedIncomingScale: 1.18 };
  const stages = readThreeStages(written.stages, scales);
  return stages && { id, mode, initialState: readNumbers(written.initialState, METERS), stages };
});

export type SelviqueMechanic = NonNullable<ReturnType<typeof getSelviqueBossMechanic>>;
export type SelviqueScene = Scene<SelviqueMechanic, SelviqueState>;

export interface SelviqueState extends SceneState, Record<keyof typeof METERS, number> {
  mode: string;
  /** How the goal was reached. */
  outcomeMethod: (typeof OUTCOME_METHODS)[number];
  /** The HP that he has lost in all battles of the fight, and their share of what he began with. */
  cumulativeEnemyDamage: number;
  damageRatio: number;
  /** Of whoever has taken over the last stand. */
  lastTurn?: number;
}

export const selviqueStateShape = record<SelviqueState>({
  ...SCENE_STATE_FIELDS,
  mode: text,
  pressure: number,
  maxPressure: number,
  openingProgress: number,
  maxOpeningProgress: number,
  outcomeMethod: oneOf(...OUTCOME_METHODS),
  cumulativeEnemyDamage: number,
  damageRatio: number,
  lastTurn: optional(number),
});

/** Any other mode is the finale. */
export function isLastStand({ mechanic }: SelviqueScene): boolean {
  return mechanic.mode === 'fenstrow_last_stand';
}

/** 芬斯卓 has fallen, and the player holds his place. */
export function isInheritedStand(scene: SelviqueScene): boolean {
  return isLastStand(scene) && scene.battle.activityContext.fateHandoffUsed;
}

export function getSelviqueRequiredRounds({ battle, mechanic }: SelviqueScene): number {
  const { surviveRounds, roundLimit } = getEncounter(battle.activityContext.encounterId);
  return Math.max(1, Math.round(surviveRounds || roundLimit || mechanic.stages[2].roundEnd));
}

/** The share of his HP that ends the last stand. */
export function getRequiredDamageRatio(): number {
  return clamp(getEncounter(LAST_STAND_ID).requiredDamageRatio || 0.5, 0, 1);
}

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    selviqueInteraction?: SelviqueState;
  }
}
