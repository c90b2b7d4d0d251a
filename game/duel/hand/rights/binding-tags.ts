// Some tags bind a card to one archetype. The whole tag counts, never a part of it: "red" binds, "sacred" does not.

const BINDING_TAGS: Readonly<Record<string, readonly string[]>> = {
  ketrow_limitless: [
    ...[
      'ketrow_limitless',
      'ketrow',
      'zov',
      'limitless',
      'infinity',
      'blue',
      'red',
      'hollow_purple',
      'serathune',
    ],
    ...['柯特罗', '无限', '不可侵', '苍', '赫', '茈', '紫', '虚式', '无限虚式', '瑟拉顿'],
  ],
  shrine: [
    ...['morvane', 'slash', 'cleave', 'dismantle', 'shrine', 'kelvistane', 'open_domain'],
    ...['摩沃恩', '汀瑞坎', '凯维斯坦', '捌', '斩击', '切割', '火箭'],
  ],
  bralvent_trial_owner: [
    ...['bralvent_trial_owner', 'strummond', 'confiscation', 'executioner'],
    ...['布拉文', '审判', '裁判', '没收', '处刑人之剑'],
  ],
  dromvell_jackpot_owner: [
    ...['dromvell_jackpot_owner', 'jackpot', 'dromvell', 'pachinko', 'zandrovel'],
    ...['德罗维伊斯', '赞德洛', '大中奖'],
  ],
  ten_shadows: [
    ...['ten_shadows', 'duraz', 'blimmerath', 'wisterhal'],
    ...['十影', '萨洛芬', '奎布瑞', '德姆布', '蕾珀丝', '布丽默拉', '夸德里韦'],
  ],
  selvique_soul_transfiguration: [
    ...['selvique_soul_transfiguration', 'rure', 'selvique', 'idle_transfiguration'],
    ...['塞维克', '灵魂改造', '陶梅洛'],
  ],
  thimbrel_ysmeer_copy: [
    ...['thimbrel_ysmeer_copy', 'ysmeer', 'thimbrel', 'copy', 'copy_technique'],
    ...['辛布雷', '伊斯蜜', '纯爱', '复制术式'],
  ],
  curse_spirit_manipulation_owner: [
    ...['curse_spirit_manipulation', 'vaze', 'varnoth', 'ulmstrad_varnoth'],
    ...['咒灵库存', '瓦诺斯伊梅', '瓦诺斯'],
  ],
  zero_ce_heavenly_restriction: [
    ...['zero_ce_heavenly_restriction', 'ruvo', 'heavenly_restriction', 'zero_ce'],
    ...['天与咒缚', '完全体天与', '零咒力'],
  ],
  recontract_icon: ['recontract_icon', 'zav征', '契约再现', 'wickhevel', 'receipt_contract'],
};

/** A fighter of any one of these archetypes may hold the card. */
export function getExclusiveArchetypesFromHandTags(tags: readonly string[]): string[] {
  // Only the card's tags are trimmed and put in lower case, so " Red " finds "red". The table is
  // compared as written: an entry added there with a capital letter or an outer space could never
  // match. Looking up whole strings in a set is what keeps "sacred" apart from "red".
  const tokens = new Set(tags.map((tag) => tag.trim().toLowerCase()));
  // One matching tag is enough for an archetype, and a card can be bound to several: "slash" and
  // "blue" together give `ketrow_limitless` and `shrine`, in the order of the table and not of the
  // tags. Without a match the list is empty, which the ownership check reads as bound to nobody.
  return Object.entries(BINDING_TAGS)
    .filter(([, binding]) => binding.some((tag) => tokens.has(tag)))
    .map(([archetype]) => archetype);
}
