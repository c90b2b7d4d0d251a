/*
 * Checks that a character survives being opened again, exported and imported. The module first
 * builds one character for each library entry, and the round trips then run over all of them: back
 * through the form fields, or out to an export file and in again through `paste`. The workbench
 * has a file of its own, made straight from the form without building a card, so its validation is
 * compared with that of a built card. Loading the duel data comes first, since the library and the
 * characters are made while the module loads.
 */
import { describe, expect, it } from 'vitest';
import {
  buildWorkbenchExport,
  sanitizeCustomDuelFilenamePart,
} from '../../../../game/authoring/pool-card/draft-file.ts';
import { readCharacterAsFields } from '../../../../game/authoring/pool-card/editing.ts';
import { buildCustomDuelCharacterCardExport } from '../../../../game/authoring/pool-card/export.ts';
import { readCustomDuelForm } from '../../../../game/authoring/pool-card/form.ts';
import { parseWheelExportForCustomDuel } from '../../../../game/authoring/pool-card/imports/detect.ts';
import { buildDefinitionLibrary } from '../../../../game/authoring/pool-card/library.ts';
import type { CustomDuelFields } from '../../../../game/authoring/pool-card/types.ts';
import { keysOf } from '../../../../game/base/json.ts';
import { getMechanismsDocument } from '../../../../game/character/mechanism-cards.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { playDuel } from '../../../../scripts/duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../../../../scripts/duels/match.ts';
import wheels from '../../../../site/public/data/wheels.json' with { type: 'json' };
import { loadShippedDuel } from '../../duel/shipped.ts';
import { accepted, build, GUARD, HERO, handCard, paste } from './workbench.ts';

loadShippedDuel();
/**
 * A fixed time keeps the exported files the same from run to run.
 */
const NOW = new Date(0);
/**
 * A wheel that is not found gives an empty list and no error; the test that every shelf is filled
 * would then show it.
 */
const optionsOf = (id: number) =>
  wheels.wheels.find(({ dbId }) => dbId === id)?.items.map(({ text }) => text) ?? [];
const library = buildDefinitionLibrary(optionsOf, getMechanismsDocument());
/**
 * Shelves named here are picked through `librarySelection`, which is passed with all four lists
 * even if one is used. Any other shelf is a form field of the same name and takes the entry
 * directly.
 */
const NO_PICKS = { techniques: [], domains: [], advanced: [], resources: [] };

/** A character for every entry of the library, with something typed beside it. */
const pickers = keysOf(library).flatMap((shelf) =>
  library[shelf].map((entry) => ({
    entry,
    card: build({
      technique: '折纸',
      traits: '胆小',
      tools: '木刀',
      externalResource: '纸鹤',
      ...(shelf in NO_PICKS ? { librarySelection: { ...NO_PICKS, [shelf]: [entry] } } : { [shelf]: [entry] }),
    }),
  })),
);

describe('the definition library', () => {
  // The ninth domain is the first behind the eight that give a fighter a domain. It has to be a
  // domain type with some text after the colon, so the border that the next test slices at is
  // checked here.
  it('fills every shelf', () => {
    for (const entries of Object.values(library)) expect(entries.length).toBeGreaterThan(9);
    expect(library.domains[8]).toMatch(/^领域类型：./);
  });

  // The flags of the evaluated fighter are searched for the word domain; the entry itself is the
  // message, so a failure names it.
  it('offers eight domains with which a fighter has one', () => {
    for (const domain of library.domains.slice(0, 8))
      expect(evaluateDuelCharacterCard(build({ domain })).flags.join(), domain).toMatch(/domain/i);
  });
});

describe('a character loaded for editing', () => {
  // Both builds use the default character id, so ids and owner tags can be compared along with
  // everything else. The entry is the message of a failure.
  it('is the same when saved untouched, whatever was picked', () => {
    for (const { entry, card } of pickers) expect(build(readCharacterAsFields(card)), entry).toEqual(card);
  });

  // The match is the same for both and only the fighter is exchanged. The rebuilt hero has the
  // same id, so `left` still finds him, and any difference in the turns must come from his card.
  it('plays the same duel', () => {
    const hero = build({ ...HERO, technique: '咒言、折纸', domain: '领域展开：镜海' });
    const match = { ...prepareMatches(ANY_MATCH)(1), left: hero.characterId };
    const play = (own: typeof hero) => playDuel({ ...match, own: [own] }).turns;
    expect(play(build(readCharacterAsFields(hero)))).toEqual(play(hero));
  });

  // Building puts 无 into empty fields and adds the owner's tag. Both have to go when the card is
  // turned back into fields, or they would look like something the player had typed.
  it('shows neither 无 nor its own tag', () => {
    expect(readCharacterAsFields(build({}))).toMatchObject({
      technique: '',
      domain: '',
      externalResource: '',
      notes: '',
      specialHandTags: [],
    });
  });
});

it('exports and imports a character with the same entries and budget, whatever was picked', () => {
  // Ids and hand cards are left out; what counts here is the text of the entries, the four axes
  // and the budget.
  const essence = (card: ReturnType<typeof build>) => [
    ...[card.techniqueName, card.domainProfile, card.externalResource, card.innateTraits, card.loadout],
    ...[card.四轴, card.canonicalValidation.budget],
  ];
  for (const { entry, card } of pickers) {
    const file = JSON.stringify(buildCustomDuelCharacterCardExport(card, NOW));
    expect(essence(build(paste(file))), entry).toEqual(essence(card));
  }
});

describe('the workbench’s own file', () => {
  const fileOf = (fields: Partial<CustomDuelFields>) =>
    buildWorkbenchExport(accepted(readCustomDuelForm({ name: '岚', ...fields })), NOW);

  // The technique and the domain 无 change nothing in the validation, which equals that of the
  // plain `HERO`. In the file 无 becomes null, and the technique takes its power A from
  // `techniquePower`.
  it('holds the canonical character, and the budget that saving would count', () => {
    const file = fileOf({ ...HERO, technique: '折纸', domain: '无' });
    expect(file.validation).toEqual(build(HERO).canonicalValidation);
    expect(file.character).toMatchObject({
      identity: { grade: 'grade1', source: 'workbench-export' },
      techniques: [{ id: 'custom-technique-1', name: '折纸', power: 'A' }],
      domain: null,
    });
  });

  // Each card gets an id of its own, so none can be dropped as a duplicate and the count really is
  // 17. The limit must be the one error reported.
  it('does not pass when a seventeenth card is missing from it', () => {
    const customHandCards = Array.from({ length: 17 }, (_, place) => handCard({ ...GUARD, id: `g${place}` }));
    expect(fileOf({ customHandCards }).validation).toMatchObject({
      ok: false,
      errors: [{ code: 'card-limit' }],
    });
  });

  // The same file is read twice, once whole and once without its character, so nothing else can
  // explain the refusal.
  it('is read back by the import, unless its character is missing', () => {
    const { character, ...rest } = fileOf(HERO);
    const reads = (file: object) => parseWheelExportForCustomDuel(JSON.stringify(file)).ok;
    expect([reads({ character, ...rest }), reads(rest)]).toEqual([true, false]);
  });

  // The flag says whether the ranks already contain what the constitution does to them. It has to
  // travel with the file: if it were lost, a constitution already counted would be counted a
  // second time and the axes would differ.
  it.each([true, false])(
    'brings a constitution back once, whether the ranks hold it already: %s',
    (applied) => {
      const vessel = { traits: '星浆体', notes: '换过的说明', specialConstitutionStatsApplied: applied };
      const again = paste(JSON.stringify(fileOf(vessel)));
      expect(build(again).四轴).toEqual(build(vessel).四轴);
    },
  );

  // The slash and the spaces around it become one underscore, while the full-width colon may stay.
  // A name of which nothing is left gets a fixed substitute.
  it.each([
    ['战力导入：术师 / 一级', '战力导入：术师_一级'],
    ['<?*>', 'custom-character'],
  ])('of %s is named %s', (name, part) => expect(sanitizeCustomDuelFilenamePart(name)).toBe(part));
});
