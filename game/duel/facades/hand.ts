// The hands and the CPU as the rest of the game finds them.
import { listOf, pickFields } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import {
  buildDuelHandCandidateCache,
  getDuelHandCandidateById,
  getDuelHandCandidateCache,
  getDuelHandCandidateCacheStats,
  invalidateDuelHandCandidateCache,
} from '../field/hand-caches.ts';
import {
  buildDuelCharacterCardProfile,
  buildDuelEffectiveCharacterCardProfile,
} from '../fighters/card-profile.ts';
import { getDuelCharacterArchetypes } from '../fighters/character-rules.ts';
import { buildDuelCardViewModel, type HandCardBaseView } from '../hand/cards/view-model.ts';
import {
  filterDuelHandCandidatesByCharacter,
  getDuelCardEligibilityDecision,
} from '../hand/rights/eligibility.ts';
import {
  applyDuelTechniqueHandWeightScale,
  getDuelTechniqueHandWeightScale,
} from '../hand/rights/ranking.ts';
import { applyDuelCharacterCardWeights } from '../hand/rights/weights.ts';
import { isTowerGorvashNoCursedToolPhase } from '../hand/scenes/cast.ts';
import { isTowerGorvashCursedToolCandidate } from '../hand/scenes/scene-cards.ts';
import { filterBySceneRules, HAND_SCENES, type HandScene } from '../hand/scenes/scenes.ts';
import { getDuelActionApCost } from '../hand/state/action-points.ts';
import { isDuelHandLimitExemptCard } from '../hand/state/card-kinds.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { getDuelCharacterCardRules, getDuelHandRules } from '../rule-documents.ts';
import type { CharacterCardProfile, DuelBattle, DuelSide, HandCard } from '../types.ts';
import { type Absent, ofCard, readCard, readResource, withRestOf } from './door.ts';
import { handOperations, inBattle, readCardOrId } from './hand-operations.ts';
import { createDuelFacade } from './maker.ts';

/**
 * A missing list is treated as an empty one by the functions that take these.
 */
type Cards = readonly HandCard[] | Absent;
type Battle = DuelBattle | Absent;

/** Only in a battle can a fighter have borrowed a technique. */
interface HolderOptions {
  /**
   * Taken as it is when given; the fighter and the battle then have no say in who holds the cards.
   */
  profile?: CharacterCardProfile;
  battle?: Battle;
  /**
   * Another name for `battle`, which goes first if both are given.
   */
  duelState?: Battle;
}

/**
 * Stands in for a battle in the two weight scales when none is given and none is running.
 */
const BEFORE_THE_FIRST_TURN = { round: 0 };

/**
 * Everything that can be published, with the operations of the hand spread in first. `EXPORTS`
 * decides what is published and in which order, so a new operation has to be named there as well.
 */
const operations = {
  ...handOperations,
  getDuelHandRules,
  getDuelCharacterCardRules,
  buildDuelCardViewModel: (card: unknown, base?: Partial<HandCardBaseView> | null) =>
    buildDuelCardViewModel(readCard(card), base ?? {}),
  isHandLimitExemptCard: ofCard(isDuelHandLimitExemptCard),
  getDuelActionApCost: ofCard((card) => getDuelActionApCost(getDuelActionEntry(card))),

  // Built from the fighter alone, without a battle, so a borrowed technique does not show in it;
  // `holderOf` takes the battle into account.
  buildDuelCharacterCardProfile: (fighter: unknown) => buildDuelCharacterCardProfile(readResource(fighter)),
  getDuelCharacterArchetypes: (fighter: unknown) =>
    getDuelCharacterArchetypes(readResource(fighter).characterCardProfile),
  isDuelCardEligibleForCharacter: isEligible,
  isDuelActionEligibleForCharacter: isEligible,
  explainDuelCardIneligibility: explainIneligibility,
  applyDuelCharacterCardWeights(cards: Cards, fighter: unknown, options?: HolderOptions) {
    const given = listOf(cards);
    const weighted = applyDuelCharacterCardWeights(given.map(readCard), holderOf(fighter, options));
    // Each weighted card is joined with the caller's card at the same place: the rule's fields win
    // and the caller's extra ones survive. This relies on the rule giving back one card for each
    // it got, in the same order.
    return weighted.map((card, place) => withRestOf(given[place], card));
  },
  /** The battle that the options name is told why cards were refused. */
  filterDuelHandCandidatesByCharacter(cards: Cards, fighter: unknown, options: HolderOptions = {}) {
    // The full filter runs only with a battle named here and no profile of the caller's own.
    // Otherwise each card is judged by itself against the holder and nothing is recorded; a battle
    // that is merely running is not used.
    const battle = options.battle ?? options.duelState;
    const holder = holderOf(fighter, options);
    return sift(cards, (read) =>
      battle && !options.profile
        ? filterDuelHandCandidatesByCharacter(read, readResource(fighter), battle)
        : read.filter((card) => getDuelCardEligibilityDecision(card, holder).ok),
    );
  },

  filterMorvaneBurraskTimelineCandidates: filterFor(HAND_SCENES.volcanoGuest),
  filterMorvaneBlimmerathTimelineCandidates: filterFor(HAND_SCENES.curseKingGuest),
  filterVelinSelviqueSceneCandidates: filterFor(HAND_SCENES.soulShaper),
};

/**
 * Published beside the exports and not among them, so these names are absent from `EXPORTS`.
 */
const helpers = {
  isTowerGorvashNoCursedToolPhase: (given: Battle, side: DuelSide) =>
    inBattle(given, (battle) => isTowerGorvashNoCursedToolPhase(battle, side)) ?? false,
  isTowerGorvashCursedToolCandidate: ofCard(isTowerGorvashCursedToolCandidate),
  // The battle is settled first, because the fighter is looked up in it by his side. It is then
  // passed on, so that the scene is judged in that same battle. Without one the cards come back
  // unfiltered.
  filterTowerGorvashCursedToolCandidates: (cards: Cards, given: Battle, side: DuelSide) =>
    inBattle(given, (battle) =>
      filterFor(HAND_SCENES.bareHandedTower)(cards, getDuelResourcePair(battle, side), battle),
    ) ?? listOf(cards),
  /** This scene goes by the fighter alone, so it holds without a battle too. */
  filterVelinYsquellTimelineCandidates(cards: Cards, fighter: unknown) {
    // `casts` tells whether the scene concerns this fighter, and `withholds` which cards it takes
    // from him. A fighter outside the scene keeps his whole list.
    const { casts, withholds } = HAND_SCENES.shadowUser;
    return casts(readResource(fighter))
      ? sift(cards, (read) => read.filter((card) => !withholds(card)))
      : listOf(cards);
  },

  // The battle given comes first, then the running one, then round 0. Unlike with `inBattle`, a
  // battle without `resourceState` is accepted, so there is an answer in any case.
  getDuelTechniqueHandWeightScale: (fighter: unknown, battle?: Battle) =>
    getDuelTechniqueHandWeightScale(
      readResource(fighter),
      battle ?? state.duelBattle ?? BEFORE_THE_FIRST_TURN,
    ),
  // Finds its battle in the same way as the scale above, so both go by the same one for the same
  // arguments. The score may be written as a text.
  applyDuelTechniqueHandWeightScale: (card: unknown, score: unknown, fighter: unknown, battle?: Battle) =>
    applyDuelTechniqueHandWeightScale(
      readCard(card),
      toNumber(score),
      readResource(fighter),
      battle ?? state.duelBattle ?? BEFORE_THE_FIRST_TURN,
    ),

  // Null for the cards becomes undefined, so the rule sees no difference between null and a list
  // that was left out.
  buildDuelHandCandidateCache: (given?: Battle, cards?: Cards) =>
    inBattle(given, (battle) => buildDuelHandCandidateCache(battle, cards ?? undefined)) ?? null,
  getDuelHandCandidateCache: (given?: Battle) => inBattle(given, getDuelHandCandidateCache) ?? null,
  getDuelHandCandidateById: (given: Battle, card: unknown) =>
    inBattle(given, (battle) => getDuelHandCandidateById(battle, readCardOrId(card))) ?? null,
  // Has no fallback: without a battle there is no cache to drop, and the answer is undefined.
  invalidateDuelHandCandidateCache: (given?: Battle) => inBattle(given, invalidateDuelHandCandidateCache),
  getDuelHandCandidateCacheStats,
};

/** In the order in which they are listed. */
const EXPORTS = [
  'getDuelHandRules',
  'initializeDuelHandState',
  'buildDuelHandCandidates',
  'pickDuelHandCandidates',
  'pickDuelDomainHandCandidates',
  'getDuelHandCardViewModel',
  'buildDuelCardViewModel',
  'applyDuelHandSelection',
  'getDuelSelectedHandActions',
  'canSelectDuelHandCandidate',
  'selectDuelHandCandidate',
  'unselectDuelHandCandidate',
  'discardDuelHandCandidate',
  'autoDiscardDuelHandOverflow',
  'isHandLimitExemptCard',
  'applyDuelSelectedHandActions',
  'consumeDuelResolvedHandActions',
  'resolveDuelHandTurn',
  'clearDuelSelectedHandActions',
  'pickDuelCpuHandActions',
  'getDuelActionApCost',
  'getDuelApState',
  'spendDuelAp',
  'resetDuelApForTurn',
  'getDuelCharacterCardRules',
  'buildDuelCharacterCardProfile',
  'getDuelCharacterArchetypes',
  'isDuelCardEligibleForCharacter',
  'isDuelActionEligibleForCharacter',
  'applyDuelCharacterCardWeights',
  'filterDuelHandCandidatesByCharacter',
  'filterMorvaneBurraskTimelineCandidates',
  'filterMorvaneBlimmerathTimelineCandidates',
  'filterVelinSelviqueSceneCandidates',
  'explainDuelCardIneligibility',
] as const;

/**
 * The exports are picked from `operations` by name, while the helpers are handed over whole.
 */
export const duelHand = createDuelFacade({
  namespace: 'VeskDuelHand',
  metadata: {
    version: '3.6-direct-runtime',
    layer: 'duel-hand',
    behavior: 'implementation',
    ownsBehavior: true,
    status: 'CANDIDATE',
  },
  manner: 'strict',
  exports: pickFields(operations, EXPORTS),
  helpers,
  dependencies: [
    'state',
    'getDuelHandRules',
    'getDuelCharacterCardRules',
    'getDuelBattle',
    'buildDuelActionPool',
    'pickDuelActionChoices',
    'getDuelCpuAction',
    'getDuelActionAvailability',
    'getDuelCardTemplateForAction',
    'buildDuelCardViewModel',
    'applyDuelActionEffect',
    'getDuelActionCost',
    'getDuelResourcePair',
    'clampDuelResource',
    'appendDuelActionLog',
    'recordDuelResourceChange',
  ],
});

/**
 * Serves cards and actions under two published names. It asks for the same decision as
 * `explainIneligibility`, so the yes or no and the reason agree for the same arguments.
 */
function isEligible(card: unknown, fighter: unknown, options?: HolderOptions): boolean {
  return getDuelCardEligibilityDecision(readCard(card), holderOf(fighter, options)).ok;
}

function explainIneligibility(card: unknown, fighter: unknown, options?: HolderOptions): string {
  return getDuelCardEligibilityDecision(readCard(card), holderOf(fighter, options)).reason;
}

/**
 * Finds the profile that cards are judged against: the caller's own first, then the effective one
 * in a battle, then the plain one of the fighter. `duelState` steps in only if `battle` is left
 * out; null for `battle` means none. The running battle is never looked up here, so a caller who
 * wants borrowed techniques counted has to name his battle.
 */
function holderOf(fighter: unknown, { profile, duelState, battle = duelState }: HolderOptions = {}) {
  if (profile) return profile;
  const actor = readResource(fighter);
  return battle
    ? buildDuelEffectiveCharacterCardProfile(actor, battle)
    : buildDuelCharacterCardProfile(actor);
}

/**
 * Makes a published filter out of a scene. It is called while `operations` is being built, which
 * works because function declarations are ready before the module's constants. The battle itself
 * is looked up only when the filter is used, and without one the cards come back as they were.
 */
function filterFor(scene: HandScene) {
  return (cards: Cards, fighter: unknown, given?: Battle) =>
    inBattle(given, (battle) =>
      sift(cards, (read) => filterBySceneRules(scene, read, readResource(fighter), battle)),
    ) ?? listOf(cards);
}

/** The filter judges cards that were read; the caller gets his own back, and his own list if it did not apply. */
function sift(cards: Cards, filter: (read: readonly HandCard[]) => readonly HandCard[]): readonly HandCard[] {
  // The read copies keep the places of the caller's cards, which is what leads back from a copy to
  // its original. If the filter keeps the first and third of three copies, the caller gets his own
  // first and third card.
  const given = listOf(cards);
  const read = given.map(readCard);
  const kept = filter(read);
  // Copies are matched by identity, so a filter has to give back the objects it got. A card it
  // made anew is not found, and is then returned itself. Handing back the very list it received is
  // how a filter says that it did not apply.
  return kept === read ? given : kept.map((card) => given[read.indexOf(card)] ?? card);
}
