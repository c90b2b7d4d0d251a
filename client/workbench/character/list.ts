// The player's own characters, at the foot of the workbench.
import { gradeLabel } from '../../../game/base/visible-grades.ts';
import { buildCustomDuelSpecialHandTag } from '../../../game/duel/fighters/pool/tag-lists.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { listOwnCharacters } from '../../duel/runtime/pool.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { redrawList } from '../../page/redraw.ts';
import { syncCustomDuelEditMode } from './edge.ts';

/**
 * Draws the player's own characters with their number, or one line of help when there are none.
 * The entry whose id equals state.customDuelEditId is marked as current, so the list has to be
 * drawn again whenever that id changes. The buttons get no listeners here: they carry the action
 * and the character's id in data attributes for whoever handles the clicks.
 */
export function renderDuelCustomList(): void {
  const cards = listOwnCharacters();
  show(els.duelCustomCount, html`${cards.length} 个`);
  syncCustomDuelEditMode();
  redrawList(
    els.duelCustomList,
    cards.length > 0 ? html`${cards.map(renderEntry)}` : html`<li class="help">暂无自定义角色。</li>`,
  );
}

function renderEntry(card: DuelCharacterCard): Markup {
  const { characterId: id, loadout = [], customHandCards = [], specialHandTags = [] } = card;
  const listed = (entries: string[]) => entries.join('、') || '无';
  // The tag built from the character's own id is kept out of the display, while the card itself
  // retains it. A card with that tag alone therefore shows 无.
  const tags = specialHandTags.filter((tag) => tag !== buildCustomDuelSpecialHandTag(id));
  return html`<li ${id === state.customDuelEditId && html`aria-current="true"`}>
    <p>
      <b>${card.displayName}</b>
      <small>${gradeLabel(card.visibleGrade)} · 术式 ${card.techniquePower || '-'} · ${listed(loadout)}</small>
      <small>特殊手札 ${customHandCards.length} 张 · 标签 ${listed(tags)}</small>
    </p>
    <div class="buttons">
      <button type="button" class="plate" data-duel-custom-use="left" data-duel-custom-id="${id}">我方</button>
      <button type="button" class="plate" data-duel-custom-use="right" data-duel-custom-id="${id}">对方</button>
      <button type="button" class="link" data-duel-custom-export="${id}">存入登陆卡</button>
      <button type="button" class="link" data-duel-custom-edit="${id}">编辑</button>
      <button type="button" class="link danger" data-duel-custom-delete="${id}">删除</button>
    </div>
  </li>`;
}
