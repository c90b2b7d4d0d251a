// The closed sets of the card faces and their labels. A loaded template document may bring its own labels.

/** Labels of the card types that the game knows without any document. */
export const CARD_TYPE_LABELS = {
  basic: '基础',
  defense: '防御',
  technique: '术式',
  domain: '领域',
  domain_response: '领域应对',
  domain_maintenance: '领域维持',
  rule_trial: '审判推进',
  rule_defense: '审判防御',
  jackpot: '赞德洛',
  resource: '资源',
  support: '支援',
  activity_tactic: '战术互动',
  healing: '治疗',
  curse_tool: '咒具',
  special: '特殊',
} as const;
export type CardType = keyof typeof CARD_TYPE_LABELS;

const CARD_RARITIES = ['common', 'uncommon', 'rare', 'special', 'domain', 'rule'] as const;
export type CardRarity = (typeof CARD_RARITIES)[number];

export const CARD_RISK_LABELS = {
  low: '低风险',
  medium: '中风险',
  normal: '中风险',
  high: '高风险',
  critical: '极高风险',
} as const;
