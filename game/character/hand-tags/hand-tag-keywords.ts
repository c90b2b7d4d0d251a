// Reads special hand tags out of descriptions, for the moment when the strict registry is not loaded: each row
// knows the Chinese names and the English words of one family.
import { includesAny } from '../../base/text.ts';
import type { SpecialHandTag } from './hand-tags.ts';

/**
 * One hit in either list is enough, and it brings all tags of the row.
 */
interface KeywordRule {
  tags: readonly SpecialHandTag[];
  /** In simplified script; the text is simplified before it is searched. */
  chinese: readonly string[];
  /** In any letter case, their words joined by nothing or one of "_", "-" and a blank. */
  english: readonly string[];
}

/**
 * Up to four characters may stand between the school and its domain, as in duv流简易领域, but no blank.
 * The `g` flag is fit for `replace`; with `test` the pattern would carry its position from call to
 * call.
 */
const SWORD_SCHOOL_SIMPLE_DOMAIN = /(?:duv|斐洛恩)[^简\s]{0,4}简易领域/gi;

/**
 * Rows are judged independently and several may apply. Since the evidence is simplified first, a
 * Chinese entry holding a character from TRADITIONAL could never be found.
 */
const RULES: readonly KeywordRule[] = [
  {
    tags: ['zero_ce_heavenly_restriction'],
    chinese: ['零咒力天与', '零咒力ruvo', '天与咒缚（肉体强化型', '天与咒缚(肉体强化型', '完全体天与'],
    english: ['physical heavenly restriction', 'zero ce'],
  },
  { tags: ['obquintar', 'cursed_tool_user'], chinese: ['欧佛林'], english: ['obquintar'] },
  { tags: ['vondrecol', 'cursed_tool_user'], chinese: ['冯德雷'], english: ['vondrecol'] },
  { tags: ['ophirant', 'cursed_tool_user'], chinese: ['奥菲兰'], english: ['ophirant'] },
  { tags: ['wendrabo', 'cursed_tool_user'], chinese: ['文德博'], english: ['wendrabo'] },
  { tags: ['drisquane', 'cursed_tool_user'], chinese: ['德里斯'], english: ['drisquane'] },
  { tags: ['weapon_inventory_curse'], chinese: ['武器库咒灵'], english: ['inventory curse'] },
  {
    tags: ['jacobs_ladder'],
    chinese: ['雅各布天梯', '托米登天梯', '术式消灭', '天使术式'],
    english: ['jacob ladder', 'jacobs ladder', 'technique extinguishment'],
  },
  {
    tags: ['contract_recreation', 'recontract_icon'],
    chinese: ['契约再现', '服务收据', '收据', '票据'],
    english: ['receipt', 'recontract', 'contract recreation'],
  },
  {
    tags: ['comedian'],
    chinese: ['超人术式', '奎森术式', '笑点', '冷场', '包袱'],
    english: ['comedian', 'comedy'],
  },
  {
    tags: ['simple_domain_sword', 'wexmoor_guard', 'simple_domain'],
    chinese: ['duv', '斐洛恩', '拔刀防御', '拔刀术'],
    english: ['simple domain sword', 'wexmoor guard'],
  },
  { tags: ['simple_domain'], chinese: ['简易领域'], english: ['simple domain'] },
  { tags: ['boogie_woogie'], chinese: ['zuze', '鼓掌换位', '拍手节奏'], english: ['boogie woogie'] },
  { tags: ['ratio_technique'], chinese: ['十划咒法', '七三'], english: ['ratio technique'] },
  {
    tags: ['straw_doll_technique'],
    chinese: ['刍灵咒法', '藁偶', '共鸣', '簪爆'],
    english: ['straw doll'],
  },
  {
    tags: ['cursed_speech'],
    chinese: ['咒言', '停下', '爆散令', '喉咙负荷'],
    english: ['cursed speech'],
  },
  {
    tags: ['rct_support'],
    chinese: ['反转术式医师', '反转治疗', '战场急救', '稳定治疗', '医师分诊'],
    english: ['rct support', 'healer'],
  },
  {
    tags: ['bombrix_core_shift'],
    chinese: ['咒骸', '三核心', '邦布里核', '猩猩核', '姐姐核'],
    english: ['bombrix core'],
  },
  {
    tags: ['construction'],
    chinese: ['构筑术式', '真球', '液态金属', '昆虫铠甲', '昆虫机理', '虫甲'],
    english: ['construction', 'perfect sphere'],
  },
  {
    tags: ['sky_manipulation'],
    chinese: ['天空术式', '天空操术', '薄冰碎', '空间折面', '空面滑翔'],
    english: ['sky manipulation', 'thin ice'],
  },
  { tags: ['granite_blast'], chinese: ['咒力大炮', '龙髓炮', '花岗岩'], english: ['granite blast'] },
  {
    tags: ['disaster_flames'],
    chinese: ['熔灾火藏', '布拉索', '火砾虫', '极之番陨', '极之番「陨」', '布拉斯'],
    english: ['disaster flames'],
  },
  {
    tags: ['disaster_plants'],
    chinese: ['咒植幻生', '杰索梅', '花田', '咒种', '昂德瑞'],
    english: ['disaster plants'],
  },
  {
    tags: ['disaster_tides'],
    chinese: ['潮灾式海', '奥什维', '死累累涌军', '海域', '弗尔布'],
    english: ['disaster tides'],
  },
  {
    tags: ['smallpox_deity_countdown'],
    chinese: ['坦布雷', '沃朗珂', '疱疮神', '三刻倒计时', '棺材锁定'],
    english: ['smallpox'],
  },
  {
    tags: ['ice_formation'],
    chinese: ['冰凝', '霜凪', '冰瀑', '冻足', '冻结层数'],
    english: ['ice formation'],
  },
  {
    tags: ['ysmeer_independent_unit'],
    chinese: ['伊斯蜜完全显现', '完全显现伊斯蜜', '独立伊斯蜜', '特级过咒怨灵'],
    english: ['ysmeer independent'],
  },
  {
    tags: ['embodied_killing_intent_light'],
    chinese: ['具象化杀意', '杀意光束', '暗光合压', '泽特林'],
    english: ['embodied killing intent'],
  },
  {
    tags: ['chaos_and_harmony'],
    chinese: ['混沌与调和', '混沌偏移', '调和修复', '星律对冲'],
    english: ['chaos and harmony'],
  },
  {
    tags: ['ysmeer_ring', 'cursed_tool_user'],
    chinese: ['伊斯蜜戒指', '辛布雷戒指', '伊斯蜜资源'],
    english: ['ysmeer ring', 'ysmeer resource'],
  },
  {
    tags: ['copy', 'calvenne_ysmeer_manifestation_modern'],
    chinese: ['模仿', '术式复制', '复制术式'],
    english: ['copy', 'copy technique'],
  },
  {
    tags: ['tessavine_copy_lightweight'],
    chinese: ['温德瑞复制', '辛布雷温德瑞'],
    english: ['wyndrel copy', 'tessavine copy'],
  },
  {
    tags: ['tahlix_after68_black_flash'],
    chinese: ['洛瓦凯', '随意黑闪', '稳定黑闪', '咒物沉淀'],
    english: ['tahlix after68', 'after68 tahlix'],
  },
  {
    tags: ['high_level_anti_domain'],
    chinese: ['高阶反领域', '领域对策', '反领域能力'],
    english: ['high level anti domain'],
  },
];

/**
 * One of these silences its whole clause, not just the word after it.
 */
const NEGATIONS = [
  '没有',
  '不具备',
  '不能使用',
  '不可使用',
  '无法使用',
  '不是',
  '不按',
  '不进入',
  '不作为',
  '不等于',
];

/** The tags of every family that the text affirms, in the order of the table. */
export function inferHandTagsFromKeywords(evidence: string): SpecialHandTag[] {
  // Simplifying comes first, so that negations and names are compared in one script. In
  // 没有构筑术式。会简易领域 the first clause falls away and only `simple_domain` is left. A comma ends no
  // clause, so with 没有构筑术式，会简易领域 nothing remains. Joining with a blank keeps a Chinese name from
  // forming out of the ends of two clauses.
  const text = simplify(evidence)
    .split(/[\r\n。！？!?；;]+/)
    .filter((clause) => !includesAny(clause, NEGATIONS) && !/\bno\s/i.test(clause))
    .join(' ');
  // The sword school's row already brings `simple_domain`. Its names contain those of the plain
  // 简易领域 row, so they are cut out for that row; duv流简易领域 would otherwise yield the tag twice.
  const withoutSwordSchool = text
    .replace(SWORD_SCHOOL_SIMPLE_DOMAIN, ' ')
    .replace(/simple[_\s-]?domain[_\s-]?sword/gi, ' ');
  // Tags are not made distinct here: a text with both 欧佛林 and 冯德雷 gives `cursed_tool_user` twice,
  // so a caller that needs each tag once must see to it.
  return RULES.flatMap((rule) => {
    // The plain row is recognised by its entry 简易领域. Changing that entry would send the row back
    // to the full text.
    const searched = rule.chinese.includes('简易领域') ? withoutSwordSchool : text;
    return includesAny(searched, rule.chinese) ||
      rule.english.some((words) => namesInEnglish(searched, words))
      ? rule.tags
      : [];
  });
}

function namesInEnglish(text: string, words: string): boolean {
  // `simple domain` becomes `simple[_\s-]?domain`, which finds simpledomain, simple_domain and
  // Simple-Domain, but not two blanks in a row. The words enter the pattern unescaped, so an entry
  // must hold no characters with a meaning in regular expressions.
  const pattern = words.replaceAll(' ', '[_\\s-]?');
  // "copy" is part of too many words to count inside them.
  return new RegExp(words.startsWith('copy') ? `\\b${pattern}\\b` : pattern, 'i').test(text);
}

/**
 * Paired with SIMPLIFIED by position: a character added here needs its partner at the same place
 * there, or every later pair shifts.
 */
const TRADITIONAL =
  '術領簡構築靈與縛體強約現務據點場醫師戰穩療轉龍砲崗蟲態屬鎧機災極隕皰瘡計時鎖凍層數結殺壓調復對沖資複製顯獨級過閃隨澱階禦換節劃芻鳴喉嚨負庫滅種薩間歐奧蘭馮維爾倫羅烏鐵單無';
const SIMPLIFIED =
  '术领简构筑灵与缚体强约现务据点场医师战稳疗转龙炮岗虫态属铠机灾极陨疱疮计时锁冻层数结杀压调复对冲资复制显独级过闪随淀阶御换节划刍鸣喉咙负库灭种萨间欧奥兰冯维尔伦罗乌铁单无';
const toSimplified = new Map([...TRADITIONAL].map((character, index) => [character, [...SIMPLIFIED][index]]));

/**
 * Works character by character and leaves unlisted ones alone: in 簡易領域 only 簡 and 領 change, which
 * gives 简易领域.
 */
function simplify(text: string): string {
  return [...text].map((character) => toSimplified.get(character) ?? character).join('');
}
