// One flat record with everything that a hand shows of a card.
import { getDuelActionEntry } from '../../hand-card.ts';
import type { HandCard } from '../../types.ts';
import { getDuelCardScalingProfile } from '../card-facts.ts';
import { getDuelCardCopyForAction, mergeDuelCardTemplateWithCopy, normalizeDisplayTags } from '../copy.ts';
import {
  AVAILABLE_MESSAGE,
  getDuelCardAvailabilityMessage,
  getDuelCardRarityLabel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
} from '../labels.ts';
import type { DuelCardCeCostPreview } from '../numbers/ce-cost.ts';
import { explainCard, previewNumbers } from '../previews/effect-preview.ts';
import type { DuelCardNumericPreview } from '../previews/numeric-preview.ts';
import { addPreviewLine, cleanPreviewLines, isReadablePreviewText } from '../previews/preview-text.ts';
import { distinctTexts } from '../reading.ts';
import { getDuelCardTemplateForAction } from '../templates.ts';
import type { CardBaseView, DuelCardDisplay, DuelCardTemplate } from '../types.ts';
import { CARD_MODULE_VERSION } from '../version.ts';
import { appendBloodManipulationCostCopy } from './blood-copy.ts';

export interface EffectPreviewRecord {
  schema: 'vesk-battle-runtime-effect-preview';
  version: string;
  summary: string;
  /** All lines that follow, in the order resource, status, risk, condition. */
  lines: string[];
  /**
   * The same array as lines, under a second name; a change to one shows in the other.
   */
  resolvedEffectLines: string[];
  combatPreview: string[];
  resourcePreview: string[];
  /** What the card does in the fight, then the states it brings. */
  statusPreview: string[];
  /**
   * The states alone, without the combat lines that statusPreview puts before them.
   */
  statusChanges: string[];
  riskPreview: string[];
  conditionPreview: string[];
  /**
   * Ids written as texts, for finding the documents behind a card. They are not among the lines.
   */
  debugFields: string[];
  numericPreview: DuelCardNumericPreview;
}

/**
 * The parts of the effect preview that the view repeats at its top level. They are the same arrays
 * as in effectPreview, not copies.
 */
type SharedPreviews = Pick<
  EffectPreviewRecord,
  | 'resolvedEffectLines'
  | 'resourcePreview'
  | 'statusPreview'
  | 'riskPreview'
  | 'conditionPreview'
  | 'debugFields'
>;

/** By name, because a template may carry any field and a view only these. */
type TemplateFields = Pick<
  DuelCardTemplate,
  | 'cardId'
  | 'actionId'
  | 'name'
  | 'cardType'
  | 'apCost'
  | 'ceCostMode'
  | 'tags'
  | 'rarity'
  | 'weight'
  | 'contexts'
  | 'effectSummary'
  | 'risk'
  | 'status'
>;

export interface DuelCardViewModel extends TemplateFields, SharedPreviews {
  id: string;
  label: string;
  displayName: string;
  subtitle: string;
  /**
   * The cost that the base view reports, or 0. The reckoned cost is in previewCeCost.
   */
  ceCost: number;
  effectText: string;
  shortEffect: string;
  longEffect: string;
  flavorLine: string;
  riskLabel: string;
  uiTags: string[];
  cardTypeLabel: string;
  rarityLabel: string;
  availabilityMessage: string;
  copyStatus: string;
  effectPreview: EffectPreviewRecord;
  numericPreview: DuelCardNumericPreview;
  /**
   * The same object as numericPreview, which effectPreview holds as well.
   */
  finalPreview: DuelCardNumericPreview;
  previewCeCost: DuelCardCeCostPreview;
  scalingProfile: string;
  source: 'card-template';
}

/** The base view brings what only the hand knows: costs, availability, selection and the player. */
export function buildDuelCardViewModel(card: HandCard, view: CardBaseView = {}): DuelCardViewModel {
  const action = getDuelActionEntry(card);
  // These steps build on each other: the template helps to find the copy, and the display is the
  // template overlaid with that copy.
  const template = getDuelCardTemplateForAction(card);
  const copy = getDuelCardCopyForAction(card, template);
  const display = mergeDuelCardTemplateWithCopy(card, template, copy);
  const displayName = display.displayName || template.name;
  // The price is added before the text is handed out, so effectText and shortEffect both carry it.
  // A longEffect has it only if it falls back to this text, or tells it in its own words.
  const shortEffect = appendBloodManipulationCostCopy(
    display.shortEffect || template.effectSummary,
    action,
    template,
    display,
  );
  // Worked out ahead of the effect preview, which lists the message among its conditions. The more
  // specific unavailableReason is preferred to reason.
  const availabilityMessage = getDuelCardAvailabilityMessage(
    view.unavailableReason || view.reason,
    view.available,
    view.selected,
  );
  const effectPreview = buildEffectPreview(card, template, view, display, availabilityMessage);
  const { numericPreview } = effectPreview;
  // Template tags stand first, and a tag that the view repeats is not listed again. This full list
  // is returned as tags; uiTags takes from it only when the display has none, and then no more
  // than SHOWN_TAGS.
  const tags = distinctTexts([...template.tags, ...(view.tags ?? [])]);
  // The view's risk outranks the template's, and the label is made from the same value, so the two
  // cannot disagree.
  const risk = view.risk || template.risk;
  // Falls back from the action to the template's ids, so that a card without an action id can
  // still be addressed. The view's own id and actionId are preferred to it below.
  const id = action.id || template.actionId || template.cardId;
  // Costs fall back with ?? so that a cost of 0 from the view stands: a view with apCost 0 shows 0
  // even if the template says 2. Texts use || instead, because an empty text should give way to
  // the next source.
  return {
    cardId: template.cardId,
    name: template.name,
    cardType: template.cardType,
    ceCostMode: template.ceCostMode,
    rarity: template.rarity,
    weight: template.weight,
    contexts: template.contexts,
    effectSummary: template.effectSummary,
    id: view.id || id,
    actionId: view.actionId || id,
    label: displayName,
    displayName,
    subtitle: display.subtitle,
    apCost: view.apCost ?? template.apCost,
    ceCost: view.ceCost ?? view.costCe ?? 0,
    effectText: shortEffect,
    shortEffect,
    longEffect: display.longEffect || shortEffect,
    flavorLine: display.flavorLine,
    risk,
    riskLabel: getDuelCardRiskLabel(risk),
    tags,
    uiTags: normalizeDisplayTags(display.uiTags, tags),
    cardTypeLabel: getDuelCardTypeDisplayLabel(template.cardType),
    rarityLabel: getDuelCardRarityLabel(template.rarity),
    status: template.status || view.status || 'CANDIDATE',
    availabilityMessage,
    copyStatus: display.copyStatus || 'CANDIDATE',
    effectPreview,
    numericPreview,
    finalPreview: numericPreview,
    previewCeCost: numericPreview.cost,
    scalingProfile: getDuelCardScalingProfile(card),
    resolvedEffectLines: effectPreview.resolvedEffectLines,
    resourcePreview: effectPreview.resourcePreview,
    statusPreview: effectPreview.statusPreview,
    riskPreview: effectPreview.riskPreview,
    conditionPreview: effectPreview.conditionPreview,
    debugFields: effectPreview.debugFields,
    source: 'card-template',
  };
}

/**
 * Gathers the numbers and the explained lines into one record, grouped by kind and once more as a
 * single list.
 */
function buildEffectPreview(
  card: HandCard,
  template: DuelCardTemplate,
  baseView: CardBaseView,
  display: DuelCardDisplay,
  availabilityMessage: string,
): EffectPreviewRecord {
  const action = getDuelActionEntry(card);
  // Reckoned once and handed to explainCard, so that the sentences and the numeric preview rest on
  // the same figures.
  const numericPreview = previewNumbers(card, baseView);
  const told = explainCard(card, template, display, baseView, numericPreview);
  const statusPreview = cleanPreviewLines([...told.combatLines, ...told.statusLines]);
  // Copied because addPreviewLine appends to the list it is given, and the lines held by told
  // should stay as they were.
  const conditionPreview = [...told.conditionLines];
  // Being available is no condition, so that message is left out; other messages, such as the
  // reason why a card cannot be played, come last.
  if (availabilityMessage !== AVAILABLE_MESSAGE) addPreviewLine(conditionPreview, availabilityMessage);
  // Built after the availability message was added, so that it appears here as well. The order of
  // the groups is the order in which the lines are shown.
  const lines = cleanPreviewLines([
    ...told.resourceLines,
    ...statusPreview,
    ...told.riskLines,
    ...conditionPreview,
  ]);
  // The summary gets the price by the same rule as the short effect. Readability is judged
  // afterwards, on the finished text, and an unreadable one gives way to a fixed sentence.
  const summary = appendBloodManipulationCostCopy(told.summary, action, template, display);
  return {
    schema: 'vesk-battle-runtime-effect-preview',
    version: CARD_MODULE_VERSION,
    summary: isReadablePreviewText(summary) ? summary : '沿用既有手法效果。',
    lines,
    resolvedEffectLines: lines,
    combatPreview: told.combatLines,
    resourcePreview: told.resourceLines,
    statusPreview,
    statusChanges: told.statusLines,
    riskPreview: told.riskLines,
    conditionPreview,
    debugFields: cleanPreviewLines([
      template.cardId && `cardId:${template.cardId}`,
      template.actionId && `actionId:${template.actionId}`,
      action.id && `actionId:${action.id}`,
    ]),
    numericPreview,
  };
}
