// The shipped character card rules, held against the roster and the cards that they govern.
import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import {
  getRawDuelSpecialCards,
  prepareDirectBattleCardHandAction,
} from '../../../game/duel/actions/battle-cards.ts';
import { getBaseActionTemplates } from '../../../game/duel/actions/templates.ts';
import { buildDuelCharacterCardProfile } from '../../../game/duel/fighters/card-profile.ts';
import { readCharacterCardRules } from '../../../game/duel/fighters/character-rules.ts';
import { explainDuelCardIneligibility } from '../../../game/duel/hand/rights/eligibility.ts';
import { getCharacterRuleAllowDeny } from '../../../game/duel/hand/rights/policy.ts';
import { buildDirectBattleCardActions } from '../../../game/duel/pool/direct-cards.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../duel/shipped.ts';

/**
 * The path is relative to the working directory, so these tests must start from the root of the
 * repository. The file is parsed anew at each call, and the result is untyped.
 */
const read = (name: string) => JSON.parse(readFileSync(`site/public/data/battle/${name}.json`, 'utf8'));
const document = read('runtime/character-card-rules');
const roster: string[] = read('characters').characters.map(({ id }: { id: string }) => id);

/** Under the id of one of its two fighters, it would give the other his exclusive cards. */
const SHARED_ENTRY = 'curse_stock_keepers';

// This runs before every case, each row of the tables included. The rows themselves are built
// while the module loads, before this hook, so they can hold only constants.
beforeEach(loadShippedDuel);

test('the rules are switched on and whole', () => {
  const { defaults, archetypes, characters, sourceActionRules } = readCharacterCardRules();
  expect([defaults.enabled, archetypes.size, characters.size, sourceActionRules.size]).toEqual([
    true,
    13,
    18,
    60,
  ]);
  // These are counted in the raw document, not in what the reader returns.
  expect(Object.keys(document.characterRules)).toHaveLength(5);
});

test('every character that they name is in the roster, and every archetype has its record', () => {
  const { archetypes, characters, sourceActionRules } = readCharacterCardRules();
  const entries = [...characters.values()];
  const rules = [...sourceActionRules.values()];
  // Only an alias with an underscore is taken for a character id and held against the roster; the
  // others pass unchecked.
  const aliasIds = entries.flatMap(({ aliases }) => aliases).filter((alias) => alias.includes('_'));
  const named = [...characters.keys(), ...Object.keys(document.characterRules), ...aliasIds];
  // The filter keeps repeats, so the shared entry must turn up exactly once among the entries, the
  // rules and the aliases together.
  expect(named.filter((id) => !roster.includes(id))).toEqual([SHARED_ENTRY]);

  // The sets are compared both ways: an archetype used without a record fails, and so does a
  // record that nobody uses.
  const used = [
    ...entries.flatMap((entry) => entry.archetypes),
    ...rules.flatMap((rule) => [...rule.exclusiveToArchetypes, ...rule.forbiddenArchetypes]),
  ];
  // The volcano's archetype is only a name.
  expect(new Set(used)).toEqual(new Set([...archetypes.keys(), 'disaster_flames']));
  // This goes one way only: a variant that a rule asks for must belong to some entry, while an
  // entry may have variants that no rule mentions.
  const variants = entries.flatMap((entry) => entry.variants);
  expect(variants).toEqual(expect.arrayContaining(rules.flatMap((rule) => rule.exclusiveToVariants)));
});

test.each([
  ['varnoth_ysmay_volume0', SHARED_ENTRY],
  ['ulmstrad_varnoth_body', SHARED_ENTRY],
  ['morvane_velin', 'morvane_velin'],
  ['tahlix_brenvoch_velin', ''],
])('%s is governed by the entry "%s"', (id, ruleId) => {
  expect(buildDuelCharacterCardProfile({ characterCardProfile: fighter(id) }).ruleId).toBe(ruleId);
});

test('each fighter may hold the cards of his families, unless his rules deny them, and none of another', () => {
  const all = getRawDuelSpecialCards().map(prepareDirectBattleCardHandAction);
  // Each fighter meets himself, and all the wrongs are gathered before the one expectation, so a
  // failure shows every fighter and card at once.
  const wrongs = fighterIds().flatMap((id) => {
    const battle = shippedBattle(id, id);
    const actor = battle.resourceState.p1;
    const profile = buildDuelCharacterCardProfile(actor);
    const denied = getCharacterRuleAllowDeny(profile).forceDenySourceActionIds;
    // The answer is the reason for a refusal, or something falsy when the card may be held; both
    // filters below rest on that.
    const refusalOf = (card: (typeof all)[number]) => explainDuelCardIneligibility(card, actor, battle);
    const own = buildDirectBattleCardActions(actor, battle)
      .filter((card) => !denied.includes(card.id))
      // The word in the name of 温德瑞's family brings 辛布雷's cards into his pool. They are rightly refused.
      .filter((card) => id !== 'wyndrel_thimbrel_tessavine' || card.sourceTechniqueFamily !== 'copy');
    // A card without a family is looked up under an empty name, so it counts as foreign unless the
    // profile lists that name.
    const foreign = all.filter(
      (card) => !profile.techniqueFamilies.includes(card.sourceTechniqueFamily ?? ''),
    );
    return [
      ...own.filter(refusalOf).map((card) => `${id} is refused ${card.id}: ${refusalOf(card)}`),
      ...foreign.filter((card) => !refusalOf(card)).map((card) => `${id} may hold ${card.id}`),
    ];
  });
  expect(wrongs).toEqual([]);
});

test.each([
  ['ketrow_ambrel_corlandis', ['ce_reinforcement', 'defensive_frame', 'domain_expand']],
  ['fenstrow_caldrewe_velin', ['ce_reinforcement', 'defensive_frame']],
  ['gorvash_dalvreth_tresholt', ['defensive_frame']],
  ['varnoth_ysmay_volume0', ['ce_reinforcement']],
])('of strengthening, guarding and opening a domain, %s may do %j', (id, allowed) => {
  const battle = shippedBattle(id, id);
  const held = getBaseActionTemplates()
    .filter((card) => ['ce_reinforcement', 'defensive_frame', 'domain_expand'].includes(card.id))
    .filter((card) => !explainDuelCardIneligibility(card, battle.resourceState.p1, battle));
  // The held ids are sorted, so the lists in the rows above must be in alphabetical order too.
  expect(held.map((card) => card.id).sort()).toEqual(allowed);
});
