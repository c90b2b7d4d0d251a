// One stat on a character's panel, and the table that explains the ranks.
import { roundTo, toNumber } from '../base/numbers.ts';
import { escapeHtml, toSafeText } from '../base/text.ts';
import type { DuelRank } from './ranks.ts';
import {
  characterRankValue,
  formatCharacterRankScore,
  getCharacterRankBands,
  getCharacterRankFromScore,
  normalizeCharacterRankForStrength,
  type RankScale,
} from './ranks.ts';

export interface CharacterPanelStat {
  label: string;
  /**
   * The dash appears only when the given rank is not recognized and there is no score to derive
   * one from.
   */
  rank: DuelRank | '-';
  /** The real value behind the rank, with two decimals. */
  score: number;
  scoreText: string;
  ariaLabel: string;
}

interface PanelStatOptions {
  rankScale?: RankScale | null;
  /** Further classes of the element. */
  className?: string;
}

/** A stat that lacks its rank takes it from the score, and the other way round. */
export function resolveCharacterPanelStat(
  label: unknown,
  rank: unknown,
  score?: unknown,
  options: PanelStatOptions = {},
): CharacterPanelStat {
  // NaN marks a missing score, because 0 is a real one.
  const givenScore = toNumber(score, Number.NaN);
  // A recognized rank wins even when the score lies in another band: B with 6.5 stays B and shows
  // 6.5.
  const shownRank =
    normalizeCharacterRankForStrength(rank) ||
    (Number.isNaN(givenScore) ? '-' : getCharacterRankFromScore(givenScore));
  // The caller's `rankScale` matters only here, when the value comes from the rank; a rank derived
  // from a score ignores it.
  const value = Number.isNaN(givenScore) ? characterRankValue(shownRank, options) : givenScore;
  // Clamping touches only the shown number. A score of -2 is shown as 0, but its rank was already
  // taken from -2.
  const shownScore = roundTo(Math.max(0, value), 2);
  const shownLabel = toSafeText(label) || '面板';
  const scoreText = formatCharacterRankScore(shownScore);
  return {
    label: shownLabel,
    rank: shownRank,
    score: shownScore,
    scoreText,
    ariaLabel: `${shownLabel}：${shownRank}，真实数值 ${scoreText}`,
  };
}

export function renderCharacterPanelStatMarkup(
  label: unknown,
  rank: unknown,
  score?: unknown,
  options: PanelStatOptions = {},
): string {
  const stat = resolveCharacterPanelStat(label, rank, score, options);
  // The label comes from the caller and stands both in an attribute and in the content, so it is
  // escaped in each place.
  return (
    `<div class="${classes('character-panel-stat', options.className)}" role="group" aria-label="${escapeHtml(stat.ariaLabel)}">` +
    `<span class="character-panel-stat-label">${escapeHtml(stat.label)}</span>` +
    `<strong class="character-panel-stat-grade">${escapeHtml(stat.rank)}</strong>` +
    `<small class="character-panel-stat-value">实值 ${escapeHtml(stat.scoreText)}</small></div>`
  );
}

export function renderCharacterRankReferenceTable(options: Pick<PanelStatOptions, 'className'> = {}): string {
  const bands = getCharacterRankBands();
  const rows = bands.map(({ rank, min, max }) => {
    // The last band includes its upper end and the others stop short of it, so a bound shared by
    // two bands belongs to one row only.
    const end = rank === bands.at(-1)?.rank ? '≤' : '<';
    const range = `${formatCharacterRankScore(min)} ≤ x ${end} ${formatCharacterRankScore(max)}`;
    // The range holds a literal "<" in every row but the last, so it must be escaped to show as
    // text.
    return (
      `<tr data-character-rank="${rank}"><th scope="row">${rank}</th>` +
      `<td>${formatCharacterRankScore(characterRankValue(rank))}</td><td>${escapeHtml(range)}</td></tr>`
    );
  });
  return (
    `<details class="${classes('character-rank-reference', options.className)}">` +
    '<summary>面板评级数值区间表</summary>' +
    '<div class="character-rank-reference-scroll"><table><thead><tr>' +
    '<th scope="col">评级</th><th scope="col">锚点实值</th><th scope="col">对应区间</th>' +
    `</tr></thead><tbody>${rows.join('')}</tbody></table></div>` +
    '<p>B（实值 4）为标准面板；实际角色若带有运行时精确值，面板优先显示该精确值。</p></details>'
  );
}

function classes(own: string, further: unknown): string {
  // Tokens with other characters than letters, digits, "_" and "-" are dropped, since the result
  // goes unescaped into a class attribute: `big a"b` leaves `big`. An empty text splits into one
  // empty token, which the test drops too, so no stray space follows the own class.
  const plain = toSafeText(further)
    .split(/\s+/)
    .filter((token) => /^[\w-]+$/.test(token));
  return [own, ...plain].join(' ');
}
