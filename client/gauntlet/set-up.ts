// The five places of the line-up, and the first challenger set against the boss.
import { getDuelCardOptionLabel } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import { buildKarveltMorvaneProfile } from '../../game/gauntlet/boss.ts';
import {
  getKarveltChallengeModeLabel,
  isGauntletBattle,
  ROSTER_SIZE,
} from '../../game/gauntlet/challenge.ts';
import { isKarveltMorvaneCard } from '../../game/gauntlet/roster.ts';
import { state } from '../../game/state/state.ts';
import { getDuelCharacterCards } from '../duel/runtime/pool.ts';
import { commitDuelHtml } from '../duel/view/commit.ts';
import { requestDuelModeRender } from '../duel/view/schedule.ts';
import { renderDuelCharacterCard } from '../duel/view/set-up/character-panel.ts';
import { offer } from '../duel/view/set-up/fighters.ts';
import { renderDuelSummary } from '../duel/view/set-up/summary.ts';
import { els } from '../page/elements.ts';
import { html } from '../page/markup.ts';
import { refreshStatus } from '../page/status-line.ts';
import { setText } from '../page/writes.ts';
import { evaluateDuelCharacterById } from './challengers.ts';
import {
  getKarveltRosterSelectionIds,
  getKarveltRosterSelects,
  getSelectedKarveltChallengeMode,
} from './choices.ts';

/** A choice that is still in the pool stays. An empty place gets somebody whom no place before it holds. */
export function syncKarveltRosterOptions(pool: readonly DuelCharacterCard[]): void {
  // Built once and offered to each select, as the list is the same for every place.
  const options = html`${pool.map(
    (card) => html`<option value="${card.characterId}">${getDuelCardOptionLabel(card)}</option>`,
  )}`;
  // Admits undefined because an empty pool leaves a place without a card.
  const taken = new Set<DuelCharacterCard | undefined>();
  for (const [place, select] of getKarveltRosterSelects().entries()) {
    // The first match wins: the present choice, then a free card other than the boss, then the
    // card at this place's index, then the first card. With A, B and C in the pool, A chosen in
    // place 0 and place 1 empty, place 1 gets B. The last two steps ignore both the boss test and
    // what is taken, so a small pool can give a repeat, which the status then marks.
    const chosen =
      pool.find(({ characterId }) => characterId === select.value) ??
      pool.find((card) => !isKarveltMorvaneCard(card) && !taken.has(card)) ??
      pool[place] ??
      pool[0];
    taken.add(chosen);
    offer(select, options, chosen);
  }
  renderKarveltSetupStatus();
}

export function autoFillKarveltRoster(): void {
  const pool = getDuelCharacterCards();
  const others = pool.filter((card) => !isKarveltMorvaneCard(card));
  // The boss is let in only when the others cannot fill the line-up. Four others and the boss
  // still make five different fighters; with five others he is left out.
  const candidates = others.length < ROSTER_SIZE ? pool : others;
  // This overwrites every earlier choice. Places beyond the candidates repeat the first one, and
  // an empty pool clears the select. Setting a value from code fires no change event, so the
  // status and the redraw are called for below.
  for (const [place, select] of getKarveltRosterSelects().entries())
    select.value = (candidates[place] ?? candidates[0])?.characterId ?? '';
  renderKarveltSetupStatus();
  requestDuelModeRender();
}

/** Of two places with the same fighter, the later is marked. */
export function renderKarveltSetupStatus(): void {
  const selects = getKarveltRosterSelects();
  for (const select of selects) {
    // The search returns the first select with this value, so a select that is not its own match
    // repeats an earlier one. With A, B, A only the third is marked. Both the attribute and the
    // class are written either way, which also removes old marks.
    const isRepeat = selects.find(({ value }) => value === select.value) !== select;
    select.setAttribute('aria-invalid', String(isRepeat));
    select.closest('.field')?.classList.toggle('wrong', isRepeat);
  }
  const flaw = findFlawOfRoster();
  refreshStatus(els.karveltStatus, flaw ?? '已选择 5 名挑战者，可以开始挑战摩沃恩。', flaw !== undefined);
  setText(els.karveltModeNote, getKarveltChallengeModeLabel(getSelectedKarveltChallengeMode()));
}

/**
 * Undefined means that the line-up can start; a string is the message to show. Too few ids are
 * reported before repeats, so three ids ask for two more, while A, B, C, D, A has the right length
 * but only four distinct ids and gets the second message.
 */
export function findFlawOfRoster(): string | undefined {
  const ids = getKarveltRosterSelectionIds();
  if (ids.length < ROSTER_SIZE) return `还需要选择 ${ROSTER_SIZE - ids.length} 名角色。`;
  return new Set(ids).size < ROSTER_SIZE ? '5 名挑战者必须不同，避免同一角色连续刷新。' : undefined;
}

/** During a gauntlet it shows the two who are on the field. */
export function drawPreview(): void {
  const battle = isGauntletBattle(state.duelBattle) ? state.duelBattle : undefined;
  // Outside a gauntlet the preview pairs the first chosen fighter with the same boss profile that
  // a new battle starts with. If no fighter can be evaluated, left is undefined and the summary
  // gives way to the notice.
  const left = battle?.left ?? evaluateDuelCharacterById(getKarveltRosterSelectionIds()[0] ?? '');
  const right = battle?.right ?? buildKarveltMorvaneProfile(1);
  const missing = html`<p class="help">未找到摩沃恩或挑战者角色数据，无法生成卡维特大陆赛前情报。</p>`;
  const panels = left && [
    renderDuelCharacterCard(left, '我方'),
    renderDuelCharacterCard(right, '对方', 'right'),
  ];
  commitDuelHtml(els.karveltSummary, left ? renderDuelSummary(left, right) : missing);
  commitDuelHtml(els.karveltCards, html`${panels}`);
}
