// What a fighter carries and what follows from it: cursed tools, answers to a domain, and in words the ways to
// win and the risks.

import { distinct } from '../../base/lists.ts';
import { clamp, roundTo, sum, toNumber } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { type AxisValues, getMechanismsDocument } from '../../character/mechanism-cards.ts';
import { state } from '../../state/state.ts';
import type { TechniqueSynergyBreakdown } from '../abilities/synergy.ts';
import {
  hasAdvancedTechnique,
  hasDomainExpansionTechnique,
  isDomainExpansionTechniqueText,
} from '../answers.ts';
import { getCombatEvidence } from './mechanisms.ts';
import type { RawScores } from './score-keys.ts';

/**
 * Derives from the current life's state which tools and domain answers a fighter has, and puts a
 * fighter's strengths and dangers into short sentences. The tool and domain builders read the
 * shared state afresh on each call, while the sentence builders look only at their arguments. Both
 * results are fields of the outline that the sentence tables test, so they have to be built first.
 * Each table pairs a text with a condition, and its order decides which texts survive the length
 * limit.
 */
export type LoadoutTier =
  'bodyOnly' | 'basicWeapon' | 'signatureTool' | 'partialKit' | 'fullKit' | 'consumableKit';

export interface LoadoutProfile {
  tier: LoadoutTier;
  label: string;
  /**
   * Can exceed the number of matched tools: unrecognised tools count here, and so do several tools
   * that hit the same card.
   */
  toolCount: number;
  /** The tools that are known by name. */
  matchedTools: string[];
  /**
   * From 0 to 1.1, rounded to four decimals.
   */
  scoreBonus: number;
  axisBonus: { body: number; build: number };
  tags: string[];
}

export function buildCurrentLoadoutProfile(): LoadoutProfile {
  const { tools = [], toolCount: drawnCount = 0 } = state.flags;
  // The larger number wins, so a drawn count without names still earns a tier and a bonus, and
  // three named tools count as three even if the count says one.
  const toolCount = Math.max(drawnCount, tools.length);
  const cards = getMechanismsDocument().cursedTools ?? [];
  // Each tool takes the first card in document order that matches it, and a tool without one drops
  // out. The set keeps a card once, so two tools on the same card give its bonus a single time.
  const matched = new Set(
    tools.flatMap((tool) => cards.find(({ match = [] }) => includesAny(tool, match)) ?? []),
  );
  const impacts = [...matched].map((card) => card.instantCombatImpact ?? {});
  const tags = distinct(impacts.flatMap((impact) => impact.tags ?? []));
  // The share for mere number stops growing at five tools. The cards' own bonuses are bounded only
  // in the returned value, so the build bonus below starts from the unbounded sum.
  const scoreBonus =
    Math.min(0.2, 0.04 * toolCount) + sum(impacts.map((impact) => toNumber(impact.scoreBonus)));
  // Soul damage and nullification share one 0.38; disruption adds to it. Two tools with one
  // soulDamage card worth 0.3 give a score bonus of 0.08 + 0.3 = 0.38, and so a build bonus of
  // 0.38 + 0.285 = 0.665.
  const buildBonus =
    (tags.includes('soulDamage') || tags.includes('techniqueNullification') ? 0.38 : 0) +
    (tags.includes('techniqueDisruption') ? 0.28 : 0) +
    Math.min(0.65, 0.75 * scoreBonus);

  const hasTier = (tier: string): boolean => [...matched].some((card) => card.loadoutTier === tier);
  // Later lines overrule earlier ones, so their order is the precedence: a consumable card beats
  // even four matched cards. Kits count distinct cards, so five unrecognised tools stay a basic
  // weapon.
  let tier: LoadoutTier = toolCount > 0 ? 'basicWeapon' : 'bodyOnly';
  if (hasTier('signatureTool')) tier = 'signatureTool';
  if (matched.size >= 2) tier = 'partialKit';
  if (matched.size >= 4) tier = 'fullKit';
  if (hasTier('consumableKit')) tier = 'consumableKit';

  return {
    tier,
    label: loadoutTierLabel(tier, toolCount),
    toolCount,
    matchedTools: [...matched].map(({ id, displayName }) => displayName || id),
    scoreBonus: roundTo(clamp(scoreBonus, 0, 1.1), 4),
    axisBonus: {
      body: tags.includes('physicalScaling') ? 0.22 : 0,
      build: roundTo(clamp(buildBonus, 0, 1.1), 4),
    },
    tags,
  };
}

const TIER_LABELS: Readonly<Record<string, string>> = {
  bodyOnly: '无咒具/肉身',
  signatureTool: '标志咒具',
  partialKit: '组合咒具',
  fullKit: '完整武器库',
  consumableKit: '消耗型破术咒具',
  scenarioTool: '剧情型咒具',
  unknown: '未知咒具',
};

function loadoutTierLabel(tier: string, count: number): string {
  return tier === 'basicWeapon' ? `普通咒具 ${count} 件` : (TIER_LABELS[tier] ?? tier);
}

export interface DomainCombatState {
  hasDomain: boolean;
  hasSimpleDomain: boolean;
  hasHollowWickerBasket: boolean;
  hasAntiDomain: boolean;
  tags: string[];
}

export function getDomainCombatState(): DomainCombatState {
  const evidence = getCombatEvidence();
  // A 咒灵 is asked whether it has a domain, and its answer names none.
  const hasDomain =
    hasDomainExpansionTechnique() ||
    isDomainExpansionTechniqueText(evidence) ||
    state.flags.curseSpecialDomain === true;
  const hasSimpleDomain = hasAdvancedTechnique('简易领域') || evidence.includes('简易领域');
  const hasHollowWickerBasket = evidence.includes('dudi');
  // With both defences 'antiDomain' stands twice in the tags, so test for its presence rather than
  // counting it.
  return {
    hasDomain,
    hasSimpleDomain,
    hasHollowWickerBasket,
    hasAntiDomain: hasSimpleDomain || hasHollowWickerBasket,
    tags: [
      ...(hasDomain ? ['domain'] : []),
      ...(hasSimpleDomain ? ['antiDomain', 'smallPenaltyInDomain'] : []),
      ...(hasHollowWickerBasket ? ['antiDomain', 'largePenaltyInDomain'] : []),
    ],
  };
}

/** The part of a fighter's profile that the explanations look at. */
export interface FighterOutline {
  axisScores: AxisValues;
  domainState: DomainCombatState;
  pool: { key: string };
  loadout: LoadoutProfile;
  /**
   * The tables test these tags, not those inside the loadout or domain state; a tool's tag has an
   * effect here only if it is also in this list.
   */
  tags: readonly string[];
}

interface StrengthOutline {
  raw: RawScores;
  techniqueSynergy: Pick<TechniqueSynergyBreakdown, 'profile'>;
}

type Explanation = readonly [
  text: string,
  holds: (fighter: FighterOutline, strength: StrengthOutline) => boolean,
];

const EXPLANATION_LIMIT = 7;

/**
 * Order is priority: if the first eight all hold, the eighth is cut. The thresholds are inclusive,
 * so a body axis of exactly 7.5 qualifies.
 */
const WIN_PATHS: readonly Explanation[] = [
  ['咒力/术式正面压制', ({ axisScores }) => axisScores.vesk >= 7.6],
  ['肉体与近战压制', ({ axisScores }) => axisScores.body >= 7.5],
  ['战斗理解和快速学习', ({ axisScores }) => axisScores.insight >= 7.2],
  ['构筑胜路', ({ axisScores }) => axisScores.build >= 6.6],
  ['领域展开压制', ({ domainState }) => domainState.hasDomain],
  ['反领域拖延', ({ domainState }) => domainState.hasAntiDomain],
  ['零咒力规避领域必中', tagged('domainSureHitInvalid')],
  ['接触破术', tagged('techniqueNullification')],
  ['术式干扰', tagged('techniqueDisruption')],
  ['灵魂伤害', tagged('soulDamage')],
  ['规则扰动', tagged('realityWarp', 'highDisruption')],
  ['规则审判/没收', tagged('ruleConfiscation')],
  ['布丽默拉适应建立解法', tagged('blimmerathAdaptation')],
  ['束缚兑现世界斩', tagged('conditionalWorldSlash')],
  ['束缚换取关键回合优势', tagged('bindingMastery')],
  ['长期存活积累咒力', tagged('longLivedCurse')],
  ['越久越强的咒灵成长', tagged('unboundedCurseGrowth')],
  [
    '持久战',
    (_fighter, { techniqueSynergy }) => techniqueSynergy.profile?.tags.includes('survival') === true,
  ],
];

/**
 * The shortage risks need both the tag and a score below 5; exactly 5 raises none.
 */
const RISKS: readonly Explanation[] = [
  ['进入强因果战斗时高危', ({ pool }) => pool.key === 'weak'],
  [
    '领域战缺少硬防线',
    ({ domainState, tags }) =>
      !domainState.hasDomain && !domainState.hasAntiDomain && !tags.includes('domainSureHitInvalid'),
  ],
  ['dudi抗领域时战力减益较重', ({ domainState }) => domainState.hasHollowWickerBasket],
  ['天与咒缚缺咒具时输出兑现受限', ({ tags, loadout }) => tags.includes('zeroCE') && loadout.toolCount === 0],
  ['高消耗术式资源不足', ({ tags }, { raw }) => tags.includes('resourceHungry') && raw.cursedEnergyScore < 5],
  [
    '高精密术式稳定性不足',
    ({ tags }, { raw }) =>
      (tags.includes('controlHungry') || tags.includes('precision')) && raw.controlScore < 5,
  ],
  ['消耗型咒具不能长期硬算常驻战力', tagged('consumable')],
  ['未知咒具效果需要人工反馈校准', tagged('unknown', 'unresolved')],
  ['高扰动能力不等于稳定击杀能力', tagged('highDisruption')],
  ['受肉/咒物路线的长期成长按非连续积累降权', tagged('dormantGrowthLimited')],
  ['领域熔断期间术式输出下降', tagged('domainBurnout')],
  ['咒具被没收导致构筑下降', tagged('toolConfiscated')],
  ['术式被没收导致正面战力下降', tagged('techniqueConfiscated')],
  ['世界斩依赖布丽默拉参照与束缚窗口，不能常态秒杀化', tagged('conditionalWorldSlash')],
];

export function buildWinPathProfile(fighter: FighterOutline, strength: StrengthOutline): string[] {
  return explain(WIN_PATHS, fighter, strength);
}

export function buildRiskProfile(fighter: FighterOutline, strength: StrengthOutline): string[] {
  return explain(RISKS, fighter, strength);
}

/**
 * Filtering comes before the cut, so conditions that fail use up no places. If none holds, the
 * list is empty.
 */
function explain(
  explanations: readonly Explanation[],
  fighter: FighterOutline,
  strength: StrengthOutline,
): string[] {
  return explanations
    .filter(([, holds]) => holds(fighter, strength))
    .map(([text]) => text)
    .slice(0, EXPLANATION_LIMIT);
}

/**
 * One of the wanted tags is enough.
 */
function tagged(...wanted: string[]): Explanation[1] {
  return ({ tags }) => wanted.some((tag) => tags.includes(tag));
}
