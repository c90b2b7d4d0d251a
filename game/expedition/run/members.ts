// One who walks with the party: the card found for them in the pool, and the 体势 and CE that it gives.
import { copyJson, recordFor } from '../../base/json.ts';
import { includesAny, toSafeText } from '../../base/text.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../../duel/battle-cards/ranks.ts';
import { readDuelCharacterCard } from '../../duel/fighters/character-card.ts';
import { deriveDuelResourcesFromProfile } from '../../duel/resources/derivation.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { nightPorts } from '../ports.ts';
import type { ReadyMember, VelinPartyMember } from '../types.ts';

export function createPartyMember(
  id: string,
  name: string,
  card: DuelCharacterCard | null,
  role: VelinPartyMember['role'] = 'ally',
): VelinPartyMember {
  return {
    id,
    name,
    role,
    ...copyJson({ card: card ?? fallbackCharacterCard(name, id), ...UNTRIED_MEMBER }),
  };
}

export const UNTRIED_MEMBER = {
  present: true,
  currentHp: null,
  maxHp: null,
  currentCe: null,
  maxCe: null,
  battles: 0,
  damageBoostRatio: 0,
  damageBoostStacks: 0,
  sharedBattleRewardCount: 0,
  eventGrowth: { cursedEnergy: 0, ceControl: 0, martial: 0 },
};

/** The same member. The card is asked once; from then on the night keeps the numbers itself. */
export function initializeMemberResources(member: VelinPartyMember): ReadyMember {
  if (member.maxHp === null) {
    const derived = deriveDuelResourcesFromProfile(
      nightPorts.duel.evaluate(member.card),
      member.card,
      'left',
    );
    const maxHp = Math.max(1, Math.round(derived.maxHp || derived.hp || 120));
    const maxCe = Math.max(1, Math.round(derived.maxCe || derived.ce || 90));
    const full = { maxHp, maxCe, currentHp: maxHp, currentCe: maxCe };
    return Object.assign(member, full, { baseMaxHp: maxHp, baseMaxCe: maxCe });
  }
  const { maxHp } = member;
  const maxCe = member.maxCe ?? 0;
  return Object.assign(member, {
    maxHp,
    maxCe,
    currentHp: member.currentHp ?? maxHp,
    currentCe: member.currentCe ?? maxCe,
  });
}

/** A copy of the pool's card for somebody of the story. Of several, the one of this night is taken. */
export function findOfficialCard(
  aliases: readonly string[],
  exclusions: readonly string[] = [],
  preferredCharacterIds: string | readonly string[] = [],
): DuelCharacterCard | null {
  const permitted = nightPorts.duel.characterCards().filter((card) => !includesAny(textOf(card), exclusions));
  const preferredIds = [preferredCharacterIds].flat().filter(Boolean);
  const preferred = permitted.find((card) => preferredIds.includes(card.characterId));
  if (preferred) return copyJson(preferred);
  const named = permitted.filter((card) => findCanonicalOfficialCard(card, aliases[0] ?? ''));
  const matches = named.length > 0 ? named : permitted.filter((card) => includesAny(textOf(card), aliases));
  const ofThisNight = matches.find(({ displayName, stage = '' }) =>
    includesAny(`${displayName} ${stage}`, ['维林', '本篇', '布伦沃塔利克']),
  );
  return copyJson(ofThisNight ?? matches[0] ?? null);
}

/** The card bears this very name, at most with a note in brackets behind it. */
function findCanonicalOfficialCard(
  card: DuelCharacterCard & { profileName?: unknown },
  canonicalName: string,
): boolean {
  const isIt = (name: string) =>
    name === canonicalName || name.startsWith(`${canonicalName}（`) || name.startsWith(`${canonicalName} (`);
  const names = [card.displayName, card.name, card.profileName].map((name) => toSafeText(name).trim());
  return canonicalName !== '' && names.some(isIt);
}

/** For those whom the pool does not know. */
export function fallbackCharacterCard(name: string, id: string): DuelCharacterCard {
  return readDuelCharacterCard({
    schema: 'vesk.character.card.v1',
    characterId: `velin-${id}`,
    displayName: name,
    visibleGrade: '一级',
    officialGrade: '一级',
    powerTier: '一级',
    baseStats: recordFor(BATTLE_PANEL_STAT_KEYS, () => 'C'),
    techniqueName: '基础咒力运用',
    techniqueDescription: '维林事变活动兜底角色资料。',
    advancedTechniques: [],
    specialHandTags: [],
  });
}

const textOf = (card: DuelCharacterCard): string => `${card.displayName} ${card.name} ${card.characterId}`;
