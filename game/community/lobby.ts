// What the lobby's page and its server agree on: the figures of a published character, and how it is read for a duel.
import { MAX_CHARACTER_CARDS } from '../authoring/character/character.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../authoring/pool-card/hand-shape.ts';
import { type JsonRecord, recordsOf } from '../base/json.ts';
import { normalizeLoginCardCharacterForPool } from '../duel/fighters/pool/login-cards.ts';
import type { DuelCharacterCard } from '../duel/types.ts';
import { copyCarried, trimmedText } from '../login-card/fields.ts';

export const UNNAMED_OC = '未命名 OC';

/** What can be liked and commented on. */
export const OC_TARGET_TYPES = ['character', 'story'] as const;
export type OcTargetType = (typeof OC_TARGET_TYPES)[number];

export interface OcMetrics {
  ocScore: number;
  defenseWins: number;
  challenges: number;
  characterLikes: number;
  storyLikes: number;
}

/** The figure by which each ranking is ordered. */
export const OC_FIGURES = {
  score: ({ ocScore }) => ocScore,
  defense_wins: ({ defenseWins }) => defenseWins,
  challenges: ({ challenges }) => challenges,
  likes: ({ characterLikes, storyLikes }) => characterLikes + storyLikes,
} satisfies Record<string, (metrics: OcMetrics) => number>;
export type OcRankingCategory = keyof typeof OC_FIGURES;

export const isOcRankingCategory = (value: unknown): value is OcRankingCategory =>
  typeof value === 'string' && Object.hasOwn(OC_FIGURES, value);

/** The door for a stranger's character; nothing for one without an id. */
export function normalizeOCCharacterForDuel(snapshot: Readonly<JsonRecord>): DuelCharacterCard | undefined {
  const characterId = trimmedText(snapshot.characterId, snapshot.id);
  if (!characterId) return undefined;
  const name = trimmedText(snapshot.displayName, snapshot.name) || UNNAMED_OC;
  const written = Object.entries(copyCarried(snapshot)).filter(([field]) => !LEFT_AT_HOME.includes(field));
  return normalizeLoginCardCharacterForPool(
    {
      ...Object.fromEntries(written),
      // Thousands would hold up whoever meets him for a minute.
      customHandCards: recordsOf(snapshot.customHandCards).slice(0, MAX_CHARACTER_CARDS),
      characterId,
      id: characterId,
      displayName: name,
      name,
      source: 'oc-platform',
      ocSnapshot: true,
    },
    { now: 0, shapeHandCard: normalizeCustomDuelDirectHandCardShape },
  );
}

/** Strength is worked out anew, and whose login card the character lies on is nobody else's business. */
const LEFT_AT_HOME = [
  'hp',
  'maxHp',
  'ce',
  'maxCe',
  'debugManualCombatScore',
  'debugManualCombatUnit',
  '__loginCardOwnerId',
];
