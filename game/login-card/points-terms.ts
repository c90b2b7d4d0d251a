// The fixed words and numbers of the points competition, and how foreign texts are read as them.
import { trimmedText } from './fields.ts';

export const POINTS_COMPETITION_CARD_TYPE = 'pointsCompetition';
export const POINTS_COMPETITION_SCHEMA_VERSION = 1;
export const POINTS_COMPETITION_MAX_DRAWS = 60;
export const CURRENT_POINTS_COMPETITION_ID = 'points-permanent';
export const CURRENT_POINTS_COMPETITION_NAME = '常规赛季';
export const SEASON_2_COMPETITION_ID = 'frostrend-season-2';
export const SEASON_2_COMPETITION_NAME = '霜裂巡礼第二赛季';
export const STARTING_SCORE = 30;
/** A life whose grade score stays below this is reported to the board of the weakest. */
export const LOW_SCORE_BELOW = 30;
/** Stands on a card that nobody has signed yet; never a player's name. */
export const COMPETITION_NONE_NICKNAME = 'None';

export const POINTS_COMPETITION_GROUP_ZONES = [
  { id: 'pordrevik_colony', label: '彭德维结界' },
  { id: 'ulbreck_campus', label: '乌布雷校区' },
  { id: 'brathmoor_campus', label: '布拉摩校区' },
  { id: 'quiddlesby', label: '奎德斯比' },
  { id: 'ostrevin_estate', label: '奥斯崔文老宅' },
  { id: 'dravenhull_wilderness', label: '德拉文' },
  { id: 'gelsomere_lightsea', label: '杰索梅' },
] as const;
export const POINTS_COMPETITION_GROUPS = POINTS_COMPETITION_GROUP_ZONES.map(({ label }) => label);

export type PointsGroup = (typeof POINTS_COMPETITION_GROUPS)[number];
export type PointsCardType = 'normal' | 'wildcard' | 'admin';
export type PointsStage = '积分赛' | '晋级赛' | '正式赛' | '管理员';

export function competitionGroupToZone(group: unknown): { id: string; label: PointsGroup | '' } {
  const label = trimmedText(group);
  return POINTS_COMPETITION_GROUP_ZONES.find((zone) => zone.label === label) ?? { id: '', label: '' };
}

export const normalizePointsCompetitionGroup = (group: unknown): PointsGroup | '' =>
  competitionGroupToZone(group).label;

export function normalizePointsCompetitionCardType(value: unknown): PointsCardType {
  return meaningOf(trimmedText(value).toLowerCase(), CARD_TYPE_WORDS) ?? 'normal';
}

export const getInitialPointsCompetitionStage = (cardType: PointsCardType): PointsStage =>
  INITIAL_STAGES[cardType];

export function normalizePointsCompetitionStage(value: unknown, cardType: PointsCardType): PointsStage {
  return meaningOf(trimmedText(value), STAGE_WORDS) ?? getInitialPointsCompetitionStage(cardType);
}

/** Each row: the stored word, then the others that mean it. */
type Words<Stored> = readonly (readonly [Stored, ...string[]])[];

const CARD_TYPE_WORDS: Words<PointsCardType> = [
  ['wildcard', '外卡', '晋级赛'],
  ['admin', 'administrator', '管理员'],
];

const STAGE_WORDS: Words<PointsStage> = [
  ['积分赛', 'registration', 'active', 'battle', 'locked'],
  ['晋级赛'],
  ['正式赛', 'formal', 'completed'],
  ['管理员'],
];

const INITIAL_STAGES: Readonly<Record<PointsCardType, PointsStage>> = {
  normal: '积分赛',
  wildcard: '晋级赛',
  admin: '管理员',
};

function meaningOf<Stored extends string>(word: string, table: Words<Stored>): Stored | undefined {
  return table.find((row) => row.includes(word))?.[0];
}
