// The counters that players' own cards bring into a battle, with the names and caps that their authors gave them.
import { recordOf } from '../../base/json.ts';
import { getCustomAtomicEffects } from '../actions/atomic.ts';
import { isFromWords } from '../actions/words-ids.ts';
import { numberParam, textParam } from '../atomic-effects/parameters.ts';
import { isCounterTool } from '../atomic-effects/protocol.ts';
import { cardCounterKey, UNNAMED_CAP, USUAL_COUNTER_CAP } from '../counters/definitions.ts';
import { readCounterAddress } from '../field/atomic-counters.ts';
import { type AtomicEffect, DUEL_SIDES, type DuelBattle, type DuelSide, otherSide } from '../types.ts';

/** For the start of a battle, and whenever a fighter is replaced. The definitions hold in this battle only. */
export function defineCardCounters(battle: DuelBattle): void {
  const mentions = new Map<string, Mention>();
  for (const side of DUEL_SIDES)
    for (const effect of (battle[side].characterCardProfile.customHandCards ?? []).flatMap(
      getCustomAtomicEffects,
    ))
      noteCounters(effect, side, mentions);
  if (mentions.size === 0) return;
  const counters = { ...battle.cardCounters };
  for (const [key, mention] of mentions) {
    const { label, max = 0 } = counters[key] ?? {};
    counters[key] = { label: label || mention.label, max: Math.max(max, capOf(mention)) };
  }
  battle.cardCounters = counters;
}

/** What all cards say of one counter of one side. */
interface Mention {
  label: string;
  /** Written beside a gain. */
  caps: number[];
  /** One of them is more than its own gain, and so somebody has thought of it. */
  isCapped: boolean;
  /** How many layers cards give, take and ask for. */
  amounts: number[];
  /** Somebody chose the tool himself and gave no cap. */
  isOpen: boolean;
}

function noteCounters(effect: AtomicEffect, side: DuelSide, mentions: Map<string, Mention>): void {
  const { tool, target, when, params } = effect;
  const mentionOf = (
    holder: DuelSide,
    counter: Parameters<typeof readCounterAddress>[0],
  ): Mention | undefined => {
    const { namespace, counterId } = readCounterAddress(counter);
    // Without a namespace it is a local counter, which keeps its own cap.
    if (!namespace) return undefined;
    const key = cardCounterKey(holder, `${namespace}:${counterId}`);
    const mention = mentions.get(key) ?? { label: '', caps: [], isCapped: false, amounts: [], isOpen: false };
    mentions.set(key, mention);
    return mention;
  };
  for (const condition of when.map(recordOf))
    if (condition.counterId)
      mentionOf(side, condition)?.amounts.push(
        numberParam(condition.threshold) + (condition.operator === '>' ? 1 : 0),
      );

  if (!isCounterTool(tool)) return;
  const mention = mentionOf(target === 'self' ? side : otherSide(side), params);
  if (!mention || tool === 'register_counter_modifier') return;
  mention.label ||= textParam(params.label);
  const amount = numberParam(tool === 'set_counter' ? params.value : params.amount, 1);
  mention.amounts.push(Math.abs(amount));
  if (tool === 'consume_counter' || amount <= 0) return;
  const cap = numberParam(params.max, -1);
  if (cap >= 0) mention.caps.push(cap);
  else if (!isFromWords(effect)) mention.isOpen = true;
  if (cap > amount) mention.isCapped = true;
}

/** A sentence that names no cap once got that of its own gain. Such a one gives way to what other cards want. */
function capOf({ caps, isCapped, amounts, isOpen }: Mention): number {
  if (isCapped) return Math.max(...caps);
  if (caps.length > 0) return Math.max(...caps, ...amounts);
  return isOpen ? UNNAMED_CAP : Math.max(USUAL_COUNTER_CAP, ...amounts);
}
