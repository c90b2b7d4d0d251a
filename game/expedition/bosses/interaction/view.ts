// What a panel would draw of a boss, as data that knows nothing of drawing; and the sentence that ends the battle.
import { type JsonRecord, listOf, recordOf } from '../../../base/json.ts';
import { normalizeBossMechanicContract, readHint, readObjective } from './mechanic.ts';
import { normalizeBossInteractionState } from './state.ts';
import { countOf, fieldsOf, isPlainRecord, textOf, textsOf } from './values.ts';

/**
 * Turns a boss mechanic and its interaction state into a view model made of plain values, checks
 * such a model, and words the end of a battle. The builder normalizes the mechanic first, because
 * the state is normalized against it, and then lays the caller's options over the mechanic's own
 * presentation. The validator walks a whole value and gathers its faults instead of stopping at
 * the first. Nothing is remembered between calls.
 */
export const VELIN_BOSS_INTERACTION_VIEW_SCHEMA = 'vesk.velin.boss-interaction.view.v1';

/**
 * A text in the options wins only when it is not blank; otherwise the mechanic's presentation is
 * used. Metrics, intents and feedback come from the state alone, so options cannot override them.
 * An objective or hint in the options replaces the mechanic's only when it is a plain record.
 */
export function buildBossInteractionViewModel(
  mechanicValue?: unknown,
  stateValue?: unknown,
  options?: unknown,
) {
  const mechanic = normalizeBossMechanicContract(mechanicValue);
  const state = normalizeBossInteractionState(stateValue, mechanic);
  const { presentation, briefing, gameplayAbstraction } = mechanic;
  const given = fieldsOf(options);
  // One what-if entry among the abstractions is enough to mark the whole view.
  const isWhatIf = gameplayAbstraction.some(({ type }) => type === 'explicit_what_if');
  return {
    schema: VELIN_BOSS_INTERACTION_VIEW_SCHEMA,
    mechanicId: state.mechanicId,
    theme: textOf(given.theme, presentation.theme),
    eyebrow: textOf(given.eyebrow, presentation.eyebrow),
    title: textOf(given.title, presentation.title),
    subtitle: textOf(given.subtitle, presentation.subtitle),
    roundLabel: textOf(given.roundLabel),
    canonMode: isWhatIf ? 'explicit_what_if' : 'canon_bounded',
    phase: state.phase,
    objective: isPlainRecord(given.objective)
      ? readObjective(given.objective, briefing)
      : presentation.objective,
    metrics: state.metrics,
    intents: state.publicIntents,
    tactics: listOf(given.tactics).map(fieldsOf).map(readTactic),
    readout: isPlainRecord(given.readout) ? readReadout(given.readout) : null,
    feedback: state.lastFeedback,
    hint: isPlainRecord(given.hint) ? readHint(given.hint) : presentation.hint,
  };
}

export function validateBossInteractionViewModel(view?: unknown): { ok: boolean; errors: string[] } {
  // A bare string or number passes the walk without a fault, so the schema comparison below is
  // needed as well.
  const errors = findFaults(view, 'view', []);
  if (recordOf(view).schema !== VELIN_BOSS_INTERACTION_VIEW_SCHEMA) errors.push('view schema mismatch');
  return { ok: errors.length === 0, errors };
}

/**
 * A detail that is already written wins over the composed sentence. A round of 3.7 is told as 3,
 * and a negative one as 0.
 */
export function resolveBossBattleEndDetail(result?: unknown, context?: unknown): string {
  const { detail, endDetail, endReason } = fieldsOf(result);
  const given = fieldsOf(context);
  return (
    textOf(detail, endDetail) ||
    `第 ${countOf(given.round)} 回合：${tellEnd(textOf(endReason, 'special_rule'), given)}`
  );
}

/**
 * A reason without wording of its own, the default special_rule included, reaches the last
 * sentence and is printed there as it stands.
 */
function tellEnd(reason: string, { winnerLabel, loserLabel, objectiveLabel }: Readonly<JsonRecord>): string {
  const winner = `胜者：${textOf(winnerLabel, '胜者')}。`;
  if (reason === 'hp_depleted') return `${textOf(loserLabel, '败者')}体势归零，无法继续战斗。${winner}`;
  if (reason === 'mutual_collapse') return '双方体势同时归零，无法继续战斗。';
  if (reason === 'safety_cap_reached') return '战斗达到技术安全上限，未自然结束。';
  return `${textOf(objectiveLabel, '特殊战斗目标')}已经结算。${winner}结束原因：${reason}。`;
}

/**
 * The place counts from 0, so a first tactic without an id becomes tactic_1. The action id falls
 * back to the given id, not to that made-up one, and can stay empty.
 */
function readTactic(given: Readonly<JsonRecord>, place: number) {
  return {
    id: textOf(given.id, `tactic_${place + 1}`),
    actionId: textOf(given.actionId, given.id),
    responseId: textOf(given.responseId),
    label: textOf(given.label, '临场应对'),
    description: textOf(given.description, given.summary),
    state: textOf(given.state, 'available'),
    reason: textOf(given.reason),
    tone: textOf(given.tone),
  };
}

function readReadout({ kind, title, lines, tone, status }: Readonly<JsonRecord>) {
  return {
    kind: textOf(kind),
    title: textOf(title),
    lines: textsOf(lines),
    tone: textOf(tone),
    status: textOf(status),
  };
}

const NO_DATA = ['function', 'symbol', 'bigint'];
const RENDERING_KEYS = ['html', 'markup', 'element', 'node', 'render'];

/**
 * The holders are the objects on the way down to this value, not all those seen so far. An object
 * shared by two sibling fields therefore passes, while one inside itself is reported before the
 * walk could run forever.
 */
function findFaults(value: unknown, path: string, holders: readonly object[]): string[] {
  if (NO_DATA.includes(typeof value)) return [`${path} contains non-data value ${typeof value}`];
  if (typeof value !== 'object' || value === null) return [];
  if (holders.includes(value)) return [`${path} contains a circular reference`];
  const inside = [...holders, value];
  if (Array.isArray(value))
    return value.flatMap((item, place) => findFaults(item, `${path}[${place}]`, inside));
  // An instance of a class is reported and its fields are still searched, so one call can name
  // faults at several depths.
  return [
    ...(isPlainRecord(value) ? [] : [`${path} is not a plain data object`]),
    ...Object.entries(value).flatMap(([key, field]) => [
      ...(RENDERING_KEYS.includes(key) ? [`${path}.${key} is a rendering concern, not ViewModel data`] : []),
      ...findFaults(field, `${path}.${key}`, inside),
    ]),
  ];
}
