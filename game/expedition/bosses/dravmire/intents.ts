// Two intents are public every turn, the hunter's and his sword's. Each follows a cycle, and a cornered hunter runs.
import { entryOfTurn } from '../contract/battle.ts';
import { findLiveHandSword } from './hand-sword.ts';
import type { IntentDefinition } from './mechanic.ts';
import type { DravmireIntent, Hunt } from './types.ts';

/**
 * Picks what the hunter and his sword will do in a turn and attaches the responses that counter
 * each. The document's own intents are used if both lists yield one for the turn; otherwise both
 * choices come from the built-in set. In either case pressure can replace the hunter's planned
 * step with flight, and a sword that is not alive yields a disabled intent. Ids from different
 * sources are compared by their kind, through one table of patterns.
 */
export interface TurnIntents {
  dravmireIntent: DravmireIntent;
  toolIntent: DravmireIntent;
}

export function chooseDravmireBossIntents(hunt: Hunt): TurnIntents {
  return chooseConfigured(hunt) ?? chooseBuiltIn(hunt);
}

/**
 * An id that fits no pattern is its own kind, so kinds can be passed in again: 'dravmire_escape'
 * gives 'slip_exit', and 'slip_exit' stays as it is.
 */
export function getDravmireIntentKind(id: string): string {
  return KINDS.find(([pattern]) => pattern.test(id))?.[1] ?? id;
}

/**
 * The configured and the built-in sets mark a broken sword with different ids, and both have to
 * count.
 */
export function isToolDisabled({ id }: Pick<DravmireIntent, 'id'>): boolean {
  return id === BUILT_IN_DISABLED.id || id === CONFIGURED_DISABLED.id;
}

function chooseConfigured(hunt: Hunt): TurnIntents | undefined {
  const { battle, rules, state, turn } = hunt;
  const planned = pickConfiguredDravmireIntent(rules.intents, rules.intentCycle, turn);
  const tool = pickConfiguredDravmireIntent(rules.toolIntents, rules.toolIntentCycle, turn);
  // It is both or neither: one missing intent sends the pair to the built-in set.
  if (!planned || !tool) return undefined;
  // If the document lists no flight, the cornered hunter keeps to his plan.
  const flight = isRunning(hunt, state.maxPressure) ? findOfKind(rules.intents, 'slip_exit') : undefined;
  return {
    dravmireIntent: toOwnIntent(flight ?? planned),
    toolIntent: toToolIntent(findLiveHandSword(battle) ? tool : CONFIGURED_DISABLED),
  };
}

/** Stopped at the exit, he turns back to what the player has not met yet: a goal missed once can be made good. */
function isRunning({ state: { pressure, objectiveProgress: goals } }: Hunt, panic: number): boolean {
  // With targets of 0 all three goals are done from the outset, so the hunter who asks for none of
  // them never turns back. With targets of 1, one interrupted escape turns him back until the
  // other two are met.
  const isTurnedBack =
    goals.escapeInterruptions.done && !(goals.protectedRounds.done && goals.toolOrFeint.done);
  return pressure >= panic && !isTurnedBack;
}

function pickConfiguredDravmireIntent(intents: IntentDefinition[], cycle: string[], turn: number) {
  // If the cycle names no listed intent for this turn, the list of intents itself serves as the
  // cycle.
  return findOfKind(intents, entryOfTurn(cycle, turn)) ?? entryOfTurn(intents, turn);
}

function findOfKind(intents: IntentDefinition[], id: string | undefined): IntentDefinition | undefined {
  // Comparing kinds lets a cycle entry 'slip_exit' find an intent whose id is 'dravmire_escape'.
  return id
    ? intents.find((intent) => getDravmireIntentKind(intent.id) === getDravmireIntentKind(id))
    : undefined;
}

/** For a document that lacks either list. This hunter loses his nerve one step sooner, but never in the first turn. */
function chooseBuiltIn(hunt: Hunt): TurnIntents {
  const { battle, rules, state, turn } = hunt;
  const usual = state.variant === 'fenstrow' ? FENSTROW_CYCLES : ESCORT_CYCLES;
  // Here the id must match exactly, not by kind; a cycle entry the built-in set does not know
  // falls back to the usual cycle.
  const pick = (known: IntentDefinition[], cycle: string[], usualCycle: IntentDefinition[]) =>
    known.find(({ id }) => id === entryOfTurn(cycle, turn)) ?? entryOfTurn(usualCycle, turn);
  const own =
    turn > 1 && isRunning(hunt, state.maxPressure - 1)
      ? SLIP
      : pick([HUNT, SLIP, FEINT], rules.intentCycle, usual.own);
  // With no live sword this is undefined, which becomes the disabled intent below.
  const tool = findLiveHandSword(battle) && pick([SCOUT, INTERCEPT, FIST], rules.toolIntentCycle, usual.tool);
  return {
    dravmireIntent: { ...toOwnIntent(own ?? SLIP), targetLabel: state.protectee.label },
    toolIntent: toToolIntent(tool ?? BUILT_IN_DISABLED),
  };
}

function toOwnIntent(definition: IntentDefinition): DravmireIntent {
  const kind = getDravmireIntentKind(definition.id);
  if (kind === 'hunt_protectee') return toIntent(definition, ['protect_target'], '掩护弱者');
  if (kind === 'slip_exit')
    return toIntent(definition, ['block_exit', 'close_distance'], '封锁出口或贴身追击');
  // Any other kind, not only the false surrender, is countered as a feint.
  return toIntent(definition, ['read_feint', 'close_distance'], '识破伎俩或贴身压制');
}

function toToolIntent(definition: IntentDefinition): DravmireIntent {
  return isToolDisabled(definition)
    ? toIntent(definition, [], '')
    : toIntent(definition, ['suppress_tool'], '压制咒具');
}

function toIntent(definition: IntentDefinition, counterIds: string[], counterLabel: string): DravmireIntent {
  // The original id stays beside the kind.
  return { ...definition, kind: getDravmireIntentKind(definition.id), counterIds, counterLabel };
}

/**
 * The first match wins. The first three patterns must fit the whole id, while the last three may
 * match anywhere inside it.
 */
const KINDS: readonly [RegExp, string][] = [
  [/^dravmire_hunt_weak$/, 'hunt_protectee'],
  [/^dravmire_escape$/, 'slip_exit'],
  [/^dravmire_(feigned_surrender|pressure_check)$/, 'false_surrender'],
  [/remote_scan|tool_scan/, 'tool_scout'],
  [/tool_intercept/, 'tool_intercept'],
  [/tool_fist/, 'tool_fist'],
];

function define(id: string, label: string, detail: string): IntentDefinition {
  return { id, label, detail, ordinaryCounterCategories: [] };
}

const HUNT = define('hunt_protectee', '红线追猎', '德拉米锁定了场上最虚弱的目标；本回合不会暗中换人。');
const SLIP = define('slip_exit', '瞟向出口', '德拉米正在借混乱向出口挪动；若不封路，逃路进度会推进。');
const FEINT = define('false_surrender', '佯装求饶', '德拉米故意示弱，等玩家把注意力从咒具和出口上移开。');
const SCOUT = define('tool_scout', '爬行侦测', '手形刀柄咒具贴地爬行，替德拉米确认追击方向。');
const INTERCEPT = define(
  'tool_intercept',
  '横向拦截',
  '咒具准备挡住普通攻击；可缴械，也可明确选择绕过它攻击德拉米。',
);
const FIST = define('tool_fist', '握拳投射', '手形刀柄咒具攥紧拳头，本回合会独立追击。');
const BUILT_IN_DISABLED = define('tool_disabled', '咒具失效', '手形刀柄咒具已被击破，不再侦测、拦截或追击。');
const CONFIGURED_DISABLED = define('cursed_tool_disabled', '咒具失效', '手形刀柄咒具已被击破。');

/**
 * Both lists of a pair are read with the same turn number and have the same length, so equal
 * positions fall together: the hunt with the scouting, the feint with the fist.
 */
const ESCORT_CYCLES = { own: [HUNT, FEINT, SLIP], tool: [SCOUT, FIST, INTERCEPT] };
const FENSTROW_CYCLES = { own: [SLIP, FEINT, HUNT, SLIP], tool: [FIST, INTERCEPT, SCOUT, FIST] };
