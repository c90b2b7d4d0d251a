/*
 * Follows a fighter's own cards from the stored records to the actions he holds. Direct battle
 * cards are selected by family, weight and exclusivity, while feature cards are first matched
 * against a snapshot of the holder, then turned into actions and finally stripped of duplicates.
 * The two paths meet at the card ids, since a feature card steps back where a battle card already
 * covers it. Tests of a single step use a handmade snapshot, and those of a whole hand use a
 * fighter in a battle.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { doesFeatureCardMatchActor } from '../../../../game/duel/fighters/feature-matching.ts';
import { buildDirectBattleCardActions } from '../../../../game/duel/pool/direct-cards.ts';
import { buildTechniqueFeatureHandAction } from '../../../../game/duel/pool/feature-action.ts';
import { getTechniqueFeatureHandSourceActionIds } from '../../../../game/duel/pool/feature-cards.ts';
import { buildTechniqueFeatureHandActions } from '../../../../game/duel/pool/feature-hand.ts';
import type {
  ActorFeatureSnapshot,
  DuelAction,
  DuelCharacterProfile,
  FeatureCard,
  TemporaryTechniqueGrant,
} from '../../../../game/duel/types.ts';
import { battleCard, stockCards, summoning } from '../actions/cards.ts';
import { idsOf, newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';

// stockCards changes shared state, so the shipped cards are loaded anew before each test;
// otherwise one test's stock would reach the next.
beforeEach(loadShippedDuel);

/**
 * Returns the actor and his battle in the order in which the builders take them, and as a tuple,
 * so that callers can spread the result into the call.
 */
function fighter(changes: Partial<DuelCharacterProfile>) {
  const battle = newBattle({ left: newFighter('left', changes) });
  return [battle.resourceState.p1, battle] as const;
}

/**
 * The three tag lists start as one and the same array, but a change replaces only the field it
 * names. Emptying the explicit tags thus leaves 'ice' among the others.
 */
function snapshot(changes: Partial<ActorFeatureSnapshot> = {}): ActorFeatureSnapshot {
  const tags = ['ice'];
  return {
    ids: [],
    specialHandTags: tags,
    explicitSpecialHandTags: tags,
    baseExplicitSpecialHandTags: tags,
    temporaryTechniqueGrants: [],
    hasRctOutputAccess: false,
    domainText: '',
    text: '',
    normalizedText: '',
    ...changes,
  };
}

/**
 * By default this card belongs to the holder that snapshot describes, so a row needs to name only
 * what differs.
 */
const feature = (changes: FeatureCard = {}): FeatureCard => ({
  actionId: 'frost',
  specialHandTags: ['ice'],
  ...changes,
});

describe("a fighter's battle cards", () => {
  it('are those of its families that are meant for it, heaviest first, without the common ones', () => {
    const card = (id: string, family: string, changes: Partial<DuelAction> = {}) =>
      battleCard({}, { id, matchTags: [family], ...changes });
    const only = (id: string) => ({ exclusive: { characters: [id], archetypes: [], variants: [] } });
    // Two cards reach the hand in spite of a restriction: 'heavy' with its domain context, and
    // 'mine', which is exclusive to this very fighter. 'hers' names another character, 'fire'
    // another family, and 'common' carries the baseline tag.
    stockCards(
      card('light', 'ice_formation'),
      card('heavy', 'ice_formation', { weight: 5, contexts: ['domain'] }),
      card('mine', 'ice_formation', only('left_fighter')),
      card('hers', 'ice_formation', only('another')),
      card('fire', 'disaster_flames'),
      card('common', 'public_baseline'),
    );
    expect(idsOf(buildDirectBattleCardActions(...fighter({ cardTags: ['ice_formation'] })))).toEqual([
      'heavy',
      'light',
      'mine',
    ]);
  });

  it('are dealt once: no shipped card enters the feature hand as well', () => {
    const holder = fighter({ specialHandTags: ['ratio_technique'] });
    // Shows that the fighter does hold a shipped card of his family, so that the empty feature
    // hand below means something.
    expect(idsOf(buildDirectBattleCardActions(...holder))).toContain('ratio_measure');
    expect(buildTechniqueFeatureHandActions(...holder)).toEqual([]);
  });

  it('take the place of templates with their ids, unless they are drafts or domain controls', () => {
    // Only the first record counts, and it does so under all three of its ids. The other four must
    // add nothing.
    stockCards(
      { id: 'card_a', actionId: 'a', draftCardId: 'draft_a' },
      { id: 'domain_expand' },
      { id: 'draft', reviewStatus: 'needs_merge' },
      { id: 'common', matchTags: ['domain_access'] },
      { actionId: 'reverse_cursed_technique_output' },
    );
    expect([...getTechniqueFeatureHandSourceActionIds()]).toEqual(['a', 'card_a', 'draft_a']);
  });
});

describe('a feature card', () => {
  const inside = { contexts: ['domain_active'] };

  // The last column says whether the holder owns the card. Families match regardless of case, but
  // only through declared tags, not through techniqueId or mere text. The context 'domain' passes
  // without a domain where 'domain_active' does not, unless 'normal' stands beside it or the card
  // opens the domain itself. For domain names one hit is enough, and the dot is ignored: '冰·宫' is
  // found in '封闭领域 冰宫'.
  it.each<[string, FeatureCard, Partial<ActorFeatureSnapshot>, boolean]>([
    ['of a declared family', { specialHandTags: ['ICE'] }, {}, true],
    ['without tags', { specialHandTags: [], techniqueId: 'ice' }, {}, false],
    ['of a family that is only spoken of', {}, { explicitSpecialHandTags: [], text: 'ice' }, false],
    ['for a domain, without one', inside, {}, false],
    ['for any domain', { contexts: ['domain'] }, {}, true],
    ['that holds a domain, without one', { contexts: ['domain'], cardType: 'domain_maintenance' }, {}, false],
    ['also for outside', { contexts: ['domain_active', 'normal'] }, {}, true],
    ['that opens the domain', { ...inside, actionId: 'domain_expand' }, {}, true],
    ['of the shadows, with their domain', { ...inside, tags: ['ten_shadows'] }, { domainText: 'zud' }, true],
    [
      'of the shadows, with only their name',
      { ...inside, tags: ['ten_shadows'] },
      { domainText: 'ten shadows' },
      false,
    ],
    ['of a domain that is in doubt', { ...inside, name: '瑟拉顿' }, { domainText: '瑟拉顿（未知）' }, false],
    [
      'that names its domain',
      { ...inside, domainName: ['火', '冰·宫'] },
      { domainText: '封闭领域 冰宫' },
      true,
    ],
  ])('%s', (_, card, holder, isOwned) => {
    expect(doesFeatureCardMatchActor(feature(card), snapshot(holder))).toBe(isOwned);
  });

  // Each row lays its fields over the default card. Balanced stats win over the card's own, so a
  // block of 60 balanced to 6 takes 0.06 off incoming damage. The effect does not grow in
  // proportion: the full 60 takes off 0.38, not 0.6. A soul damage of 0.3 still becomes a whole 1,
  // and a cost that is not a number becomes 0. The context 'domain_active' overrules a requirement
  // that says false.
  it.each<[FeatureCard, Partial<DuelAction>]>([
    [
      {},
      {
        cardId: 'card_frost',
        label: 'frost',
        cardType: 'technique',
        risk: 'low',
        weight: 5.25,
        apCost: 1,
        evasionAllowed: false,
        requirements: { domainActive: 'any', blocksOnTechniqueImbalance: true },
      },
    ],
    [{ cardIntent: 'finisher' }, { cardType: 'technique', risk: 'high', weight: 4.5 }],
    [{ cardIntent: 'finisher', powerHint: 'extreme' }, { risk: 'critical' }],
    [{ block: 60 }, { effects: { incomingHpScale: 0.62, stabilityDelta: 0.052 } }],
    [
      { block: 60, balancedRuntimeStats: { block: 6 } },
      { block: 6, effects: { incomingHpScale: 0.94, stabilityDelta: 0.012 } },
    ],
    [
      { controlValue: 19 },
      {
        stabilityDamage: 19,
        effects: {
          opponentStabilityDelta: -0.02,
          opponentStatuses: [{ id: 'featureControlPressure', rounds: 1, value: 19 }],
        },
      },
    ],
    [
      { soulDamage: 0.3, durationRounds: 2 },
      {
        ceDamage: 1,
        tags: ['特色手札', '术式', 'technique_feature', 'ice', '灵魂'],
        effects: { opponentStatuses: [{ id: 'soulPressure', rounds: 2 }] },
      },
    ],
    [{ cardType: 'resource' }, { effects: { weightDeltas: { ce_compression: 0.35, defensive_frame: 0.2 } } }],
    [{ mechanicTags: ['domain', 'burst'] }, { scalingProfile: 'domain' }],
    [
      { mechanicTags: ['domain', 'burst'], balancedRuntimeStats: { damage: 12 } },
      { scalingProfile: 'ce_burst', accuracyProfile: 'technique_projectile', evasionAllowed: true },
    ],
    [
      { mechanicSubtype: 'strike', ceCost: Number.NaN },
      { basePhysicalScale: 1, ceCost: 0 },
    ],
    [
      { rctOutput: true },
      {
        techniqueFeatureHand: false,
        specialHandCard: true,
        requiresInnateTechnique: false,
        requirements: { blocksOnTechniqueImbalance: false },
      },
    ],
    [
      { ...inside, requirements: { domainActive: false } },
      { normalHandOnly: false, requirements: { domainActive: true } },
    ],
    [
      { cardType: 'Summon', unitName: '雪人', ...summoning({ lane: 'front' }) },
      { cardType: 'summon', summonSpec: { unitCardId: 'unit_test', unitName: '雪人', placement: 'front' } },
    ],
    [
      { drisquaneCost: 2, effect: { special: { starRageEffect: 'pelldryx' } } },
      {
        drisquaneCost: 2,
        requirements: { drisquaneCost: 2 },
        starRageEffect: 'pelldryx',
        resourceGainTiming: 'onUse',
      },
    ],
  ])('with %j becomes %j', (card, expected) => {
    // Only the fields named in the row are compared, though an array such as the tags must match
    // in full length and order.
    expect(buildTechniqueFeatureHandAction(feature(card), snapshot())).toMatchObject(expected);
  });

  it('names the loan that it came by, unless its holder has the family anyway', () => {
    const temporaryTechniqueGrants = [{ slotId: 'copy', tag: 'ice' } as TemporaryTechniqueGrant];
    // Both calls keep the same loan and the same current tags. They differ only in the base tags,
    // which decide whether the slot is named.
    const slotFor = (baseExplicitSpecialHandTags: string[]) =>
      buildTechniqueFeatureHandAction(
        feature(),
        snapshot({ temporaryTechniqueGrants, baseExplicitSpecialHandTags }),
      ).temporaryTechniqueSlot;
    expect([slotFor([]), slotFor(['ice'])]).toEqual(['copy', undefined]);
  });
});

describe('the feature hand', () => {
  it('keeps the first of the cards that share an id or say the same', () => {
    const effects = { opponentStatuses: [{ id: 'cold' }] };
    // '雪' falls out because its id is taken, and 'same' because its name differs from the first
    // only by a punctuation mark while its control value is equal. 'stronger' shares the name but
    // adds damage, so it stays. The last two have a foreign family and no actionId.
    stockCards(
      feature({ name: '霜', controlValue: 9, effects }),
      feature({ name: '雪' }),
      feature({ actionId: 'same', name: '霜！', controlValue: 9 }),
      feature({ actionId: 'stronger', name: '霜', damage: 5 }),
      feature({ actionId: 'fire', specialHandTags: ['fire'] }),
      { id: 'only_an_id', specialHandTags: ['ice'] },
    );
    const holder = fighter({ specialHandTags: ['ice'] });
    const hand = buildTechniqueFeatureHandActions(...holder);
    expect(idsOf(hand)).toEqual(['frost', 'stronger']);
    // Building a hand must not use up or alter the stored cards, or a second call would differ.
    expect(buildTechniqueFeatureHandActions(...holder)).toEqual(hand);
  });

  it('changes when the amber is released', () => {
    const specialHandTags = ['mythical_beast_amber'];
    stockCards(
      ...['mythical_beast_release', 'charge_cursed_energy', 'emp_released', 'lightning_flash_movement'].map(
        (name) => ({ actionId: `brezzic_${name}`, specialHandTags, damage: 10 }),
      ),
    );
    const [actor, battle] = fighter({ specialHandTags });
    // The array must match in length too, so exactly three of the four stocked cards are held
    // before the release.
    expect(buildTechniqueFeatureHandActions(actor, battle)).toMatchObject([
      { id: 'brezzic_mythical_beast_release' },
      { id: 'brezzic_charge_cursed_energy' },
      { damage: 10 },
    ]);
    // The same actor is changed between the calls, so the hand has to be derived from his current
    // statuses each time. Releasing drops two cards, admits the EMP card and raises the damage of
    // the remaining one from 10 to 16.
    actor.statusEffects.push({ id: 'mythicalBeastAmber', rounds: 999, value: 1 });
    expect(buildTechniqueFeatureHandActions(actor, battle)).toMatchObject([
      { id: 'brezzic_emp_released' },
      {
        damage: 16,
        hitRateModifier: 0.06,
        effects: { evasionBonus: 0.24, mythicalBeastAmberFractureDelta: 1 },
      },
    ]);
  });
});
