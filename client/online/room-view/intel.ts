// What is known of the two characters of a 1v1 or a competition, side by side.

import { distinct } from '../../../game/base/lists.ts';
import {
  renderCharacterPanelStatMarkup,
  renderCharacterRankReferenceTable,
} from '../../../game/character/panel-stats.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelDisplayGrade } from '../../../game/duel/fighters/grades.ts';
import {
  DUEL_SIDES,
  type DuelCharacterCard,
  type DuelCharacterProfile,
  type DuelSide,
} from '../../../game/duel/types.ts';
import { cutText } from '../../../game/online/fields.ts';
import { cardOfSnapshot } from '../../../game/online/room/characters.ts';
import { seatName } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { renderFighterName } from '../../duel/view/fighter-marks.ts';
import { AXES, STATS } from '../../duel/view/set-up/character-panel.ts';
import { els } from '../../page/elements.ts';
import { html, Markup, show } from '../../page/markup.ts';
import { setShown } from '../../page/writes.ts';
import { cardOfSeat, characterName, onlineListText, onlineNumber } from './labels.ts';
import { groundOf } from './seats.ts';
import type { Viewer } from './viewer.ts';

/**
 * Builds the panel as markup from the room and the viewer, one article for each duel side, and
 * writes it to the page only when its text differs from the last one drawn. A seat without a card
 * gets a placeholder. For the others the profile is evaluated here from the card, and both feed
 * the six values and the list of details. The text last drawn is the only state kept between
 * calls.
 */
const NAMED_CARDS = 6;

/** Kept so that the table of ranks is not folded under the reader's eyes whenever the room changes. */
let shownText = '';

export function renderOnlineDuelIntelPanel(room: OnlineRoom | null, viewer: Viewer): void {
  // Competition rooms pass this test when their mode is 1v1, and renderPanel then only words the
  // heading differently. In any other mode the markup is empty, which hides the panel.
  const panel = room?.mode === '1v1' ? renderPanel(room, viewer) : html``;
  setShown(els.onlineDuelIntelPanel, panel.text !== '');
  if (panel.text !== shownText) show(els.onlineDuelIntelPanel, panel);
  // Must follow the comparison; set earlier, it would make each panel look already drawn.
  shownText = panel.text;
}

function renderPanel(room: OnlineRoom, viewer: Viewer): Markup {
  // The table of ranks comes as a finished string and is wrapped as markup, so that it is not
  // taken for plain text.
  return html`<header><h2>双方面板情报</h2><small>${room.competitionRoom ? '比赛房间' : '1V1 房间'}</small></header>
    ${DUEL_SIDES.map((side) => renderOnlineIntelCard(room, side, viewer))}
    ${new Markup(renderCharacterRankReferenceTable({ className: 'online-rank-reference duel-rank-reference fold' }))}`;
}

function renderOnlineIntelCard(room: OnlineRoom, side: DuelSide, viewer: Viewer): Markup {
  const seat = room.players[side];
  const card = cardOfSeat(seat);
  const title = `${seatName(side)}面板`;
  // A spectator matches neither side, so no article is marked as his own.
  const classes = `${groundOf(side, viewer)}${side === viewer ? ' you' : ''}`;
  if (!card)
    return html`<article class="${classes}">
      <h3><small>${title}</small>等待角色</h3>
      <p class="help">角色锁定后会显示战力、术式、领域与特殊标签。</p>
    </article>`;

  // What the other page says of its character's strength is not believed.
  const profile = evaluateDuelCharacterCard(cardOfSnapshot(card));
  // Each stat's key serves twice: it picks the base value, and with "Score" added it picks the raw
  // score beside it.
  return html`<article class="${classes}">
    <header>
      <h3><small>${title}${side === viewer && ' · 你'}</small>${renderFighterName(characterName(seat))}</h3>
      <ul class="online-chips">
        <li>${getDuelDisplayGrade(profile) || '评级未记录'}</li>
        <li>战力 ${profile.combatPowerUnit.label}</li>
        <li>扰动 ${profile.disruptionUnit.label}</li>
      </ul>
    </header>
    <div class="online-six">${STATS.map(
      ([stat, label]) =>
        new Markup(
          renderCharacterPanelStatMarkup(label, profile.baseStats[stat], profile.raw[`${stat}Score`], {
            className: 'online-duel-stat',
          }),
        ),
    )}</div>
    <dl>${listDetails(card, profile).map(([term, value]) => html`<dt>${term}</dt><dd>${value}</dd>`)}</dl>
  </article>`;
}

function listDetails(card: DuelCharacterCard, profile: DuelCharacterProfile): [string, string][] {
  // Where several sources are listed, the evaluated profile goes before the card. Texts joined by
  // || pass over an empty one, whereas the tags joined by ?? stop at the first list that exists,
  // even an empty one. A trait found in both profile and card is named once.
  return [
    ['四轴', AXES.map(([axis, label]) => `${label} ${onlineNumber(profile.axes[axis])}`).join(' / ')],
    ['特质', onlineListText(distinct([...profile.innateTraits, ...(card.traits ?? [])]))],
    ['术式/强度', profile.techniqueText || card.technique || onlineListText(profile.advancedTechniques)],
    ['领域', profile.domainProfile || '未记录'],
    ['装备/外部资源', onlineListText([...profile.loadout, profile.externalResource])],
    ['特殊手札标签', onlineListText(card.specialHandTags ?? card.特殊手札 ?? card.explicitSpecialHandTags)],
    ['战斗手札', describeOwnCards(card)],
  ];
}

function describeOwnCards({ customHandCards: cards = [] }: DuelCharacterCard): string {
  // The names stop at six but the number counts all cards: with eight, the line says 8 and names
  // the first six.
  const names = cards
    .slice(0, NAMED_CARDS)
    .map(({ name, label, id }) => cutText(80, name, label, id, '未命名'));
  return cards.length > 0 ? `${cards.length} 张：${names.join('、')}` : '未记录';
}
