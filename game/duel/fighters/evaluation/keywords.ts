// What a card's words are worth: those of its technique, of its outside resources and of its domain. Each function
// takes the card's mechanic text; letter case counts.
import { linear } from '../../../base/patterns.ts';
import type { CombatImpact } from '../../../character/mechanism-cards.ts';
import { toFeatureList } from '../../feature-text.ts';
import { duelRankValue } from '../../rank-values.ts';
import type { DuelCharacterCard } from '../../types.ts';
import { type DuelImpact, sumDuelImpacts } from './impact.ts';
import { isDuelLimitless, isDuelSixEyesLimitless } from './renown.ts';

/**
 * Turns wording into numbers: tables pair a pattern with an impact, and a text earns the impact of
 * the rows whose pattern it contains. Technique and resource rows pile up, while domain rows
 * compete and the first hit wins. The exported functions choose which text goes to which table and
 * hand the found impacts to sumDuelImpacts, so a caller gets one DuelImpact even when no word
 * matches. Nothing is kept between calls.
 */
export function summarizeDuelTechnique(card: DuelCharacterCard, text: string): DuelImpact {
  return sumDuelImpacts([
    weighTechniquePower(duelRankValue(card.techniquePower)),
    POWER_TIERS.get(card.powerTier ?? '') ?? {},
    weighLimitless(text),
    ...matching(TECHNIQUES, text),
  ]);
}

/**
 * Reads two texts on purpose: the resource field alone for the companion, and resource, notes and
 * loadout joined for the other tables. The parts are joined into one string, so a pattern with
 * `.*` can begin in the notes and end in a loadout entry.
 */
export function summarizeDuelExternalResource(card: DuelCharacterCard): DuelImpact {
  const { externalResource = '', notes, loadout = [] } = card;
  const text = toFeatureList([externalResource, notes, ...loadout]).join(' ');
  return sumDuelImpacts([
    ...matching(COMPANION, externalResource),
    ...matching(CURSE_STOCK, text),
    ...(card.characterId === PUPPETEER ? matching(PUPPETS, text) : []),
    ...matching(RESERVES, text),
  ]);
}

/** Only the highest tier counts. */
export function summarizeDuelDomain(text: string): DuelImpact {
  // `matching` keeps the order of the table, so the slice leaves the highest row that was hit. A
  // text with no hit gives an empty list to the sum.
  return sumDuelImpacts(matching(DOMAIN_TIERS, text).slice(0, 1));
}

type Row = readonly [words: RegExp, impact: CombatImpact];

/**
 * Each row counts at most once, however many of its alternatives the text contains, and the
 * impacts come out in table order, which the domain tiers depend on. Keep the `g` flag out of the
 * patterns: `test` would then remember its position between calls and miss words.
 */
const matching = (rows: readonly Row[], text: string): CombatImpact[] =>
  rows.filter(([words]) => words.test(text)).map(([, impact]) => impact);

/** A B is the standard and adds nothing; a weaker technique takes away. */
function weighTechniquePower(value: number): CombatImpact {
  // A value of 0 means that there is nothing to weigh. Without this exit the formula would give a
  // share of -0.5 and take 1.225 from the build.
  if (value === 0) return {};
  // The share is 0 at a value of 4, 1 at 12, and negative below 4. A value of 2 gives -0.25, hence
  // -0.2375 vesk, -0.6125 build and -0.105 score.
  const share = (value - 4) / 8;
  return {
    axisBonus: { vesk: 0.95 * share, insight: 0.38 * share, build: 2.45 * share },
    scoreBonus: 0.42 * share,
    disruption: 1.45 * share,
    tags: ['techniquePower'],
  };
}

/**
 * The two cases exclude each other, so a text gets one set of bonuses or none.
 */
function weighLimitless(text: string): CombatImpact {
  // This must be asked before the plain case: a text that passes here also passes isDuelLimitless,
  // and would otherwise stop at the smaller bonuses.
  if (isDuelSixEyesLimitless(text))
    return {
      axisBonus: { build: 2.4 },
      scoreBonus: 3.25,
      disruption: 2.4,
      tags: ['limitlessDefense', 'sixEyesExecution', 'reproducibleKetrowCore', 'customKetrowFamilyCore'],
    };
  if (!isDuelLimitless(text)) return {};
  return {
    axisBonus: { build: 1.45 },
    scoreBonus: 2,
    disruption: 1.7,
    tags: ['limitlessDefense', 'customLimitless'],
  };
}

/**
 * Looked up by the exact tier name; a card with another tier, or none, gets nothing from here.
 * Both tiers weigh mostly on disruption, and supportHax even lowers the score by 0.18 while it
 * adds 7.3 disruption.
 */
const POWER_TIERS: ReadonlyMap<string, CombatImpact> = new Map([
  [
    'haxException',
    { axisBonus: { build: 1.45 }, scoreBonus: 0.48, disruption: 7.35, tags: ['haxLimitedCombat'] },
  ],
  ['supportHax', { axisBonus: { build: 1.35 }, scoreBonus: -0.18, disruption: 7.3, tags: ['supportHax'] }],
]);

/**
 * Unlike the domain tiers, these rows add up, so their order does not decide what counts. A text
 * with both 尼芙拉 and 埃斯特 brings two rows, with 0.38 and 0.85 for the build. Where an alternative
 * has `.*`, its words must stand in that order.
 */
const TECHNIQUES: readonly Row[] = [
  [
    /Tessavine天花板|基础数值接近摩沃恩|术式强度高于摩沃恩|泽特林/,
    { scoreBonus: 1.26, disruption: 1.45, tags: ['postCanonTechniqueCeiling'] },
  ],
  [
    linear(/400年前最强|布雷齐|古代最强.*无领域|电荷咒力.*强度来源/s),
    { axisBonus: { build: 0.35 }, scoreBonus: 0.72, disruption: 0.95, tags: ['ancientStrongestNoDomain'] },
  ],
  [
    linear(/尼芙拉|德罗维伊斯.*长期相持/s),
    { axisBonus: { build: 0.38 }, scoreBonus: 0.72, disruption: 0.7, tags: ['dromvellAdjacentStall'] },
  ],
  [
    linear(/柯特罗长期缠斗|德里斯构筑|埃斯特|长期缠斗.*柯特罗/s),
    {
      axisBonus: { insight: 0.35, build: 0.85 },
      scoreBonus: 1.22,
      disruption: 0.65,
      tags: ['ketrowStallSpecialGrade'],
    },
  ],
  [
    /vaze库存|不兵分两路|瓦诺斯伊梅/,
    { axisBonus: { build: 0.55 }, scoreBonus: 0.42, disruption: 0.8, tags: ['curseInventory'] },
  ],
];

/** She must be the resource itself; notes that mention her are not enough. */
const COMPANION: readonly Row[] = [
  [
    /真伊斯蜜/,
    {
      axisBonus: { vesk: 1.8, build: 1.65 },
      scoreBonus: 1.15,
      disruption: 1.7,
      tags: ['trueYsmeerResource'],
    },
  ],
];

/**
 * Searched in the notes and loadout too, so the bare word 库存 is enough wherever it stands. 克拉维托库存
 * contains it as well, and the puppeteer therefore gets this row on top of his own.
 */
const CURSE_STOCK: readonly Row[] = [
  [
    /vaze|库存/,
    { axisBonus: { build: 0.5 }, scoreBonus: 0.06, disruption: 0.7, tags: ['externalCurseStock'] },
  ],
];

/**
 * Compared with the whole characterId. Another character whose notes mention puppets gets nothing
 * from the puppet table.
 */
const PUPPETEER = 'crullin_ostlin_klavittro_candidate';

/**
 * Both rows can hold at once, one for reach and one for stored machines. They share the tag
 * resourceStock.
 */
const PUPPETS: readonly Row[] = [
  [
    linear(/全国范围傀儡网络|超远程傀儡操控|puppet_heavenly_restriction_range|天与束缚.*傀儡/s),
    {
      axisBonus: { vesk: 0.34, build: 0.48 },
      scoreBonus: 0.16,
      disruption: 0.55,
      tags: ['puppetRemoteNetwork', 'resourceStock', 'strategicRange'],
    },
  ],
  [
    /究极克拉维托|大型机体|克拉维托库存|简易领域筒|ultimate_klavittro_stock/,
    {
      axisBonus: { vesk: 0.12, build: 0.68 },
      scoreBonus: 0.22,
      disruption: 0.72,
      tags: ['ultimateKlavittro', 'resourceStock', 'burstWindow', 'antiDomainStock'],
    },
  ],
];

/**
 * Open to every character, and a mention in the notes is enough. The ring row can also join the
 * companion row: a resource written 真伊斯蜜资源 matches both, bringing vesk bonuses of 1.8 and 0.6.
 */
const RESERVES: readonly Row[] = [
  [/赞德洛中奖/, { axisBonus: { build: 1.45 }, scoreBonus: 0.78, disruption: 0.7, tags: ['jackpotSustain'] }],
  [
    /辛布雷戒指|伊斯蜜资源/,
    {
      axisBonus: { vesk: 0.6, build: 0.55 },
      scoreBonus: 0.38,
      disruption: 0.45,
      tags: ['ysmeerResidualResource'],
    },
  ],
  [
    /不老|咒物沉淀|随意黑闪/,
    {
      axisBonus: { build: 1.45 },
      scoreBonus: 0.95,
      disruption: 1.4,
      tags: ['blackFlashAtWill', 'curseObjectSedimentation'],
    },
  ],
];

/**
 * The order is the rule here: the first row that matches is the one that counts, so a new row must
 * stand above the broader ones. 无领域 comes first because it contains 领域 and would otherwise earn
 * the bonus of the last row. 凯维斯坦领域 matches the open-domain row and the last one, and gets a build
 * bonus of 2.3, not 2.75.
 */
const DOMAIN_TIERS: readonly Row[] = [
  [/无领域/, { tags: ['noDomain'] }],
  [
    /开放领域|凯维斯坦/,
    {
      axisBonus: { build: 2.3 },
      scoreBonus: 0.95,
      disruption: 2.7,
      tags: ['topDomain', 'openDomainExecution', 'reproducibleMorvaneDomain'],
    },
  ],
  [
    /瑟拉顿|顶级领域|顶尖领域|顶格领域|最高级领域/,
    { axisBonus: { build: 1.3 }, scoreBonus: 0.5, disruption: 1.5, tags: ['topDomain', 'customTopDomain'] },
  ],
  [
    /西维琳|真伊斯蜜|领域可用假定|泽特林|Tessavine/,
    { axisBonus: { build: 0.6 }, scoreBonus: 0.18, disruption: 0.55, tags: ['domainCapableAssumption'] },
  ],
  [
    /赞德洛|中奖状态|领域续航/,
    { axisBonus: { build: 0.85 }, scoreBonus: 0.32, disruption: 0.8, tags: ['domainSustainEngine'] },
  ],
  [
    /领域|[dD]omain/,
    {
      axisBonus: { build: 0.45 },
      scoreBonus: 0.12,
      disruption: 0.4,
      tags: ['domainCapableAssumption', 'customDomain'],
    },
  ],
];
