// The three battles inside 奥什维, as the document sets them and as they keep their state from one to the next.
import { type JsonRecord, keysOf, recordFor, recordsOf } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { number, oneOf, record, text } from '../../../base/shape.ts';
import { mechanicReader, readNumbers, readStage } from '../contract/mechanic.ts';
import { SCENE_STATE_FIELDS } from '../contract/state.ts';
import type { Scene, SceneState } from '../contract/types.ts';

export const PHOLBRI_ENCOUNTER_ID = 'pholbri_rotation';
export const PHOLBRI_MECHANIC_ID = 'pholbri_domain_lifeline';
/** From this place in the rotation on, 达弗雷 holds a way out open. */
export const LIFELINE_INDEX = 2;

/** Of two who are hurt alike, the sea goes for the earlier. */
export const ALLY_NAMES = {
  fenstrow: '芬斯卓卡德',
  wenlith: '奥斯崔文温莉丝',
  hemmistor: '奥斯崔文赫米斯',
  ysquell: '达弗雷伊斯',
};
export type AllyId = keyof typeof ALLY_NAMES;
const ALLY_IDS = keysOf(ALLY_NAMES);

const METERS = { domainPressure: 2, maxDomainPressure: 5, lifelineProgress: 0, maxLifelineProgress: 5 };

export const getPholbriBossMechanic = mechanicReader((written) => {
  if (written.schema !== 'vesk.velin.pholbri-boss.v1' || written.id !== PHOLBRI_MECHANIC_ID) return null;
  const [first, ...later] = recordsOf(written.stages).map(readSeaStage);
  if (!first || later.length < 2) return null;
  return {
    id: PHOLBRI_MECHANIC_ID,
    initialState: readNumbers(written.initialState, METERS),
    ally: readAlly(written.initialState),
    stages: [first, ...later] as const,
  };
});

export type PholbriMechanic = NonNullable<ReturnType<typeof getPholbriBossMechanic>>;
export type PholbriScene = Scene<PholbriMechanic, PholbriState>;

/** Wounds in the abstract. They become lost HP when the domain has broken. */
export interface AllyCondition {
  id: AllyId;
  label: string;
  hp: number;
  maxHp: number;
}

export interface PholbriState extends SceneState, Record<keyof typeof METERS, number> {
  allyConditions: Record<AllyId, AllyCondition>;
}

export function createPholbriAllyConditions({ ally }: PholbriMechanic): PholbriState['allyConditions'] {
  return recordFor(ALLY_IDS, (id) => ({ id, label: ALLY_NAMES[id], ...ally }));
}

export function listAllies({ allyConditions }: PholbriState): AllyCondition[] {
  return ALLY_IDS.map((id) => allyConditions[id]);
}

export function hasLifeline({ stage }: PholbriScene): boolean {
  return stage.rotationIndex >= LIFELINE_INDEX;
}

export const pholbriStateShape = record<PholbriState>({
  ...SCENE_STATE_FIELDS,
  domainPressure: number,
  maxDomainPressure: number,
  lifelineProgress: number,
  maxLifelineProgress: number,
  allyConditions: record<PholbriState['allyConditions']>(
    recordFor(ALLY_IDS, (id) =>
      record<AllyCondition>({ id: oneOf(id), label: text, hp: number, maxHp: number }),
    ),
  ),
});

/** Each is a battle of its own, and counts its turns from 1. Without `rounds` the encounter's hold. */
function readSeaStage(written: JsonRecord, place: number) {
  // No answer of this boss only holds, so nobody reads that scale.
  const stage = readStage(written, {
    responseIncomingScale: 0.82,
    safeIncomingScale: 1,
    missedIncomingScale: 1.12,
  });
  return {
    ...stage,
    id: stage.id || `stage_${place}`,
    ...readNumbers(written, {
      rotationIndex: 0,
      rounds: 0,
      lifelineBaseProgressPerRound: 1,
      lifelineCorrectBonus: 1,
      minimumLifelineProgressToClear: 4,
    }),
  };
}

function readAlly(written: unknown): Pick<AllyCondition, 'hp' | 'maxHp'> {
  const { allyCondition, allyConditionMax } = readNumbers(written, { allyCondition: 0, allyConditionMax: 0 });
  const maxHp = Math.max(1, allyConditionMax || allyCondition || 3);
  return { hp: clamp(allyCondition || maxHp, 1, maxHp), maxHp };
}

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    pholbriInteraction?: PholbriState;
    pholbriDomainActive?: boolean;
  }
}
