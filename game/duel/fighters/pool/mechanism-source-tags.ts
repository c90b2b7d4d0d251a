// A player does not choose his character's special hand tags. These are read from whatever he wrote of its
// technique, domain, tools, traits and resources; never from its notes.
import { linear } from '../../../base/patterns.ts';
import { buildDuelSpecialTagEvidenceText } from '../../../character/hand-tags/hand-tag-evidence.ts';
import type { SpecialHandTag } from '../../../character/hand-tags/hand-tags.ts';
import type { DuelCharacterCard } from '../../types.ts';
import { normalizeCustomDuelSpecialHandTags, type TextSource } from './tag-lists.ts';

/**
 * The sources are joined into one evidence text, and every rule is tried on it. Tags therefore
 * come out in the order of KEYWORDS, not in the order in which the player wrote things.
 * "simple-domain" in a trait, for instance, yields simple_domain_sword and wexmoor_guard.
 */
export function inferCustomDuelMechanismSourceSpecialHandTags(...sources: TextSource[]): string[] {
  const evidence = buildDuelSpecialTagEvidenceText(...sources);
  // Several rules may bring the same tag, as cursed_tool_user does for each named tool, so the raw
  // list can hold repeats. The normalizer also cuts it at SPECIAL_HAND_TAG_LIMIT; when many rules
  // match, those further down the table lose their tags first.
  return normalizeCustomDuelSpecialHandTags(
    RULES.flatMap(({ words, tags }) => (words.test(evidence) ? tags : [])),
  );
}

/** The tags that a stored card declares, then those that its fields name. No evidence is asked for. */
export function normalizeCustomDuelMechanismSourceTags(card: DuelCharacterCard): string[] {
  // A card without a library selection leaves all six undefined, which a TextSource may be.
  const { techniques, domains, advanced, resources, tools, cursedTools } = card.selectedLibrary ?? {};
  const inferred = inferCustomDuelMechanismSourceSpecialHandTags(
    ...[card.technique, card.techniqueName, card.techniqueText, card.techniqueDescription],
    ...[card.domainProfile, card.externalResource, card.innateTraits, card.traits, card.advancedTechniques],
    ...[card.loadout, card.selectedMechanisms, card.selectedToolTags],
    ...[techniques, domains, advanced, resources, tools, cursedTools],
  );
  // The order decides what survives the limit: declared tags come first, so inferred ones are the
  // first to be cut off.
  return normalizeCustomDuelSpecialHandTags(card.specialHandTags, card.特殊手札, inferred);
}

/** Letter case does not count, and a "_" stands for nothing or for one "_", "-" or blank. */
const KEYWORDS: readonly (readonly [words: RegExp, ...tags: SpecialHandTag[]])[] = [
  [
    linear(/零咒力.*天与|天与咒缚[（(]?肉体强化型|ruvo型|完全体天与|physical_heavenly_restriction|zero_ce/),
    'zero_ce_heavenly_restriction',
  ],
  [/欧佛林|obquintar/, 'obquintar', 'cursed_tool_user'],
  [/冯德雷|vondrecol/, 'vondrecol', 'cursed_tool_user'],
  [/奥菲兰|ophirant/, 'ophirant', 'cursed_tool_user'],
  [/文德博|wendrabo/, 'wendrabo', 'cursed_tool_user'],
  [/德里斯|drisquane/, 'drisquane', 'cursed_tool_user'],
  [/武器库咒灵|武器庫咒霊|inventory_curse/, 'weapon_inventory_curse'],
  [/雅各布天梯|术式消灭|術式消滅|天使术式|天使術式|jacobs?_ladder|technique_extinguishment/, 'jacobs_ladder'],
  [/zav|契约再现|契約再現|收据|收據|票据|票據|receipt|recontract/, 'contract_recreation', 'recontract_icon'],
  [/超人术式|超人術式|奎森术式|奎森術式|笑点|冷场|包袱|comedian|comedy/, 'comedian'],
  [
    /简易领域|簡易領域|duv|斐洛恩|拔刀防御|拔刀防禦|拔刀术|拔刀術|simple_domain/,
    'simple_domain_sword',
    'wexmoor_guard',
  ],
  [/zuze|不義遊戲|鼓掌换位|拍手节奏|boogie_woogie/, 'boogie_woogie'],
  [/十划咒法|七三|ratio_technique/, 'ratio_technique'],
  [/刍灵咒法|芻靈咒法|藁偶|共鸣|簪爆|straw_doll/, 'straw_doll_technique'],
  [/咒言|停下|爆散令|喉咙负荷|cursed_speech/, 'cursed_speech'],
  [/反转术式医师|反转治疗|战场急救|稳定治疗|医师分诊|rct_support|healer/, 'rct_support'],
  [/咒骸|三核心|邦布里核|猩猩核|姐姐核|bombrix_core/, 'bombrix_core_shift'],
  [/构筑术式|構築術式|真球|液金|虫甲|昆虫机理|construction|perfect_sphere/, 'construction'],
  [/天空术式|天空術式|薄冰碎|空间折面|空面滑翔|sky_manipulation|thin_ice/, 'sky_manipulation'],
  [/咒力大炮|龙髓炮|龍髓炮|花岗岩|花崗岩|granite_blast/, 'granite_blast'],
  [/熔灾火藏|布拉索|火砾虫|极之番陨|布拉斯|disaster_flames/, 'disaster_flames'],
  [/咒植幻生|杰索梅|花田|咒种|昂德瑞|disaster_plants/, 'disaster_plants'],
  [/潮灾式海|奥什维|死累累涌军|海域|弗尔布|disaster_tides/, 'disaster_tides'],
  [/坦布雷|疱疮神|三刻倒计时|棺材锁定|smallpox/, 'smallpox_deity_countdown'],
  [/冰凝|霜凪|冰瀑|冻足|冻结层数|ice_formation/, 'ice_formation'],
  [
    /奎隆伊斯蜜完全显现|完全显现伊斯蜜|独立伊斯蜜|特级过咒怨灵|完全显现式神|ysmeer_independent/,
    'ysmeer_independent_unit',
  ],
  [/具象化杀意|杀意光束|暗光合压|泽特林|embodied_killing_intent/, 'embodied_killing_intent_light'],
  [/混沌与调和|混沌偏移|调和修复|星律对冲|chaos_and_harmony/, 'chaos_and_harmony'],
  [/Tessavine复制|温德瑞复制|辛布雷温德瑞|wyndrel_copy|tessavine_copy/, 'tessavine_copy_lightweight'],
];

/**
 * Built once, when the module loads. Every "_" in a pattern's source is replaced as plain text, so
 * "simple_domain" becomes "simple[_\s-]?domain" and also finds "simpledomain" and "Simple Domain".
 * A "_" inside a character class would come out as a broken class, so keep it out of there. Only
 * the "i" flag is set, whatever flags the pattern had; without "g", test() keeps no position
 * between calls, and the shared expressions can be used again and again.
 */
const RULES = KEYWORDS.map(([words, ...tags]) => ({
  words: new RegExp(words.source.replaceAll('_', '[_\\s-]?'), 'i'),
  tags,
}));
