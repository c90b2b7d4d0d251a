// The night's shipped document: whatever it names is there.
import { expect, test } from 'vitest';
import { seededRandom } from '../../../game/base/random.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { pickDuelHandCandidates } from '../../../game/duel/hand/dealing/deal.ts';
import { createEnemyCard } from '../../../game/expedition/battle/enemy-card.ts';
import { readIncidentConfig } from '../../../game/expedition/document/read.ts';
import { findOfficialCard } from '../../../game/expedition/run/members.ts';
import { partyCatalogEntry } from '../../../game/expedition/run/party.ts';
import { getExpeditionStageForRoute } from '../../../game/expedition/run/stages.ts';
import { state } from '../../../game/state/state.ts';
import { damageJson } from '../damage.ts';
import { shippedBattle } from '../duel/shipped.ts';
import { given } from '../expedition/encounter/fight.ts';
import { openNight, writtenNight } from '../expedition/night-fixture.ts';

/**
 * The night is opened once, and all the tests below share this config, so none of them may change
 * it.
 */
const { config } = openNight();
const { expeditionDesign: design, encounters, storyEvents, historyRewrite: history } = config;
const catalog = [...config.openingParty, ...config.reinforcements, ...config.additionalParty];
const entries = Object.values(config.routeSequences).flat();
/**
 * A stop without an encounter names an action: either a story event or one of these four, which
 * have no record among the events.
 */
const FORKS = ['curtain_order', 'ketrow_sealed', 'gethry_treatment', 'dravmire_ambush'];

test('nothing is lost in the reading', () => {
  const lists = [
    design.stages,
    design.routeArchetypes,
    design.boonPool,
    config.bossPreparationBuffs,
    catalog,
    entries,
  ];
  const tables = [config.branches, storyEvents, encounters, history.milestones, history.endings];
  // Object.keys counts a list by its indices and a table by its keys, so both go through one line.
  // The first six numbers are the lists, with 9 for the three party lists joined and 37 for the
  // stops of all routes; the last five are the tables.
  expect([...lists, ...tables].map((all) => Object.keys(all).length)).toEqual([
    8, 3, 6, 4, 9, 37, 7, 12, 17, 8, 5,
  ]);
  expect(Object.values(encounters).filter(({ bossMechanic }) => bossMechanic)).toHaveLength(12);
});

test('every branch has a stage, and every stop leads somewhere and says where it is', () => {
  for (const id of Object.keys(config.branches))
    expect(getExpeditionStageForRoute(config, id), id).not.toBeNull();
  for (const entry of entries) {
    // A stop with a kind only has to name an existing count; it needs no place or detail.
    if (entry.kind) expect(config.routeRandomCounts).toHaveProperty(entry.countFrom);
    else {
      if (entry.encounterId) expect(encounters).toHaveProperty(entry.encounterId);
      else expect([...FORKS, ...Object.keys(storyEvents)]).toContain(entry.action);
      // The && yields the detail only when there is a location, so a missing location fails as
      // well. The full stop is asked of the detail alone.
      expect(entry.location && entry.detail, entry.label).toMatch(/。$/);
    }
  }
});

test('everybody who is named is known, and has the card that is named', () => {
  const guests = Object.values(encounters).flatMap(({ guestActor }) => guestActor ?? []);
  // An encounter that forces nobody counts as the player's, who is among the outsiders below.
  const named = [
    ...Object.values(encounters).flatMap(({ forcedActor, actors }) => [forcedActor || 'player', ...actors]),
    ...Object.values(storyEvents).flatMap(({ effects }) => [
      ...effects.addParty,
      ...effects.leaveParty,
      ...effects.incapacitateParty,
    ]),
  ];
  const outsiders = ['player', ...guests.map(({ id }) => id)];
  expect(named.filter((id) => !partyCatalogEntry(id) && !outsiders.includes(id))).toEqual([]);
  // The search by aliases must end at the very card whose id is written down. Members without an
  // id have no official card to find and are skipped.
  for (const { aliases, excludeAliases, characterId } of [...catalog, ...guests])
    if (characterId)
      expect(findOfficialCard(aliases, excludeAliases, characterId)?.characterId).toBe(characterId);
});

test('every boss has its stakes, every ending its rewrite, every gate a lane that gives its keys', () => {
  const bosses = Object.keys(encounters).filter((id) => encounters[id]?.boss);
  expect(Object.keys(history.bossObjectives).sort()).toEqual(bosses.sort());
  // The conditions are ids of milestones. One that is missing gives undefined here and fails like
  // one of the wrong kind.
  for (const id of history.endings.flatMap(({ conditions }) => conditions))
    expect(history.milestones[id]?.kind, id).toBe('rewrite');
  for (const kind of Object.values(history.milestones).flatMap(
    ({ rewriteGate }) => rewriteGate?.requiredKeyKinds ?? [],
  ))
    expect(design.routeArchetypes.map(({ causalKeyKind }) => causalKeyKind)).toContain(kind);
});

test('the hunter is not named before he asks', () => {
  const texts = [
    encounters.ysquell_gorvash?.label,
    history.bossObjectives.ysquell_gorvash,
    config.routeSequences.ysquell_shadow,
  ];
  // Written out as JSON, the texts are searched at any depth, and Chinese characters stay as they
  // are.
  expect(JSON.stringify(texts)).not.toContain('戈瓦什');
});

/**
 * An encounter gives one case for all its special tags together, and one more for each random
 * technique that has a tag. With two special tags and three techniques, one of them untagged, that
 * makes 1 + 2 = 3 cases.
 */
const handTags = Object.entries(encounters).flatMap(([id, { specialHandTags, randomTechniques }]) => [
  ...(specialHandTags.length > 0 ? [{ id, tags: specialHandTags }] : []),
  ...randomTechniques.flatMap(({ tag }) => (tag ? [{ id, tags: [tag] }] : [])),
]);

test.each(handTags)('$id is dealt cards of $tags', ({ id, tags }) => {
  // The tags of the case replace the enemy's own, so each random technique is tried by itself.
  const enemy = evaluateDuelCharacterCard({ ...createEnemyCard(id, { crisis: 3 }), specialHandTags: tags });
  const own =
    state.battleCards?.cards.filter((card) =>
      tags.some((tag) => [...card.tags, ...card.matchTags].includes(tag)),
    ) ?? [];
  // Seeds 0 to 11 give twelve battles that are the same at every run. One card with a wanted tag
  // in any of the twelve hands is enough; if no such card exists at all, the test fails too.
  const dealt = Array.from({ length: 12 }, (_, seed) => {
    const battle = shippedBattle('fenstrow_caldrewe_velin', enemy, { rng: seededRandom(seed) });
    const { p1, p2 } = given(battle.resourceState);
    return pickDuelHandCandidates(p2, p1, battle);
  }).flat();
  expect(own.filter((card) => dealt.some(({ cardId }) => cardId === card.id))).not.toEqual([]);
});

test('another schema is refused, and any other damage is read', () => {
  expect(() => readIncidentConfig({ ...writtenNight(), schema: 'v2' })).toThrow('活动规则 schema 不匹配');
  const whole = JSON.stringify(writtenNight());
  const random = seededRandom(20);
  for (let trial = 0; trial < 500; trial += 1) {
    const { json, how } = damageJson(whole, random);
    // Damage to the schema would be refused, as above, so it says nothing about the reading of the
    // rest.
    if (how.startsWith('schema ')) continue;
    // A number that is none would be written as null.
    expect(JSON.stringify(readIncidentConfig(JSON.parse(json)), withoutBlocks), how).not.toContain('null');
  }
});

/**
 * A replacer that returns undefined leaves the key out, so a null inside a boss mechanic does not
 * count. The constant may stand below its use because the test runs only after the module has
 * loaded.
 */
const withoutBlocks = (key: string, value: unknown) => (key === 'bossMechanic' ? undefined : value);
