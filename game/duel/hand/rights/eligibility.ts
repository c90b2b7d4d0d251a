// The one gate of ownership. The pool may offer a fighter another's technique, or a card that his body cannot use;
// here it is refused, with a sentence for the player.
import { isVerifiedYsmeerArsenalOwnershipBypass } from '../../actions/arsenal.ts';
import { isCursedTechniqueAction } from '../../constitutions/actions.ts';
import { buildDuelEffectiveCharacterCardProfile } from '../../fighters/card-profile.ts';
import { readCharacterCardRules } from '../../fighters/character-rules.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { askScenarios } from '../../scenario.ts';
import type {
  CharacterCardProfile,
  DuelBattle,
  DuelResource,
  FilteredCardRecord,
  HandCard,
} from '../../types.ts';
import { type CharacterRulePolicy, getCharacterRuleAllowDeny, oncePerHolding, sharesAny } from './policy.ts';
import { type CardRuleSnapshot, getCandidateCardRuleSnapshot } from './snapshot.ts';

/** Rules that are switched off allow everything, and look at neither card nor fighter. */
export interface CardEligibilityDecision {
  ok: boolean;
  reason: string;
  /**
   * This and the snapshot are missing only when the rules are switched off, so a reader must allow
   * for that even when `ok` is true.
   */
  profile?: CharacterCardProfile;
  snapshot?: CardRuleSnapshot;
}

/**
 * The limit is for the record, not for the filter: of 50 refused cards 40 are written down, and
 * all 50 are dropped.
 */
const REMEMBERED_REFUSALS = 40;

/** For a fighter in a battle the profile is his effective one, which holds what he has borrowed. */
export function getDuelCardEligibilityDecision(
  card: HandCard,
  profile: CharacterCardProfile,
): CardEligibilityDecision {
  if (!readCharacterCardRules().defaults.enabled) return { ok: true, reason: '' };
  const snapshot = getCandidateCardRuleSnapshot(card);
  const reason = findRefusal(card, snapshot, profile);
  return { ok: reason === '', reason, profile, snapshot };
}

/** Empty for a card that he may hold. */
export function explainDuelCardIneligibility(
  card: HandCard,
  actor: DuelResource,
  battle: DuelBattle,
): string {
  // A lent card is let through before any profile is built, so none of the checks below can refuse
  // it, not even the one on the fighter's body.
  if (isLent(card, actor, battle)) return '';
  return getDuelCardEligibilityDecision(card, buildDuelEffectiveCharacterCardProfile(actor, battle)).reason;
}

export function isStrictHandCandidateEligible(
  card: HandCard,
  actor: DuelResource,
  battle: DuelBattle,
): boolean {
  return explainDuelCardIneligibility(card, actor, battle) === '';
}

/** The battle keeps the first refusals, for whoever wonders where a card went. */
export function filterDuelHandCandidatesByCharacter<Card extends HandCard>(
  cards: readonly Card[],
  actor: DuelResource,
  battle: DuelBattle,
): readonly Card[] {
  // With the rules off the caller gets its own array back, and the battle's record of earlier
  // refusals stays as it was.
  if (!readCharacterCardRules().defaults.enabled) return cards;
  // One profile serves the whole list, which also lets the remembered answers in `judgeByFamily`
  // be found again for it.
  const profile = buildDuelEffectiveCharacterCardProfile(actor, battle);
  const { characterId, archetypes } = profile;
  const refused: FilteredCardRecord[] = [];
  const eligible = cards.filter((card) => {
    const snapshot = getCandidateCardRuleSnapshot(card);
    const reason = findRefusal(card, snapshot, profile);
    if (reason && refused.length < REMEMBERED_REFUSALS)
      refused.push({ actionId: snapshot.actionId, label: snapshot.label, reason, characterId, archetypes });
    return !reason;
  });
  // This side's record is replaced on each run, by an empty list if nothing was refused; the other
  // side's is carried over.
  battle.characterCardFilterDebug = { ...battle.characterCardFilterDebug, [actor.side]: refused };
  return eligible;
}

/** A scene may lend the player a card that no fighter's rules know. */
function isLent(card: HandCard, { side }: DuelResource, battle: DuelBattle): boolean {
  // Only the left side can be lent a card, and only a plain `true` counts, so a scene without
  // `lendsCard` lends nothing.
  return side === 'left' && askScenarios((scenario) => scenario.lendsCard?.(battle, card)) === true;
}

/** A team may hold what either of its members may. */
function findRefusal(card: HandCard, snapshot: CardRuleSnapshot, profile: CharacterCardProfile): string {
  // The profile as a whole is judged first, and its reason is the one told. Members can only lift
  // that refusal, never add one, and without members it stands.
  const refusal = findOwnRefusal(card, snapshot, profile);
  const isMembers = profile.teamMembers.some((member) => findOwnRefusal(card, snapshot, member) === '');
  return isMembers ? '' : refusal;
}

function findOwnRefusal(card: HandCard, snapshot: CardRuleSnapshot, profile: CharacterCardProfile): string {
  const action = getDuelActionEntry(card);
  // This comes before ownership is looked at, so neither the arsenal bypass nor a forced card gets
  // round it. Both halves are needed: such a body may still hold cards that are not cursed
  // techniques.
  if (
    profile.specialConstitutions.includes('physical_heavenly_restriction') &&
    isCursedTechniqueAction(action)
  )
    return '零咒力之躯已从发牌池移除全部咒力与生得术式牌';
  // The bypass is judged by the action, which the remembered answers do not know, so it runs the
  // checks afresh and treats the card as owned.
  return isVerifiedYsmeerArsenalOwnershipBypass(action)
    ? runChecks(snapshot, profile, true)
    : judgeByFamily(snapshot, profile);
}

/**
 * The answer is kept for this snapshot and profile, so it may depend on nothing else. A card
 * counts as owned when its technique family is among the fighter's.
 */
const judgeByFamily = oncePerHolding((card, profile) =>
  runChecks(card, profile, profile.techniqueFamilies.includes(card.sourceTechniqueFamily)),
);

function runChecks(card: CardRuleSnapshot, profile: CharacterCardProfile, isOwned: boolean): string {
  const policy = getCharacterRuleAllowDeny(profile);
  const waivers = { owned: isOwned, forced: policy.forceAllowSourceActionIds.includes(card.actionId) };
  // A waiver skips a check only if that check names it, and the search stops at the first refusal.
  // Moving an entry in `CHECKS` can therefore change the reason that the player reads.
  const failed = CHECKS.find(
    ({ unless, refuses }) => !(unless && waivers[unless]) && refuses(card, profile, policy),
  );
  return failed?.reason ?? '';
}

interface Check {
  reason: string;
  /** It is not asked of a card that is provably his, or of one that his rules force on him. */
  unless?: 'owned' | 'forced';
  refuses(card: CardRuleSnapshot, profile: CharacterCardProfile, policy: CharacterRulePolicy): boolean;
}

/** In this order; the first that refuses is told. */
const CHECKS: readonly Check[] = [
  {
    reason: '简易领域与duv简易领域候选互斥显示',
    unless: 'forced',
    // The sword form is looked for in three places, since any one of them may name it. A fighter
    // who has both forms is not refused here.
    refuses: (card, { explicitSpecialHandTags: own }) =>
      own.includes('simple_domain') &&
      !own.includes('simple_domain_sword') &&
      [...card.specialHandTags, ...card.tags, card.sourceTechniqueFamily].includes('simple_domain_sword'),
  },
  {
    reason: '不符合当前角色特性',
    // With no waiver named, this is asked of every card that gets this far: an id that is both
    // forced and denied is refused.
    refuses: (card, _, policy) => policy.forceDenySourceActionIds.includes(card.actionId),
  },
  {
    reason: '特殊手札缺少 sourceTechniqueFamily，禁止隐式发放',
    unless: 'owned',
    refuses: (card) => card.specialHandCandidate && card.specialHandTags.length === 0,
  },
  {
    reason: 'sourceTechniqueFamily 未精确命中角色 techniqueFamilies',
    unless: 'owned',
    // The check above has already taken the cards without special tags, so this reason is told for
    // those that have some. Together the two refuse every special candidate that is not owned.
    refuses: (card) => card.specialHandCandidate,
  },
  {
    reason: '需要对应专属术式原型',
    unless: 'owned',
    refuses: (card, { archetypes }) => isForOthers(card.boundArchetypes, archetypes),
  },
  {
    reason: '需要指定角色专属术式',
    unless: 'owned',
    // The card may name its owner by any of three names, and one match is enough.
    refuses: (card, { characterId, ruleId, displayName }) =>
      isForOthers(card.exclusiveToCharacters, [characterId, ruleId, displayName]),
  },
  {
    reason: '需要对应角色形态',
    unless: 'owned',
    refuses: (card, { variants }) => isForOthers(card.exclusiveToVariants, variants),
  },
  {
    reason: '需要对应角色原型',
    unless: 'owned',
    refuses: (card, { archetypes }) => isForOthers(card.exclusiveToArchetypes, archetypes),
  },
  {
    reason: '当前角色原型禁止此卡',
    unless: 'forced',
    // Owning the card is no excuse here, only being forced is; the same goes for the two checks on
    // traits.
    refuses: (card, { archetypes }) => sharesAny(card.forbiddenArchetypes, archetypes),
  },
  {
    reason: '当前角色不能使用该卡牌类型',
    unless: 'owned',
    refuses: (card, _, policy) => policy.denyCardTypes.includes(card.cardType),
  },
  {
    reason: '标签不符合当前角色特性',
    unless: 'owned',
    refuses: (card, _, policy) => sharesAny(card.tags, policy.denyTags),
  },
  {
    reason: '缺少必要角色特质',
    unless: 'forced',
    // A card that requires no traits passes, as `every` is true for an empty list.
    refuses: (card, profile) => !card.requiredTraits.every((trait) => hasTrait(profile, trait)),
  },
  {
    reason: '角色特质与此卡冲突',
    unless: 'forced',
    refuses: (card, profile) => card.forbiddenTraits.some((trait) => hasTrait(profile, trait)),
  },
  { reason: '需要正常咒力流动', unless: 'owned', refuses: (card, { hasCe }) => card.requiresCe && !hasCe },
  {
    reason: '需要生得术式',
    unless: 'owned',
    refuses: (card, profile) => card.requiresInnateTechnique && !profile.hasInnateTechnique,
  },
  {
    reason: '需要领域能力',
    unless: 'owned',
    refuses: (card, profile) => card.requiresDomainAccess && !profile.hasDomainAccess,
  },
  {
    reason: '需要咒具适性或咒具状态',
    unless: 'owned',
    refuses: (card, profile) => card.requiresCursedTool && !profile.usesCursedTools,
  },
  {
    reason: '仅零咒力个体可用',
    unless: 'owned',
    refuses: (card, profile) => card.requiresZeroCe && !profile.isZeroCe,
  },
];

/**
 * An empty list of owners leaves the card open to everyone. Once it names somebody, a fighter with
 * nothing in common is refused, and so is one whose own list is empty.
 */
function isForOthers(owners: readonly string[], own: readonly string[]): boolean {
  return owners.length > 0 && !sharesAny(owners, own);
}

/**
 * A card's trait may also be the name of an archetype or a technique family, so a new trait that
 * shares such a name would match those fighters too.
 */
function hasTrait({ traits, archetypes, techniqueFamilies }: CharacterCardProfile, trait: string): boolean {
  return traits.includes(trait) || archetypes.includes(trait) || techniqueFamilies.includes(trait);
}
