// What the hand encyclopedia says. Limits are taken from the rules, so that they cannot drift apart.
import {
  ATTACK_BASELINE,
  CARD_RISK_LIMITS,
  GRADE_BUDGET_LIMITS,
  getNumericBudgetContract,
  MAX_SCALE_TOTAL,
} from '../../../game/authoring/character/budget.ts';
import { MAX_CHARACTER_CARDS } from '../../../game/authoring/character/character.ts';
import { DUEL_GRADE_OPTIONS } from '../../../game/duel/vocabulary.ts';
import { html, type Markup } from '../../page/markup.ts';

/**
 * Builds the hand encyclopedia's text as data and turns it into markup. On loading, the module
 * reads the risk, grade and damage limits from the authoring rules and sets them into the
 * sentences, so the articles are finished strings by the time anything is drawn. Rendering then
 * walks that list, giving each article a heading, its paragraphs, and its examples in preformatted
 * blocks. Nothing here keeps state or touches the page; the caller decides where the markup goes.
 */
export interface Article {
  title: string;
  paragraphs: string[];
  /** Effect texts that the workbench understands without the AI. */
  sentences?: string[];
  /**
   * Shown after the sentences in the same kind of block, and only ever displayed as text here.
   */
  script?: string;
}

/**
 * Reads ARTICLES, which is declared further down, so it may be called only once the module has
 * finished loading.
 */
export function renderArticles(): Markup {
  // The script joins the sentences in one list. An article without one adds undefined there, and
  // the && hands that on instead of wrapping it in an empty block.
  return html`${ARTICLES.map(
    ({ title, paragraphs, sentences = [], script }) => html`<article>
      <h3>${title}</h3>
      ${paragraphs.map((text) => html`<p>${text}</p>`)}
      ${[...sentences, script].map((example) => example && html`<pre>${example}</pre>`)}
    </article>`,
  )}`;
}

/**
 * These constants must stay above ARTICLES: its template strings are evaluated while the module
 * loads, and a const read before its declaration throws.
 */
const { low, medium, high, critical } = CARD_RISK_LIMITS;
const { attackBands, defenseBands } = getNumericBudgetContract();
/**
 * Joins the bounds as they come, so [20, 35] reads "20 到 35". The lower bound has to stand first
 * in the contract for the sentence to make sense.
 */
const band = (bounds: number[]): string => bounds.join(' 到 ');
/**
 * One piece for each grade, in the order of the options: a label "A" with a limit of 300 gives "A
 * 300". The risk article joins the pieces with "，".
 */
const gradeBudgets = DUEL_GRADE_OPTIONS.map(({ value, label }) => `${label} ${GRADE_BUDGET_LIMITS[value]}`);

/**
 * The order here is the order on the page. Only the interpolated figures follow the rules; a
 * number typed into the prose, such as 0.82 for a point of defence, has to be changed by hand
 * along with its rule.
 */
export const ARTICLES: readonly Article[] = [
  {
    title: '从空白到上场',
    paragraphs: [
      '填名字和六项能力。给手札起名、定数值，写一句效果，点“整理并识别特殊效果”，看游戏读懂了什么，再点“加入特殊手札”。',
      '手札写完，点“加入角色池”。第一个角色自动成为单人对战的我方，之后的成为对方。',
      '想改，就在“我的角色”里点“编辑”。改过的手札要先“保存特殊手札”，再“保存角色”。',
    ],
  },
  {
    title: '基础字段',
    paragraphs: [
      '类型最后只有五种：攻击、防御、支援、资源、领域。术式、咒力爆发、灵魂压迫算攻击，其余的算支援。',
      '咒力消耗是真正的代价，咒力效率越高，实际付得越少。行动点只印在牌面上，对战不扣；每回合通常最多出三张牌。',
      '效果说明只给人看。要让事情发生，得写成预设效果。',
    ],
  },
  {
    title: '数值怎么定',
    paragraphs: [
      `普通攻击 ${band(attackBands.normal)}，主力 ${band(attackBands.core)}，终结技 ${band(attackBands.finisher)}。伤害低于 ${ATTACK_BASELINE} 的牌很难派上用场。`,
      '单牌预算：每点伤害 1，每点防御 0.82，每个效果 10，四项系数之和乘 18；每点咒力消耗退 0.55，每点行动点退 10。',
      '自己的手札比通用牌先发到手里，暂时打不出的也一样。五到十张最顺手，留一张防御。',
    ],
  },
  {
    title: '风险与总预算',
    paragraphs: [
      `风险决定一张牌的预算上限：低 ${low}，中 ${medium}，高 ${high}，极高 ${critical}。电脑很少打极高风险的牌。`,
      `六项能力从 E- 起每级 7 点，每项外部资源 8 点，加上全部手札，不能超过显性等级的上限：${gradeBudgets.join('，')}。`,
      '超了就升等级、降能力，或者让手札多花咒力。',
    ],
  },
  {
    title: '命中与闪避',
    paragraphs: [
      '有伤害的手札都可能被躲开。出牌方的咒力操纵越高越准，对方的体术越高越会躲。',
      '写“命中后”的效果，落空就不发生。命中率和闪避可以用状态提高。',
    ],
    sentences: ['伤害前，自己获得看破，持续2回合，命中率提高15%。'],
  },
  {
    title: '效果何时发生',
    paragraphs: [
      '效果都跟着这张牌的打出而发生，手札留在手里不会自己生效。',
      '“回合开始”“承伤前”“承伤后”“召唤物被击败时”对多数效果来说与“伤害后”相同：牌结算完就发生，不会等到那个时刻。',
      '持续 1 回合的状态到本回合结束为止；想影响下一回合，至少写 2 回合。',
    ],
  },
  {
    title: '攻击牌',
    paragraphs: [
      `四项系数决定伤害跟着哪几项能力涨，合计不超过 ${MAX_SCALE_TOTAL}。押在角色最强的那一项上。`,
      '“穿透”按穿透率无视防御，每 0.1 花 4.5 点预算；单体穿透至少无视 25%。',
      '“真实”多花 42 点预算，打出来却和普通伤害一样。“群体”多花 18 点，也不会多打一个目标。这两项目前不值得选。',
    ],
    sentences: ['命中后，使敌方获得灼烧，持续2回合，受到伤害提高20%。'],
  },
  {
    title: '防御牌',
    paragraphs: [
      `普通防御 ${band(defenseBands.normal)}，重防御 ${band(defenseBands.strong)}。防御按比例减少本回合受到的伤害，最多 75%。`,
      '类型要选“防御”。别的类型想同时格挡，得在额外标签里写上“防御”，否则那个数字只花预算。',
    ],
    sentences: ['伤害后，自己获得残影，持续2回合，闪避提高12%。'],
  },
  {
    title: '资源牌与计数',
    paragraphs: [
      '几张牌写同一个名字，就共用一个计数，上限取其中最大的。计数只在这一场里有效。',
      '“失去 1 层”不拦着你出牌。想让一张牌攒够了才能打，写“消耗 2 层”。',
      '电脑只看牌面上的数字。只攒计数、不打也不挡的牌，它很少会出。',
    ],
    sentences: ['伤害后获得1层瑟珀球，上限3层。', '回合结束失去1层瑟珀球。'],
  },
  {
    title: '领域牌',
    paragraphs: [
      '领域类型的手札只在自己的领域展开之后才能用。先在“领域”里写“领域展开：名字”，展开用的那张牌由对战自己发。',
      '领域展开着，它也不常发到手里；主力招式别写成这个类型。',
      '领域负荷加在自己身上，太高会让领域崩解。',
    ],
  },
  {
    title: '手札属于谁',
    paragraphs: [
      `保存角色时，手札自动挂上这个角色的专属标签，不必自己填。每个角色最多 ${MAX_CHARACTER_CARDS} 张。`,
      '两种牌保存时会被略去：叫“领域展开”或与自己的领域同名的牌；名字、说明或标签里有“辩护”“请求判决”“处刑人之剑”等审判用语的牌。',
      '名字和标签里也别用“审判”“证据”“中奖”“概率”：对战会把它当成别人领域里的牌，不发给你。',
    ],
  },
  {
    title: '特殊机制脚本',
    paragraphs: [
      '工作台用不到脚本。导入的角色卡里，一张手札可以带一个 mechanismScript 字段。它不会被运行，只能是一个 JSON 对象，前面可以写 return。',
      '对象里，actionPatch 在结算前改这张牌的数字，如 damageAdd、damageMultiplier、blockAdd、hitRateModifier；actorStatus 和 opponentStatus 各加至多四个状态。不能写函数，也不能创建计数；读不懂的脚本会被跳过。',
    ],
    script: 'return { "id": "heavy_blow", "label": "加重", "actionPatch": { "damageAdd": 12 } }',
  },
  {
    title: 'AI 生成之后',
    paragraphs: [
      'AI 设计器给的是候选，点“应用”之前不会改动工作台。',
      '逐张看三件事：效果是不是你要的，目标是己方还是敌方，数字是不是你写的。标着“仅保留说明”或“待确认”的句子不会生效。',
    ],
  },
  {
    title: '从转盘来的角色',
    paragraphs: [
      '“读取当前转盘”和战力编码会填好等级、能力、术式、领域和咒具，并清空待接入的手札。先导入，再写手札。',
      '术式认得出来的，对战会发给它现成的手札。',
      '想留住角色，用“存入登陆卡”。没有登录卡时，用“导出卡牌数据”存成文件，下次点“导入角色文件”读回来。“定义库机制”和“定义库咒具”里选的不在文件里，读回来以后要重选；AI 设计的领域只留下名字。',
    ],
  },
];
