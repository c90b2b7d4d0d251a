// The card types that the form offers. The canonical card folds them into its five.
import { keysOf, ownEntry, recordOf, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { getDuelCardTypeLabel } from '../../duel/cards/labels.ts';
import { getDuelCardTemplateRules } from '../../duel/rule-documents.ts';
import { firstText } from '../pool-card/written.ts';

/** The loaded card rules add types, and their labels win. */
export function listHandCardTypes(): [type: string, label: string][] {
  const { cardTypeLabels, cards } = getDuelCardTemplateRules();
  const labels = { ...BUILT_IN_LABELS, ...recordOf(cardTypeLabels) };
  const used = recordsOf(cards).map(({ cardType }) => firstText(cardType));
  return distinct([...Object.keys(labels), ...used])
    .filter(Boolean)
    .sort()
    .map((type) => [type, `${type}（${firstText(ownEntry(labels, type), type)}）`]);
}

/** Also for the types that only written cards have. */
export const labelHandCardType = (type: string): string =>
  ownEntry(BUILT_IN_LABELS, type) ?? getDuelCardTypeLabel(type);

/** The type that is meant by 攻击, 攻击牌 or attack（攻击）, as the form offers it. Any other text stays as it is. */
export function readHandCardType(written: string): string {
  const word = written
    .trim()
    .replace(/^\w+（(.+)）$/, '$1')
    .replace(/牌$/, '');
  return keysOf(BUILT_IN_LABELS).find((type) => BUILT_IN_LABELS[type] === word) ?? written;
}

const BUILT_IN_LABELS = {
  attack: '攻击',
  technique: '术式',
  ce_burst: '咒力爆发',
  defense: '防御',
  domain: '领域',
  support: '支援',
  resource: '资源',
  counter: '反击',
  rule: '规则',
  soul_pressure: '灵魂压迫',
  basic: '基础攻击',
  curse_tool: '咒具',
  special: '特殊术式',
  domain_response: '领域应对',
  domain_maintenance: '领域维持',
  rule_trial: '审判规则',
  rule_defense: '审判应对',
  jackpot: '赞德洛',
};
