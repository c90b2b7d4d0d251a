// The effect chain of the card on the form: a line with one stop an effect, and a hollow one for words that nobody
// understood. Every change of the chain goes through here.
import type {
  ChineseEffectNormalization,
  UnresolvedFragment,
} from '../../../game/authoring/effects/types.ts';
import { withOwnTimer } from '../../../game/authoring/hand-card/effect-form.ts';
import {
  formatCustomDuelAtomicEffect,
  outlineEffect,
  previewEffectChain,
} from '../../../game/authoring/hand-card/effect-words.ts';
import { toCanonicalHandCard } from '../../../game/authoring/pool-card/hand-forms.ts';
import { copyJson } from '../../../game/base/json.ts';
import { isFromWords } from '../../../game/duel/actions/words-ids.ts';
import type { AtomicEffect } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { renderHandCardBudget } from './budget.ts';

export const effectChain = (): readonly AtomicEffect[] => state.pendingCustomDuelEffectTools ?? [];

/** Of the cards that wait beside this one, and then of this one. */
export const listKnownEffects = (): AtomicEffect[] => [
  ...state.pendingCustomDuelHandCards
    .filter((_card, place) => place !== state.customDuelHandEditIndex)
    .flatMap((card) => toCanonicalHandCard(card).effects),
  ...effectChain(),
];

/** The entry that is open in the effect editor. */
export const editedEffect = (): AtomicEffect | undefined =>
  effectChain()[state.customDuelEffectEditIndex ?? -1];

/** An open edit follows its entry to its new place, and ends when the entry is gone. */
export function setEffectChain(
  chain: AtomicEffect[],
  madeFrom: ChineseEffectNormalization | null = null,
): void {
  const edited = editedEffect();
  state.pendingCustomDuelEffectTools = chain;
  state.customDuelEffectEditIndex = edited ? chain.indexOf(edited) : -1;
  state.customDuelEffectNormalization = madeFrom;
  renderCustomDuelAtomicEffectList();
}

/**
 * The words are read anew, and only what came from them is replaced. What the player has changed since the last
 * reading stays, as long as his words say the same.
 */
export function replaceEffectsFromWords(
  effects: AtomicEffect[],
  madeFrom: ChineseEffectNormalization | null,
): void {
  const chain = effectChain();
  const isOwn = (effect: AtomicEffect): boolean => !isFromWords(effect);
  const read = effects.map((effect) => {
    const before = lastRead.get(effect.id);
    const current = chain.find(({ id }) => id === effect.id);
    const isSame = before && JSON.stringify(before) === JSON.stringify(effect);
    return isSame && current ? current : effect;
  });
  lastRead = new Map(effects.map((effect) => [effect.id, effect]));
  const own = chain.filter(isOwn);
  const place = chain.findIndex((effect) => !isOwn(effect));
  const before = own.slice(0, place < 0 ? own.length : place);
  setEffectChain([...before, ...read, ...own.slice(before.length)], madeFrom);
}

let lastRead: ReadonlyMap<string, AtomicEffect> = new Map();

export function moveEffect(index: number, step: -1 | 1): void {
  const chain = [...effectChain()];
  const [moved, other] = [chain[index], chain[index + step]];
  if (!moved || !other) return;
  chain[index] = other;
  chain[index + step] = moved;
  setEffectChain(chain);
}

export function copyEffect(index: number): void {
  const effect = effectChain()[index];
  if (!effect) return;
  const copy = withOwnTimer({ ...copyJson(effect), id: nextEffectId() }, listKnownEffects());
  setEffectChain(effectChain().flatMap((each) => (each === effect ? [effect, copy] : each)));
}

export function removeEffect(index: number): void {
  setEffectChain(effectChain().filter((_effect, place) => place !== index));
}

export function nextEffectId(): string {
  state.customDuelEffectSeq = (state.customDuelEffectSeq ?? 0) + 1;
  return `custom_effect_${Date.now().toString(36)}_${state.customDuelEffectSeq}`;
}

export function renderCustomDuelAtomicEffectList(): void {
  const list = els.duelCustomEffectList;
  const chain = effectChain();
  const { unresolved = [], provenance = [] } = state.customDuelEffectNormalization ?? {};
  const hasAiPart =
    !!state.customDuelEffectSemanticInterpretation ||
    provenance.some(({ rule }) => rule === 'ai-resolution-patch');
  const known = listKnownEffects();
  const unfolded = [...(list?.querySelectorAll<HTMLElement>('details[open]') ?? [])].map(
    ({ dataset }) => dataset.effectId,
  );
  show(
    list,
    html`${chain.length === 0 && html`<li class="empty">暂无原子效果；普通伤害、防御和系数仍会按牌面生效。</li>`}
      ${chain.map((effect, index) => stop(effect, index, unfolded.includes(effect.id), known))}
      ${unresolved.length > 0 && html`<li class="unread"><h4>待解析</h4><div class="clauses" tabindex="0">${unresolved.map((fragment) => openSentence(fragment, hasAiPart))}</div></li>`}`,
  );
  show(els.duelCustomEffectDslPreview, html`${previewEffectChain(chain, unresolved)}`);
  show(els.duelCustomEffectAddBtn, html`${editedEffect() ? '保存效果' : '加入效果'}`);
  renderHandCardBudget();
}

/**
 * Only the player's own words, completed, can take the sentence's place. All are read anew then, which would undo what
 * the AI has made of the others.
 */
function openSentence(
  { text, reason, rewrite, nearest = rewrite }: UnresolvedFragment,
  hasAiPart: boolean,
): Markup {
  const isExample = hasAiPart || !rewrite;
  return html`<article>
    <p>${text}</p>
    ${reason && html`<p class="remark">${reason}</p>`}
    ${!isExample && html`<button type="button" class="plate" data-rewrite="${rewrite}" data-of="${text}">改写：${rewrite}</button>`}
    ${isExample && nearest && html`<p class="remark">例如：${nearest}</p>`}
  </article>`;
}

function stop(
  effect: AtomicEffect,
  index: number,
  isUnfolded: boolean,
  known: readonly AtomicEffect[],
): Markup {
  const { tool, occasion, name, facts, remarks } = outlineEffect(effect, known);
  return html`<li data-custom-effect-index="${index}" data-stop="${index + 1}">
    <details data-effect-id="${effect.id}" ${isUnfolded && 'open'}>
      <summary><div>
        <h4>${tool} <small>${occasion}</small></h4>
        <p>${name && html`<span><b>${name}</b></span> `}${facts.map(([label, value]) => html`<span>${label} <b>${value}</b></span> `)}</p>
        ${remarks.map((remark) => html`<p class="remark">${remark}</p>`)}
      </div></summary>
      <p class="raw">${formatCustomDuelAtomicEffect(effect)}</p>
      <p class="moves">
        <button type="button" class="plate" data-row-action="up" data-of="${effect.id}" aria-label="上移效果">↑</button>
        <button type="button" class="plate" data-row-action="down" data-of="${effect.id}" aria-label="下移效果">↓</button>
        <button type="button" class="plate" data-row-action="copy" data-of="${effect.id}" aria-label="复制效果">复制</button>
        <button type="button" class="plate" data-row-action="edit" data-of="${effect.id}">编辑</button>
        <button type="button" class="plate" data-row-action="remove" data-of="${effect.id}">移除</button>
      </p>
    </details>
  </li>`;
}
