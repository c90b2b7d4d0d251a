/*
 * Checks how a fighter's rule entry, card profile and feature snapshot are derived from the
 * fighter's fields and from the rule table in shared state. Before each test a small table is
 * written to that state; the helpers then put a fighter on the left of a new battle and hand the
 * actor to the readers. The suites go from finding an entry, through the profile and the snapshot
 * built for the actor, to what a second read returns once the fighter, the battle or the table has
 * changed.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { applySpecialAction } from '../../../../game/duel/constitutions/cards.ts';
import { getCustomAtomicState } from '../../../../game/duel/field/atomic-state.ts';
import {
  buildDuelCharacterCardProfile,
  buildDuelEffectiveCharacterCardProfile,
} from '../../../../game/duel/fighters/card-profile.ts';
import {
  getCharacterRuleEntry,
  readCharacterCardRules,
} from '../../../../game/duel/fighters/character-rules.ts';
import { hasFeatureBloodTechniqueEvidence } from '../../../../game/duel/fighters/feature-evidence.ts';
import {
  getActorFeatureSnapshot,
  hasActorExplicitSpecialHandTag,
} from '../../../../game/duel/fighters/snapshot.ts';
import type { DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle, newFighter } from '../battle.ts';

type Changes = Partial<DuelCharacterProfile>;

/**
 * The actor is the battle's own resource object and not a copy, so a test that edits it afterwards
 * edits the battle too.
 */
function enter(changes: Changes) {
  const battle = newBattle({ left: newFighter('left', changes) });
  return { battle, actor: battle.resourceState.p1 };
}

const cardProfileOf = (changes: Changes) => buildDuelCharacterCardProfile(enter(changes).actor);

function snapshotOf(changes: Changes) {
  const { actor, battle } = enter(changes);
  return getActorFeatureSnapshot(actor, battle);
}

// The table is global and the last test replaces it with an empty one, so it is written again
// before each test. Two entries share the alias Heir on purpose, and `heir` states some rules
// twice, at its top level and under `rules`, to show how both are merged.
beforeEach(() => {
  state.duelCharacterCardRules = {
    defaults: { tagBoost: 0, tagPenalty: -3 },
    archetypes: {
      opener: { profilePatch: { hasDomainAccess: true, isCurse: true, usesCursedTools: true, hasCe: 'no' } },
      empty: { profilePatch: { isZeroCe: true, hasDomainAccess: false } },
    },
    characters: {
      king_velin: { requireExactCharacterId: true, aliases: ['王'] },
      heir_corlandis: { aliases: ['Heir'] },
      heir: {
        aliases: ['Heir'],
        archetypes: ['opener'],
        techniqueFamilies: ['ten_shadows'],
        profilePatch: { isCurse: false },
        denyTags: ['甲'],
        fixedHandInjections: [{ id: 'ritual', condition: { hpBelowRatio: 0.5 } }],
        rules: {
          denyTags: ['乙'],
          forceAllowTags: ['丙'],
          fixedHandInjections: [{ actionId: 'dog', weight: 990, retainedPermanent: false }],
        },
      },
    },
  };
});

describe('the character card rules', () => {
  // The id decides for king_velin although the stage says corlandis, while its alias alone is not
  // enough because the entry demands the exact id. Case and outer spaces of a name are ignored.
  // The shared alias gives heir_corlandis, unless the stage velin turns the choice to heir.
  // `constructor` is a property that plain objects inherit, so it must not pass for an entry.
  test.each<[Changes, string | undefined]>([
    [{ id: 'king_velin', stage: 'corlandis' }, 'king_velin'],
    [{ name: '王' }, undefined],
    [{ name: ' HEIR ' }, 'heir_corlandis'],
    [{ name: 'heir', stage: 'velin' }, 'heir'],
    [{ id: 'constructor' }, undefined],
  ])('%j finds the entry %s', (changes, id) =>
    expect(getCharacterRuleEntry(newFighter('left', changes))?.id).toBe(id),
  );

  test('an entry is read together with its nested rules', () => {
    const { defaults, characters } = readCharacterCardRules();
    expect(defaults).toMatchObject({ enabled: true, tagBoost: 1.75, tagPenalty: -3 });
    // Top-level lists come first and nested ones follow. Tags under `forceAllowTags` end up as
    // weight boosts and leave their own list empty. An injection may name its action by `id` and
    // nest its HP condition; both are brought to the flat form, and `retainedPermanent` is true
    // unless the rule says false.
    expect(characters.get('heir')).toMatchObject({
      denyTags: ['甲', '乙'],
      weightBoostTags: ['丙'],
      forceAllowTags: [],
      fixedHandInjections: [
        { actionId: 'ritual', hpBelowRatio: 0.5, retainedPermanent: true },
        { actionId: 'dog', weight: 990, retainedPermanent: false },
      ],
    });
  });
});

describe('the card profile', () => {
  test('the entry wins over the archetype, and neither gives a domain', () => {
    // The archetype patch says isCurse true and the entry says false, and the entry wins. The
    // archetype's domain access is not granted, and its text 'no' for `hasCe` does not switch
    // cursed energy off. Its tool flag shows up as two traits.
    expect(cardProfileOf({ id: 'heir', specialHandTags: ['copy'] })).toMatchObject({
      ruleId: 'heir',
      techniqueFamilies: ['ten_shadows', 'copy'],
      traits: ['copy', 'ten_shadows', 'opener', 'cursed_tool', '咒具'],
      hasCe: true,
      hasInnateTechnique: true,
      isCurse: false,
      hasDomainAccess: false,
    });
  });

  // Text that declares a domain counts even when the name is unknown, but an explicit false or the
  // archetype `empty` overrules it. A simple domain is not a domain, even with the flag set to
  // true. A script that names a domain outweighs a false flag.
  test.each<[Changes, boolean]>([
    [{ domainProfile: '未知' }, false],
    [{ domainProfile: '领域展开，名称未知' }, true],
    [{ domainProfile: '领域展开', hasDomainAccess: false }, false],
    [{ domainProfile: '简易领域', hasDomainAccess: true }, false],
    [{ domainScript: { domainName: '雨庭' }, hasDomainAccess: false }, true],
    [{ domainProfile: '领域展开', archetypes: ['empty'] }, false],
    [{ innateTraits: ['星浆体'] }, true],
  ])('%j has a domain: %s', (changes, expected) =>
    expect(cardProfileOf(changes).hasDomainAccess).toBe(expected),
  );

  test("a constitution's hand tag is a family, so its cards are its owner's", () => {
    expect(cardProfileOf({ innateTraits: ['咒灵之躯'] })).toMatchObject({
      isCurse: true,
      specialConstitutions: ['curse_spirit_body'],
      specialHandTags: ['special_constitution_curse_body'],
      techniqueFamilies: ['special_constitution_curse_body'],
    });
    expect(cardProfileOf({ innateTraits: ['physical_heavenly_restriction'] }).techniqueFamilies).toEqual([
      'special_constitution_physical_tyrant',
      'zero_ce_heavenly_restriction',
    ]);
  });

  // The same card profile is ignored until `customDuel` is set; after that its families reach the
  // profile, and the tool it selected reaches the snapshot as the tag ysmeer_ring.
  test("a player's own character brings the families and picks of its card, with no pool at hand", () => {
    const characterCardProfile = {
      characterId: 'own',
      name: '岚',
      displayName: '岚',
      techniqueFamilies: ['shrine'],
      selectedLibrary: { tools: ['伊斯蜜戒指'] },
    };
    expect(cardProfileOf({ characterCardProfile }).techniqueFamilies).toEqual([]);
    expect(cardProfileOf({ characterCardProfile, customDuel: true }).techniqueFamilies).toEqual(['shrine']);
    expect(snapshotOf({ characterCardProfile, customDuel: true }).specialHandTags).toContain('ysmeer_ring');
  });
});

describe('the feature snapshot', () => {
  const RING = ['calvenne_ysmeer_manifestation_modern', 'ysmeer_ring'];

  // An rct_output tag becomes output access and leaves the tag list, but when the notes deny the
  // output it stays a mere tag without access. In the third case the external resource replaces
  // the ring tag with the volume0 one. In the fourth the notes reject that figure, so the ring in
  // the loadout gives the two ring tags.
  test.each<[Changes, string[], boolean]>([
    [{ specialHandTags: ['rct_output'] }, [], true],
    [{ specialHandTags: ['rct_output'], notes: '无反转术式外放' }, ['rct_output'], false],
    [
      { specialHandTags: ['Ysmeer_Ring'], externalResource: '真伊斯蜜' },
      ['calvenne_ysmeer_manifestation_volume0'],
      false,
    ],
    [{ notes: '不使用那位真伊斯蜜', loadout: ['辛布雷戒指'] }, RING, false],
    [{ specialHandTags: ['copy'], explicitSpecialHandTags: [] }, ['copy'], false],
  ])('%j holds %j', (changes, tags, hasRctOutputAccess) => {
    // The base list keeps the tags just as the fighter was given them, so `Ysmeer_Ring` retains
    // its capitals there while the two other lists hold the resolved tags.
    expect(snapshotOf(changes)).toMatchObject({
      specialHandTags: tags,
      explicitSpecialHandTags: tags,
      baseExplicitSpecialHandTags: changes.specialHandTags ?? [],
      hasRctOutputAccess,
    });
  });

  test('it knows him by every name, and a tag that is only mentioned is not his', () => {
    const snapshot = snapshotOf({
      name: 'Heir',
      notes: '（Star_Rage）',
      specialHandTags: ['Copy '],
      domainProfile: '雨庭',
    });
    // The normalized text is lower case and has lost its spaces, brackets and underscores, so
    // `Star_Rage` reads as starrage. That is enough to be found in the text but not to be held as
    // a tag.
    expect(snapshot).toMatchObject({
      ids: ['left_fighter', '岚', 'Heir', 'heir_corlandis'],
      domainText: '雨庭',
      normalizedText: 'leftfighterheir雨庭starragecopy',
    });
    expect(['copy', 'star_rage'].map((tag) => hasActorExplicitSpecialHandTag(snapshot, tag))).toEqual([
      true,
      false,
    ]);
  });

  // A negation covers its own sentence only: in the second case it denies the domain, and the
  // claim after the full stop still counts.
  test.each([
    ['并未继承 zozo', false],
    ['没有领域。擅长穿血', true],
    ['blood_manipulation', true],
  ])('"%s" claims the blood technique: %s', (text, expected) =>
    expect(hasFeatureBloodTechniqueEvidence(text)).toBe(expected),
  );
});

describe('what is remembered', () => {
  test('a borrowed technique comes and goes by itself, and gives no archetype', () => {
    const { actor, battle } = enter({});
    const look = () => ({
      snapshot: getActorFeatureSnapshot(actor, battle),
      profile: buildDuelEffectiveCharacterCardProfile(actor, battle),
    });
    // `toBe` compares identity, so two reads with nothing changed in between must return the very
    // same snapshot object.
    expect(look().snapshot).toBe(look().snapshot);
    getCustomAtomicState(battle).temporaryTechniqueTags.left.loan = {
      slotId: 'loan',
      tag: 'shrine',
      activationRound: 2,
      expiresRound: 2,
      source: 'opponent',
      sourceSide: 'right',
      grantedRound: 1,
      effectId: '',
    };
    // `battle.round` counts from zero while the loan's rounds count from one: round 1 here is the
    // loan's round 2, the only one in which it is held. The tag then appears twice, once from the
    // snapshot and once from the profile's families.
    const held = [0, 1, 2].map((round) => {
      battle.round = round;
      const { snapshot, profile } = look();
      expect([profile.archetypes, snapshot.baseExplicitSpecialHandTags]).toEqual([[], []]);
      return [...snapshot.explicitSpecialHandTags, ...profile.techniqueFamilies];
    });
    expect(held).toEqual([[], ['shrine', 'shrine'], []]);
  });

  test("the curse king's help, another fighter and other rules are each seen at once", () => {
    const { actor, battle } = enter({ innateTraits: ['超级受肉体'] });
    const holds = (tag: string) =>
      hasActorExplicitSpecialHandTag(getActorFeatureSnapshot(actor, battle), tag);
    expect(holds('shrine')).toBe(false);
    applySpecialAction(
      { id: 'appeal', specialConstitutionEffect: 'super_vessel_morvane_appeal' },
      actor,
      battle,
    );
    expect(holds('shrine')).toBe(true);

    // Actor and battle remain the same objects, so a remembered snapshot has to notice the new
    // card profile by itself; the shrine tag won with the appeal goes with the old one.
    actor.characterCardProfile = newFighter('left', { id: 'heir', specialHandTags: ['copy'] });
    expect([holds('shrine'), holds('copy')]).toEqual([false, true]);
    expect(buildDuelCharacterCardProfile(actor).ruleId).toBe('heir');
    state.duelCharacterCardRules = {};
    expect(buildDuelCharacterCardProfile(actor).ruleId).toBe('');
  });
});
