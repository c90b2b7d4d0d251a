// A boss's block of the document. The document keeps it as it was written, and its boss reads it, once a battle.
import { copyJson, isRecord, type JsonRecord, keysOf, recordsOf } from '../../../base/json.ts';
import type { DuelBattle } from '../../../duel/types.ts';
import { withDefaults } from '../../document/fields.ts';
import type { BossIntent, BossStage, TacticDefinition } from './types.ts';

export type StageScales = Pick<
  BossStage,
  'responseIncomingScale' | 'safeIncomingScale' | 'missedIncomingScale'
>;

/**
 * Makes a family's getter, which takes a battle or the written block. `read` answers null for another boss's block.
 * What it has read is shared, so nobody changes it.
 */
export function mechanicReader<Mechanic>(
  read: (written: JsonRecord) => Mechanic | null,
): (source: DuelBattle | object | null | undefined) => Mechanic | null {
  const known = new WeakMap<JsonRecord, Mechanic | null>();
  return (source) => {
    const written = findBlock(source);
    if (!isRecord(written)) return null;
    if (!known.has(written)) known.set(written, read(written));
    return known.get(written) ?? null;
  };
}

/** What a family publishes of its getter: the whole block as it is written, and the caller's own. */
export function copiedMechanic(getMechanic: (source: object | null | undefined) => object | null) {
  return (source?: object | null): unknown => (getMechanic(source) ? copyJson(findBlock(source)) : null);
}

const findBlock = (source: unknown): unknown =>
  isRecord(source) && isRecord(source.activityContext) ? source.activityContext.bossMechanic : source;

/** In a boss's block a 0 counts as not written. */
export function readNumbers<Name extends string>(
  written: unknown,
  defaults: Record<Name, number>,
): Record<Name, number> {
  const numbers = withDefaults(written, defaults);
  for (const name of keysOf(defaults)) numbers[name] = Math.max(0, numbers[name] || defaults[name]);
  return numbers;
}

/** Null unless there are exactly three. */
export function readThreeStages(
  written: unknown,
  scales: StageScales,
): [BossStage, BossStage, BossStage] | null {
  const [first, second, third, ...more] = recordsOf(written).map((stage) => readStage(stage, scales));
  return first && second && third && more.length === 0 ? [first, second, third] : null;
}

export function readStage(written: JsonRecord, scales: StageScales): BossStage {
  const { roundStart } = readNumbers(written, { roundStart: 1 });
  return {
    ...withDefaults(written, { id: '', sceneLabel: '', displayName: '', publicRule: '' }),
    ...readNumbers(written, { roundStart, roundEnd: roundStart, ...scales }),
    intents: recordsOf(written.intents).map(readIntent),
    tacticalCards: readTacticDefinitions(written.tacticalCards),
  };
}

export function readIntent(written: JsonRecord): BossIntent {
  const intent = withDefaults<BossIntent>(written, {
    id: '',
    label: '',
    detail: '',
    counterId: '',
    safeCounterIds: [],
    ordinaryCounterCategories: [],
    enemyCardNames: [],
    enemyCardIds: [],
    targetId: '',
  });
  const filled = (texts: string[]) => texts.map((text) => text.trim()).filter(Boolean);
  return {
    ...intent,
    ordinaryCounterCategories: intent.ordinaryCounterCategories.map((category) => category.toLowerCase()),
    enemyCardNames: filled(intent.enemyCardNames),
    enemyCardIds: filled(intent.enemyCardIds),
  };
}

/** One without an id gives no card. */
export function readTacticDefinitions(written: unknown): TacticDefinition[] {
  return recordsOf(written).flatMap((entry) => {
    const { id } = withDefaults(entry, { id: '' });
    return id
      ? [withDefaults(entry, { id, label: id, effect: id, category: '', summary: '', idempotencyKey: '' })]
      : [];
  });
}
