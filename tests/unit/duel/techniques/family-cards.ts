// A few battle cards for every technique with a stock, so that a fighter who carries the family's tag is dealt them.
import { deepFreeze } from '../../../../game/base/json.ts';
import type { DuelAction, DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { HUMAN } from '../domains/opening.ts';
import { card } from '../settlement/bout.ts';
import { fighter, shippedCard } from '../shipped.ts';

/** Its damage, and what it says in `effect.special`. */
type Written = readonly [damage: number, special: Partial<DuelAction>];

/**
 * The first card gains 4 and costs nothing, the second costs 3 and gains nothing, so one build
 * that hits pays for one spend and leaves 1. `terms` puts the two amounts under the field names of
 * the stock in question.
 */
const stockCards = (name: string, terms: (cost: number, gain: number) => Partial<DuelAction>) => ({
  [`${name}_build`]: [50, { ...terms(0, 4), resourceGainTiming: 'onHit' }] satisfies Written,
  [`${name}_spend`]: [50, terms(3, 0)] satisfies Written,
});

const disaster = (disasterResourceKind: string) =>
  stockCards(disasterResourceKind, (disasterResourceCost, disasterResourceGain) => ({
    disasterResourceKind,
    disasterResourceCost,
    disasterResourceGain,
  }));

/**
 * The strain flag is set on both cards, build and spend, but is true for just one kind.
 */
const tactical = (tacticalResourceKind: string) =>
  stockCards(tacticalResourceKind, (tacticalResourceCost, tacticalResourceGain) => ({
    tacticalResourceKind,
    tacticalResourceCost,
    tacticalResourceGain,
    tacticalResourceStrain: tacticalResourceKind === 'throatStrain',
  }));

/**
 * On equal ids the later set would win without notice. The sets passed here prefix their ids with
 * the kind, so none is lost.
 */
const together = (sets: Record<string, Written>[]): Record<string, Written> => Object.assign({}, ...sets);

/**
 * The keys are the tags that tie an owner to his cards, so renaming one changes who is dealt them.
 * The damage also decides the card's type further down: 0 makes it a support card, anything above
 * an attack, which is why `hole` with 1 counts as an attack. `satisfies` checks the entries but
 * keeps the literal keys that `Family` is built from.
 */
const FAMILIES = {
  rope: { drisquane_restraint: [20, {}], drisquane_technique_break: [40, {}] },
  tickets: { recontract_receipt_stock: [0, {}], recontract_excavator: [60, {}] },
  comedian: {
    comedian_warm: [10, { comedianHumorGain: 4, comedianColdReduce: 1, comedianTabooGain: 30 }],
    comedian_flop: [40, { comedianHumorCost: 3, comedianColdGain: 2 }],
  },
  stance: { wexmoor_set: [0, { wexmoorStanceGain: 2 }], wexmoor_cut: [40, { wexmoorStanceCost: 3 }] },
  disasters: {
    ...together(['flameHeat', 'curseSeeds', 'seaLayers'].map(disaster)),
    drain: [50, { lifeDrainHpRatio: 0.5, lifeDrainHpCap: 10, lifeDrainCeRestore: 7 }],
  },
  smallpox_deity_countdown: disaster('poxCountdown'),
  marks: together(['ratioWeakpoint', 'throatStrain', 'boogieTempo', 'nailMarks'].map(tactical)),
  matter: together(['constructionMaterial', 'iceLayers', 'skyFold', 'graniteCharge'].map(tactical)),
  cores: together(['cursedObjectSediment', 'bombrixCoreCharge', 'ysmeerManifestSustain'].map(tactical)),
  miracles: tactical('miracleStockpile'),
  star_rage: {
    gather: [0, { starRageMassGain: 3 }],
    weigh: [0, { starRageEffect: 'mass_attack', starRageMassCost: 1 }],
    brace: [0, { starRageEffect: 'mass_defense', starRageMassCost: 2 }],
    bird: [0, { starRageEffect: 'pelldryx', starRageSummonMassCost: 2, starRageRecallMassGain: 1 }],
    hole: [1, { starRageEffect: 'black_hole', starRageConsumeAllMass: true }],
  },
  black_bird_manipulation: {
    peck: [50, { blackBirdSpec: { effect: 'attack', featherCost: 6 } }],
    dive: [90, { blackBirdSpec: { effect: 'attack', featherCost: 2, maxFeatherCost: 5 } }],
    flock: [0, { blackBirdSpec: { effect: 'defense', featherCost: 10, defenseRatio: 0.5 } }],
    boost: [0, { blackBirdSpec: { effect: 'boost' } }],
    call: [0, { blackBirdSpec: { effect: 'gain', gain: 9 } }],
  },
  projection_sorcery: {
    dash: [20, { projectionSorcery: { uniqueOnlyBaseDamageBonus: 6 } }],
    break: [60, { projectionSorcery: { effect: 'frame_break', minFrame: 14, frameCost: 5 } }],
    bind: [0, { projectionSorcery: { effect: 'self_bind' } }],
    shield: [
      0,
      { projectionSorcery: { effect: 'frame_shield', shieldMaxHpRatio: 0.01, reflectTrueDamageRatio: 0.25 } },
    ],
    sync: [0, { projectionSorcery: { effect: 'sync', frameGain: 9, damageScale: 1.2 } }],
    overdrive: [0, { projectionSorcery: { effect: 'overdrive', requiresAnotherCard: true } }],
  },
  copy: {
    blade: [0, { legacyCopyBladeDraw: true }],
    ysmeer_arsenal: [0, {}],
  },
} satisfies Record<string, Record<string, Written>>;

/** Blood and the amber play their shipped cards. */
const SHIPPED_FAMILIES = ['blood_manipulation', 'mythical_beast_amber'] as const;

export type Family = keyof typeof FAMILIES | (typeof SHIPPED_FAMILIES)[number];
/**
 * `Object.keys` yields plain strings, hence the cast. The order is that of the object, with the
 * shipped families last.
 */
export const ALL_FAMILIES = [...Object.keys(FAMILIES), ...SHIPPED_FAMILIES] as Family[];

/** In place of the shipped cards of the techniques. With `only`, no other card is left for a copy to draw. */
export function shelveFamilyCards(only?: readonly string[]): void {
  // Reads whatever is in the state now, so a second call works on the result of the first. Shipped
  // cards dropped by an earlier `only` do not come back until the shipped data is loaded again.
  const shipped = state.battleCards;
  if (!shipped) throw new Error('the shipped cards are not loaded');
  // Supplies the fields that the written cards do not set. The spread order below matters: damage
  // and special terms replace the blank's, and then id, name, cost and tags replace both.
  const blank = shippedCard('card_divergent_fist_delay');
  const written = Object.entries(FAMILIES).flatMap(([family, cards]) =>
    Object.entries<Written>(cards).map(([id, [damage, special]]) => ({
      ...blank,
      ...card({ damage, special }),
      id,
      actionId: id,
      name: id,
      summary: id,
      type: damage > 0 ? 'attack' : 'support',
      cost: { ce: 5 },
      tags: ['counter', family],
      matchTags: [family],
    })),
  );
  // One matching tag is enough to keep a shipped card; all the others leave the deck, including
  // those of no technique.
  const kept = shipped.cards.filter(({ matchTags }) =>
    SHIPPED_FAMILIES.some((tag) => matchTags.includes(tag)),
  );
  // `only` applies to kept and written cards alike. Left out, it keeps everything, whereas an
  // empty list leaves no card at all, because `??` steps in for undefined and not for false.
  const cards = [...kept, ...written].filter(({ id }) => only?.includes(id) ?? true);
  // Puts a new frozen object into the shared state instead of changing the loaded one, so a
  // reference taken earlier still shows the full set. The change outlasts the call and affects
  // whatever reads the state next.
  state.battleCards = deepFreeze({ ...shipped, cards }) as typeof shipped;
}

/** A plain sorcerer of the roster who has learnt these. */
export function ownerOf(families: readonly Family[], id = HUMAN): DuelCharacterProfile {
  // Copies the readonly list once, and the three tag fields then share that array: changing it
  // through one would show in the others. All three are set so that no tags of the roster fighter
  // remain in any of them.
  const tags = [...families];
  return { ...fighter(id), specialHandTags: tags, 特殊手札: tags, explicitSpecialHandTags: tags };
}
