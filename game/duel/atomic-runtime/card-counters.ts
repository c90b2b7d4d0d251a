// The counters that players' own cards bring into a battle, with the names and caps that their authors gave them.
import { type JsonRecord, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { getCustomAtomicEffects } from '../actions/atomic.ts';
import { numberParam, textParam } from '../atomic-effects/parameters.ts';
import { isCounterTool } from '../atomic-effects/protocol.ts';
import { capForGain, cardCounterKey, UNNAMED_CAP } from '../counters/definitions.ts';
import { readCounterAddress } from '../field/atomic-counters.ts';
import { type AtomicEffect, DUEL_SIDES, type DuelBattle, type DuelSide, otherSide } from '../types.ts';

/** For the start of a battle, and whenever a fighter is replaced. The definitions hold in this battle only. */
export function defineCardCounters(battle: DuelBattle): void {
  const mentions = DUEL_SIDES.flatMap((side) => {
    const cards = battle[side].characterCardProfile.customHandCards ?? [];
    return cards.flatMap(getCustomAtomicEffects).flatMap((effect) => listMentions(effect, side));
  }).filter(({ key }) => key !== '');
  if (mentions.length === 0) return;
  // What a former fighter has left behind keeps its name.
  const counters = { ...battle.cardCounters };
  for (const key of distinct(mentions.map((mention) => mention.key))) {
    const own = mentions.filter((mention) => mention.key === key);
    const label = own.find((mention) => mention.label)?.label ?? counters[key]?.label ?? '';
    counters[key] = { label, max: capOf(own) };
  }
  battle.cardCounters = counters;
}

/** What one effect says of one counter. */
interface Mention {
  /** Empty for a local counter, which keeps its own cap. */
  key: string;
  label?: string;
  /** How many layers it gives, takes or asks for. */
  amount: number;
  isGain?: boolean;
  /** The one that stands beside a gain. */
  cap?: number;
}

function listMentions(effect: AtomicEffect, side: DuelSide): Mention[] {
  const { tool, target, when, params } = effect;
  const asked = recordsOf(when)
    .filter(({ counterId }) => counterId)
    .map((condition) => ({
      key: keyOf(condition, side),
      amount: numberParam(condition.threshold) + (condition.operator === '>' ? 1 : 0),
    }));
  const holder = target === 'self' ? side : otherSide(side);
  return isCounterTool(tool) ? [...asked, { key: keyOf(params, holder), ...readChange(effect) }] : asked;
}

function keyOf(counter: JsonRecord, holder: DuelSide): string {
  const { namespace, counterId } = readCounterAddress(counter);
  return namespace && cardCounterKey(holder, `${namespace}:${counterId}`);
}

function readChange(effect: AtomicEffect): Omit<Mention, 'key'> {
  const { tool, params } = effect;
  // Its label names the modifier.
  if (tool === 'register_counter_modifier') return { amount: 0 };
  const label = textParam(params.label);
  const change = numberParam(tool === 'set_counter' ? params.value : params.amount, 1);
  if (tool === 'consume_counter' || change <= 0) return { label, amount: Math.abs(change) };
  const cap = numberParam(params.max, -1);
  return { label, amount: change, isGain: true, ...(cap >= 0 && { cap }) };
}

/**
 * The largest that an author has named. What a sentence means that names none gives way to it, and to what other cards
 * want. So does the cap of its own gain, which such a sentence once got.
 */
function capOf(mentions: readonly Mention[]): number {
  const amounts = mentions.map(({ amount }) => amount);
  const capped = mentions.flatMap(({ cap, amount }) => (cap === undefined ? [] : { cap, amount }));
  if (capped.length === 0)
    return mentions.some(({ isGain }) => isGain) ? UNNAMED_CAP : capForGain(Math.max(...amounts));
  const named = capped.filter(({ cap, amount }) => cap !== capForGain(amount));
  const caps = (named.length > 0 ? named : capped).map(({ cap }) => cap);
  return named.some(({ cap, amount }) => cap > amount) ? Math.max(...caps) : Math.max(...caps, ...amounts);
}
