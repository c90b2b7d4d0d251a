// The cards of a draft as one hand: can it be opened, can every counter be reached, do the summaries tell it?
import { type JsonRecord, listOf, ownEntry, recordOf } from '../../../base/json.ts';
import { isFilledList, memberOf } from '../../../base/lists.ts';
import { readNumber } from '../../../base/numbers.ts';
import { NAMING_TOOLS, type Report, reporter } from '../../character/effect-check.ts';
import type { ValidationIssue } from '../../character/types.ts';
import { text } from '../../character/values.ts';
import { DRAFT_CARD_LIMITS } from '../limits.ts';
import { visibleNameOf } from '../visible-names.ts';

/** The duel looks these up among the shipped cards, where no card of the draft stands. */
const CARD_REFERENCES: Readonly<Record<string, readonly string[]>> = {
  grant_card: ['cardId'],
  transform_card: ['cardId', 'replacementCardId'],
};

const EFFECTS_DECIDE: ValidationIssue = {
  path: 'suggestion.cards',
  code: 'effect-summary-authoritative',
  message: '已按 effects 权威校验跨牌资源链；text.summary 仅用于向玩家解释实际效果',
};

/**
 * One effect with what the checks below need from its card, so that they can run over a flat list
 * and still report the exact path.
 */
interface HandEffect {
  tool: string;
  params: Readonly<JsonRecord>;
  /** Its paths below `suggestion.cards`. */
  paramsPath: string;
  summaryPath: string;
  summary: string;
  visibleName: string;
  counterId: string;
  /** One's own counter and the opponent's are two, even under one id. */
  counterKey: string;
}

/**
 * Flattens the effects of the hand for the checks of names, references and counters, but keeps
 * them grouped by card as well, because the opening check asks about whole cards.
 */
export function validateRawAiHandCoherence(
  cards: unknown,
  errors: ValidationIssue[],
  warnings: ValidationIssue[],
): void {
  if (!isFilledList(cards)) return;
  const report = reporter('suggestion.cards', errors);
  // Empty ids are dropped. Otherwise a card without an id would match a reference whose field is
  // empty.
  const ownIds = new Set(cards.map((card) => text(recordOf(card).id, 120)).filter(Boolean));
  const hand = cards.map(readEffects);
  const effects = hand.flat();
  const counterLabels = new Map<string, string>();
  for (const effect of effects) {
    if (memberOf(NAMING_TOOLS, effect.tool)) checkCounterLabel(effect, counterLabels, report);
    else checkMention(effect, '', report);
    checkCardReferences(effect, ownIds, report);
  }

  // The set is complete before the first consumer is looked up, so a producer may stand on a later
  // card. The key includes the target: adding to `self:smoke` does not serve a consumer of
  // `opponent:smoke`.
  const produced = new Set(effects.filter(isProducer).map(({ counterKey }) => counterKey));
  for (const { counterKey, counterId, visibleName, paramsPath } of effects.filter(isConsumer)) {
    if (produced.has(counterKey)) continue;
    const name = visibleName || text(counterId, 80);
    report(`${paramsPath}.counterId`, 'unreachable-counter', `计数器“${name}”没有任何可用的生产牌`);
  }
  // A card counts as blocked if it has a consumer, even when it also produces the same counter,
  // because a missing counter stops the whole card before it resolves. A card without effects is
  // enough to open with. The check for a filled list above matters here, as `every` is true for an
  // empty hand.
  if (hand.every((card) => card.some(isConsumer)))
    errors.push({
      path: 'suggestion.cards',
      code: 'opening-deadlock',
      message: '所有手牌都依赖尚未建立的计数器，角色开局无牌可用',
    });
  // The notice is added once at most, and as a copy, so that no receiver can change the shared
  // constant.
  if (effects.length > 0 && !warnings.some(({ code }) => code === EFFECTS_DECIDE.code))
    warnings.push({ ...EFFECTS_DECIDE });
}

function readEffects(raw: unknown, cardIndex: number): HandEffect[] {
  const card = recordOf(raw);
  const summary = text(recordOf(card.text).summary, DRAFT_CARD_LIMITS.summary);
  // Entries are mapped and not filtered, so `index` remains the position in the draft and the
  // reported paths point at the right effect.
  return listOf(card.effects)
    .map(recordOf)
    .map((effect, index) => {
      const params = recordOf(effect.params);
      const counterId = text(params.counterId, 120);
      return {
        tool: text(effect.tool),
        params,
        paramsPath: `${cardIndex}.effects.${index}.params`,
        summaryPath: `${cardIndex}.text.summary`,
        summary,
        visibleName: visibleNameOf(effect),
        counterId,
        counterKey: `${text(effect.target, 40) || 'self'}:${counterId}`,
      };
    });
}

/**
 * The first label met for a counter becomes the standard for the rest of the hand. If `smoke` is
 * called “烟尘” first and “黑烟” later, the error goes to the later effect, whose own name must still
 * appear in its card's summary.
 */
function checkCounterLabel(effect: HandEffect, labels: Map<string, string>, report: Report): void {
  const { counterId, counterKey, visibleName, paramsPath } = effect;
  if (!counterId || !visibleName) return;
  const first = labels.get(counterKey) ?? visibleName;
  labels.set(counterKey, first);
  if (first !== visibleName)
    report(
      `${paramsPath}.label`,
      'counter-label-mismatch',
      `同一计数器 ${counterId} 同时使用了“${first}”与“${visibleName}”`,
    );
  checkMention(effect, '计数器', report);
}

function checkMention({ summary, summaryPath, visibleName }: HandEffect, kind: string, report: Report): void {
  // An effect without a visible name passes, since every string includes the empty one.
  if (!summary.includes(visibleName))
    report(summaryPath, 'summary-effect-mismatch', `效果说明必须写明${kind}“${visibleName}”`);
}

/**
 * Tools that are not in the table fall back to an empty list and pass. The two fields of
 * `transform_card` are tested one by one, so each bad reference gets its own error.
 */
function checkCardReferences(effect: HandEffect, ownIds: ReadonlySet<string>, report: Report): void {
  for (const field of ownEntry(CARD_REFERENCES, effect.tool) ?? [])
    if (ownIds.has(text(effect.params[field], 120)))
      report(
        `${effect.paramsPath}.${field}`,
        'unresolvable-generated-card-reference',
        `${effect.tool} 不能引用同一次 AI 回答中新生成的兄弟卡；请改用 consume_counter 门槛`,
      );
}

/**
 * Only a rise above zero counts: `adjust_counter` with amount 2 does, while amount -1 or
 * `set_counter` with value 0 does not. An effect without a counter id produces nothing.
 */
function isProducer({ tool, params, counterId }: HandEffect): boolean {
  if (!counterId) return false;
  if (tool === 'set_counter') return readNumber(params.value) > 0;
  return tool === 'adjust_counter' && readNumber(params.amount) > 0;
}

/**
 * The counter id is not asked for. A consumer without one finds no producer and is reported as
 * unreachable.
 */
function isConsumer({ tool }: HandEffect): boolean {
  return tool === 'consume_counter';
}
