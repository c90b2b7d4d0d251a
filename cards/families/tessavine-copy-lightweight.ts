// 温德瑞: he copies the first half of the page, fights with that for a while, and makes up the rest.
import {
  attack,
  defense,
  FINISHER,
  family,
  onceIn,
  oncePerBattle,
  opponentStatus,
  selfStatus,
  tool,
} from '../form.ts';

/**
 * Both copying cards grant this status and 后半页现编 asks for it by id, so one object keeps the three
 * in step. The turn of play counts among the 3 rounds: copied in turn 1, the page can still be
 * used in turns 2 and 3.
 */
const HALF_PAGE = { id: 'wyndrelHalfPage', label: '前半页', rounds: 3 };

/**
 * The slot id comes from the source: 'opponent' gives wyndrel_opponent, 'formal-random' gives
 * wyndrel_formal_random. A string pattern replaces the first hyphen only, which is enough for
 * these two values. Separate ids keep the two cards from naming the same slot.
 */
const borrow = (source: 'opponent' | 'formal-random') =>
  tool('grant_temporary_technique_tag', {
    source,
    poolPolicy: 'formal-technique-v1',
    slotId: `wyndrel_${source.replace('-', '_')}`,
    durationRounds: 3,
  });

/**
 * The finisher's require_status is both gate and price: without the page the card stays out of the
 * hand, with it the card is dealt at once, and playing it uses the page up. 抄前半页 played in turn 1
 * returns in turn 4, just after its page has run out.
 */
export default family('tessavine_copy_lightweight', [
  attack({
    id: 'wyndrel_half_page',
    name: '抄前半页',
    summary:
      '他凑近看了一眼，连错字也抄走了。此后两回合能摸到对方术式的牌，并得到前半页。每三回合一次；对方得有术式。',
    ce: 18,
    damage: 16,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    weight: 5,
    effects: [selfStatus(HALF_PAGE)],
    atomic: [borrow('opponent'), onceIn(3, 'wyndrel_copying', '墨还没干')],
  }),
  defense({
    id: 'wyndrel_old_notes',
    name: '爷爷的笔记',
    summary:
      '很厚，先拿来挡了一下，掉出一页。格挡 30；此后两回合能摸到一门随机术式的牌，并得到前半页。每场一次。',
    ce: 18,
    block: 30,
    weight: 3,
    tags: ['防御'],
    effects: [selfStatus(HALF_PAGE)],
    atomic: [borrow('formal-random'), oncePerBattle('wyndrel_notes', '笔记翻过了')],
  }),
  attack({
    id: 'wyndrel_own_work',
    name: '这是原创',
    summary: '全场唯一一招他自己想的，是直拳。不花多少咒力。',
    ce: 12,
    damage: 28,
    scaling: 'fist',
    aim: 'melee',
    hitModifier: 0.12,
    risk: 'low',
    weight: 3,
    tags: ['体术', '拳'],
  }),
  attack({
    id: 'wyndrel_compare',
    name: '对一下答案',
    summary: '两个人同时出手，他说对方那一步写错了。命中本人后对方伤害降低 12%，到下一回合为止。',
    ce: 24,
    damage: 20,
    scaling: 'careful',
    aim: 'shot',
    tags: ['打断'],
    effects: [opponentStatus({ id: 'wyndrelDoubt', label: '回头验算', rounds: 2, outgoingScale: 0.88 })],
  }),
  attack({
    id: 'wyndrel_made_up',
    name: '后半页现编',
    summary: '原作者也没见过这一招，所以没有防备。用掉前半页，无视 50% 防御。',
    ce: 44,
    ap: 2,
    damage: 54,
    scaling: 'careful',
    aim: 'area',
    risk: 'high',
    weight: 5,
    special: { blockIgnoreRatio: 0.5 },
    atomic: [
      tool('require_status', {
        statusId: HALF_PAGE.id,
        consumeAfterUse: true,
        reason: '前半页还没有抄',
        ...FINISHER,
      }),
    ],
  }),
]);
