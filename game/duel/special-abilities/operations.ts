// The changes that an ability can make: to counters, hands, statuses, resources, units, the battle itself, or to
// what the asking moment reads from the result.
import { isGiven, isRecord, type JsonRecord } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { adjustCounter, consumeCounter, readCounter, removeCounter, setCounter } from '../counters/state.ts';
import { putStatus } from '../statuses.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type SpecialRuntimeRoot,
} from '../types.ts';
import { assertScopedCounterOperation, COUNTER_OPS, lockCounterId } from './counter-ops.ts';
import { scaleDamageByCounter, scaleDamageByStatus } from './damage-scaling.ts';
import { changeStatusValue, readStatus } from './statuses.ts';
import type {
  SpecialAbility,
  SpecialEntryContext,
  SpecialEntryResult,
  SpecialOp,
  SpecialOperationRecord,
} from './types.ts';
import { actingSide, resolveRuntimeValue, sideOf, stepsOf } from './values.ts';

/**
 * What one operation gets to work with. The result is shared by all operations of the same run, so
 * later ones see what earlier ones left in it.
 */
interface Running {
  context: SpecialEntryContext;
  ability: SpecialAbility;
  result: SpecialEntryResult;
  /** Whom the operation means. */
  side: DuelSide;
  /**
   * The battle's own record, not a copy: writing here changes the battle.
   */
  special: SpecialRuntimeRoot;
}

/** Answers false when nothing happened that is worth a record. */
type Operation = (op: SpecialOp, running: Running) => unknown;

/**
 * The keys are the names that the data uses, and the set of known kinds is drawn from them, so a
 * new entry is accepted by the document check at once. One that touches counters must also be
 * named in COUNTER_OPS, or its address goes unchecked.
 */
const operations: Readonly<Record<string, Operation>> = {
  unlockCard(op, { special, side }) {
    // Unlocking the same card twice leaves one key, since the cards are kept by id.
    special.unlockedCards[side] = { ...special.unlockedCards[side], [toSafeText(op.cardId)]: true };
  },
  injectCard(op, { special, side, ability, result, context }) {
    // Injected cards are a list, so the same card injected twice stands there twice, each time
    // with its ability and moment.
    const injected = {
      cardId: toSafeText(cardIdOf(op, context)),
      reason: toSafeText(op.reason || ability.id),
      abilityId: ability.id,
      entry: result.entry,
    };
    special.injectedCards[side] = [...(special.injectedCards[side] ?? []), injected];
  },

  /** Sets, despite its name. */
  addCounter(op, running) {
    // Takes only the number written in the operation and leaves no note of the change, so its
    // record carries no values before and after. In return it can set a lock, which setCounter
    // below does not.
    const counter = counterOf(op, running);
    setCounter(...counter.at, toNumber(op.value), counter.options);
    lock(op, running, counter);
  },
  modifyCounter(op, running) {
    // Differs from adjustCounter below in the same way: a written delta only, no note of the
    // change, but a lock if one is asked for.
    const counter = counterOf(op, running);
    adjustCounter(...counter.at, toNumber(op.delta), counter.options);
    lock(op, running, counter);
  },
  adjustCounter(op, running) {
    const { at, options, name } = counterOf(op, running);
    // The note is left for recordOperation, which copies the values before and after into the
    // record. The name is spread last so that its counterId is the one compared there.
    running.result.lastCounterChange = {
      ...adjustCounter(...at, amountOf(op, 'delta', running.context), options),
      ...name,
    };
  },
  setCounter(op, running) {
    const { at, options, name } = counterOf(op, running);
    running.result.lastCounterChange = {
      ...setCounter(...at, amountOf(op, 'value', running.context), options),
      ...name,
    };
  },
  consumeCounter(op, running) {
    const { at, options, name } = counterOf(op, running);
    // The amount falls back to the value when it is missing. Partial consumption needs exactly
    // true, while any truthy consumeAll will do.
    const { ok, before, after, consumed, requested } = consumeCounter(
      ...at,
      op.amount === 'all' ? 'all' : toNumber(op.amount ?? op.value),
      {
        ...options,
        consumeAll: Boolean(op.consumeAll),
        allowPartial: op.allowPartial === true,
      },
    );
    running.result.counterConsumption = { ...name, ok, before, after, consumed, requested };
  },
  resetCounter(op, running) {
    removeCounter(...counterOf(op, running).at);
  },
  upsertSpecialCounter(op, running) {
    const counter = counterOf(op, running, 'default');
    // The first that applies wins: a given setValue, then opCreate, then the delta. With setValue
    // 4 and delta 2, the counter is set to 4 and the delta is ignored.
    if (isGiven(op.setValue)) setCounter(...counter.at, toNumber(op.setValue), counter.options);
    else if (op.opCreate === true)
      readCounter(...counter.at, { ...counter.options, initial: toNumber(op.value) });
    else adjustCounter(...counter.at, toNumber(op.delta), counter.options);
    lock(op, running, counter);
  },
  scaleDamageByCounter(op, { context, result, ability }) {
    scaleDamageByCounter(op, context, result, ability.id);
  },
  scaleDamageByStatus(op, { context, result }) {
    scaleDamageByStatus(op, context, result);
  },

  /** Each scale only ever falls; one that the operation leaves out falls to 0. */
  scaleEvasion(op, { context, result }) {
    result.evasion ??= context.evasion ?? { damageScale: 1, ceScale: 1, stabilityScale: 1 };
    // With a scale at 0.8, an operation of 0.6 brings it to 0.6, and a later 0.9 leaves it there,
    // so the order of the operations does not matter to the scales.
    for (const scale of ['damageScale', 'ceScale', 'stabilityScale'] as const)
      result.evasion[scale] = Math.min(toNumber(result.evasion[scale], 1), toNumber(op[scale]));
    // The reason, unlike the scales, follows the order: the last operation names it.
    result.evasion.reasonId = toSafeText(op.reasonId || op.reason || 'special_evasion');
  },

  addStatus(op, { context }) {
    const fighter = fighterOf(op, context);
    if (fighter) putStatus(fighter, readStatus(op));
  },
  modifyStatusValue(op, { context, result }) {
    // Null when there is no fighter or no status id; the operation is still recorded, but without
    // values before and after.
    result.lastStatusChange = changeStatusValue(fighterOf(op, context), op);
  },
  modifyResource(op, { context }) {
    const fighter: unknown = fighterOf(op, context);
    const name = toSafeText(op.resource);
    // Any field of the fighter can be meant. A missing one starts from 0, and no bounds apply
    // here: 3 with a delta of -5 becomes -2.
    if (isRecord(fighter) && name) fighter[name] = toNumber(fighter[name]) + toNumber(op.delta);
  },
  modifyWeight(op, { special, side }) {
    const deltas = special.weightDeltas[side] ?? {};
    const family = toSafeText(op.family || 'default');
    // Deltas add up by family: two operations of 0.5 on the same family leave 1, and the other
    // families keep theirs.
    special.weightDeltas[side] = { ...deltas, [family]: toNumber(deltas[family]) + toNumber(op.delta) };
  },

  setBattlePath(op, { context }) {
    writeBattlePath(context, op.path, resolveRuntimeValue(op, context));
  },
  /** The first refusal stands. */
  blockAvailability(op, { ability, result }) {
    // False keeps the later refusal out of the recorded operations, though its ability has already
    // been listed as matched.
    if (result.availability) return false;
    result.availability = {
      available: false,
      reason: toSafeText(op.reason || ability.label || ability.id),
      reasonId: toSafeText(op.reasonId || ability.id),
      abilityId: ability.id,
    };
    return true;
  },
  modifyBattleUnit(op, { context }) {
    modifyBattleUnit(op, context.battle);
  },
  setDamageModifier(op, { ability, context, result }) {
    // A later modifier replaces an earlier one instead of multiplying with it.
    result.defenseModifier = {
      damageScale: toNumber(resolveRuntimeValue(op.scale, context), 1),
      reason: toSafeText(op.reason || ability.id),
    };
  },
  setDefeatedEffect(op, { result }) {
    // A list of statuses wins over the single one, which is only used when no list is given.
    const { removeStatuses, removeStatus } = op;
    const listed = removeStatus ? [removeStatus] : [];
    result.defeatedEffect = {
      ownerHpZero: Boolean(op.ownerHpZero),
      deactivateProxy: op.deactivateProxy !== false,
      removeStatuses: (Array.isArray(removeStatuses) ? removeStatuses : listed).map(String),
    };
  },
};

export const SPECIAL_OP_KINDS: ReadonlySet<string> = new Set(Object.keys(operations));

/**
 * Checks first, then acts, then records. Nothing in the battle is touched by an operation whose
 * kind is unknown or whose counter address is refused.
 */
export function executeOperation(
  op: SpecialOp,
  context: SpecialEntryContext,
  ability: SpecialAbility,
  result: SpecialEntryResult,
): void {
  const kind = toSafeText(op.op);
  // The table is asked only for its own keys. A kind such as 'toString' would otherwise find the
  // method that every plain object inherits.
  const operate = SPECIAL_OP_KINDS.has(kind) ? operations[kind] : undefined;
  if (!operate) throw new Error(`${ability.id}: unknown special op ${kind}`);
  // Checked here again because the abilities come with the context, and nothing on this path shows
  // that they went through the document check.
  if (COUNTER_OPS.has(kind)) assertScopedCounterOperation(op, ability);
  const special = ensureSpecialRoot(context.battle);
  if (operate(op, { context, ability, result, side: sideOf(op.target, context), special }) === false) return;
  result.operations.push(recordOperation(op, context, ability, result));
  // Both notes are cleared once recorded. Otherwise a later addCounter on the same counter, which
  // leaves no note, would be recorded with the values of an earlier change.
  result.lastStatusChange = null;
  result.lastCounterChange = null;
}

/**
 * Fills in only what is missing and keeps what is there, so it can be called at the start of a run
 * and again before each operation.
 */
export function ensureSpecialRoot(battle: DuelBattle): SpecialRuntimeRoot {
  if (!isRecord(battle)) throw new Error('special runtime requires battle object');
  battle.special ??= { counters: {}, unlockedCards: {}, injectedCards: {}, weightDeltas: {} };
  // A battle that came from another place may hold only a part.
  const { special } = battle;
  special.counters ??= {};
  special.unlockedCards ??= {};
  special.injectedCards ??= {};
  special.weightDeltas ??= {};
  return special;
}

function recordOperation(
  op: SpecialOp,
  context: SpecialEntryContext,
  ability: SpecialAbility,
  result: SpecialEntryResult,
): SpecialOperationRecord {
  // The id may stand in the operation itself or in the status written out in it; null when neither
  // has one.
  const statusId = op.statusId || (isRecord(op.status) && op.status.id) || null;
  const { lastStatusChange, lastCounterChange } = result;
  const ofStatus = statusId && lastStatusChange?.statusId === statusId ? lastStatusChange : undefined;
  // A change is taken up only when it concerns the counter that the operation names. When there is
  // neither a change nor a counterId, this yields null and the record simply gets no values.
  const ofCounter = lastCounterChange?.counterId === op.counterId ? lastCounterChange : undefined;
  const change = ofStatus ?? ofCounter;
  return {
    abilityId: ability.id,
    entry: result.entry,
    op: toSafeText(op.op),
    target: op.target ?? 'self',
    cardId: cardIdOf(op, context) || null,
    namespace: op.namespace ?? null,
    counterId: op.counterId ?? null,
    ...(isGiven(op.setValue) && { setValue: toNumber(op.setValue) }),
    statusId,
    ...(change && { valueBefore: change.before, valueAfter: change.after }),
    reasonId: op.reasonId ?? null,
  };
}

interface Counter {
  /** The first arguments of every counter function. Bounds and label are the counter's own. */
  at: [battle: DuelBattle, side: DuelSide, namespace: string, counterId: string];
  /**
   * Names the ability as the source of the change.
   */
  options: { source: string };
  name: { namespace: string; counterId: string };
}

/**
 * Without a written namespace the family stands in, by default the ability's id, so two abilities
 * can use the same counterId without sharing a counter.
 */
function counterOf(op: SpecialOp, { context, ability, side }: Running, family: string = ability.id): Counter {
  const name = { namespace: toSafeText(op.namespace || family), counterId: toSafeText(op.counterId) };
  return {
    at: [context.battle, side, name.namespace, name.counterId],
    options: { source: ability.id },
    name,
  };
}

/** Keeps beside the counter until which turn it is locked. */
function lock(op: SpecialOp, { context }: Running, { at, options }: Counter): void {
  if (!op.lockUntilFrom) return;
  const until = resolveRuntimeValue({ valueFrom: op.lockUntilFrom }, context);
  const [battle, side, namespace, counterId] = at;
  // Anything but a finite number writes nothing, so a lock set earlier stays as it was.
  if (typeof until === 'number' && Number.isFinite(until))
    setCounter(battle, side, namespace, lockCounterId(counterId), until, options);
}

/** A number that stands in the operation, or that its `...From` names. */
function amountOf(op: SpecialOp, field: 'delta' | 'value', context: SpecialEntryContext): number {
  // For 'delta' this looks at deltaFrom first; when that is given, the written delta is not used,
  // even as a fallback.
  const valueFrom = op[`${field}From`];
  return toNumber(valueFrom ? resolveRuntimeValue({ valueFrom }, context) : op[field]);
}

function cardIdOf(op: SpecialOp, context: SpecialEntryContext): unknown {
  return op.cardIdFrom ? resolveRuntimeValue({ valueFrom: op.cardIdFrom }, context) : op.cardId;
}

function fighterOf(op: SpecialOp, context: SpecialEntryContext): DuelResource | undefined {
  // Anything but 'opponent', a missing target included, means the actor. The damage scalings take
  // a missing target the other way round.
  return op.target === 'opponent' ? context.opponent : context.actor;
}

function writeBattlePath(context: SpecialEntryContext, path: unknown, value: unknown): void {
  if (typeof path !== 'string' || path === '') throw new Error('setBattlePath requires path');
  // The placeholder becomes the acting side, whatever the operation's target says.
  const steps = stepsOf(path.replaceAll('{side}', actingSide(context)));
  // The last step is the key to be written; only those before it are walked.
  const last = steps.pop();
  if (last === undefined) throw new Error('setBattlePath path is empty');
  let place = context.battle as unknown as JsonRecord;
  for (const step of steps) {
    const next = place[step];
    // A step that is missing or holds no record gets an empty one, and whatever plain value stood
    // there is lost.
    const record: JsonRecord = isRecord(next) ? next : {};
    place[step] = record;
    place = record;
  }
  place[last] = value;
}

function modifyBattleUnit(op: SpecialOp, battle: DuelBattle): void {
  const { unitId, cardId, ownerSide } = isRecord(op.unitSpec) ? op.unitSpec : {};
  if (isGiven(op.setHp))
    for (const unit of battle.battlefieldUnits ?? []) {
      // A unit id decides alone when given. Otherwise the card id counts and may mean several
      // units; with neither, no unit is meant.
      const isMeant = unitId ? unit.id === unitId : Boolean(cardId) && unit.cardId === cardId;
      if (isMeant && (!ownerSide || unit.ownerSide === ownerSide)) unit.hp = toNumber(op.setHp);
    }
  // The proxy is found by unit id only, so a card id is not enough here.
  if (isGiven(op.setProxyActive) && unitId)
    for (const side of DUEL_SIDES) {
      const proxy = battle.blimmerathProxy?.[side];
      if (proxy?.unitId === unitId) proxy.active = Boolean(op.setProxyActive);
    }
}
