// What a card's type, rarity and risk are called, and why it cannot be played: one short sentence a reason.
import { ownEntry, recordOf } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import { getDuelCardTemplateRules } from '../rule-documents.ts';
import { CARD_RISK_LABELS, CARD_TYPE_LABELS } from './vocabulary.ts';

export function getDuelCardTypeLabel(cardType?: string): string {
  const { cardTypeLabels } = getDuelCardTemplateRules();
  return labelIn(cardTypeLabels, cardType) || labelIn(CARD_TYPE_LABELS, cardType) || cardType || '未知';
}

export const getDuelCardTypeDisplayLabel = getDuelCardTypeLabel;

/** A rarity without a label is called by its own name. */
export function getDuelCardRarityLabel(rarity?: string): string {
  return labelIn(getDuelCardTemplateRules().rarityLabels, rarity) || rarity || 'common';
}

export function getDuelCardRiskLabel(risk?: string): string {
  return labelIn(CARD_RISK_LABELS, risk) || risk || '风险待判定';
}

export const AVAILABLE_MESSAGE = '可用';

/** Read in this order. A latin word counts inside longer words too. */
const refusals: readonly (readonly [reason: RegExp, message: string])[] = [
  [/行动点|ap/i, '行动点不足'],
  [/(?<!零)咒力|ce/i, '咒力不足'],
  [/己方领域|领域未展开|domainactive/i, '需要己方领域处于展开状态'],
  [/对方领域|领域威胁|opponentdomain/i, '需要对方领域威胁存在'],
  [/审判|trial/i, '当前审判程序不适用'],
  [/中奖|jackpot/i, '中奖结算尚未就绪'],
  [/零咒力|zero/i, '仅零咒力个体可用'],
  [/咒具|tool/i, '需要咒具状态或咒具适性'],
  [/没收|confiscat/i, '术式被暂时没收'],
  [/暴力/, '审判规则限制直接暴力'],
  [/领域负荷|熔断|load/i, '领域负荷过高，继续维持可能领域崩解并触发术式烧断'],
];

export function getDuelCardAvailabilityMessage(
  reason?: unknown,
  available?: unknown,
  selected?: unknown,
): string {
  if (selected) return '已选择，本回合将执行';
  if (available) return AVAILABLE_MESSAGE;
  const text = typeof reason === 'string' ? reason : '';
  return refusals.find(([pattern]) => pattern.test(text))?.[1] ?? (text || '当前状态不可用');
}

function labelIn(labels: unknown, id: string | undefined): string {
  return id ? authoredText(ownEntry(recordOf(labels), id)) : '';
}
