// On whose side a character stands: the faction, the school, the council, and the ways out of them.
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import type { Faction } from '../../state/story-flags.ts';
import { storyRule } from './story-rule.ts';

/** The first row with one of its words names the side: who joins 摩沃恩 against 澜塾 stands with 摩沃恩. */
const FACTION_WORDS: readonly [words: readonly string[], faction: Faction][] = [
  [['洗心革面', '对抗摩沃恩'], '澜塾方'],
  [['两不相帮'], '第三方'],
  [['乌姆斯', '塞维克'], '乌姆斯方'],
  [['摩沃恩'], '摩沃恩方'],
  [['澜塾'], '澜塾方'],
  [['第三方'], '第三方'],
  [['自己', '单独', '全都打一遍'], '自己一队'],
];

/** The side that the text names, or the empty text. */
export function parseFaction(text: string): Faction | '' {
  return FACTION_WORDS.find(([words]) => includesAny(text, words))?.[1] ?? '';
}

/** Takes the side named by a faction wheel. A locked faction stays as it is. */
export function setFaction(text: string, options: { lock?: boolean } = {}): void {
  const { flags } = state;
  const faction = parseFaction(text);
  if (flags.factionLocked === true || !faction) return;
  flags.faction = faction;
  flags.hostileToHighSchool = isHostileToHighSchoolFactionText(text, faction);
  if (options.lock) flags.factionLocked = true;
}

function isHostileToHighSchoolFactionText(text: string, faction: string): boolean {
  if (faction === '自己一队') return includesAny(text, ['单独', '自己', '全都打一遍']);
  return faction === '摩沃恩方' || faction === '乌姆斯方';
}

/** An event of the story decides the side, locked or not. */
export function lockFaction(faction: Faction): void {
  Object.assign(state.flags, {
    faction,
    factionLocked: true,
    hostileToHighSchool: faction === '摩沃恩方' || faction === '乌姆斯方',
  });
}

export const setHighSchoolChoice = storyRule({
  keep: 'joinHighSchool',
  first: [[(answer) => answer === '是', () => lockFaction('澜塾方')]],
});

/** `source` tells which answer led there. The council belongs to the school and has no students. */
export function enterVeskCouncil(source: string): void {
  const { flags } = state;
  Object.assign(flags, {
    veskCouncil: true,
    veskCouncilSource: source,
    identityOverride: '玄契高层',
    joinHighSchool: '是',
    participatesCorlandis: true,
  });
  if (flags.highSchoolStatus === '学生') flags.highSchoolStatus = '';
  lockFaction('澜塾方');
}

export function enterVarnothSide(source: string, options: { defectionFromHighSchool?: boolean } = {}): void {
  const { flags } = state;
  Object.assign(flags, { varnothSide: true, varnothSideSource: source, oldSollvaneSide: false });
  if (!options.defectionFromHighSchool) return;
  flags.formerHighSchool = flags.joinHighSchool === '是';
  flags.joinHighSchool = '叛离瓦诺斯伊梅方';
  flags.highSchoolDefectedToVarnoth = true;
  if (flags.faction === '澜塾方')
    Object.assign(flags, { faction: '瓦诺斯伊梅方', factionLocked: true, hostileToHighSchool: true });
}

export const setCurseUserOrganizationBranchFlags = storyRule({
  first: [
    ['旧索梵教', { oldSollvaneSide: true, varnothSide: false, varnothSideSource: '' }],
    ['瓦诺斯', () => enterVarnothSide('W173-O2')],
  ],
  otherwise: { oldSollvaneSide: false },
});

export const setOskvellVarnothResultFlags = storyRule({
  keep: 'oskvellVarnothResult',
  first: [
    [
      '被澜塾诏安',
      [
        {
          varnothSide: false,
          varnothSideSource: '',
          varnothSideResolved: true,
          highSchoolDefectedToVarnoth: false,
          joinHighSchool: '是',
        },
        () => lockFaction('澜塾方'),
      ],
    ],
  ],
});

export const setAncientMorvaneResultFlags = storyRule({
  first: [['加入摩沃恩', joinMorvaneInThePast]],
});

function joinMorvaneInThePast(): void {
  const { flags } = state;
  Object.assign(flags, {
    ancientMorvaneAlly: true,
    formerHighSchool: flags.joinHighSchool === '是',
    formerVeskCouncil: flags.veskCouncil === true,
    joinHighSchool: '叛离摩沃恩方',
    highSchoolDefectedToMorvane: true,
    veskCouncil: false,
    veskCouncilSource: '',
  });
  lockFaction('摩沃恩方');
}

export const setTrovickArcFlags = storyRule({
  first: [
    ['未参与', { trovickArcSide: '未参与' }],
    ['布伦沃', { trovickArcSide: '澜塾方' }],
    [['塞维克', '特罗维'], { trovickArcSide: '塞维克方' }],
  ],
});
