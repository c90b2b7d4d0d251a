// The documents behind a life's strength and the official roster: every reference leads somewhere.
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { VISIBLE_GRADE_KEYS } from '../../../game/base/visible-grades.ts';
import { SPECIAL_HAND_TAGS } from '../../../game/character/hand-tags/hand-tags.ts';
import type { CursedToolCard, MechanismCard } from '../../../game/character/mechanism-cards.ts';
import { CHARACTER_STAGES } from '../../../game/character/profile.ts';
import { DUEL_RANKS } from '../../../game/character/ranks.ts';
import {
  mergeCharacterManifestEntryRecord,
  normalizeCharacterRecord,
} from '../../../game/character/roster.ts';
import type { TechniqueProfile } from '../../../game/life-wheel/abilities/technique-profiles.ts';
import { parseRank } from '../../../game/life-wheel/answers.ts';
import { NODES_OF_SCORES, SCORE_KEYS } from '../../../game/life-wheel/strength/score-keys.ts';
import type { WheelFlowConfig, WheelsDocument } from '../../../game/life-wheel/types.ts';

/**
 * The type is the caller's word for the content; nothing is checked at run time. The path starts
 * from the working directory.
 */
function read<Document>(file: string): Document {
  return JSON.parse(readFileSync(`site/public/${file}`, 'utf8'));
}

interface Strength {
  rankScale: Record<string, number>;
  baseAttributeWheels: Record<
    string,
    { wheelId: number; options: Record<string, { label: string; rank: string; score: number }> }
  >;
  /**
   * The keys are the texts of the wheel's options; the name that players see is inside the
   * profile.
   */
  techniqueProfiles: Record<string, TechniqueProfile>;
}

const strength = read<Strength>('data/strength-v0.2-candidate.json');
const { wheels } = read<WheelsDocument>('data/wheels.json');
const flow = read<WheelFlowConfig>('data/flow-v1-candidate.json');
/**
 * The texts keep the order of the wheel. An unknown wheel gives an empty list, which the expected
 * counts and lists then expose.
 */
const textsOf = (wheelId: number) =>
  wheels.find(({ dbId }) => dbId === wheelId)?.items.map(({ text }) => text) ?? [];

test.each(SCORE_KEYS)('%s knows every option of its wheel, letter by letter', (key) => {
  // A score without a record falls back to wheel 0 and no options, so it fails as a readable
  // mismatch with its node and not as a thrown error.
  const { wheelId, options } = strength.baseAttributeWheels[key] ?? { wheelId: 0, options: {} };
  const node = flow.nodes[NODES_OF_SCORES[key]];
  expect(node).toMatchObject({ type: 'wheel', wheelId });
  // The order counts as well as the wording. Object.values puts keys that are whole numbers first,
  // in ascending order, whatever their place in the file.
  expect(Object.values(options).map(({ label }) => label)).toEqual(textsOf(wheelId));
  // The rank must be the one that parseRank reads out of the label, and the score the one that the
  // scale gives that rank. Changing a label or the scale therefore means changing the options too.
  for (const { label, rank, score } of Object.values(options))
    expect([rank, score]).toEqual([parseRank(label), strength.rankScale[rank]]);
});

test('every innate technique that can be drawn or inherited has a profile, found by either of its names', () => {
  const profiles = Object.entries(strength.techniqueProfiles);
  const family = flow.nodes.familyInnateTechnique;
  const inherited = family?.type === 'wheel' ? (family.options ?? []).map(({ text }) => text) : [];
  const drawn = textsOf(11);
  // The wheels name 65 + 4 = 69 techniques at most, so at least three of the 72 profiles belong to
  // neither. They are still held to the rules for names below.
  expect([profiles.length, drawn.length, inherited.length]).toEqual([72, 65, 4]);
  expect([...drawn, ...inherited].filter((text) => !strength.techniqueProfiles[text])).toEqual([]);
  // Rules look for the option's text inside the name that players see.
  expect(profiles.filter(([text, { displayName }]) => !displayName.includes(text))).toEqual([]);
  // Two profiles with the same visible name would leave only 71 in the set.
  expect(new Set(profiles.map(([, { displayName }]) => displayName)).size).toBe(72);
});

interface Foundation {
  mechanisms: { mechanisms: MechanismCard[]; cursedTools: CursedToolCard[] };
  calibrationBattles: { battles: { attacker: string; defender: string }[] };
  optionEffects: { records: { optionText: string }[] };
}
const foundation = read<Foundation>('data/runtime-foundation.json');

/**
 * Fields that are not named here stay in the object as unknown, so the comparison with the bundle
 * below covers them too.
 */
interface Card extends Record<string, unknown> {
  characterId: string;
  displayName: string;
  stage: string;
  visibleGrade: string;
  baseStats: Record<string, string>;
  specialHandTags: string[];
}
const manifest = read<{ characters: { file: string }[] }>('character/manifest.json');
/**
 * The cards stand in the order of the manifest. The tests of the file names and of the bundle
 * compare position by position and rely on it.
 */
const cards = manifest.characters.map(({ file }) => read<Card>(`character/${file}`));

test('mechanisms, tools and calibration battles name what exists', () => {
  const { mechanisms, cursedTools } = foundation.mechanisms;
  expect([mechanisms.length, cursedTools.length]).toEqual([25, 10]);
  const ids = new Set(cards.map(({ characterId }) => characterId));
  const named = [
    ...mechanisms.flatMap((card) => card.exclusiveCharacterIds ?? []),
    ...foundation.calibrationBattles.battles.flatMap(({ attacker, defender }) => [attacker, defender]),
  ];
  expect(named.filter((id) => !ids.has(id))).toEqual([]);
  // Only the first word that a tool looks for is tried, and it must occur in some option of wheel
  // 81. A tool without words looks for a question mark, so that it is reported unless an option
  // contains one.
  expect(
    cursedTools.filter((tool) => !textsOf(81).some((text) => text.includes(tool.match?.[0] ?? '?'))),
  ).toEqual([]);
  expect(foundation.optionEffects.records.length).toBeGreaterThan(40);
});

test('no answer of the story names an ability that its character then has by accident', () => {
  // An item with options of its own is told by those; any other by the texts of its wheel.
  const told = Object.values(flow.timeline.periods)
    .flat()
    .flatMap((item) => item.options?.map(({ text }) => text) ?? textsOf(item.wheelId ?? 0));
  const keywords = foundation.mechanisms.mechanisms.flatMap((card) => card.match ?? []);
  expect(told.length).toBeGreaterThan(200);
  // Nobody outlives this one.
  expect(told.filter((text) => keywords.some((keyword) => text.includes(keyword)))).toEqual([
    '原著结局，被rure',
  ]);
});

test('eighty characters stand in the roster, each with a file of its name', () => {
  expect(new Set(cards.map(({ characterId }) => characterId)).size).toBe(80);
  // A slash cannot stand in a file name, so its full-width form takes its place: `A/B` is kept in
  // `A／B.json`.
  expect(cards.map(({ displayName }) => `${displayName.replaceAll('/', '／')}.json`)).toEqual(
    manifest.characters.map(({ file }) => file),
  );
  const others = ['manifest.json', 'runtime-bundle.json'];
  // The folder is counted as well as the manifest, so a card file that was left behind or never
  // listed is noticed.
  expect(readdirSync('site/public/character').filter((file) => !others.includes(file))).toHaveLength(80);
});

test('a card’s ranks, grade and stage exist', () => {
  // The wider type lets includes take any string from the cards.
  const ranks: readonly string[] = DUEL_RANKS;
  for (const { baseStats, visibleGrade, stage, displayName } of cards) {
    expect(
      Object.values(baseStats).filter((rank) => ranks.includes(rank)),
      displayName,
    ).toHaveLength(6);
    expect(VISIBLE_GRADE_KEYS, displayName).toContain(visibleGrade);
    expect(CHARACTER_STAGES, displayName).toContain(stage);
  }
});

test('every family of special cards has somebody to whom it is dealt', () => {
  const dealt = new Set(cards.flatMap(({ specialHandTags }) => specialHandTags));
  // This asks only that each known tag is on some card; a tag on a card that the list does not
  // know is not looked for here.
  expect(SPECIAL_HAND_TAGS.filter((tag) => !dealt.has(tag))).toEqual([]);
});

test('the bundle and the list repeat the files: run `node scripts/run.mjs roster` after a change', () => {
  const bundle = read<{ characters: { entry: unknown; card: unknown }[] }>('character/runtime-bundle.json');
  expect(bundle.characters.map(({ card }) => card)).toEqual(cards);
  expect(bundle.characters.map(({ entry }) => entry)).toEqual(manifest.characters);
  const list = read<{ cards: unknown[] }>('data/character-cards-v0.1.json');
  // The list is derived from the bundle: entry and card are merged first, then normalized. A
  // change to either function therefore makes the list stale, even when no card file has changed.
  expect(list.cards).toEqual(
    bundle.characters.map(({ entry, card }) =>
      normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card)),
    ),
  );
});
