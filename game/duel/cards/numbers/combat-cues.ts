// What a fighter's texts say about how he fights.

import { createTextMemo } from '../../../base/remember.ts';
import type { FighterPanel } from '../../types.ts';
import { gatherTexts } from '../reading.ts';

export interface CombatCues {
  isZeroCe: boolean;
  /** Knows an answer to domains and has none. */
  isAntiDomainOnly: boolean;
  hasDomain: boolean;
  usesCursedTools: boolean;
  lacksTechnique: boolean;
  /** What his strongest technique and his eyes add to his maximum output. */
  outputBonus: number;
}

/** Names of the game's domains; the owners of the first seven command them fully. */
const commandedDomains = '瑟拉顿|凯维斯坦|陶梅洛|奥什维|佩利索|赞德洛|布拉索';
const otherDomains = '维斯特哈|杰索梅|坦布雷';

const patterns = {
  zeroCe: /zero_ce|零咒力|physical_heavenly_restriction|ruvo型|完全体天与|天与咒缚[（(]?肉体强化型/i,
  domainAnswer: /简易领域|simple domain|梅洛瓦|薇诺拉|反领域/i,
  anyDomain: new RegExp(
    `领域展开|生得领域|开放领域|顶级领域|顶尖领域|顶格领域|最高级领域|domain expansion|${commandedDomains}|${otherDomains}`,
    'i',
  ),
  commandedDomain: new RegExp(`领域展开|domain expansion|${commandedDomains}`, 'i'),
  cursedTool: /咒具|cursed_tool|欧佛林|德里斯|奥菲兰|文德博|冯德雷/i,
  noTechnique: /无术式|no_innate_technique|零咒力/i,
  strongestTechnique:
    /最大出力|最大输出|世界斩|灶·开|虚式|极之番「陨」|极之番-潘柏|纯爱大炮|龙髓炮|黑洞终局/i,
  sixEyes: /六眼/,
  limitless: /zov|limitless|柯特罗|ketrow/i,
} as const;

const CUE_FIELDS = [
  'characterId',
  'id',
  'displayName',
  'name',
  'visibleGrade',
  'officialGrade',
  'notes',
  'techniqueText',
  'domainProfile',
  'innateTraits',
  'advancedTechniques',
  'flags',
  'traits',
  'archetypes',
  'techniqueFamilies',
] as const;

/** More than the fighters that meet in one session. */
const recall = createTextMemo<CombatCues>(200);

export function readCombatCues(source: FighterPanel): CombatCues {
  const text = gatherTexts(source, CUE_FIELDS);
  return recall(text, searchCues);
}

function searchCues(text: string): CombatCues {
  const says = (pattern: RegExp): boolean => pattern.test(text);
  return {
    isZeroCe: says(patterns.zeroCe),
    isAntiDomainOnly: says(patterns.domainAnswer) && !says(patterns.anyDomain),
    hasDomain: says(patterns.commandedDomain),
    usesCursedTools: says(patterns.cursedTool),
    lacksTechnique: says(patterns.noTechnique),
    outputBonus:
      (says(patterns.strongestTechnique) ? 0.65 : 0) +
      (says(patterns.sixEyes) && !says(patterns.limitless) ? 0.12 : 0),
  };
}
