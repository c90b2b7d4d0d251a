// The ways into a duel, and the two that are fought against the CPU.
import { defineCourse } from '../course.ts';

/**
 * Builds the three duel courses as the module loads, one for the entry page and two for fights
 * against the computer. defineCourse completes and deeply freezes each draft, and the catalogue
 * then spreads them in after the wheel courses. No step carries an action, so each course stays on
 * its own battle page from start to end. No draft gives a duration: three steps make 2.1 and four
 * make 2.8, so all three courses show 3 minutes. Step ids need to differ only within a course, as
 * 'start' occurs in two, but course ids must be unique, because getTutorialCourse returns the
 * first match.
 */
export const BATTLE_COURSES = [
  defineCourse({
    id: 'battle-home',
    title: '玄契对战首页',
    summary: '了解每种对战玩法应该从哪里进入。',
    group: '对战',
    route: { mainTab: 'duel', battlePage: 'home' },
    steps: [
      {
        id: 'modes',
        target: '.vesk-battle-home-grid',
        title: '挑一种玩法',
        body: '挑战首领、走剧情、找人联机、打积分赛，各有各的入口。第一次来，建议先点黄线上的“单人对战”，和电脑打一场。',
      },
      // The home page has no such opener, so this step must do without its ring.
      {
        id: 'custom',
        target: "[data-vesk-battle-open='custom']",
        title: '自己的角色在别处写',
        body: '首页没有自定义角色的入口。请到导航里的“角色设计与对战”去写，加入角色池之后，就能在单人对战里选到。',
      },
      {
        id: 'settings',
        target: "[data-vesk-battle-tab='settings']",
        title: '开打前看一眼设置',
        body: '界面颜色、卡牌皮肤和极简模式都在“对战设置”里，卡内角色也在那里管理。什么都不改，也能直接开打。',
      },
    ],
  }),
  defineCourse({
    id: 'solo-battle',
    title: '单人对战',
    summary: '完成选角、出牌、锁定和结算。',
    group: '对战',
    route: { mainTab: 'duel', battlePage: 'solo' },
    trigger: { type: 'first-visit-and-battle' },
    steps: [
      {
        id: 'characters',
        target: '.duel-selectors',
        title: '选好双方角色',
        body: '点名字就能换人：左边归你，右边归电脑。第一场挑一位战力不比你高的对手，再把电脑难度调成“简单：陪练”。',
      },
      {
        id: 'start',
        target: '#duelStartBtn',
        title: '准备好了再开战',
        body: '双方和难度都没问题，就点“开始单人对战”，教程不会替你按。战斗倾向只能在第一回合前选；重新开始会清空当前战局。',
      },
      {
        id: 'resources',
        target: '#duelSummary',
        title: '看档位，也看体势',
        body: '战力是能力和术式的总评。开战后盯着体势和咒力：出牌花咒力，体势先归零的输。“先手争夺”押体势，押得多的先动。',
      },
      {
        id: 'cards',
        target: '#duelCards',
        title: '先看底细，再出手札',
        body: '开战后每回合挑几张手札，点“执行回合”。手牌超过上限，要先弃置几张。领域本身的攻击必中，简易领域一类的牌能挡。',
      },
    ],
  }),
  defineCourse({
    id: 'karvelt',
    title: '卡维特大陆',
    summary: '组织五人队伍挑战两条命的摩沃恩。',
    group: '对战',
    route: { mainTab: 'duel', battlePage: 'karvelt' },
    steps: [
      {
        id: 'mode',
        target: '#karveltBattleModeSelect',
        title: '一起上，还是轮流上',
        body: '“五人一起上”时，你指挥一人，其余四人每回合跟着出手。“车轮战”则依次上阵，摩沃恩受的伤会留给下一位。',
      },
      {
        id: 'roster',
        target: '.karvelt-roster-grid',
        title: '排好五名挑战者',
        body: '五个位置要选五名不同的角色，车轮战就按这个顺序上场。拿不定主意，可以先点“自动填入 5 人”，再逐个换。',
      },
      {
        id: 'start',
        target: '#karveltStartBtn',
        title: '他有两条命',
        body: '核对阵容，再开始挑战，难度固定为困难。第一命快倒下时，他会得到「世界斩」；第一命倒下之后，还有第二命。',
      },
      {
        id: 'ranking',
        target: '#karveltLeaderboardDetails',
        title: '看看别人怎么过的',
        body: '展开排行榜，可以按赛季查看通关、伤害和失败记录。挑战结束后成绩会提交上榜；阵容强得超模，分数会被重罚。',
      },
    ],
  }),
];
