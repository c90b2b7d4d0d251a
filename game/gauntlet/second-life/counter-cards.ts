// The card that answers an announced attack comes into the player's hand after the deal.
import { copyJson, ownEntry } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { getDuelCardTemplateByCardId } from '../../duel/actions/card-templates.ts';
import { putCardInFront } from '../../duel/field/hands.ts';
import { updatePersistentHandOverflow } from '../../duel/hand/state/hand.ts';
import { changeCard, getDuelActionEntry } from '../../duel/hand-card.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../../duel/rule-documents.ts';
import { runBattleSpecialEntry } from '../../duel/special-abilities/runtime.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import type { DuelAction, DuelBattle, HandCard, SelectedHandEntry } from '../../duel/types.ts';
import {
  findKarveltSecondLifeIntentConfigByCounterId,
  KARVELT_SECOND_LIFE_COUNTER_HINTS,
  type KarveltIntentConfig,
} from './intents.ts';

/**
 * Both the announced intent and its config entry fit this type, so isCounterCard can be asked with
 * either.
 */
type Counter = Pick<KarveltIntentConfig, 'counterId' | 'counterLabel'>;

const HAND_SOURCE = 'karvelt-second-life-counter';

/** The abilities' document decides whether a card is handed out, and which. */
export function handOutCounters(
  battle: DuelBattle,
  attack: DuelAction,
  { counterId, counterLabel }: Counter,
): void {
  // The abilities see one list of tags without doubles. 'shrine' is added here, so it is present
  // even if the attack carries no tags.
  const tags = distinct([...(attack.tags ?? []), ...(attack.specialHandTags ?? []), 'shrine']);
  const { operations } = runBattleSpecialEntry('counter', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side: 'left',
    actor: battle.resourceState.p1,
    opponent: battle.resourceState.p2,
    opponentAction: { ...attack, tags, counterId, counterLabel },
  });
  for (const { op, cardId } of operations) {
    // Operations other than `injectCard` are passed over, and so is a card id that belongs to no
    // counter. A missing id becomes the text "undefined", which matches none.
    const config = op === 'injectCard' && findKarveltSecondLifeIntentConfigByCounterId(String(cardId));
    if (config) injectKarveltSecondLifeCounterCard(battle, config);
  }
}

/**
 * The id may stand on the card itself or on its action, so both are looked at, and the label
 * counts as well. turn.ts uses the same test to decide whether the attack was answered: loosening
 * it also changes which picks blunt the boss.
 */
export function isCounterCard(
  card: HandCard | SelectedHandEntry,
  { counterId, counterLabel }: Counter,
): boolean {
  const { id, actionId, cardId, label } = getDuelActionEntry(card);
  return (
    [id, actionId, card.id, card.actionId].includes(counterId) ||
    cardId === `card_${counterId}` ||
    [label, card.label].includes(counterLabel)
  );
}

/** A player who holds the card already gets no second one. */
function injectKarveltSecondLifeCounterCard(battle: DuelBattle, config: KarveltIntentConfig): void {
  const hand = battle.handState.left;
  const isCounter = (card: HandCard) => isCounterCard(card, config);
  // Copies are removed first, then the counter that is left gets its hint. Hand and shown choices
  // go through the same steps, so the card reads alike in both.
  const tidy = (cards: readonly HandCard[]) =>
    withoutSecondCopies(cards, isCounter).map((card) => (isCounter(card) ? withHint(card, config) : card));
  hand.cards = tidy(hand.cards);
  let shown = tidy(battle.actionChoices);

  // A counter among the domain's candidates is enough, and then nothing is added to the choices.
  if (![...shown, ...battle.domainHandCandidates].some(isCounter)) {
    // A trial shows only its own cards, also while the hand holds this one.
    const card = hand.cards.find(isCounter) ?? dealCounter(battle, config);
    // Without a template there is no card, and the choices stay as they were tidied.
    if (card) shown = [card, ...shown];
  }
  // Written after the deal, so both lists hold what was put together here, whatever the deal did
  // to them. They share one array: changing it in place changes both.
  battle.actionChoices = shown;
  battle.handCandidates = shown;
}

function dealCounter(battle: DuelBattle, config: KarveltIntentConfig): HandCard | undefined {
  const action = buildKarveltSecondLifeCounterCard(config);
  if (!action) return undefined;
  const marks = { fixedHandInjection: true, retainedPermanent: false, handSource: HAND_SOURCE };
  // The action's fields stand on the card and again under `action`. The hint is added before the
  // card goes into the hand, so the hand and the shown choices receive the same text.
  const card = withHint({ ...action, action, ...marks, drawnRound: getDuelActionTurnNumber(battle) }, config);
  putCardInFront(battle, 'left', card, { reason: HAND_SOURCE });
  // Counted at once: found only after a pick, the overflow would cost the player his whole plan at the press.
  updatePersistentHandOverflow(battle.handState.left);
  return card;
}

function buildKarveltSecondLifeCounterCard(config: KarveltIntentConfig): DuelAction | undefined {
  const { counterId: id, counterLabel, key } = config;
  const stored = getDuelCardTemplateByCardId(id);
  // A counter without a stored template is not made up from its config; the caller then hands out
  // nothing.
  if (!stored) return undefined;
  const template = copyJson(stored);
  const { effect, ceCostMode, evasionBonus } = template;
  const hint = ownEntry(KARVELT_SECOND_LIFE_COUNTER_HINTS, id);
  const label = template.label || template.name || counterLabel;
  const type = template.type || template.cardType || 'support';
  // The figure in `effect` goes before the top-level one, and a real 0 is kept: an effect damage
  // of 0 beside a top-level 12 gives 0.
  const numbers = {
    damage: effect?.damage ?? template.damage ?? 0,
    block: effect?.block ?? template.block ?? 0,
  };
  // What stands before the template is a default that it may override, `cardId` included. What
  // follows is fixed, so id, label and type hold whatever the template says. `numbers` goes to the
  // top level and into `effect`, so both places agree.
  return {
    cardId: `card_${id}`,
    name: label,
    cardType: type,
    costType: !ceCostMode || ceCostMode === 'fixed' ? 'flat' : ceCostMode,
    damageType: 'none',
    scalingProfile: 'support',
    status: 'CONFIRMED',
    karveltCounterFor: hint?.karveltCounterFor ?? key,
    ...(template.exclusiveHandSelection && { exclusiveSelection: true }),
    ...template,
    ...numbers,
    id,
    actionId: id,
    label,
    type,
    effect: { ...effect, ...numbers },
    effects: { ...(evasionBonus && { evasionBonus }), ...template.effects },
    weight: 1000,
  };
}

/**
 * A refresh puts the pool's plain copy in the counter's place, which says nothing of the boss. A ticket shows the
 * first few words of `flavorSummary`, so there the hint comes first.
 */
function withHint(card: HandCard, { counterId }: Counter): HandCard {
  const { effectSummary = '', flavorSummary } = getDuelActionEntry(card);
  const hint = ownEntry(KARVELT_SECOND_LIFE_COUNTER_HINTS, counterId)?.effectSummary;
  // A card that already opens with its hint is returned as it is, so repeated refreshes do not
  // lengthen the text.
  if (!hint || flavorSummary?.startsWith(hint)) return card;
  // The hint is taken out before it is put back. A summary "A H" with the hint "H" gives "A", and
  // from that "A H" for the summary and "HA" for the flavor text.
  const own = effectSummary.replace(hint, '').trim();
  return changeCard(card, { effectSummary: `${own} ${hint}`.trim(), flavorSummary: hint + own });
}

function withoutSecondCopies(cards: readonly HandCard[], isCounter: (card: HandCard) => boolean): HandCard[] {
  const isSame = (one: DuelAction, other: DuelAction) => one.id === other.id && one.label === other.label;
  // The first of several equal counters stays, and cards that are no counter are left alone. Two
  // counters that differ in id or label both stay.
  return cards.filter(
    (card, place) =>
      !isCounter(card) ||
      cards.findIndex((other) => isSame(getDuelActionEntry(other), getDuelActionEntry(card))) === place,
  );
}
