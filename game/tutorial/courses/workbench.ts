// Writing a character of one's own, and looking up how its cards will play.
import { defineCourse } from '../course.ts';

/**
 * Guides a player through writing a character and then through looking up the rules. Both courses
 * open the duel tab and differ in battlePage, custom or archive; the first is also marked
 * unavailableForCompetitionCard. The order of the custom-character steps matters: importing
 * rewrites the form, so it comes before naming and budgeting, and an effect is written before the
 * hand card is made. Saving comes last, since it adds the finished character to the pool. The
 * first archive target is an attribute selector with single quotes inside, hence the double quotes
 * around it.
 */
export const WORKBENCH_COURSES = [
  defineCourse({
    id: 'custom-character',
    title: '自定义角色',
    summary: '从资料导入到可执行手札与登录卡保存。',
    group: '创作与资料',
    route: { mainTab: 'duel', battlePage: 'custom' },
    availability: { unavailableForCompetitionCard: true },
    steps: [
      {
        id: 'import',
        target: '#duelWheelImportData',
        title: '有现成资料就先导入',
        body: '把角色 JSON 或战力编码粘贴到这里，再点“导入到自定义角色”。导入会改写表单，所以先导入，再动笔。从空白写起也可以。',
      },
      {
        id: 'profile',
        target: '#duelCustomName',
        title: '起名字，定能力',
        body: '先起个名字，再定显性等级和六项能力。等级决定总预算，能力和手札都从里面扣；用了多少，黄线上写着。',
      },
      {
        id: 'effect-syntax',
        target: '#duelCustomEffectSyntaxGuide',
        title: '一句话写一个效果',
        body: '按时机、目标、动作、数值的顺序写，或者点一个示例。写完点“整理并识别特殊效果”核对；没读懂的字不会生效。',
      },
      {
        id: 'hands',
        target: '#duelCustomHandName',
        title: '做成一张手札',
        body: '给手札起名，填好类型、消耗和伤害，再点“加入特殊手札”。“效果说明”只印在牌面上，对战不照它结算。',
      },
      {
        id: 'save',
        target: '#duelCustomAddBtn',
        title: '加入角色池，再存卡',
        body: '点“加入角色池”，角色就能上场，但刷新页面就会消失。想留住，请登录后在“我的角色”里把它存入登录卡。',
      },
    ],
  }),
  defineCourse({
    id: 'archive',
    title: '情报档案',
    summary: '快速查询角色、卡牌、领域和机制。',
    group: '创作与资料',
    route: { mainTab: 'duel', battlePage: 'archive' },
    steps: [
      {
        id: 'categories',
        target: "[data-vesk-battle-page-panel='archive']",
        title: '规则到这里查',
        body: '档案里收着手札百科，讲数值、命中、计数和领域牌怎么算。想查某名角色的能力，请到“单人对战”里选中那名角色。',
      },
      {
        id: 'encyclopedia',
        target: '#customHandEncyclopedia',
        title: '翻开手札百科',
        body: '点“打开手札百科”，就能按条目阅读。想一边写手札一边查，再点“悬浮窗阅读”，把它缩成可以拖动的小窗。',
      },
      {
        id: 'return',
        target: '.vesk-battle-tabs',
        title: '查完从这里回去',
        body: '这一排标签通往对战的各个页面。没看到想去的那一页，就先回“对战首页”，各种玩法的入口都在那里。',
      },
    ],
  }),
];
