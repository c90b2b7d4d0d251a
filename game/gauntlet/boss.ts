// 摩沃恩, who is no card of the pool: each of his two lives is made when it begins. The first has his shrine, the
// ten shadows and a domain. The second has only the slashes, but guards and strikes with them far harder.
import { distinct } from '../base/lists.ts';
import { clampDuelResource } from '../duel/resources/resource.ts';
import { WORLD_SLASH } from '../duel/techniques/gauntlet-slashes.ts';
import type {
  DuelCharacterCard,
  DuelCharacterProfile,
  DuelResource,
  DuelStatusEffect,
  KarveltGauntlet,
} from '../duel/types.ts';
import { getKarveltOnlineHpMultiplier } from './challenge.ts';
import { page } from './page-port.ts';

export type BossLife = KarveltGauntlet['bossLife'];

export const SLASH_GUARD = 'karveltMorvaneDefense';
/** More turns than any gauntlet has. */
export const FOR_GOOD = 999;

interface Life {
  hp: number;
  /** His martial and body scores are at least these. */
  floors: { martial: number; body: number };
  ranks: { cursedEnergy: string; martial: string };
  card: Pick<DuelCharacterCard, 'domainId' | 'domainProfile'> &
    Required<
      Pick<
        DuelCharacterCard,
        'displayName' | 'techniqueName' | 'techniqueDescription' | 'externalResource' | 'innateTraits'
      >
    >;
  /** The families that this life has beside the shrine. */
  families: string[];
  gainedFlags: string[];
  lostFlags: RegExp;
  statuses: DuelStatusEffect[];
}

// The trait says 已调幅 and the status 已调伏: different rules search for each.
const LIVES: Readonly<Record<BossLife, Life>> = {
  1: {
    hp: 720,
    floors: { martial: 10, body: 9.8 },
    ranks: { cursedEnergy: 'SSS', martial: 'SSS' },
    card: {
      displayName: '摩沃恩（卡维特第一命）',
      techniqueName: 'Shrine / Ten Shadows',
      techniqueDescription:
        'Dedicated Karvelt boss profile. This runtime card is separate from the normal playable Morvane character.',
      domainId: 'morvane_kelvistane',
      domainProfile: 'Kelvistane',
      externalResource: 'Karvelt boss-only Morvane runtime source, not selectable as normal solo character.',
      innateTraits: ['已调幅布丽默拉'],
    },
    families: ['ten_shadows'],
    gainedFlags: ['karvelt_subdued_blimmerath', '已调伏布丽默拉'],
    lostFlags: /limitless|ketrow/i,
    statuses: [
      { id: 'karveltMorvaneFirstLife', label: '卡维特第一命', value: 1 },
      { id: SLASH_GUARD, label: '斩击护身', value: 0.18 },
      { id: 'karveltSubduedBlimmerath', label: '已调伏布丽默拉', value: 1 },
    ],
  },
  2: {
    hp: 520,
    floors: { martial: 9.2, body: 9 },
    ranks: { cursedEnergy: 'SS', martial: 'EX-' },
    card: {
      displayName: '摩沃恩（卡维特第二命）',
      techniqueName: 'Shrine',
      techniqueDescription:
        'Dedicated second-life Karvelt boss profile without Ten Shadows or domain privileges.',
      domainId: '',
      domainProfile: '',
      externalResource: 'Karvelt boss-only Morvane second life runtime source.',
      innateTraits: [],
    },
    families: [],
    gainedFlags: [],
    lostFlags: /limitless|ketrow|domain|ten[_-]?shadows/i,
    statuses: [
      { id: 'karveltMorvaneSecondLife', label: '卡维特第二命', value: 1 },
      { id: SLASH_GUARD, label: '斩击护身·强化', value: 2.8 },
      { id: 'karveltMorvaneSecondLifeOutput', label: '第二命斩击输出', value: 1.2, outgoingScale: 2.2 },
    ],
  },
};

export const HP_OF_BOTH_LIVES = LIVES[1].hp + LIVES[2].hp;

const BOSS_ID = 'karvelt_morvane_boss';
const HEALING_TAGS = ['rct_user', 'reverse_cursed_technique'];

function buildKarveltMorvaneRuntimeCard(life: BossLife = 1) {
  const { card, ranks, families } = LIVES[life];
  const characterId = `karvelt_morvane_life_${life}`;
  const tags = [
    ...[BOSS_ID, characterId, 'morvane', 'shrine', 'world_slash', 'kelvistane'],
    ...[...families, ...HEALING_TAGS, 'healing', 'output_rct'],
  ];
  return {
    ...card,
    characterId,
    battleCharacterId: BOSS_ID,
    battleCharacterName: '摩沃恩',
    name: card.displayName,
    stage: 'karvelt_boss',
    baseStats: { ...ranks, control: 'SSS', efficiency: 'S', body: 'SSS', talent: 'SSS' },
    advancedTechniques: [WORLD_SLASH, 'Reverse Cursed Technique'],
    innateTraits: [...card.innateTraits],
    traits: [
      'morvane',
      'boss_only',
      'karvelt_boss',
      'shrine',
      'ten_shadows',
      'open_domain',
      ...card.innateTraits,
    ],
    cardTags: [...tags],
    specialHandTags: tags,
    flags: {
      hasCe: true,
      hasInnateTechnique: true,
      hasDomainAccess: life === 1,
      isKarveltBoss: true,
      hasRctOutputAccess: true,
    },
  } satisfies DuelCharacterCard;
}

export function buildKarveltMorvaneProfile(life: BossLife = 1): DuelCharacterProfile {
  const { gainedFlags, lostFlags } = LIVES[life];
  const card = buildKarveltMorvaneRuntimeCard(life);
  const evaluated = page.applyOverride(page.evaluateCard(card), 'right');
  const flags = distinct([...evaluated.flags, ...card.specialHandTags, ...gainedFlags]);
  return {
    ...evaluated,
    ...underAllNames(card.specialHandTags),
    id: card.characterId,
    characterId: card.characterId,
    battleCharacterId: BOSS_ID,
    name: card.displayName,
    displayName: card.displayName,
    // Without it the page would call him 辅助人员, like everybody who has no grade.
    officialGrade: '卡维特之主',
    characterCardProfile: card,
    techniqueText: `${card.techniqueName} / ${card.techniqueDescription}`,
    externalResource: card.externalResource,
    flags: flags.filter((flag) => !lostFlags.test(flag)),
  };
}

/** Once for each resource: a second call would add the statuses again. */
export function patchKarveltMorvaneResourceForLife(
  boss: DuelResource,
  life: BossLife = 1,
  team: Parameters<typeof getKarveltOnlineHpMultiplier>[0] = {},
): void {
  const { hp, floors, families, statuses } = LIVES[life];
  const profile = boss.characterCardProfile;
  const { raw, axes } = profile;
  boss.characterCardProfile = {
    ...profile,
    raw: {
      ...raw,
      martialScore: Math.max(raw.martialScore, floors.martial),
      bodyScore: Math.max(raw.bodyScore, floors.body),
    },
    axes: { ...axes, body: Math.max(axes.body, floors.body) },
    advancedTechniques: distinct([...profile.advancedTechniques, '反转术式外放']),
    // His tags spell it otherwise, and only its exact name lets the slash into his hand.
    techniqueFamilies: distinct([...(profile.techniqueFamilies ?? []), WORLD_SLASH]),
  };
  boss.maxHp = Math.round(hp * getKarveltOnlineHpMultiplier(team));
  boss.hp = boss.maxHp;
  Object.assign(
    boss,
    underAllNames([WORLD_SLASH, ...families, 'shrine', ...HEALING_TAGS, '反转术式', '反转术式疗伤']),
  );
  boss.statusEffects.push(...statuses.map((status) => ({ ...status, rounds: FOR_GOOD })));

  const { domain } = boss;
  domain.active = false;
  domain.load = 0;
  domain.threshold = life === 1 ? Math.max(1, domain.threshold || 100) : 0;
  if (life === 1) domain.name ||= '凯维斯坦';
  clampDuelResource(boss);
}

function underAllNames(tags: readonly string[]) {
  return { specialHandTags: [...tags], 特殊手札: [...tags], explicitSpecialHandTags: [...tags] };
}
