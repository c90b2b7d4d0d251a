// The wheel does not remember cards, but kinds of harm. A card's kind is read from its words, its type and its damage.
import { keysOf } from '../../../base/json.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { HandCard, SelectedHandEntry } from '../../../duel/types.ts';
import { getTowerActionDamage } from '../tower/cards.ts';

/**
 * Sorts a card into a kind of harm by matching patterns against one string, joined from its ids,
 * words and tags. The same string tells whether a card opens a domain and whether it needs the
 * body alone. The patterns are tried in a fixed order and the first match wins, so their order is
 * part of the rule. The last helpers turn the wheel's counts back into names to be shown.
 */
type Card = HandCard | SelectedHandEntry;

export const PHENOMENON_LABELS = { slash: '斩击', fire: '火焰', physical: '肉体打击', other: '其他现象' };
export type Phenomenon = keyof typeof PHENOMENON_LABELS;

/**
 * A lone 开 counts only between spaces or at an end of the text. Without that, the 开 in 领域展开 would
 * make a domain count as fire.
 */
const FIRE =
  /shrine[_\s-]?furnace[_\s-]?open|card[_\s-]?shrine[_\s-]?furnace|灶[·・]?开|不明火焰|(?:^|\s)开(?:\s|$)/i;
/**
 * 解 and 捌 must stand alone for the same reason: as part of a longer word such as 解除 they are not a
 * slash.
 */
const SLASH = /shrine[_\s-]?(?:dismantle|cleave)|(?:^|\s)[解捌](?:\s|$)/i;
const DOMAIN = /domain[_\s-]?(?:expand|activation)|凯维斯坦|领域展开|領域展開/i;
const BODY_TYPES = /melee|weapon|basic|attack/i;
const BODY = /体术|體術|近身|拳|踢|斩击以外的肉搏/;
/**
 * Wider than DOMAIN: a mere mention of 领域 or of a summoning is enough to keep a card from being
 * grounded.
 */
const SORCERY = /domain|领域|領域|summon|召唤|召喚|blimmerath|布丽默拉/i;

/** The domain cuts too, so to the wheel it is one more slash. */
export function classifyMorvaneBlimmerathPhenomenon(card: Card): Phenomenon | '' {
  const action = getDuelActionEntry(card);
  const text = getMorvaneBlimmerathActionText(card);
  // Fire is asked first, so a card whose words name both 灶开 and 领域展开 is fire and not a slash.
  if (FIRE.test(text)) return 'fire';
  if (SLASH.test(text) || DOMAIN.test(text)) return 'slash';
  // `type` is read only when cardType is missing or empty. Words for the body in the text are
  // enough even if the type says nothing.
  if (BODY_TYPES.test(action.cardType || action.type || '') || BODY.test(text)) return 'physical';
  // A card that matched nothing still counts as other harm if it deals damage; with none, the
  // empty string says there is no phenomenon to adapt to.
  return getTowerActionDamage(action) > 0 ? 'other' : '';
}

export function isMorvaneBlimmerathDomainAction(card: Card): boolean {
  return DOMAIN.test(getMorvaneBlimmerathActionText(card));
}

/** What 布丽默拉 can do with its body alone. */
export function isGrounded(card: Card): boolean {
  return !SORCERY.test(getMorvaneBlimmerathActionText(card));
}

export function listAdapted(adapted: Partial<Record<Phenomenon, number>>): Phenomenon[] {
  const known = keysOf(PHENOMENON_LABELS);
  // Starts from the record's own keys to keep the order in which they were first adapted to, and
  // drops a key that has no label.
  return Object.keys(adapted).flatMap((id) => known.filter((phenomenon) => phenomenon === id));
}

export function namePhenomena(phenomena: readonly Phenomenon[]): string {
  return phenomena.map((phenomenon) => PHENOMENON_LABELS[phenomenon]).join('、');
}

function getMorvaneBlimmerathActionText(card: Card): string {
  const action = getDuelActionEntry(card);
  const { label, name, description, summary, effectSummary, tags = [], specialHandTags = [] } = action;
  // The ids are taken from the card as held and from its action entry, so a pattern can match on
  // either.
  const ids = [card.id, card.actionId, action.id, action.actionId, action.cardId];
  const words = [label, name, description, summary, effectSummary];
  return [...ids, ...words, ...tags, ...specialHandTags].filter(Boolean).join(' ');
}
