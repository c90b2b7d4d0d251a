// One flat record with everything that a hand shows of a card.
import type { JsonRecord } from '../../../base/json.ts';
import { toNumber } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import { getDuelCardScalingProfile } from '../card-facts.ts';
import type { DuelCardCeCostPreview } from '../numbers/ce-cost.ts';
import { explainCard, previewNumbers } from '../previews/effect-preview.ts';
import type { DuelCardNumericPreview } from '../previews/numeric-preview.ts';
import { addPreviewLine, cleanPreviewLines, isReadablePreviewText } from '../previews/preview-text.ts';
import { actionOf, distinctTexts, textsOf } from '../reading.ts';
import type { CardInput, DuelCardDisplay, DuelCardTemplate } from '../types.ts';
import { CARD_MODULE_VERSION } from '../version.ts';
import { appendBloodManipulationCostCopy } from './blood-copy.ts';
import { getDuelCardCopyForAction, mergeDuelCardTemplateWithCopy, normalizeDisplayTags } from './copy.ts';
import {
  AVAILABLE_MESSAGE,
  getDuelCardAvailabilityMessage,
  getDuelCardRarityLabel,
  getDuelCardRiskLabel,
  getDuelCardTypeDisplayLabel,
} from './labels.ts';
import { getDuelCardTemplateForAction } from './templates.ts';

type BaseView = Readonly<JsonRecord>;

export interface EffectPreviewRecord {
  schema: 'vesk-battle-runtime-effect-preview';
  version: string;
  summary: string;
  /** All lines that follow, in the order resource, status, risk, condition. */
  lines: string[];
  resolvedEffectLines: string[];
  combatPreview: string[];
  resourcePreview: string[];
  /** What the card does in the fight, then the states it brings. */
  statusPreview: string[];
  statusChanges: string[];
  riskPreview: string[];
  conditionPreview: string[];
  debugFields: string[];
  numericPreview: DuelCardNumericPreview;
}

type SharedPreviews = Pick<
  EffectPreviewRecord,
  | 'resolvedEffectLines'
  | 'resourcePreview'
  | 'statusPreview'
  | 'riskPreview'
  | 'conditionPreview'
  | 'debugFields'
>;

export interface DuelCardViewModel extends DuelCardTemplate, SharedPreviews {
  id: string;
  label: string;
  displayName: string;
  subtitle: string;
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
  finalPreview: DuelCardNumericPreview;
  previewCeCost: DuelCardCeCostPreview;
  scalingProfile: string;
  source: 'card-template';
}

/** The base view brings what only the hand knows: costs, availability, selection and the player. */
export function buildDuelCardViewModel(card?: CardInput, baseView?: BaseView | null): DuelCardViewModel {
  const view = baseView ?? {};
  const action = actionOf(card);
  const template = getDuelCardTemplateForAction(card);
  const copy = getDuelCardCopyForAction(card, template);
  const display = mergeDuelCardTemplateWithCopy(card, template, copy);
  const displayName = display.displayName || template.name;
  const shortEffect = appendBloodManipulationCostCopy(
    display.shortEffect || template.effectSummary,
    action,
    template,
    display,
  );
  const availabilityMessage = getDuelCardAvailabilityMessage(
    view.unavailableReason || view.reason,
    view.available,
    view.selected,
  );
  const effectPreview = buildEffectPreview(card, template, view, display, availabilityMessage);
  const { numericPreview } = effectPreview;
  const tags = distinctTexts([...template.tags, ...textsOf(view.tags)]);
  const risk = authoredText(view.risk || template.risk);
  const id = action.id || template.actionId || template.cardId;
  return {
    cardId: template.cardId,
    name: template.name,
    cardType: template.cardType,
    ceCostMode: template.ceCostMode,
    rarity: template.rarity,
    weight: template.weight,
    contexts: template.contexts,
    effectSummary: template.effectSummary,
    id: authoredText(view.id || id),
    actionId: authoredText(view.actionId || id),
    label: displayName,
    displayName,
    subtitle: display.subtitle,
    apCost: toNumber(view.apCost ?? template.apCost, 1),
    ceCost: toNumber(view.ceCost ?? view.costCe),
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
    status: authoredText(template.status || view.status || 'CANDIDATE'),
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

function buildEffectPreview(
  card: CardInput,
  template: DuelCardTemplate,
  baseView: BaseView,
  display: DuelCardDisplay,
  availabilityMessage: string,
): EffectPreviewRecord {
  const action = actionOf(card);
  const numericPreview = previewNumbers(card, baseView);
  const told = explainCard(card, template, display, baseView, numericPreview);
  const statusPreview = cleanPreviewLines([...told.combatLines, ...told.statusLines]);
  const conditionPreview = [...told.conditionLines];
  if (availabilityMessage !== AVAILABLE_MESSAGE) addPreviewLine(conditionPreview, availabilityMessage);
  const lines = cleanPreviewLines([
    ...told.resourceLines,
    ...statusPreview,
    ...told.riskLines,
    ...conditionPreview,
  ]);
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
      action.id && `actionId:${authoredText(action.id)}`,
    ]),
    numericPreview,
  };
}
