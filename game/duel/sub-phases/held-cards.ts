// While a trial or a jackpot runs, those whom it involves hold only its cards; at any other time nobody holds them.
import { wordTest } from '../actions/words.ts';
import { getActionId, getDuelActionEntry } from '../hand-card.ts';
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  HandCard,
  JackpotSubPhase,
  TrialSubPhase,
} from '../types.ts';
import { TRIAL_DEFENDER_ACTION_IDS, TRIAL_OWNER_ACTION_IDS, TRIAL_WORDS } from './trial-cards.ts';

/**
 * A jackpot card must be listed here to stay in its owner's hand, because the strict filter below
 * drops ids it does not find. The set is read while the module loads, by
 * `isJackpotSubPhaseCardLike`, so it has to stand above that.
 */
const JACKPOT_CARD_IDS: ReadonlySet<string> = new Set([
  'advance_jackpot',
  'raise_probability',
  'risk_spin',
  'stabilize_cycle',
  'claim_jackpot',
  'advance_jackpot_cycle',
]);

export function getActiveTrialSubPhaseForActor(
  { side }: DuelResource,
  battle: DuelBattle,
): TrialSubPhase | null {
  const trial = getRunningTrial(battle);
  // A trial binds both sides, its owner and its defender; any other side gets null.
  return trial && (trial.owner === side || trial.defender === side) ? trial : null;
}

/** A jackpot leaves the other side's hand alone. */
export function getActiveJackpotSubPhaseForActor(
  { side }: DuelResource,
  battle: DuelBattle,
): JackpotSubPhase | null {
  const jackpot = getRunningJackpot(battle);
  return jackpot?.owner === side ? jackpot : null;
}

/**
 * True for both sides of a trial but only for the owner of a jackpot.
 */
export function shouldReplaceHandWithRuleSubphaseCards(actor: DuelResource, battle: DuelBattle): boolean {
  return Boolean(
    getActiveTrialSubPhaseForActor(actor, battle) ?? getActiveJackpotSubPhaseForActor(actor, battle),
  );
}

/** It looks like a card of a sub-phase that does not run for this fighter. */
function isInactiveRuleSubphaseCard(card: HandCard, actor: DuelResource, battle: DuelBattle): boolean {
  return (
    (isRuleTrialCardLike(card) && !getActiveTrialSubPhaseForActor(actor, battle)) ||
    (isJackpotSubPhaseCardLike(card) && !getActiveJackpotSubPhaseForActor(actor, battle))
  );
}

/**
 * The loose filter: a card goes if it merely resembles one of a sub-phase that does not run for
 * this fighter. Ordinary cards stay, in their order, even during a trial.
 */
export function filterInactiveRuleSubphaseCards<Card extends HandCard>(
  cards: readonly Card[],
  actor: DuelResource,
  battle: DuelBattle,
): readonly Card[] {
  return cards.filter((card) => !isInactiveRuleSubphaseCard(card, actor, battle));
}

/**
 * The strict filter: during a sub-phase a card must be marked as a domain move, have the right
 * class and carry a listed id. A `risk_spin` without `domainSpecific` is dropped. The result may
 * be empty, so a caller cannot count on a card being left.
 */
export function filterStrictRuleSubphaseHandCandidates<Card extends HandCard>(
  cards: readonly Card[],
  actor: DuelResource,
  battle: DuelBattle,
): readonly Card[] {
  const movesOf = (domainClass: string, ids: ReadonlySet<string>) =>
    cards.filter((card) => isMoveOf(getDuelActionEntry(card), domainClass) && ids.has(getActionId(card)));
  const trial = getActiveTrialSubPhaseForActor(actor, battle);
  if (trial)
    return movesOf(
      'rule_trial',
      trial.owner === actor.side ? TRIAL_OWNER_ACTION_IDS : TRIAL_DEFENDER_ACTION_IDS,
    );
  // With no sub-phase for this fighter the very same array comes back, not a copy.
  return getActiveJackpotSubPhaseForActor(actor, battle) ? movesOf('jackpot_rule', JACKPOT_CARD_IDS) : cards;
}

/**
 * The words are joined into one pattern when the module loads. They are read as regular
 * expressions, so a special character in `TRIAL_WORDS` would act as one.
 */
export const isRuleTrialCardLike = looksLike(
  new RegExp(TRIAL_WORDS.join('|')),
  new Set([...TRIAL_OWNER_ACTION_IDS, ...TRIAL_DEFENDER_ACTION_IDS]),
);
export const isJackpotSubPhaseCardLike = looksLike(
  /jackpot_rule|jackpot_owner|赞德洛|抽奖|中奖|概率|连续演出/,
  JACKPOT_CARD_IDS,
);

function isMoveOf(action: DuelAction, domainClass: string): boolean {
  return Boolean(action.domainSpecific) && action.domainClass === domainClass;
}

/** A card's description is not searched: it may tell of a trial without being part of one. */
function looksLike(words: RegExp, ids: ReadonlySet<string>): (card: HandCard) => boolean {
  // Id, label, name, type and tags are searched as one text, so a single word in any of them is
  // enough.
  const isNamedSo = wordTest(
    ({ id, label, name, cardType, tags }) => [id, label, name, cardType, tags].join(' '),
    words,
  );
  // The check for undefined matters: `test` would turn it into the text "undefined" and search
  // that.
  const says = (text: string | undefined) => text !== undefined && words.test(text);
  // A known id settles it before any text is searched. Class, role and contexts come last, for
  // cards whose names give nothing away.
  return (card) => {
    const action = getDuelActionEntry(card);
    return (
      ids.has(getActionId(card)) ||
      isNamedSo(action) ||
      says(action.domainClass) ||
      says(action.domainRole) ||
      (action.contexts?.some(says) ?? false)
    );
  };
}
