// The battle documents as they ship: every entry is sound, and what one names in another is there.
import { readFileSync } from 'node:fs';
import { beforeAll, describe, expect, it } from 'vitest';
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { SPECIAL_HAND_TAGS } from '../../../game/character/hand-tags/hand-tags.ts';
import { getBattleCardMatchTags } from '../../../game/duel/battle-cards/ownership.ts';
import { BATTLE_PANEL_STAT_KEYS, isBattleRank } from '../../../game/duel/battle-cards/ranks.ts';
import type { BattleDomainAction } from '../../../game/duel/battle-cards/types.ts';
import { type BattleDataIndexes, validateBattleData } from '../../../game/duel/battle-cards/validation.ts';

/**
 * Families that a card may belong to although no character's tags have to name them.
 */
const COMMON_FAMILIES = ['public_baseline', 'trial_defender_common', 'domain_access'];

/**
 * Resolved from this module's own place, so the working directory does not matter.
 */
const folder = new URL('../../../site/public/data/battle/', import.meta.url);
const read = (name: string): JsonRecord => JSON.parse(readFileSync(new URL(`${name}.json`, folder), 'utf8'));

/** Some techniques are learned in a life, and by nobody of the roster. */
function listTaughtFamilies(): string[] {
  // `..` leaves `battle/`, so this document is looked for in `site/public/data/`.
  const { techniqueProfiles }: { techniqueProfiles: Record<string, { specialHandTags: string[] }> } =
    JSON.parse(readFileSync(new URL('../strength-v0.2-candidate.json', folder), 'utf8'));
  return Object.values(techniqueProfiles).flatMap(({ specialHandTags }) => specialHandTags);
}

/**
 * Filled before the first test, but after the `describe` bodies have run. Read it inside `it`
 * only; a `describe` body or an `it.each` table would find it undefined.
 */
let data: BattleDataIndexes;
beforeAll(() => {
  data = validateBattleData({
    cardsDoc: read('cards'),
    charactersDoc: read('characters'),
    domainsDoc: read('domains'),
    rulesDoc: read('rules'),
    specialAbilitiesDoc: read('special-abilities'),
  });
});

describe('the characters', () => {
  it('have a rank in every stat', () => {
    // Faults are gathered as `id.stat` and compared with an empty list, so one failure names every
    // wrong rank at once.
    const faults = [...data.charactersById.values()].flatMap(({ id, stats }) =>
      BATTLE_PANEL_STAT_KEYS.filter((key) => !isBattleRank(stats[key])).map((key) => `${id}.${key}`),
    );
    expect(faults).toEqual([]);
  });

  it('own the domains that name them', () => {
    // A domain whose owner is no character is passed over. For the others the link must hold both
    // ways, and since a character names one domain, two domains with the same owner cannot both
    // pass.
    const owners = [...data.domainsById.values()].filter(({ ownerId }) => data.charactersById.has(ownerId));
    for (const domain of owners)
      expect(data.charactersById.get(domain.ownerId)?.domainId, domain.ownerId).toBe(domain.id);
  });
});

describe('the cards', () => {
  it('belong to somebody', () => {
    // Four sources make up the known families: special hand tags, the common ones, what characters
    // carry and what techniques teach. A new family must appear in one of them before its cards
    // pass.
    const families = new Set<string>([...SPECIAL_HAND_TAGS, ...COMMON_FAMILIES]);
    for (const { cardTags } of data.charactersById.values()) for (const tag of cardTags) families.add(tag);
    for (const tag of listTaughtFamilies()) families.add(tag);
    const stray = [...data.cardsById.values()].filter((card) => {
      // The first match tag alone decides the family; later ones are not looked at. Families that
      // begin with `special_constitution_` pass by their prefix, without being listed.
      const [family = ''] = getBattleCardMatchTags(card);
      return !families.has(family) && !family.startsWith('special_constitution_');
    });
    expect(stray.map(({ id }) => id)).toEqual([]);
  });

  it('name only actions that their domain has, beside opening and closing it', () => {
    const faults = [...data.cardsById.values()].filter(({ domain }) => {
      // A card without a domain or an action has nothing to check, and `expand` and `release` need
      // not be among a domain's own actions.
      if (!domain.id || !domain.action || ['expand', 'release'].includes(domain.action)) return false;
      // A domain id that does not exist gives undefined here, and so counts as a fault too.
      return !data.domainsById.get(domain.id)?.actions.some(({ id }) => id === domain.action);
    });
    expect(faults.map(({ id }) => id)).toEqual([]);
  });
});

describe('the domains', () => {
  it('are the ten, each with figures where rules look for them', () => {
    expect(data.domainsById.size).toBe(10);
    for (const { id, barrier, resource } of data.domainsById.values()) {
      const { behavior } = barrier;
      // A `counterplayModifier` that is no record adds no figures, and the count below then
      // notices the gap.
      const figures = [
        behavior.domainLoadModifier,
        ...Object.values(isRecord(behavior.counterplayModifier) ? behavior.counterplayModifier : {}),
        ...Object.values(resource),
      ];
      // `every` is true for an empty list, so the count has to be checked as well.
      // `Number.isFinite` also refuses figures written as strings, such as "5".
      expect(figures.length, id).toBeGreaterThanOrEqual(9);
      expect(figures.every(Number.isFinite), id).toBe(true);
    }
  });

  it('offer actions that do something, are told and have a price', () => {
    // What the opponent may do inside a domain is held to the same rules as the owner's actions;
    // the 19 counts both.
    const actions = [...data.domainsById.values()].flatMap((domain) => [
      ...domain.actions,
      ...(domain.opponentActions ?? []),
    ]);
    expect(actions).toHaveLength(19);
    for (const action of actions) expectPlayable(action);
  });
});

it('a trial offers three choices to every target that is no ordinary person', () => {
  const { targetClassProfiles, standardTargetClasses, choiceCount } = read('runtime/trial-target-rules') as {
    targetClassProfiles: { id: string; choices: BattleDomainAction[] }[];
  } & JsonRecord;
  // The order counts too: the profiles must stand as the standard classes are listed.
  expect(targetClassProfiles.map(({ id }) => id)).toEqual(standardTargetClasses);
  for (const { choices } of targetClassProfiles) {
    expect(choices).toHaveLength(Number(choiceCount));
    for (const choice of choices) expectPlayable(choice);
  }
});

it('the rules of battle are those by which hands and resources go', () => {
  const rules = read('rules');
  const hand = read('runtime/hand-rules');
  // These groups are written in two documents and must be changed in both together.
  for (const group of ['hand', 'domainHand', 'ap', 'cpuDifficulty'])
    expect(rules[group]).toEqual(hand[group]);
  // Looser than the groups above: the runtime document may hold more than `rules.resource`, but
  // must agree on everything that is there.
  expect(read('runtime/resource-rules')).toMatchObject(rules.resource as JsonRecord);
});

/**
 * Shared by domain actions and trial choices. Label and description must each hold at least one
 * Chinese character, so a bare id left in their place is caught.
 */
function expectPlayable({ id, label, description, cost, effects, risk }: BattleDomainAction): void {
  expect(Object.keys(effects).length, id).toBeGreaterThan(0);
  expect(
    [label, description].every((text) => /[一-鿿]/.test(text)),
    id,
  ).toBe(true);
  // Zero is a valid price. A missing figure is not, because comparing undefined with 0 gives
  // false.
  expect(cost.ceRatio >= 0 && cost.minCe >= 0, id).toBe(true);
  expect(['low', 'medium', 'high'], id).toContain(risk);
}
