// What the feedback package tells of a battle. Each summary is a fresh record, and looking changes nothing.
import { isRecord } from '../../base/json.ts';
import { summarizeDomain, summarizeResource } from '../battle/final-snapshot.ts';
import { getDuelCardTemplateForAction } from '../cards/templates.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { peekDuelApState } from '../hand/state/action-points.ts';
import { getActionId, getDuelActionEntry } from '../hand-card.ts';
import {
  DUEL_SIDES,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type HeldCard,
} from '../types.ts';

/**
 * The limit on statuses holds for each side, and those on list items and record keys hold anew at
 * each level of a copied value.
 */
const MOST = { statuses: 12, candidates: 8, logLines: 30, templates: 20, listItems: 20, recordKeys: 40 };

export function summarizeDuelFeedbackResources({ resourceState }: DuelBattle) {
  return { left: summarizeSide(resourceState.p1), right: summarizeSide(resourceState.p2) };
}

/**
 * The counts cover all candidates, while the list stops at eight. With 6 hand cards and 4 domain
 * cards, candidateCount is 10, domainCandidateCount 4, and the list holds the 6 and the first 2.
 * The AP states are spread into new records, so the package does not share them with the battle.
 */
export function summarizeDuelFeedbackHandState(battle: DuelBattle) {
  const candidates = listCandidates(battle);
  return {
    actionRound: battle.actionRound,
    leftAp: { ...peekDuelApState(battle, 'left') },
    rightAp: { ...peekDuelApState(battle, 'right') },
    candidateCount: candidates.length,
    domainCandidateCount: battle.domainHandCandidates.length,
    candidates: candidates.slice(0, MOST.candidates).map(summarizeCandidate),
  };
}

/**
 * The order starts again at 1 for each side, and the sides follow in the order in which they were
 * asked for.
 */
export function summarizePicks(battle: DuelBattle, sides: readonly DuelSide[]) {
  return sides.flatMap((side) =>
    getDuelSelectedHandActions(battle, side).map(({ actionId, label, apCost, ceCost, status }, index) => ({
      side,
      order: index + 1,
      actionId,
      label: label || actionId,
      apCost,
      ceCost,
      status: status || 'CANDIDATE',
    })),
  );
}

export function summarizeDomains({ domainSubPhase, resourceState }: DuelBattle) {
  return {
    subPhaseType: domainSubPhase?.type ?? '',
    subPhaseOwner: domainSubPhase?.owner ?? '',
    subPhaseStatus: domainSubPhase?.trialStatus ?? '',
    leftDomain: summarizeDomain(resourceState.p1),
    rightDomain: summarizeDomain(resourceState.p2),
  };
}

/** The newest changes of the resources; the rounds' own lines follow while there is room. */
export function summarizeLogs({ resourceState, log }: DuelBattle) {
  // With 22 resource changes, 8 round lines still fit; with 30 or more, none do. Only entries that
  // carry a type show one, and the others get an empty text.
  return [...resourceState.residualLog, ...log].slice(0, MOST.logLines).map((entry) => ({
    round: entry.round,
    type: 'type' in entry ? entry.type : '',
    title: entry.title,
    detail: entry.detail,
  }));
}

/** Of the cards on offer and of both sides' picks, each once. */
export function summarizeDuelFeedbackCardTemplatesUsed(battle: DuelBattle) {
  const picks = DUEL_SIDES.flatMap((side) => getDuelSelectedHandActions(battle, side)).map(
    getDuelActionEntry,
  );
  // The key joins card and action, so two actions that resolve to the same card are both listed,
  // while a picked card that is still on offer appears once. Repeats go before the cut and take up
  // no places.
  const templates = [...listCandidates(battle), ...picks].map((action) => {
    const { cardId, actionId, cardType, rarity, status } = getDuelCardTemplateForAction(action);
    return [`${cardId}|${action.id}`, { cardId, actionId, cardType, rarity, status }] as const;
  });
  return [...new Map(templates).values()].slice(0, MOST.templates);
}

/** A copy that is neither too long nor too deep to read. */
export function sanitizePlain(value: unknown, depth: number): unknown {
  // Plain values pass at any depth; the depth is spent only on lists and records.
  if (!isRecord(value) && !Array.isArray(value)) return value;
  // At the limit a list also becomes an empty record. With depth 1, { a: { b: 1 } } gives { a: {}
  // }. This also ends the walk through a value that contains itself.
  if (depth <= 0) return {};
  if (Array.isArray(value))
    return value.slice(0, MOST.listItems).map((item) => sanitizePlain(item, depth - 1));
  // Undefined members and functions are dropped before the cut, so they use up none of the forty
  // places.
  const members = Object.entries(value)
    .filter(([, member]) => member !== undefined && typeof member !== 'function')
    .slice(0, MOST.recordKeys);
  return Object.fromEntries(members.map(([key, member]) => [key, sanitizePlain(member, depth - 1)]));
}

function summarizeSide(resource: DuelResource) {
  const statusEffects = resource.statusEffects
    .slice(0, MOST.statuses)
    .map(({ id, label, value = 0 }) => ({ id, label: label || id, value }));
  // The shortened list comes last so that it wins over a member of the same name in the general
  // summary.
  return { ...summarizeResource(resource), statusEffects };
}

/**
 * The hand candidates count only while there are no action choices; the two are never mixed.
 * Domain candidates follow in either case, and so are the first to be lost to a limit.
 */
function listCandidates({ actionChoices, handCandidates, domainHandCandidates }: DuelBattle): DuelAction[] {
  const hand = actionChoices.length > 0 ? actionChoices : handCandidates;
  return [...hand, ...domainHandCandidates].map(getDuelActionEntry);
}

function summarizeCandidate(action: HeldCard) {
  // A cost of 0 is kept as given, and costCe is read only where ceCost is absent.
  return {
    actionId: getActionId(action),
    label: action.label ?? '',
    apCost: action.apCost ?? 0,
    ceCost: action.ceCost ?? action.costCe ?? 0,
    risk: action.risk ?? '',
    status: action.status || 'CANDIDATE',
    cardId: action.cardId ?? '',
  };
}
