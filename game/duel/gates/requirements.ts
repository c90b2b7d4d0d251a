// What a card itself demands of the moment: a wound, an open domain, the right answer to the opponent's.
import { isBoundToOwnDomain } from '../actions/kinds.ts';
import {
  describeResponses,
  hasDuelDomainCounterAccess,
  isDuelDomainActivationAction,
  isDuelOpponentDomainThreat,
} from '../domains/responses.ts';
import { hasDuelMissingHp } from '../field/units.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../resources/log.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { isActorUnderHardClosePressure } from '../techniques/extinguishment.ts';
import type { ActionRequirements, DomainResponseId, DomainResponseProfile, DuelAction } from '../types.ts';
import { type Check, type Request, refuse } from './check.ts';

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
    '对方未展开领域',
    ({ action, opponent, battle }) =>
      isDuelOpponentDomainThreat(opponent, battle) || DUEL_DOMAIN_RESPONSE_ACTION_IDS.has(action.id),
  ),
  demand('requiresDomainClash', '缺少真正领域对抗条件', answersWith('domain_clash')),
  demand('requiresSimpleDomain', '缺少简易领域防线', answersWith('simple_domain_guard')),
  demand('requiresHollowWickerBasket', '缺少dudi', answersWith('hollow_wicker_basket_guard')),
  demand('requiresFallingBlossomEmotion', '缺少vize', answersWith('falling_blossom_emotion')),
  demand('requiresZeroCeBypass', '不具备零咒力必中规避', answersWith('zero_ce_domain_bypass')),
  demand('requiresNoDomainResponse', '已有更合适的领域应对', answersWith('domain_survival_guard')),
  demand('requiresDomainCounter', '缺少领域对抗手段', ({ actor, battle }) =>
    hasDuelDomainCounterAccess(battle[actor.side]),
  ),
  demand('blocksOnTechniqueImbalance', '术式烧断中', ({ actor }) =>
    ['techniqueImbalance', 'techniqueBurnout'].every((id) => getDuelStatusEffectValue(actor, id) <= 0),
  ),
];

function demand(
  requirement: keyof ActionRequirements,
  reason: string,
  isMet: (request: Request) => boolean,
): Check {
  return refuse(reason, (request) => request.action.requirements?.[requirement] && !isMet(request));
}

function answersWith(answer: DomainResponseId): (request: Request) => boolean {
  return (request) => responsesOf(request).allowedDomainResponseActions.includes(answer);
}

function responsesOf({ actor, opponent, battle }: Request): DomainResponseProfile {
  const { calm, threatened } = readResponses(battle[actor.side]);
  return isDuelOpponentDomainThreat(opponent, battle) ? threatened : calm;
}

const readResponses = oncePerFighter((fighter) => ({
  calm: describeResponses(fighter, false),
  threatened: describeResponses(fighter, true),
}));

function needsOwnDomain(action: DuelAction): boolean {
  return (
    isDuelDomainActivationAction(action) ||
    action.id === 'card_domain_expand' ||
    Boolean(action.requirements?.requiresDomainAccess)
  );
}

function isDomainLockedAction(action: DuelAction): boolean {
  return isBoundToOwnDomain(action) && !isDuelDomainActivationAction(action);
}
