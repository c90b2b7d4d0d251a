// What each fighter plays for, by the names of his cards. Whoever adds a card says here what it is for, and
// `npm run duels -- --plans --fighters NAME` tells whether that wins. docs/fighters.md has the same in words.
import type { DuelCharacterProfile } from '../../game/duel/types.ts';
import type { Condition, Plan } from './plan-player.ts';

/**
 * Holds an ordered list of card names for each fighter, and the conditions that some of those
 * cards wait for. planOf finds the list by the fighter's id, and playByPlan checks its conditions
 * once, before the turn's first discard or selection, then selects the cards on offer in the
 * list's order. Names are compared with the cards' labels character by character, and a name that
 * matches no card on offer is passed over without an error. This label stands here once because
 * many fighters share it.
 */
const DOMAIN = '领域展开';

/** He holds at least so much of a stock. */
const has =
  (stock: string, least: number): Condition =>
  (sight) =>
    sight.stock(stock) >= least;
/** Of their 体势. */
const below =
  (share: number): Condition =>
  ({ own }) =>
    own.hp < share * own.maxHp;
/**
 * Measured against the foe's own maximum, and strict: with foeBelow(0.45) and a maximum of 200, 89
 * passes and 90 does not. The foe is whoever sits opposite the planner, so a plan works from
 * either seat.
 */
const foeBelow =
  (share: number): Condition =>
  ({ other }) =>
    other.hp < share * other.maxHp;
/**
 * This round and no other, not "from this round on". A card tied to round 1 is not selected in
 * round 2, however strong it is, because playByPlan keeps every card that the plan names out of
 * its strongest-first remainder.
 */
const inRound =
  (round: number): Condition =>
  ({ turn }) =>
    turn === round;
/**
 * Serves cards that build a stock and should stop once there is enough: not(has('帧率', 20)) holds
 * at 19 and fails at 20. A stock that is not found counts as 0, so it holds then too.
 */
const not =
  (condition: Condition): Condition =>
  (sight) =>
    !condition(sight);

/** Body and 咒力 turn into blood before the first blow; while there is plenty, some of it is twisted for the finisher. */
const BLOOD: Plan = [
  ['咒力化血', inRound(1)],
  ['血铸咒力', inRound(1)],
  ['茉希恩', has('血', 4)],
  '伊芙缇',
  '洛弥瑟珀',
  '维鲁丝缠臂',
  '茉希恩',
];

/**
 * Keys are fighter ids, and the order within a list is the order of selection. Cards that a list
 * leaves out follow by strength, if they have any. A card whose condition fails is not merely
 * moved back but not selected at all, and is among the first to go when the hand must shrink. For
 * example, 胖大海 of tarquell_main_start comes third while 咒言喉咙负担 is at 3 or more; at 2 it is
 * skipped, and 递纸条 follows 趴下. BLOOD is shared, so changing it changes two fighters.
 */
const PLANS: Readonly<Record<string, Plan>> = {
  // Shadows, spirits and borrowed things
  ysquell_dalvreth_velin: ['萨洛芬', '奎布瑞', '影域铺展', '德姆布', '莫蒂拉'],
  ysquell_dalvreth_frostrend: ['斐穆罗', '萨洛芬', '柯兰黛', '奎布瑞', '影域铺展', '德姆布'],
  crullin_ostlin_klavittro_candidate: ['究极克拉维托', '不用回来了', '替我出门', '边打边装', '简易领域筒'],
  ulmstrad_varnoth_body: ['看下一处房', '极之番-潘柏', '奥洛佩', '希瑟莉', '化身卢内瓦'],
  calvenne_thimbrel_volume0_true_ysmeer: [
    '奎隆伊斯蜜完全显现',
    '真-纯爱大炮',
    '借看一下',
    '没拧紧',
    '复制刀',
  ],
  calvenne_thimbrel_corlandis: [
    '奎隆伊斯蜜完全显现',
    '真-纯爱大炮',
    '省着用',
    '借看一下',
    '没拧紧',
    '复制刀',
  ],
  ysmeer_quellard_volume0_full: ['咒力光炮', '拥抱', '守护的姿势', '裙子脏了'],
  ysmeer_quellard_modern_full: ['咒力光炮', '倒空武库', '拥抱', '守护的姿势'],
  kelzorn_wendaquist_frostrend: ['准点交会', '两班倒', '请勿跨越', '注意脚下', '高空坠物'],
  wyndrel_thimbrel_tessavine: ['后半页现编', '抄前半页', '爷爷的笔记'],
  pivrenna_velin: ['请坐', '点一炷香', '叫孙子来', '念小名', '多摆一副碗筷'],
  varnoth_ysmay_volume0: ['极之番-潘柏', '奥洛佩', '希瑟莉', '花车先走', '化身卢内瓦'],
  hollis_pennar_velin_candidate: ['扫地出门', '裁布的剪刀', '又是锅盖', '劳驾扫帚'],
  krothub_frostrend: ['关灯', '拖鞋底下', '一粒红豆', '挪开冰箱'],
  offrey_main_start: ['拆线', '替我一下', '换只耳朵', '少了一根针', '顺手缝上'],
  quillamy_frostrend: ['诸事皆宜', '宜动土·石狮', '宜出行·喜鹊', '宜纳财·锦鲤', '宜安床·老龟'],

  // The strongest, the curses and the bodies
  tahlix_brenvoch_velin: ['顺手了', '爆发窗口', '连续打击', '逕庭拳'],
  tahlix_brenvoch_corlandis: ['爆发窗口', '顺手了', '找里面那位', '逕庭拳', '连续打击'],
  tahlix_brenvoch_after68: ['洛瓦凯黑闪', '异常兑现', '逕庭拳', '半人半咒的手'],
  ketrow_ambrel_corlandis: ['茈', DOMAIN, '当场批改', '苍', '赫', '扫街', '脸自己来的'],
  morvane_velin: [[DOMAIN, inRound(1)], '灶·开'],
  morvane_heian_or_corlandis: [[DOMAIN, inRound(1)], '灶·开'],
  selvique_velin: [DOMAIN, ['最后的形态', below(0.5)], '幸会', '陶梅洛压制', '灵魂触碰', '拨体', '改造人群'],
  burrask_velin: [[DOMAIN, inRound(1)], '极之番陨', '掌心火山', '盖上焖着', '熔岩地表', '火砾虫'],
  pholbri_velin_domain: ['死累累涌军', DOMAIN, '涨潮', '嘴先到', '没过膝盖', '那不是岛'],
  abrevoth_velin_frostrend: BLOOD,
  ondreth_exchange_event: ['花期到了', DOMAIN, '播种', '行道树', '多一圈年轮', '施肥'],
  smallpox_deity_velin: [DOMAIN, '三', '不许插队', '往下数', '棺材锁定', '纸钱开路', '填土'],
  dornavel_jasomi_main_start: BLOOD,
  zethrin_tessavine: ['暗光合压', ['先点个头', foeBelow(0.65)], '杀意光束', '借过'],
  drellow_main_start: ['从指尖开始', '泼一盆', '溅到一滴', '你看见了'],
  orbisk_main_start: ['从指尖开始', '溅到一滴', '还有一口', '泼一盆'],
  niphra_corlandis: ['封存保鲜', '冰凝一口气', '冻足', '绯汀', '冰针试熟'],
  obrillan_elder_after68: ['星律对冲', '放回原处', '此面向上', '混沌偏移'],

  // Tools, blades and rules
  gethry_ulvask_velin_candidate: ['踩线了', '一米线', '再检查一遍', '这把不要了'],
  wenlith_ostrevin_velin: ['超长物品', '第三节', '开罐头', '咒具连击'],
  gorvash_dalvreth_velin_revenant: ['死胡同', '记住气味', '追上去', '文德博重击'],
  gorvash_dalvreth_tresholt: ['欧佛林', ['冯德雷', inRound(1)], '武器库咒灵换装', '奥菲兰', '追上去'],
  bralvent_oskerrin_frostrend: [DOMAIN, '退庭', '当面送达', '追问矛盾', '咬住不放'],
  dromvell_ystrane_jackpot: [DOMAIN, '见好就收', '退珠', '再押一把', '加速演出'],
  estravo_corlandis: ['越站越近', '跳绳', '绕一圈', '抽灭', '慢半拍'],
  quessin_odrevan_frostrend: ['哄堂大笑', '香蕉皮', '谐音梗', '鞠躬道歉'],
  opelsy_wexmoor_velin: ['不外传', '拔刀防御', '第一课', '请同学配合', '站我后面'],
  olvaine_tremmick_frostrend: ['雅各布天梯', '净化照射', '天使之翼撤离', '术式剥离'],
  wickhevel_main_start: ['独栋带院', '翻票夹', '麻烦开票', '挖掘机'],
  zubrenn_ostrevin_frostrend: ['起锅', '大火', '小火', '没开油烟机'],
  grebbin_ostrevin_frostrend: ['种一收九', '下种', '起垄', '松土', '栽萝卜'],
  yorvell_ostrevin_frostrend: ['眨眼', '请不要动', '走过去', '眼药水'],

  // Stocks to build and spend
  fenstrow_caldrewe_velin: ['加班', '今日事', '七三', '十划', '钝刀'],
  quelthy_bostrecht_main_start: ['簪爆', '来半斤', '共鸣', '打钉', '藁偶'],
  hemmistor_ostrevin_velin_candidate: ['全家福', '帧内闪击', '帧盾', '帧率同步'],
  brezzic_oak_frostrend: ['电磁湮灭', '过载', '引雷', '带电一棒', '幻兽琥珀', '跳闸'],
  prennix_gelvort_frostrend: [['黑洞终局', foeBelow(0.45)], '佩尔德', '搬不动', '拍拍肩'],
  sesslow_ostrevin_frostrend: [
    ['帧率同步', not(has('帧率', 20))],
    '套圈',
    '帧内闪击',
    '二十四帧',
    '过帧驱动',
  ],
  kelmaris: ['洄璇真球', '没送出的鸟', '边角料', '液态金属'],
  fyllian_dravmire_velin: ['反悔', '标准投降', '再来一瓶', '挑软的', '十指相扣'],
  klothwin_uberr_velin: ['算总账', '强弱颠倒', '没吃饭吗', '迎上去', '脑瓜崩'],
  gwellin_main_start: ['经久不息', '鼓掌换位', '你来这边', '先出拳'],
  brilith_ostrevin_main_start: ['今天这一件', '边角料', '液态金属', '现做的刀'],
  bombrix_main_start: ['猩猩重击', '猩猩核', '棉花抗伤', '邦布里核'],
  tarquell_main_start: ['爆散令', '趴下', ['胖大海', has('咒言喉咙负担', 3)], '递纸条', '停下'],
  urrelin_frostrend: ['薄冰碎', '空间折面', '晾起来', '抖一抖', '空面滑翔'],
  strummond_frostrend: ['龙髓炮', '甜点', '续压', ['贴脸爆破', foeBelow(0.35)], '蓄压'],
  merrowen_main_start: ['乌羽喋血', '乌羽助力', '乌羽骤袭', '乌羽疾袭', '乌羽号令'],

  // Small techniques
  fennaby_trosslin_support_candidate: ['请下一位', '战场急救', '听诊', '这里疼吗'],
  vispell: ['都回来吧', '铃声过河', '隔墙听见', '喂'],
  obrastel_tresholt: ['你先走', '第十把椅子', '说来话长', '只是睡着了'],
  trovick_main_start: ['躺一会儿', '缸里那只', '碰了一下', '躲进伞里', '当时不疼'],
  strevholm_main_start: ['副歌', '前奏', '音符步行', '合上风箱'],
  solvey_frostrend: ['超员', '给你留了位', '粉笔头', '这边也归我'],
  solvey_twin_frostrend: ['超员', '分房间', '粉笔头', '这边也归我'],
  pellomar_frostrend: ['剩下的全部', '没忍住', '握手', '骨头汤'],
  astrelle_after68: ['我回来了', '不在服务区', '冰星特产', '重星纪念品'],
  clonvey_frostrend: ['关掉头发', '原地起飞', '下洗气流', '发胶见底'],
  yelbrisk_frostrend: ['刹车靠墙', '踩点进门', '别站后面', '靠边加油'],
  sabrille_frostrend: ['一梳到底', '辫梢', '袖口有根头发', '地漏堵了'],
  phottrick_main_start: ['保持别动', '看镜头', '忘关闪光灯', '拍虚了', '废片'],
  lunegar_frostrend: ['十五', '节后清仓', '过筛', '迷眼', '顶着筛子'],
  mangrove_inkle_frostrend: ['主角路过', '完结预告', '通宵跨页', '拟声词'],
  thuvrenic_velin_candidate: ['随手关门', '换锁', '卷帘门', '旋转门'],
};

/**
 * Asked for only when the player is "plan"; "strongest" gets NO_PLAN without coming here. Only the
 * fighter whose cards are held by plan needs an entry, not his opponent.
 */
export function planOf({ id, displayName }: DuelCharacterProfile): Plan {
  const plan = PLANS[id];
  // Falling back on an empty plan would play the strongest cards under the name of a plan, and the
  // report would compare that way of playing with itself.
  if (!plan) throw new Error(`Nobody has written down what ${displayName} plays for.`);
  return plan;
}
