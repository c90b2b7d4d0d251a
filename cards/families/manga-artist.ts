// 英克尔曼格: he announces the last chapter, far off, and every page that he draws brings it nearer.
import {
  attack,
  defense,
  evade,
  family,
  hurtLater,
  onceIn,
  payHp,
  playedFirst,
  summon,
  tool,
} from '../form.ts';

/**
 * Builds a deck around one delayed hit: the announcement starts a six-round timer for 50 damage,
 * and two page-drawing attacks bring that timer nearer by 1 and 2 rounds. The timer's label is the
 * link between them. Playing both page cards once takes 6 rounds down to 3. The guard and the
 * short-lived summon cover the wait.
 */
const LAST_CHAPTER = { label: '最终回', rounds: 6, damage: 50 };
const HERO = 'inkle_hero';

/**
 * The label doubles as the timer id, so it is read from the constant; a literal here would stop
 * matching as soon as the chapter was renamed.
 */
const pages = (amount: number) => tool('advance_timer', { timerId: LAST_CHAPTER.label, amount });

/**
 * The announcement comes back after four rounds while the chapter takes six, so a replay can meet
 * a running timer; its text says the count then starts again.
 */
export default family('manga_artist', [
  attack({
    id: 'inkle_announcement',
    name: '完结预告',
    summary:
      '编辑订了庆功宴，订的是能退的。躲不开；六回合后最终回刊出，对方失去 50 点体势。每四回合一次，再用则重新计时。',
    ce: 30,
    damage: 34,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 6,
    atomic: [onceIn(4, 'inkle_announced', '预告过了'), hurtLater(LAST_CHAPTER), playedFirst()],
  }),
  attack({
    id: 'inkle_sound_effect',
    name: '拟声词',
    summary: '一个「咚」字占了半页，是实心的。躲不开，最终回提前一回合。',
    ce: 16,
    damage: 28,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    weight: 4,
    atomic: [pages(1)],
  }),
  attack({
    id: 'inkle_all_nighter',
    name: '通宵跨页',
    summary:
      '天亮时他画完了一万人的军队，每人一个点。付出 8 点体势，躲不开，最终回提前两回合。每两回合一次。',
    ce: 26,
    damage: 42,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    weight: 3,
    effects: [payHp({ points: 8 })],
    atomic: [onceIn(2, 'inkle_asleep', '补觉'), pages(2)],
  }),
  defense({
    id: 'inkle_next_panel',
    name: '偷看下一格',
    summary: '下一格里他鼻子在流血，于是他没有进那一格。格挡 44，本回合闪避提高 12%。',
    ce: 14,
    block: 44,
    tags: ['防御', '闪身'],
    effects: [evade(0.12)],
  }),
  summon({
    id: 'inkle_hero_passes',
    name: '主角路过',
    summary: '他走了十九年还没到家，不差这两回合。两回合内替你挡下攻击，每回合出拳。每三回合一次。',
    ce: 26,
    unit: { id: HERO, name: '主角', hp: 80, damage: 19, guard: 20, rounds: 2 },
    weight: 3,
    tags: ['掩护'],
    atomic: [onceIn(3, 'inkle_hero_walks', '主角在赶路')],
  }),
]);
