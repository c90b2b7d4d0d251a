// What a card itself demands of the moment: a wound, an open domain, the right answer to the opponent's.
import { isBoundToOwnDomain } from '../actions/kinds.ts';
import {
  describeResponses,
  hasDuelDomainCounterAccess,
  isDuelDomainActivationAction,
  isDuelOpponentDomainThreat,
  listDomainAnswers,
} from '../domains/responses.ts';
import { hasDuelMissingHp } from '../field/units.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../resources/log.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { isActorUnderHardClosePressure } from '../techniques/extinguishment.ts';
import type { ActionRequirements, DomainResponseId, DomainResponseProfile, DuelAction } from '../types.ts';
import { type Check, type Request, refuse } from './check.ts';

/**
 * Said in two cases: by the plain demand for an opponent's domain, and by demandAnswer for an
 * answer that the fighter has while nothing calls for it.
 */
const NO_DOMAIN_TO_ANSWER = '对方未展开领域';
const HAS_BETTER_ANSWER = '已有更合适的领域应对';

/**
 * Handed to findRefusal, a list yields the first reason it meets, so the order here decides which
 * sentence is read when several demands fail. The helpers below are function declarations and can
 * be called while this array is being built; as const arrows they would throw here. domainActive
 * has three states: true wants the domain open, false wants it closed, absent does not care. That
 * is why it goes through refuse and not through demand.
 */
export const REQUIREMENT_CHECKS: readonly Check[] = [
  demand(
    'blocksOnHardClosePressure',
    '被强近身压制，暂时无法完整调用该手段',
    ({ actor }) => !isActorUnderHardClosePressure(actor),
  ),
  demand('requiresMissingHp', '当前没有需要反转治疗的伤势', ({ actor }) => hasDuelMissingHp(actor)),
  refuse(
    '当前未展开领域',
    ({ action, actor }) =>
      !actor.domain.active && (action.requirements?.domainActive === true || isDomainLockedAction(action)),
  ),
  refuse(
    '领域已展开',
    ({ action, actor }) => actor.domain.active && action.requirements?.domainActive === false,
  ),
  refuse(
    '当前角色不具备领域条件',
    (request) => needsOwnDomain(request.action) && !responsesOf(request).canExpandDomain,
  ),
  demand(
    'opponentDomainActive',
    NO_DOMAIN_TO_ANSWER,
    ({ action, opponent, battle }) =>
      isDuelOpponentDomainThreat(opponent, battle) || DUEL_DOMAIN_RESPONSE_ACTION_IDS.has(action.id),
  ),
  demandAnswer('requiresDomainClash', 'domain_clash', '缺少真正领域对抗条件'),
  demandAnswer('requiresSimpleDomain', 'simple_domain_guard', '缺少简易领域防线'),
  demandAnswer('requiresHollowWickerBasket', 'hollow_wicker_basket_guard', '缺少dudi'),
  demandAnswer('requiresFallingBlossomEmotion', 'falling_blossom_emotion', '缺少vize'),
  demandAnswer('requiresZeroCeBypass', 'zero_ce_domain_bypass', '不具备零咒力必中规避'),
  demandAnswer('requiresNoDomainResponse', 'domain_survival_guard', HAS_BETTER_ANSWER),
  demand('requiresDomainCounter', '缺少领域对抗手段', ({ actor, battle }) =>
    hasDuelDomainCounterAccess(battle[actor.side]),
  ),
  demand('blocksOnTechniqueImbalance', '术式烧断中', ({ actor }) =>
    ['techniqueImbalance', 'techniqueBurnout'].every((id) => getDuelStatusEffectValue(actor, id) <= 0),
  ),
];

/**
 * Binds only a card that sets the requirement to something truthy. With requiresMissingHp true and
 * no wound the reason comes back; with the field absent or false the card passes whatever the
 * state of the fighter.
 */
function demand(
  requirement: keyof ActionRequirements,
  reason: string,
  isMet: (request: Request) => boolean,
): Check {
  // The requirement is read first, so isMet is not run for cards that do not ask for it.
  return refuse(reason, (request) => request.action.requirements?.[requirement] && !isMet(request));
}

/** Only the best answer may be given. Whoever has this one all the same is not told that he lacks it. */
function demandAnswer(
  requirement: keyof ActionRequirements,
  answer: DomainResponseId,
  lacking: string,
): Check {
  // Three outcomes for a card that demands the answer: allowed now, so it passes; not among the
  // fighter's answers at all, so he lacks it; known but not allowed, where the reason depends on
  // whether a domain threatens.
  return (request) => {
    const { action, actor, opponent, battle } = request;
    const isAllowed = responsesOf(request).allowedDomainResponseActions.includes(answer);
    if (!action.requirements?.[requirement] || isAllowed) return undefined;
    // The known list is drawn up without regard to any threat. Testing it before the threat keeps
    // "lacking" for fighters who really do not have the answer.
    if (!readResponses(battle[actor.side]).known.includes(answer)) return lacking;
    return isDuelOpponentDomainThreat(opponent, battle) ? HAS_BETTER_ANSWER : NO_DOMAIN_TO_ANSWER;
  };
}

/**
 * The threat is judged anew for each request, because it depends on the opponent and the battle;
 * only the choice between the two ready profiles is made here.
 */
function responsesOf({ actor, opponent, battle }: Request): DomainResponseProfile {
  const { calm, threatened } = readResponses(battle[actor.side]);
  return isDuelOpponentDomainThreat(opponent, battle) ? threatened : calm;
}

/**
 * This function sees the fighter alone and cannot know whether he is threatened. It therefore
 * describes both cases and leaves the choice to responsesOf. Nothing that changes with the battle
 * belongs in here.
 */
const readResponses = oncePerFighter((fighter) => ({
  calm: describeResponses(fighter, false),
  threatened: describeResponses(fighter, true),
  known: listDomainAnswers(fighter),
}));

/**
 * One of the three signs is enough, and the card is then refused to whoever cannot expand a
 * domain, even if it states no requirement itself.
 */
function needsOwnDomain(action: DuelAction): boolean {
  return (
    isDuelDomainActivationAction(action) ||
    action.id === 'card_domain_expand' ||
    Boolean(action.requirements?.requiresDomainAccess)
  );
}

/**
 * A card that opens the domain is left out. Otherwise it would be refused because the domain it is
 * meant to open is not open yet.
 */
function isDomainLockedAction(action: DuelAction): boolean {
  return isBoundToOwnDomain(action) && !isDuelDomainActivationAction(action);
}
