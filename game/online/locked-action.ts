// One card of a locked plan, as it travels: which card it is, what it costs, and how it looked in its player's hand.
import { isGiven, isRecord, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { memberOf } from '../base/lists.ts';
import { toNumber } from '../base/numbers.ts';
import { PASS_ACTION_IDS } from '../duel/actions/kinds.ts';
import { readCard } from '../duel/facades/door.ts';
import { INITIATIVE_INVESTMENTS } from '../duel/tactics/initiative.ts';
import type { HeldCard } from '../duel/types.ts';
import { firstText } from '../login-card/fields.ts';
import { DUEL_CARD_SKINS, DUEL_THEMES, type DuelVisualSettings } from '../state/settings.ts';
import { PASS_TURN_ACTION_ID } from './constants.ts';
import { cutText, normalizeFlatCeCost, normalizeStringArray } from './fields.ts';
import { redactSecrets } from './redaction.ts';

/**
 * Turns whatever was sent as a plan into at most eight actions of one fixed form. Each entry is
 * read from its outer fields and from the card nested in it, with texts cut and defaults filled
 * in. A plan with nothing in it can be replaced by a pass, and the side's bid and tactic are then
 * stamped on every card. The check for instances is a separate step that throws, so it belongs
 * after normalizing and before submission.
 */
const PLAN_LIMIT = 8;

/** A pass has no instance, look or marks. */
export interface OnlineLockedAction extends Partial<CardLook & CardMarks & TurnMetadata> {
  actionId: string;
  /**
   * Read from a sent card it is an empty string when none was given, so test whether it is filled,
   * not whether it is there.
   */
  cardInstanceId?: string;
  displayName: string;
  cardType: string;
  apCost: number;
  ceCost: number;
  selectedRound: number;
  action: HeldCard & Partial<TurnMetadata>;
  source: 'player_locked_action' | 'player_pass_turn';
}

/** What a side chose for the turn besides its cards. Every card of the plan repeats it. */
export interface TurnMetadata {
  initiativeInvestment: number;
  /** As it was sent: it may name no tactic. */
  tacticId: string;
}

interface CardLook {
  skinCategory: string;
  cardSkinCategory: string;
  cardSkin: string;
  visualCardSkin: string;
  /**
   * Null when the settings say nothing beyond the defaults.
   */
  visualSettings: DuelVisualSettingsSnapshot | null;
}

type CardMarks = Record<'tags' | 'uiTags' | 'specialHandTags', string[]> &
  Record<'domainHand' | 'domainSpecific' | 'specialHandCard' | 'techniqueFeatureHand', boolean> &
  Record<'customDuel' | 'customCard' | 'customBattleCard', boolean>;

export interface DuelVisualSettingsSnapshot {
  cardSkin: DuelVisualSettings['cardSkin'] | '';
  theme: DuelVisualSettings['theme'] | '';
  compactCards: boolean;
  liteMode: boolean;
  /** Another player's skin file. Whoever paints with it checks its colours first. */
  customSkin: JsonRecord | null;
}

export function normalizeActions(actions: unknown): OnlineLockedAction[] {
  // Cut before reading, so entries past the eighth are not looked at. An entry that is no record
  // still takes its place and gets a name made from its position.
  return listOf(actions).slice(0, PLAN_LIMIT).map(recordOf).map(readLockedAction);
}

/** A plan that is never empty, with the side's bid and tactic on each of its cards. */
export function normalizeActionsOrPass(actions: unknown, metadata?: TurnMetadata): OnlineLockedAction[] {
  const locked = normalizeActions(actions);
  const plan = locked.length > 0 ? locked : [createPassTurnAction()];
  // The metadata goes on the entry and on its inner action, since either may be read, and it
  // overrides what a card claimed for itself. Without metadata the spreads add nothing.
  return plan.map((entry) => ({ ...entry, ...metadata, action: { ...entry.action, ...metadata } }));
}

export function createPassTurnAction(): OnlineLockedAction {
  const label = '本回合待机';
  // Built anew on each call, so changing one pass leaves the others alone. Its id is what marks it
  // as a pass for the checks below.
  return {
    actionId: PASS_TURN_ACTION_ID,
    displayName: label,
    cardType: 'pass',
    apCost: 0,
    ceCost: 0,
    selectedRound: 0,
    action: {
      id: PASS_TURN_ACTION_ID,
      label,
      name: label,
      type: 'pass',
      cardType: 'pass',
      risk: 'low',
      costCe: 0,
      ceCost: 0,
      apCost: 0,
      effects: {},
      description: '无法或不选择手札时，保守待机并推进联机回合。',
    },
    source: 'player_pass_turn',
  };
}

export const isPassAction = ({ actionId }: OnlineLockedAction): boolean => PASS_ACTION_IDS.has(actionId);

/** A server finds a card in the hand by its instance, and by nothing else. Whoever asks may name it on the action. */
export function validateAuthoritativeActionInstances(plan: OnlineLockedAction[]): OnlineLockedAction[] {
  // Stops at the first card that has an instance neither on the entry nor on its action. Passes
  // are exempt, as they are not held in a hand. A plan that passes is returned as the same array,
  // unchanged.
  for (const entry of plan.map(recordOf)) {
    const action = recordOf(entry.action);
    const id = firstText(entry.actionId, entry.id, action.id);
    if (!PASS_ACTION_IDS.has(id) && !entry.cardInstanceId && !action.cardInstanceId)
      throw new Error(`${id || 'unknown action'}: cardInstanceId required before authoritative submission`);
  }
  return plan;
}

export function normalizeVisualSettingsSnapshot(value: unknown): DuelVisualSettingsSnapshot | null {
  const sent = recordOf(value);
  const look: DuelVisualSettingsSnapshot = {
    cardSkin: memberOf(DUEL_CARD_SKINS, sent.cardSkin) ?? '',
    theme: memberOf(DUEL_THEMES, sent.theme) ?? '',
    compactCards: Boolean(sent.compactCards),
    liteMode: Boolean(sent.liteMode),
    customSkin: isRecord(sent.customSkin) ? redactSecrets(sent.customSkin) : null,
  };
  // Empty strings, false and null all count as nothing said. An unlisted theme with everything
  // else unset gives null, while compactCards alone is enough to keep the record.
  return Object.values(look).some(Boolean) ? look : null;
}

type Sent = Readonly<JsonRecord>;

function readLockedAction(entry: Sent, index: number): OnlineLockedAction {
  // The card may be nested under either name. If neither holds a record, the entry is flat and
  // serves as its own action.
  const action = [entry.action, entry.actionSnapshot].find(isRecord) ?? entry;
  // The entry wins unless its field is null or undefined, so an apCost of 0 there beats a 2 on the
  // action.
  const given = (field: string): unknown => entry[field] ?? action[field];
  // Here either one is enough: false on the entry and true on the action gives true.
  const isSet = (field: string): boolean => Boolean(entry[field] || action[field]);
  // Counted from 1 for the fallback names, so a first card without any id becomes action_1.
  const place = index + 1;
  // A bid that is not among INITIATIVE_INVESTMENTS becomes 0, whereas a tactic is only cut to
  // length. The inner action goes through redactSecrets before readCard sees it.
  return {
    actionId: cutText(120, entry.actionId, entry.id, action.id, action.cardId, `action_${place}`),
    cardInstanceId: cutText(220, entry.cardInstanceId, action.cardInstanceId),
    displayName: cutText(
      80,
      entry.displayName,
      entry.label,
      action.label,
      action.name,
      entry.actionId,
      `手札 ${place}`,
    ),
    cardType: cutText(40, entry.cardType, action.cardType, action.type),
    apCost: toNumber(given('apCost')),
    ceCost: readCeCost(entry, action),
    selectedRound: toNumber(entry.selectedRound || action.selectedRound),
    ...readLook(entry, action),
    tags: normalizeStringArray(given('tags')),
    uiTags: normalizeStringArray(given('uiTags')),
    specialHandTags: normalizeStringArray(given('specialHandTags')),
    domainHand: isSet('domainHand'),
    domainSpecific: isSet('domainSpecific'),
    specialHandCard: isSet('specialHandCard'),
    techniqueFeatureHand: isSet('techniqueFeatureHand'),
    initiativeInvestment: memberOf(INITIATIVE_INVESTMENTS, toNumber(given('initiativeInvestment'))) ?? 0,
    tacticId: cutText(40, entry.tacticId, action.tacticId, 'balanced'),
    customDuel: isSet('customDuel'),
    customCard: isSet('customCard'),
    customBattleCard: isSet('customBattleCard'),
    action: readCard(redactSecrets(action)),
    source: 'player_locked_action',
  };
}

function readCeCost(entry: Sent, action: Sent): number {
  const { ce, flatCe } = recordOf(action.cost);
  // The entry's own prices go before the action's, and the first one given decides alone. With
  // costCe 15 on the entry and ceCost 20 on the action the result is 15; a price sent as a record
  // with flat 12 is unpacked to 12.
  const ofEntry = [entry.ceCost, entry.costCe, recordOf(entry.cost).ce];
  return normalizeFlatCeCost(
    [...ofEntry, action.ceCost, action.costCe, action.baseCeCost, ce, flatCe].find(isGiven),
  );
}

function readLook(entry: Sent, action: Sent): CardLook {
  // One whole set of settings is chosen, the entry's if there is one; the two are not merged.
  const visualSettings = normalizeVisualSettingsSnapshot(entry.visualSettings || action.visualSettings);
  // Each pair of names fills in for the other, so a card sent with cardSkin alone ends up with the
  // same visualCardSkin. The entry's two names are tried before the action's, and the skin from
  // the settings comes last.
  const named = (name: string, otherName: string, otherwise = ''): string =>
    cutText(40, entry[name], entry[otherName], action[name], action[otherName], otherwise);
  return {
    skinCategory: named('skinCategory', 'cardSkinCategory'),
    cardSkinCategory: named('cardSkinCategory', 'skinCategory'),
    cardSkin: named('cardSkin', 'visualCardSkin', visualSettings?.cardSkin),
    visualCardSkin: named('visualCardSkin', 'cardSkin', visualSettings?.cardSkin),
    visualSettings,
  };
}
