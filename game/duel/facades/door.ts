// What a foreign caller hands to a published namespace, read into the records that the rules trust. It may leave
// things out, spell them in another way, or write a number as a text.
import { isGiven, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { readNumber, toNumber } from '../../base/numbers.ts';
import { buildCharacterDisruptionUnit, buildCombatPowerUnit } from '../../character/power-units.ts';
import { authoredText } from '../authored.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../battle-cards/ranks.ts';
import type { CombatRankName } from '../cards/numbers/combat-stats.ts';
import { textsOf } from '../cards/reading.ts';
import { duelRankValue } from '../rank-values.ts';
import { listEvidence } from '../resources/derivation.ts';
import type { StatusHolder } from '../statuses.ts';
import type { DuelCharacterProfile, DuelResource, FighterPanel, HandCard } from '../types.ts';

/** What a caller leaves out. */
export type Absent = null | undefined;

/** A copy whose names, lists and numbers are what their types say; its other fields pass as they are. */
export function readCard(value: unknown): HandCard {
  const written = recordOf(value);
  const card = readFields(written, CARD_FIELDS);
  for (const part of ['effect', 'cost'])
    if (isRecord(card[part])) card[part] = readFields(card[part], CARD_FIELDS);
  if (isRecord(written.action)) card.action = readCard(written.action);
  card.effects ??= written.effectPatch;
  card.requirements ??= written.availability;
  card.domainLoadDelta ??= card.domainLoad;
  card.techniqueFeatureHand ??= card.featureTechniqueHand;
  if (Array.isArray(written.mechanicId))
    card.mechanicIds = [written.mechanicIds, written.mechanicId].flatMap(textsOf);
  return { ...withoutGaps(card), id: authoredText(written.id) };
}

/** A rule's copy of a card has the fields that cards have. Whatever else the caller wrote on his card stays on it. */
export function withRestOf<Card extends object>(given: unknown, copy: Card): Card {
  return copy === given ? copy : { ...recordOf(given), ...copy };
}

/** Of a resource, of a record with a profile, of a profile, or of bare stats. */
export function readFighter(value: unknown): FighterPanel {
  const holder = recordOf(value);
  const panel = [holder.characterCardProfile, holder.profile].find(isRecord) ?? holder;
  const stats = BATTLE_PANEL_STAT_KEYS.map((stat) => [
    stat,
    firstText(recordOf(panel.baseStats)[stat], recordOf(panel.stats)[stat], panel[stat]),
  ]);
  const ranks = Object.entries(RANK_SPELLINGS).map(([rank, spellings]) => [
    rank,
    firstText(...spellings.map((spelling) => panel[spelling])),
  ]);
  return {
    ...readFields(panel, FIGHTER_FIELDS),
    officialGrade: authoredText(panel.officialGrade || panel.grade),
    traits: [...textsOf(panel.traits), ...textsOf(panel.tags)],
    baseStats: withoutGaps(Object.fromEntries(stats)),
    ranks: withoutGaps(Object.fromEntries(ranks)),
    raw: readNumbers(panel.raw),
    axes: readNumbers(panel.axes),
    ce: toNumber(holder.ce),
    maxCe: toNumber(holder.maxCe),
  };
}

/** A rule about a card, for a caller who hands over anything in its place. */
export function ofCard<Rest extends unknown[], Result>(rule: (card: HandCard, ...rest: Rest) => Result) {
  return (card?: unknown, ...rest: Rest): Result => rule(readCard(card), ...rest);
}

export function ofCardAndFighter<Result>(rule: (card: HandCard, fighter: FighterPanel) => Result) {
  return (card: unknown, fighter?: unknown): Result => rule(readCard(card), readFighter(fighter));
}

/** A whole profile of whatever is known of a fighter, which may be nothing. */
export function readProfile(value: unknown, card?: unknown): DuelCharacterProfile {
  const written = recordOf(value);
  const blank = createBlankProfile(authoredText(written.id), authoredText(written.name));
  const marks = [written.raw, written.flags].map(recordOf);
  const isZeroCe = marks.some((mark) => mark.isZeroCe === true || mark.hasCe === false);
  return {
    ...blank,
    ...readFields(written, FIGHTER_FIELDS),
    ...(isZeroCe && { isZeroCe }),
    officialGrade: authoredText(written.officialGrade || written.grade),
    flags: listEvidence(written.flags),
    raw: {
      ...blank.raw,
      ...readNumbers(written.raw),
      cursedEnergyScore: readCeScore(written, recordOf(card)),
    },
    axes: { ...blank.axes, ...readNumbers(written.axes) },
    combatPowerUnit: { ...blank.combatPowerUnit, value: toNumber(recordOf(written.combatPowerUnit).value) },
  };
}

/** To be asked about, not to be changed: a bare profile counts as its own resource. */
export function readResource(value: unknown): DuelResource {
  const written = recordOf(value);
  const profile = readProfile({ raw: written.raw, ...recordOf(written.characterCardProfile ?? written) });
  return {
    side: 'left',
    profileId: profile.id,
    name: profile.name,
    specialHandTags: [],
    特殊手札: [],
    explicitSpecialHandTags: [],
    hp: 0,
    maxHp: 0,
    ce: 0,
    maxCe: 0,
    ceRegen: 0,
    regenRatio: 0,
    stability: 0,
    isZeroCe: false,
    hasCe: true,
    domain: { active: false, load: 0, threshold: 0, meltdownRisk: 0, turnsActive: 0 },
    statusEffects: [],
    ...withoutGaps(written),
    characterCardProfile: profile,
  };
}

/** For a rule that puts statuses on a caller's fighter, who gets the list that he lacks. */
export function withStatuses(fighter: Partial<StatusHolder> | Absent): StatusHolder {
  const bearer = fighter ?? {};
  const { statusEffects } = bearer;
  return Object.assign(bearer, { statusEffects: Array.isArray(statusEffects) ? statusEffects : [] });
}

/** A fighter of whom nothing is known but who he is. */
export function createBlankProfile(id: string, name: string): DuelCharacterProfile {
  return {
    id,
    characterId: id,
    name,
    displayName: name,
    characterCardProfile: { characterId: id, name, displayName: name },
    battleCharacterId: '',
    battleCharacterName: '',
    visibleGrade: '',
    officialGrade: '',
    tier: '',
    powerTier: '',
    pool: '',
    stage: '',
    trialSubjectType: '',
    trialEligibility: '',
    verdictVocabulary: '',
    baseStats: {},
    rawBaseStats: {},
    raw: {
      cursedEnergyScore: 0,
      controlScore: 0,
      efficiencyScore: 0,
      bodyScore: 0,
      martialScore: 0,
      talentScore: 0,
    },
    axes: { vesk: 0, body: 0, insight: 0, build: 0 },
    combatScore: 0,
    combatPowerUnit: buildCombatPowerUnit(0),
    disruptionScore: 0,
    disruptionUnit: buildCharacterDisruptionUnit(0),
    techniquePower: '',
    techniqueText: '',
    domainId: '',
    domainProfile: '',
    domainScript: null,
    externalResource: '',
    notes: '',
    customDuel: false,
    innateTraits: [],
    traits: [],
    cardTags: [],
    advancedTechniques: [],
    loadout: [],
    specialHandTags: [],
    特殊手札: [],
    explicitSpecialHandTags: [],
    flags: [],
    battleFlags: {},
  };
}

/** The first pattern that a field's name fits says how it is read; what cannot be read so is left out. */
type FieldReaders = readonly (readonly [names: RegExp, read: (value: unknown) => unknown])[];

const CARD_FIELDS: FieldReaders = [
  [
    /^(?:label|name|summary|description|type|risk)$|^(?:scaling|accuracy)Profile$|(?:Id|Type|Kind)$/,
    authoredText,
  ],
  [/^(?:tags|contexts|特殊手札|mechanicIds)$|Tags$/, textsOf],
  [/^(?:damage|block|shield|healing|weight|ap|ce|hp|(?:cost|min|flat)Ce)$|^base[A-Z]/, readFinite],
  [
    /^(?:(?:ce|stability)Damage|domain(?:Pressure|Load)|(?:ap|ce|hp)Cost)$|(?:Delta|Ratio|Rounds|Resource(?:Cost|Gain))$/,
    readFinite,
  ],
];

const FIGHTER_FIELDS: FieldReaders = [
  [
    /^(?:id|characterId|name|displayName|notes|tier|pool|domainProfile)$|(?:Grade|Tier|Text|Power)$/,
    authoredText,
  ],
  [
    /^(?:flags|traits|archetypes|特殊手札)$|(?:Tags|Traits|Techniques|Families)$/,
    (value) => listEvidence(value),
  ],
];

const RANK_SPELLINGS: Readonly<Record<CombatRankName, readonly string[]>> = {
  cePool: ['cePool', 'maxCeRank', 'cursedEnergy'],
  ceOutput: ['ceOutput', 'cursedEnergyOutput', 'output'],
  ceMaxOutput: ['ceMaxOutput', 'maxCeOutput'],
  ceControl: ['ceControl', 'control'],
  ceEfficiency: ['ceEfficiency', 'efficiency'],
  techniquePower: ['techniquePower', 'technique'],
  physicalPower: ['physicalPower', 'body', 'physical'],
  speed: ['speed', 'mobility'],
  weaponMastery: ['weaponMastery', 'cursedToolMastery'],
  domainSkill: ['domainSkill', 'domainRank'],
};

function readFields(written: Readonly<JsonRecord>, readers: FieldReaders): JsonRecord {
  const fields = Object.entries(written).map(([name, value]) => {
    const read = readers.find(([names]) => names.test(name))?.[1];
    return [name, read && isGiven(value) ? read(value) : value];
  });
  return withoutGaps(Object.fromEntries(fields));
}

/** The first source that says anything, as a number or as a rank. */
function readCeScore(profile: Readonly<JsonRecord>, card: Readonly<JsonRecord>): number {
  const stats = [profile.baseStats, profile.stats, card.baseStats, card.stats].map(recordOf);
  const source = firstText(
    ...[recordOf(profile.raw), profile, card].map(({ cursedEnergyScore }) => cursedEnergyScore),
    ...stats.map(({ cursedEnergy }) => cursedEnergy),
    ...[profile.cePool, card.cePool, profile.cursedEnergy, card.cursedEnergy, recordOf(profile.axes).vesk],
  );
  return Math.max(0, readFinite(source) ?? duelRankValue(source));
}

function readNumbers(value: unknown): Record<string, number> {
  const numbers = Object.entries(recordOf(value)).map(([name, written]) => [name, readFinite(written)]);
  return withoutGaps(Object.fromEntries(numbers));
}

function readFinite(value: unknown): number | undefined {
  const number = isGiven(value) && value !== '' ? readNumber(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

function firstText(...values: unknown[]): string | undefined {
  return values.map(authoredText).find(Boolean);
}

function withoutGaps<Value>(record: Record<string, Value | null | undefined>): Record<string, Value> {
  const filled = Object.entries(record).filter((entry): entry is [string, Value] => isGiven(entry[1]));
  return Object.fromEntries(filled);
}
