// From the player's words to the effect chain: the local rules read first, and only what they leave open goes to
// the AI. Whatever the AI then does, the local result and the player's text stay.

import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../../game/authoring/effects/normalizer.ts';
import { PRINTED } from '../../../game/authoring/effects/sentences/limits.ts';
import type { ChineseEffectNormalization } from '../../../game/authoring/effects/types.ts';
import { listEffectDoubts } from '../../../game/authoring/hand-card/effect-doubts.ts';
import {
  compileEffectLines,
  EFFECT_TEXT_BATCHES,
  isSameChain,
  shouldUseOcSemanticInterpreter,
} from '../../../game/authoring/hand-card/effect-text.ts';
import { outlineEffect } from '../../../game/authoring/hand-card/effect-words.ts';
import { buildOcEffectInterpretationBatches } from '../../../game/authoring/interpretation/batches.ts';
import {
  buildOcSourceDocument,
  type OcSourceDocumentRecord,
} from '../../../game/authoring/interpretation/source-document.ts';
import type { OcInterpretationValidation } from '../../../game/authoring/interpretation/validation.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { copyJson } from '../../../game/base/json.ts';
import { FROM_WORDS } from '../../../game/duel/actions/words-ids.ts';
import type { AtomicEffect } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { announce } from '../../platform/page-events.ts';
import { buildDuelAiFailureMessage, type RefusedInterpretationError, workbenchAi } from '../ai-port.ts';
import { unfold } from '../status-line.ts';
import { effectChain, listKnownEffects, replaceEffectsFromWords, setEffectChain } from './chain.ts';
import { readHandCardControls } from './controls.ts';
import { renderCustomDuelEffectSemanticReview } from './review.ts';
import { bringIntoSight, updateCustomDuelEffectNormalizeStatus as tell } from './status.ts';

export async function normalizeCustomDuelEffectText(): Promise<void> {
  const text = writtenText();
  if (text === '') {
    tell('请先填写中文效果描述。', true);
    els.duelCustomEffectNaturalText?.focus();
    return;
  }
  try {
    const run = readLocally(text);
    if (!run.local.aiRequired || workbenchAi.getObstacle() !== undefined) tellLocalResult(run);
    else if (shouldUseOcSemanticInterpreter(text, run.source, run.local)) await interpretWholeText(run);
    else await resolveFragments(run);
  } catch (error) {
    tell(messageOf(error, '中文效果识别失败。'), true);
  }
}

/** After a change that needs no AI. */
export function readWordsAgain(): void {
  const text = writtenText();
  if (text !== '') tellLocalResult(readLocally(text));
}

/** The form goes on to another card: an answer that is still on its way must not reach that one. */
export function abandonEffectText(): void {
  beginRun(undefined);
  readText = writtenText();
  tell();
}

/** From which the chain was made, while the player may have gone on writing. */
export const lastReadText = (): string => readText;

/**
 * Before the card is kept. Words that have changed are read, so that the card does what it says; only what was not made
 * from the words before them is for the player to give up. Answers what he should know, or nothing when he goes back.
 */
export function settleWords(): { remark: string; isWarning: boolean } | undefined {
  const text = writtenText();
  const isChanged = text !== readText;
  if (isChanged && text !== '' && !isMadeFrom(readText))
    return window.confirm(askAboutEffects())
      ? { remark: '。效果描述还没有识别，不会生效', isWarning: true }
      : undefined;
  const made = isChanged ? remake(text) : '';
  const idle = describeIdleWords() || describeWrongFigures(text);
  return { remark: made + idle, isWarning: idle !== '' };
}

/** Answers what has become of the effects. */
function remake(text: string): string {
  const before = effectChain().length;
  readLocally(text);
  const after = effectChain().length;
  if (text === '') return after < before ? `。描述已清空，由它读出的 ${before - after} 个效果也去掉了` : '';
  return after > 0 ? `。已按描述生成 ${after} 个效果` : '';
}

function describeIdleWords(): string {
  const open = state.customDuelEffectNormalization?.unresolved.length ?? 0;
  return open > 0 ? `。有 ${open} 句描述没有读懂，不会生效` : '';
}

/** Damage and price can be changed after the words that name them. */
function describeWrongFigures(text: string): string {
  const wrong = normalize(text).unresolved.find(({ reason }) => reason?.startsWith(PRINTED));
  return wrong ? `。“${wrong.text}”和牌面不符，以牌面为准` : '';
}

/**
 * Also true of an empty chain: there is nothing to lose. Since then another card may lay its layers on the other side, so
 * the words are read without the others too.
 */
function isMadeFrom(text: string): boolean {
  const chain = effectChain();
  const isReadWith = (known: readonly AtomicEffect[]) =>
    isSameChain(chain, compileUnderstoodEffects(normalize(text, known)));
  return chain.length === 0 || isReadWith(listKnownEffects()) || isReadWith(chain);
}

const MOST_TOLD = 4;

function askAboutEffects(): string {
  const chain = effectChain();
  const told = chain.slice(0, MOST_TOLD).map((effect) => {
    const { tool, name, facts } = outlineEffect(effect, listKnownEffects());
    return `· ${[tool, name, ...facts.map((fact) => fact.join(' '))].filter(Boolean).join('，')}`;
  });
  const rest = chain.length > MOST_TOLD ? `……共 ${chain.length} 个` : '';
  return [
    '效果描述改过，还没有识别。这张手札现在的效果是：',
    ...told,
    rest,
    '“确定”：保留这些效果，新描述不会生效。',
    '“取消”：先不保存，再点“整理并识别特殊效果”按新描述重做。',
  ]
    .filter(Boolean)
    .join('\n');
}

/** The chain was made from these words, or came with them. */
let readText = '';

const writtenText = (): string => els.duelCustomEffectNaturalText?.value.trim() ?? '';

export function importCustomDuelEffectDsl(): void {
  const compiled = compileEffectLines(els.duelCustomEffectDsl?.value ?? '', listKnownEffects());
  if (compiled.ok) {
    setEffectChain(compiled.value);
    tell(`中文 DSL 编译成功，已替换为 ${compiled.value.length} 个预设效果。`);
  } else tell(compiled.issue.message, true);
  bringIntoSight(els.duelCustomEffectNormalizeStatus);
}

/** One press of the button. */
interface Run {
  cardName: string;
  source: OcSourceDocumentRecord;
  local: ChineseEffectNormalization;
  /** Of what it asks the AI. An answer that comes too late for the card would be paid for nothing. */
  stop: AbortController;
}

let currentRun: Run | undefined;

function beginRun(run: Run | undefined): void {
  currentRun?.stop.abort();
  currentRun = run;
}

function normalize(
  text: string,
  known: readonly AtomicEffect[] = listKnownEffects(),
): ChineseEffectNormalization {
  const { fields } = readHandCardControls();
  return normalizeChineseEffectText(text, {
    sourceId: fields.name || 'custom-card',
    printed: { damage: Number(fields.damage), ce: Number(fields.ceCost) },
    known,
    own: effectChain(),
  });
}

function readLocally(text: string): Run {
  const local = normalize(text);
  const source = buildOcSourceDocument(text, { sourceId: local.sourceId });
  readText = text;
  state.customDuelEffectSourceDocument = source;
  state.customDuelEffectSemanticInterpretation = null;
  renderCustomDuelEffectSemanticReview();
  const run = { cardName: els.duelCustomHandName?.value ?? '', source, local, stop: new AbortController() };
  beginRun(run);
  applyCustomDuelEffectNormalization(local);
  if (local.aiRequired) unfold(els.duelCustomEffectForms);
  const list = els.duelCustomEffectList;
  bringIntoSight(
    list?.querySelector<HTMLElement>('.unread article') ?? list?.querySelector('li') ?? undefined,
  );
  return run;
}

function tellLocalResult({ local }: Run): void {
  const effects = compileUnderstoodEffects(local);
  const doubtful = effects.filter((effect) => listEffectDoubts(effect, listKnownEffects()).length > 0).length;
  const remark = doubtful > 0 ? `其中 ${doubtful} 个可能不如你所想，请看标注。` : '';
  const open = local.unresolved.length;
  if (open > 0)
    tell(
      `读懂了 ${effects.length} 个预设效果。${remark}还有 ${open} 句没有读懂，不会生效，原文已保留；原因和改法在下面。${workbenchAi.getObstacle() ?? ''}`,
      true,
    );
  else if (effects.length === 0) tell('牌面上的数字已经这样写了，不需要预设效果。');
  else tell(`已由本地规则生成 ${effects.length} 个预设效果，无需调用 AI。${remark}`);
}

function applyCustomDuelEffectNormalization(normalization: ChineseEffectNormalization): void {
  replaceEffectsFromWords(compileUnderstoodEffects(normalization), normalization);
}

async function resolveFragments(run: Run): Promise<void> {
  const { cardName, source, local, stop } = run;
  const fragments = local.unresolved.map(({ text }) => `“${text}”`);
  tell(
    `本地已确认 ${effectChain().length} 个积木；正在请求 AI 仅补全 ${fragments.length} 个歧义片段：${fragments.join('、')}`,
  );
  const context = { cardId: source.sourceId, cardName, cardText: source.sourceText, signal: stop.signal };
  await ask(run, () => workbenchAi.requestCustomDuelAtomicResolution(local, context), {
    adopt(resolved) {
      applyCustomDuelEffectNormalization(resolved);
      const open = resolved.unresolved.length;
      if (open > 0) tell(`AI 已补全一部分；仍有 ${open} 个片段无法可靠判断，已原样保留供手动组装。`, true);
      else tell(`识别完成：本地规则与 AI 受限补丁共生成 ${effectChain().length} 个预设效果。`);
    },
    fail(error) {
      const message = explain(error, 'AI 补丁请求失败');
      tell(`AI 补全失败，已保留本地确认结果和全部歧义原文：${message}`, true);
    },
  });
}

async function interpretWholeText(run: Run): Promise<void> {
  const { source, stop } = run;
  const batches = buildOcEffectInterpretationBatches(source, EFFECT_TEXT_BATCHES).length;
  const price = workbenchAi.priceOcEffectInterpretation(source);
  if (price > 0 && !(await canAfford(run, price))) return;

  const withPrice = (text: string, opening: string): string =>
    price > 0 ? `${text}${opening}预计消耗 ${price} 积分。` : `${text}。`;
  const plan = `将按 ${batches} 批短上下文整理 ${source.segments.length} 个原文片段`;
  tell(withPrice(`检测到真实长设定或高歧义输入；${plan}`, '，'));
  const onBatchStart = ({ index, count }: { index: number; count: number }) => {
    if (run === currentRun) tell(withPrice(`正在处理第 ${index}/${count} 批短上下文`, '；本次共'));
  };
  const options = { onBatchStart, signal: stop.signal };
  await ask(run, () => workbenchAi.requestCustomDuelOcEffectInterpretation(source, options), {
    adopt: applyCustomDuelOcInterpretation,
    fail(error) {
      const refused: RefusedInterpretationError | undefined = error instanceof Error ? error : undefined;
      renderCustomDuelEffectSemanticReview(refused?.semanticValidation);
      const message = explain(error, '真实 OC 语义整理失败');
      tell(`语义整理未通过安全校验；已保留原文和本地确认结果：${message}`, true);
    },
  });
}

/** The button stays open while the balance is fetched; of two presses only the later goes on and is paid for. */
async function canAfford(run: Run, required: number): Promise<boolean> {
  const balance = await workbenchAi.refreshCredits().catch(() => 'unknown' as const);
  if (run !== currentRun) return false;
  if (balance === 'unknown') {
    tell('无法刷新 AI 积分，尚未发起请求或扣分；请检查网络后重试。', true);
    return false;
  }
  if (balance && balance.credits < required) {
    announce('vesk-ai-credits-insufficient', { required, available: balance.credits });
    tell(`本次需要 ${required} AI 积分，当前只有 ${balance.credits}；尚未发起请求或扣分。`, true);
    return false;
  }
  return true;
}

function applyCustomDuelOcInterpretation(validation: OcInterpretationValidation): void {
  const { compiledEffects, clauseReports, batchCount = 1 } = validation;
  state.customDuelEffectSemanticInterpretation = validation;
  const effects = copyJson(compiledEffects).map((effect) => ({ ...effect, id: `${FROM_WORDS}${effect.id}` }));
  replaceEffectsFromWords(effects, state.customDuelEffectNormalization ?? null);
  renderCustomDuelEffectSemanticReview(validation);
  const count = (wanted: string) => clauseReports.filter(({ disposition }) => disposition === wanted).length;
  tell(
    `整理完成（${batchCount} 批）：应用 ${compiledEffects.length} 个安全效果；可组合 ${count('composite')} 条，仅说明 ${count('descriptive')} 条，待确认 ${count('needs-confirmation')} 条。`,
  );
}

async function ask<Answer>(
  run: Run,
  request: () => Promise<Answer>,
  { adopt, fail }: { adopt(answer: Answer): void; fail(error: unknown): void },
): Promise<void> {
  els.duelCustomEffectNormalizeBtn?.toggleAttribute('disabled', true);
  try {
    const answer = await request();
    if (run === currentRun) adopt(answer);
    else tell('AI 的答复属于上一张手札，已丢弃；当前手札的效果没有改动。', true);
  } catch (error) {
    if (run === currentRun) fail(error);
  } finally {
    els.duelCustomEffectNormalizeBtn?.toggleAttribute('disabled', false);
  }
}

const explain = (error: unknown, fallback: string): string =>
  buildDuelAiFailureMessage(error) || messageOf(error, fallback);
