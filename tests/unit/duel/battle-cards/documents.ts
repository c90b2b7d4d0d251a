// Small valid battle documents. A test changes the one thing that it is about.
import { copyJson, isRecord, type JsonRecord } from '../../../../game/base/json.ts';
import type { BattleCard, BattleCharacter, BattleDomain } from '../../../../game/duel/battle-cards/types.ts';

/**
 * Optional features are switched off with null, false or an empty list, so a test turns on just
 * the one it needs. The nested records are still present, because a dotted path can only be set
 * where its parent exists. The numbers feed exact expectations elsewhere: the cost 56.7 at
 * multiplier 0.824 becomes 46.721, so changing a figure here moves the settlement results.
 */
const card: BattleCard = {
  id: 'card_test_strike',
  name: '试刀',
  type: 'attack',
  summary: '砍一下。',
  cost: { ap: 1, ce: 56.7, hp: 0 },
  effect: {
    damage: 42.4,
    damageType: 'technique',
    ceDamage: 0,
    stabilityDamage: 12.12,
    domainLoad: 0,
    domainPressure: 13.12,
    healing: 0,
    block: 0,
    shield: 0,
    effects: [],
    special: {},
  },
  accuracy: {
    profile: 'technique_projectile',
    hitRate: null,
    modifier: 0,
    evasionAllowed: true,
    onMiss: { damageScale: null, keepCard: false },
  },
  tags: ['attack', 'shrine'],
  matchTags: [],
  contexts: ['normal'],
  requirements: {
    blocksOnHardClosePressure: null,
    domainActive: null,
    minFrame: null,
    minVirtualMass: null,
    mythicalBeastAmberState: null,
    requiresOwnCurseSpiritUnit: null,
  },
  weight: 1,
  risk: 'medium',
  summon: {
    unitId: null,
    name: null,
    uniqueKey: null,
    lane: null,
    entryDamageDisabled: false,
    unit: null,
    guard: null,
    maintenance: null,
  },
  domain: { id: null, action: null },
  exclusive: { characters: [], archetypes: [], variants: [] },
  selection: {
    guaranteed: false,
    retention: 'none',
    ignoreLimit: false,
    doesNotCountTowardLimit: false,
    lockReason: null,
  },
  scaling: {
    source: '穿透攻击',
    martialCoreWeight: 0,
    techniqueCoreWeight: 1,
    baseDamageMultiplier: 1.1848,
    martialDamagePerRank: 0.118,
    bodyDamagePerRank: 0.0744,
    techniqueDamagePerRank: 0.104,
    cursedEnergyDamagePerRank: 0.0606,
    sourceDamageMin: 0.32,
    sourceDamageMax: 2.45,
    controlAccuracyBase: 1,
    controlAccuracyPerRank: 0.06,
    martialEvasionPerRank: 0.052,
    accuracyMin: 0.55,
    accuracyMax: 1.32,
    talentDamagePerRank: 0.0602,
    highCeThreshold: 0.5,
    highCeDamageMultiplier: 1.1,
    efficiencyCostPerRank: 0.0628,
    efficiencyCostMin: 0.55,
    efficiencyCostMax: 1.55,
    efficiencyRecoveryPerRank: 0.06,
    bodyResistanceBase: 0.14,
    bodyResistancePerRank: 0.07,
    bodyResistanceMin: 0.04,
    bodyResistanceMax: 0.62,
    talentBlockPerRank: 0.05,
    talentHealingPerRank: 0.05,
    ceDamageMultiplier: 1,
    ceDamageControlPerRank: 0.06,
    stabilityDamageMultiplier: 1,
    stabilityDamageControlPerRank: 0.06,
    domainLoadMultiplier: 1,
    domainLoadEfficiencyPerRank: 0.05,
    domainPressureMultiplier: 1,
    domainPressureControlPerRank: 0.07,
  },
};

/**
 * The three fixtures refer to one another: domainId is the id of the domain below, ownerId there
 * points back here, and the tag shrine also stands on the card. Renaming one id without the others
 * makes the documents fail validation or leaves the character without the card.
 */
const character: BattleCharacter = {
  id: 'test_swordsman',
  name: '试刀人',
  stats: { cursedEnergy: 'SS', control: 'SSS', efficiency: 'S', body: 'A', martial: 'SS', talent: 'SS' },
  traits: [],
  cardTags: ['shrine'],
  domainId: 'test_domain',
  flags: { hasCe: true, hasInnateTechnique: true, hasDomainAccess: true },
};

/**
 * The single action carries a status for each side, so a limited scope has something to remove on
 * either. Its values are traced in the tests: 0.65 scales the automatic damage, and the load delta
 * of 5 is added to the load of a card.
 */
const domain: BattleDomain = {
  id: 'test_domain',
  name: '试领域',
  ownerId: 'test_swordsman',
  type: 'hybrid',
  barrier: {
    type: 'incomplete_barrier',
    completion: 'incomplete',
    switchability: 'forced_by_context',
    behavior: { domainLoadModifier: 1.28 },
  },
  sureHit: { enabled: false, type: 'none', description: '没有必中。' },
  effects: [{ id: 'shadow', label: '影子', description: '地面是黑的。' }],
  actions: [
    {
      id: 'expand_shadow',
      label: '扩张影子',
      role: 'owner',
      description: '影子更大。',
      cost: { ceRatio: 0.055, minCe: 10 },
      effects: {
        opponentStatus: { id: 'shikigamiAutoAttack', label: '式神自动攻击', rounds: 1, value: 0.65 },
        selfStatus: { id: 'incompleteDomainInstability', label: '未完成领域不稳', rounds: 1, value: 1 },
        domainLoadDelta: 5,
        weightDeltas: { domain: 0.45 },
        evidencePressureDelta: 2,
      },
      risk: 'high',
    },
  ],
  resource: { ceCostRatio: 0.13, domainLoadBase: 12, domainLoadGrowth: 9, stabilityPressure: 0.055 },
  counterplay: ['domain_clash'],
  tags: ['hybrid'],
};

/** A copy with the fields at the given paths replaced: `{ 'cost.ce': 10 }`. */
export const aCard = (changes: JsonRecord = {}): BattleCard => changed(card, changes);
/**
 * The return type describes the untouched fixture. Changes are not checked against it, which is
 * how the validation tests obtain a character with an empty id or without flags.
 */
export const aCharacter = (changes: JsonRecord = {}): BattleCharacter => changed(character, changes);
export const aDomain = (changes: JsonRecord = {}): BattleDomain => changed(domain, changes);

/**
 * Every call builds new documents, so a test may overwrite a list without affecting the next. The
 * lists are typed unknown to let a test put a faulty entry, or something that is no list, in their
 * place. There is no document of special abilities, and validation accepts that.
 */
export function someDocuments() {
  return {
    cardsDoc: { schema: 'vesk-battle-cards-direct-v1', version: 'test', cards: [aCard()] as unknown },
    charactersDoc: {
      schema: 'vesk-battle-characters-direct-v1',
      version: 1,
      characters: [aCharacter()] as unknown,
    },
    domainsDoc: { schema: 'vesk-battle-domains-direct-v1', version: 1, domains: [aDomain()] as unknown },
    rulesDoc: { schema: 'vesk-battle-rules-direct-v1', version: 1 },
  };
}

/**
 * For cost.ce the path splits into cost and ce, the walk stops at the cost record of the copy, and
 * ce is set there. Changes are applied in the order in which they are written, so a later path may
 * reach into a record that an earlier one has put in.
 */
function changed<Entry extends object>(entry: Entry, changes: JsonRecord): Entry {
  // The copy keeps the shared constants as they are; writing into them would carry one test's
  // change into the next. The new values are not copied, so a record passed in is shared with the
  // caller.
  const copy = copyJson(entry);
  for (const [path, value] of Object.entries(changes)) {
    const steps = path.split('.');
    // Taking off the last step leaves the parents alone in steps. For a plain name such as weight
    // nothing is left, and the walk returns the copy itself. Splitting gives at least one step, so
    // the fallback serves the type only.
    const last = steps.pop() ?? path;
    const place = steps.reduce<unknown>(
      (record, step) => (isRecord(record) ? record[step] : undefined),
      copy,
    );
    // Only the parents must exist. The last step may be new, which lets a test add a field such as
    // cost.flatCe, but a misspelt last step also adds a field without complaint.
    if (!isRecord(place)) throw new Error(`nothing at ${path}`);
    // Undefined removes the key altogether, so that the entry lacks the field and does not merely
    // hold an empty value. This is how a test asks for a card without scaling.
    if (value === undefined) delete place[last];
    else place[last] = value;
  }
  return copy;
}
