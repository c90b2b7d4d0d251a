// How a card is aimed: its accuracy profile decides how easily it hits, and what is left of it when it misses.
import { createTextMemo } from '../../base/remember.ts';
import type { AccuracyProfile, DuelAction, RolledAccuracyProfile } from '../types.ts';

/**
 * One row of the profile table. The evasion check adds the bonus to the attacker's aim, takes off
 * the defender's bonuses and holds the result between the two bounds. The three scales are the
 * shares of damage, CE and stability harm that a miss still deals, unless the card's own onMiss
 * names others.
 */
export interface AccuracyProfileConfig {
  hitBonus: number;
  /** Bounds of the hit rate. */
  min: number;
  max: number;
  damageScaleOnMiss: number;
  ceScaleOnMiss: number;
  stabilityScaleOnMiss: number;
}

/**
 * CE and stability share one figure, so an area technique that misses keeps 0.45 of its damage and
 * 0.5 of both others.
 */
const grazes = (damage: number, rest: number) => ({
  damageScaleOnMiss: damage,
  ceScaleOnMiss: rest,
  stabilityScaleOnMiss: rest,
});
const CLEAN_MISS = grazes(0, 0);

/**
 * An aim of 0.66 with technique_area gives 0.66 + 0.23 = 0.89. An evasion bonus of 0.6 would bring
 * that to 0.29, and the lower bound lifts it to 0.42.
 */
const PROFILES: Readonly<Record<RolledAccuracyProfile, Readonly<AccuracyProfileConfig>>> = {
  melee: { hitBonus: 0, min: 0.25, max: 0.9, ...CLEAN_MISS },
  weapon: { hitBonus: 0.02, min: 0.25, max: 0.92, ...CLEAN_MISS },
  execution_sword: { hitBonus: -0.04, min: 0.08, max: 0.86, ...CLEAN_MISS },
  world_slash: { hitBonus: 0.04, min: 0.08, max: 0.92, ...CLEAN_MISS },
  technique_projectile: { hitBonus: 0.08, min: 0.3, max: 0.94, ...grazes(0.18, 0.25) },
  technique_bind: { hitBonus: 0.08, min: 0.3, max: 0.94, ...CLEAN_MISS },
  technique_area: { hitBonus: 0.23, min: 0.42, max: 0.95, ...grazes(0.45, 0.5) },
};

/**
 * Keys must be in lower case, because the name is lowered before the lookup. The lookup is made
 * once, so an alias has to point at a real profile and not at another alias.
 */
const ALIASES: ReadonlyMap<string, AccuracyProfile> = new Map([
  ['close_quarters', 'melee'],
  ['melee_precision', 'melee'],
  ['technique_melee', 'melee'],
  ['domain_sure_pressure', 'none'],
]);

/** "none" has no row, and is never rolled for. */
export function getDuelAccuracyProfileConfig(profile: string): Readonly<AccuracyProfileConfig> | undefined {
  // Aliases are not resolved here: "close_quarters" gives undefined, "melee" gives its row.
  return isRolled(profile) ? PROFILES[profile] : undefined;
}

function normalizeDuelAccuracyProfileAlias(profile: string): string {
  const name = profile.trim().toLowerCase();
  return ALIASES.get(name) ?? name;
}

/** A profile that nobody knows does not make a sure hit: the card's words decide as if it had none. */
export function inferDuelAccuracyProfile(action: DuelAction): AccuracyProfile {
  const { effects = {}, type } = action;
  // Tested before the written profile, so a card that forbids evasion is a sure hit even if it
  // names "melee".
  if (action.evasionAllowed === false || action.domainSpecific) return 'none';
  if (effects.activateDomain || effects.releaseDomain) return 'none';
  const written = normalizeDuelAccuracyProfileAlias(action.accuracyProfile ?? '');
  if (written === 'none' || isRolled(written)) return written;
  if (effects.karveltImmediateWorldSlash || effects.karveltBoundWorldSlash) return 'world_slash';
  if (type === 'karvelt_world_slash' || type === 'karvelt_bound_world_slash') return 'world_slash';
  if (action.executionSword || action.instantKillOnHit) return 'execution_sword';
  return profileByWords(action);
}

/**
 * A written profile counts for more than the effects: a card with a world slash effect that names
 * "weapon" answers false, and so does one that cannot be evaded.
 */
export function isDuelWorldSlashAction(action: DuelAction): boolean {
  return inferDuelAccuracyProfile(action) === 'world_slash';
}

/**
 * Own keys only, since names such as "constructor" would otherwise be found on the prototype and
 * pass for a profile.
 */
function isRolled(profile: string): profile is RolledAccuracyProfile {
  return Object.hasOwn(PROFILES, profile);
}

/** In this order; the first that a card's words or its type fit is its profile. */
const SIGNS: readonly { profile: RolledAccuracyProfile; words?: RegExp; cardTypes?: readonly string[] }[] = [
  { profile: 'technique_area', words: /范围|area|aoe|environment|swarm|散射|爆破|地形|环境/ },
  { profile: 'weapon', words: /咒具|cursed_tool|weapon|刀|剑/, cardTypes: ['curse_tool'] },
  { profile: 'technique_projectile', words: /[苍赫茈解捌]|blue|red|purple|dismantle|cleave/ },
  {
    profile: 'technique_projectile',
    words: /slash|斩击|远程|远距|投射|射出|projectile|beam|光束|吸引|反转爆发/,
  },
  {
    profile: 'melee',
    words: /近身|体术|拳|踢|melee|strike|physical|black_flash/,
    cardTypes: ['attack', 'basic'],
  },
  { profile: 'technique_projectile', cardTypes: ['technique', 'ce_burst', 'special', 'soul_pressure'] },
];

const recallProfile = createTextMemo<RolledAccuracyProfile>(5000);

function profileByWords(action: DuelAction): RolledAccuracyProfile {
  const { id, label, name, description, effectSummary, damageType, scalingProfile, tags = [] } = action;
  const cardType = (action.cardType || action.type || '').toLowerCase();
  const wording = [
    cardType,
    id,
    label,
    name,
    description,
    effectSummary,
    damageType,
    scalingProfile,
    ...tags,
  ];
  // The card type is part of the key because the callback reads it too; whatever else decides the
  // profile must also go into this text.
  return recallProfile(wording.join(' '), (written) => {
    // The patterns have no flag for case, so the text is lowered for them. An "attack" card
    // labelled "Cleave" becomes a technique_projectile, as that row stands before the melee one.
    const text = written.toLowerCase();
    const sign = SIGNS.find(({ words, cardTypes }) => words?.test(text) || cardTypes?.includes(cardType));
    return sign?.profile ?? 'melee';
  });
}
