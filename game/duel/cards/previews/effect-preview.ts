// A card explained in plain lines: its numbers, its effects, its conditions and its risks.

import { type JsonRecord, recordOf } from '../../../base/json.ts';
import { authoredText } from '../../authored.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { ActionRequirements, DuelAction, HandCard } from '../../types.ts';
import { sanitizeDisplayText } from '../copy.ts';
import { getDuelCardRiskLabel } from '../labels.ts';
import { holderOf } from '../numbers/combat-stats.ts';
import { distinctTexts, textsOf } from '../reading.ts';
import { getTemplateKey, inferCardType } from '../templates.ts';
import type { CardBaseView } from '../types.ts';
import { describeDelayedStatuses, describeEffects, describeStatuses } from './effect-lines.ts';
import {
  buildDuelCardNumericPreview,
  type DuelCardNumericPreview,
  explainNumbers,
} from './numeric-preview.ts';
import type { PreviewGroup, PreviewLine } from './preview-lines.ts';
import { addPreviewLine, formatPlainNumber } from './preview-text.ts';
import { describeSummon } from './summon-lines.ts';
import { describeTechniqueResources } from './technique-resource-lines.ts';

/**
 * Composes the whole explanation of a hand card: a summary and five lists of lines. The numbers
 * are taken from the view or calculated first; then batch after batch of lines goes through one
 * collector that sorts them by group, so the order of the batches is the order within each list.
 * The general sentences depend on which groups are still empty and must therefore follow every
 * specific batch. The lists are created anew for each call.
 */
type Source = Readonly<JsonRecord>;

export interface DuelCardEffectPreview {
  summary: string;
  resourceLines: string[];
  combatLines: string[];
  statusLines: string[];
  conditionLines: string[];
  riskLines: string[];
}

export function buildDuelCardEffectPreview(
  card: HandCard,
  template?: Source | null,
  display?: Source | null,
  baseView: CardBaseView = {},
): DuelCardEffectPreview {
  return explainCard(card, template ?? {}, display, baseView, previewNumbers(card, baseView));
}

/** For the fighter whom the view names. */
export function previewNumbers(
  card: HandCard,
  { finalPreview, actor }: CardBaseView = {},
): DuelCardNumericPreview {
  // A finished preview wins and is not calculated again, and the actor is then ignored. Its lines
  // are written onto that very object, so the view's preview changes too. Otherwise the numbers
  // are those of the named actor, or of the card's holder.
  return finalPreview
    ? explainNumbers(getDuelActionEntry(card), finalPreview)
    : buildDuelCardNumericPreview(card, actor ?? holderOf(card));
}

export function explainCard(
  card: HandCard,
  template: Source,
  display: Source | null | undefined,
  baseView: CardBaseView,
  numbers: DuelCardNumericPreview,
): DuelCardEffectPreview {
  const action = getDuelActionEntry(card);
  const effects = recordOf(action.effects);
  const { requirements = {} } = action;
  // A price of 0 in the view gives way to the calculated one: with ceCost 0, costCe 5 and
  // finalCost 3 the line says 3, since the 0 already stops the search before costCe.
  const price = (baseView.ceCost ?? baseView.costCe) || numbers.cost.finalCost;
  const risk = authoredText(baseView.risk || template.risk || action.risk || 'medium');
  const words = wordsOf(card, template, baseView);

  const groups: Record<PreviewGroup, string[]> = {
    resource: [],
    combat: [],
    status: [],
    condition: [],
    risk: [],
  };
  // The collector trims, drops blank or unreadable lines and skips a line its group already holds.
  // The builders may therefore hand over empty texts freely.
  const tell = (lines: readonly PreviewLine[]): void => {
    for (const [group, line] of lines) addPreviewLine(groups[group], line);
  };
  tell([['resource', `消耗：咒力 ${formatPlainNumber(price)}。`]]);
  tell(describeTechniqueResources(action));
  // The colon in the pattern matters: the battle card's "领域负荷：" line goes to the resources, while
  // the standard card's "领域负荷变化：" line stays with the combat lines.
  tell(numbers.lines.map((line) => [/^领域负荷[：:]/.test(line) ? 'resource' : 'combat', line]));
  // The presence of the key decides, not its value: even with a finalDomainLoad of 0 the effect's
  // own domain load row is left out.
  tell(describeEffects(effects, 'finalDomainLoad' in numbers));
  tell(describeSummon(action, template));
  tell(describeStatuses(effects));
  tell(describeDelayedStatuses(effects));
  tell([['condition', describeContexts(template)]]);
  for (const { applies, lines } of conditions)
    if (applies({ action, template, requirements, words })) tell(lines);
  // The price and the closing risk line are told for every card, so only the other three groups
  // need a general sentence. Moved above the conditions, this would put general sentences beside
  // specific ones.
  tell(whatElseToSay.filter(([group]) => groups[group].length === 0));
  tell([['risk', `风险：${getDuelCardRiskLabel(risk)}。连续使用可能增加资源、稳定度或领域负荷压力。`]]);

  // The first text that is not empty wins, from display over template to action; the last argument
  // is the sentence to fall back on.
  return {
    summary: sanitizeDisplayText(
      display?.shortEffect || template.effectSummary || action.description,
      '按当前手法规则结算。',
    ),
    resourceLines: groups.resource,
    combatLines: groups.combat,
    statusLines: groups.status,
    conditionLines: groups.condition,
    riskLines: groups.risk,
  };
}

/** Id, type and tags in small letters: by these the rule phases know their cards. */
function wordsOf(card: HandCard, template: Source, baseView: CardBaseView): string {
  // The template key goes before the written ids, and a type is inferred only when the template
  // names none. The small letters are needed because the patterns below heed case: a tag
  // Black_Flash is found only as black_flash.
  const action = getDuelActionEntry(card);
  const id = getTemplateKey(card) || authoredText(template.actionId || action.id || '');
  const cardType = authoredText(template.cardType || '') || inferCardType(action);
  const tags = distinctTexts([...textsOf(template.tags), ...textsOf(action.tags), ...textsOf(baseView.tags)]);
  return `${id} ${cardType} ${tags.join(' ')}`.toLowerCase();
}

/**
 * Contexts count only as a list; a single text in that field is passed over.
 */
function describeContexts(template: Source): string {
  const contexts = Array.isArray(template.contexts) ? textsOf(template.contexts) : [];
  return contexts.length > 0 ? `适用：${contexts.join(' / ')}。` : '';
}

interface Circumstances {
  action: DuelAction;
  template: Source;
  requirements: ActionRequirements;
  words: string;
}

interface Condition {
  /**
   * Any truthy answer is enough, so flags can be returned as they are.
   */
  applies: (circumstances: Circumstances) => unknown;
  lines: readonly PreviewLine[];
}

/**
 * Shared by two conditions. Without the g flag a pattern keeps no position between tests, so the
 * order of use does not matter.
 */
const trialWords = /trial|judgment|evidence|verdict|审判|证据|判决|没收/;

/** Told in this order. */
const conditions: readonly Condition[] = [
  {
    applies: ({ action, template }) => action.exclusiveHandSelection || template.exclusiveHandSelection,
    lines: [['condition', '限制：本回合只能选择此手札。']],
  },
  {
    // The comparison is strict because a missing domainActive means that the card does not care.
    // Only a written true or false brings one of these two lines.
    applies: ({ requirements }) => requirements.domainActive === true,
    lines: [['condition', '条件：需要己方领域处于展开状态。']],
  },
  {
    applies: ({ requirements }) => requirements.domainActive === false,
    lines: [['condition', '条件：需要己方尚未展开领域。']],
  },
  {
    applies: ({ requirements }) => requirements.opponentDomainActive,
    lines: [['condition', '条件：需要对方领域威胁存在。']],
  },
  {
    applies: ({ requirements }) => requirements.requiresDomainAccess,
    lines: [['condition', '条件：需要角色具备领域能力。']],
  },
  {
    // Either the flag or the words suffice. The resource line joins the price line told earlier
    // and does not replace it.
    applies: ({ requirements, words }) => requirements.requiresZeroCeBypass || /zero_ce|零咒力/.test(words),
    lines: [
      ['resource', '咒力消耗：0；依靠零咒力和体术路线。'],
      ['condition', '条件：仅零咒力 / 天与咒缚路线适用。'],
      ['combat', '可规避必中捕捉，但不能免疫开放领域压制或手动攻击。'],
    ],
  },
  {
    applies: ({ requirements }) => requirements.blocksOnTechniqueImbalance,
    lines: [['condition', '不适用：术式被没收、失衡或无法稳定输出时。']],
  },
  {
    applies: ({ requirements }) => requirements.requiresSimpleDomain,
    lines: [['condition', '条件：需要简易领域或等价反必中防线。']],
  },
  {
    applies: ({ requirements }) => requirements.requiresHollowWickerBasket,
    lines: [['condition', '条件：需要梅洛瓦架势。']],
  },
  {
    applies: ({ words }) => trialWords.test(words),
    lines: [['combat', '审判关系：推进证据压力、辩护压力或判决准备，不直接重写胜负。']],
  },
  {
    // Both words are trial words too, so this line comes in addition to the trial line above.
    applies: ({ words }) => /verdict|判决/.test(words),
    lines: [['condition', '判决准备：需审判程序推进到可申请判决的状态。']],
  },
  {
    // 没收 satisfies both tests alone, while confisc needs another trial word beside it.
    applies: ({ words }) => trialWords.test(words) && /confisc|没收/.test(words),
    lines: [['status', '状态变化：可能联动术式没收或咒具没收候选。']],
  },
  {
    // The words are found anywhere in the text, without word borders, so a new id or tag that
    // merely contains one of them brings these lines too.
    applies: ({ words }) => /jackpot|reach|probability|中奖|演出|期待/.test(words),
    lines: [
      ['combat', 'jackpot 关系：影响期待度、演出稳定或中奖结算准备。'],
      ['condition', '结算：期待度达到阈值后才可进入中奖结算。'],
    ],
  },
  {
    applies: ({ words }) => /black_flash|黑闪|impact_timing_window|爆发窗口/.test(words),
    lines: [
      ['status', '建立 1 回合 strike 爆发窗口；这不是主动发动黑闪。'],
      ['condition', '触发：下一次 strike / 近身打击类动作才可能吃到窗口修正。'],
    ],
  },
];

/** For groups in which nothing stands. */
const whatElseToSay: readonly PreviewLine[] = [
  ['combat', '效果强度：随当前资源、体势、领域和审判状态动态结算。'],
  ['status', '状态变化：无固定状态；按当前手札效果结算。'],
  ['condition', '适用：按当前手札可用性、资源和场上状态判断。'],
];
