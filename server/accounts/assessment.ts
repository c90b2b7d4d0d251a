// Whether a character may play ranked: an official one always, a player's own when it keeps within its budget.
import { validateCustomCharacter } from '../../game/authoring/character/validation.ts';
import { type JsonRecord, pickFields } from '../../game/base/json.ts';
import roster from '../../site/public/data/character-cards-v0.1.json' with { type: 'json' };
import type { PowerAssessment } from './store.ts';

const PLAYED_FIELDS = [
  'characterId',
  'displayName',
  'visibleGrade',
  'baseStats',
  'techniqueName',
  'techniqueText',
  'techniquePower',
  'domainProfile',
  'domainScript',
  'innateTraits',
  'loadout',
  'customHandCards',
  'specialHands',
  'summons',
];

export const OFFICIAL_ASSESSMENT: PowerAssessment = { rankedAllowed: true, reason: '官方角色可直接参赛。' };

export const findOfficialName = (id: string | undefined): string | undefined =>
  roster.cards.find(({ characterId }) => characterId === id)?.name;

/** Judges what a duel would play. The card's canonical record and its own verdict could say anything. */
export function assessCharacter(card: Readonly<JsonRecord>): PowerAssessment {
  const played = pickFields(card, PLAYED_FIELDS);
  const [fault] = validateCustomCharacter(played, { requireCards: false }).errors;
  if (fault) return { rankedAllowed: false, reason: `该角色未通过战力评估：${fault.message}。` };
  return { rankedAllowed: true, reason: '已通过战力评估。' };
}
