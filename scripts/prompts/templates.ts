// The eleven shipped templates: the built-in lines, and what only the shipped prompts say.
import { CHARACTER_LINES } from '../../game/ai/prompts/built-in/character-lines.ts';
import {
  BATTLE_LINES,
  FREE_ACTION_LINES,
  STORY_LINES,
  WHERE_PAYLOAD_IS,
} from '../../game/ai/prompts/built-in/telling-lines.ts';
import {
  BUILT_IN_TEMPLATES as builtIn,
  CARD_PROMPT_SECTIONS,
} from '../../game/ai/prompts/built-in/templates.ts';
import type { AiPromptTemplate } from '../../game/ai/prompts/types.ts';
import type { AiTemplateId } from '../../game/ai/types.ts';

/**
 * Stands as a line of its own in most templates that use it, but ai_assist appends it to another
 * sentence, so it must remain a complete sentence.
 */
const NO_KEY = '不索要、不输出、不复述任何 API Key。';
/**
 * Shared by the battle and the story prompts, so that both treat provisional data alike.
 */
const NOT_CANON = '标为 CANDIDATE 的数据是游戏的暂定设定，不要当作最终的正史来断言，也不要把这个词写进正文。';

/**
 * The form is taken out so that it can close the prompt, after the lines added here. The other
 * rules are spread with Object.values, so their order in the prompt is the order of the keys in
 * BATTLE_LINES, and a key added there appears here by itself.
 */
const { form: battleForm, ...battleRules } = BATTLE_LINES;
/**
 * Four lines are taken out to be placed by hand. article_summary puts all four back, while
 * life_narrative takes only noRecital and the form, so a change to names or missing reaches the
 * first alone.
 */
const { names, missing, noRecital, form: storyForm, ...storyCraft } = STORY_LINES;

/**
 * Both story templates put these between the craft and the closing lines.
 */
const STORY_FACT_LINES = [
  'stageSummary 写当前阶段怎样改变了这个人；只有 logicAudit 用审计的形式，逐处指出因果是否连贯；finalBiography 写完整的第三人称一生。',
  '抽到的结果、生死、阵营、胜负、等级和流程的跳转，都照记录写，不得改动，也不得暗示另有隐情。',
  'storyFacts 里没有的术式、领域、反转术式、咒具、黑闪结果或其他能力，人物就不会，也没有用过。',
  NOT_CANON,
];

/**
 * These follow the built-in character lines. The bands of damage meet without overlapping: 44 is
 * still an ordinary attack, 45 a core technique, 71 a finisher. Defence has its own bands, in
 * which 45 is still ordinary and 46 is strong. The text gives payload.numericBudget the last word,
 * so a change of the budget there should be matched by the numbers here.
 */
const CHARACTER_LIMITS = [
  '数值以 payload.numericBudget 为准：普通攻击 30 到 44，核心术式 45 到 70，终结技 71 到 105；普通防御 24 到 45，强防御 46 到 75。高收益要用更高的咒力、条件、蓄力、资源消耗或自伤来换；不得靠拆牌、拆效果、召唤物或虚报 validation 绕过单牌预算和总预算。',
  'grant_card 和 transform_card 只能引用全局卡池里已有的模板 id，绝不能引用本次回答里的其他牌；想让一张牌稍后才能打，就用计数器作门槛。召唤链从 summon_unit 开始，update_summon、recall_summon、destroy_summon 沿用同一个 summonId。',
  '白名单表达不了的能力，从牌上删去，并在 warnings 里告诉玩家。玩家没写的核心术式、领域、咒具、召唤物或血脉，不得替他编造。牌名和说明用平实具体的中文，沿用玩家自己的叫法。',
  '不得输出代码、求值表达式、函数、网络请求、文件路径、密钥或标记语言，也不得使用 guaranteedWin、instantKill、ignoreAllDefense、unlimitedCostFree。',
  '领域写成 {"name","types","parameters","effects"}，effects 只用允许的工具；必须能被反领域手段阻挡，并付出合理的代价。表达不了就降级，并写进 warnings。',
  '输出前逐项自检：JSON 完整闭合；suggestion 的字段不多不少；牌的 id、效果的 id 各不重复；工具、触发、目标、参数都在白名单内；计数器有产有销，名称一致；开局有牌可打；text.summary 与 effects 互相对得上；数值没有超出预算；原文片段无一遗漏。',
];

/**
 * The payload fields for free actions, used alone by ai_free_analysis and after four page fields
 * by ai_assist. The prompt lines name several of them, such as selectedLegalResult and
 * capabilityLedger, so a field renamed here must be renamed in the text too.
 */
const FREE_ACTION_SECTIONS = [
  'actionText',
  'anchorText',
  'task',
  'legalCandidates',
  'selectedLegalResult',
  'stateSummary',
  'lifeState',
  'capabilityLedger',
  'strength',
  'recentRecords',
  'allowedInfluenceKeys',
];

/**
 * The Record type makes the compiler ask for an entry for every template id and refuse an unknown
 * one. Where an entry starts from a built-in template, the spread comes first and the fields after
 * it win; those not named, such as the output limit of battle_narration, stay as built in.
 * life_narrative starts from article_summary, so it inherits that template's sections. Where a
 * line gives a length, it agrees with maxOutputChars: 700 in combat_explanation and 1000 in
 * duel_analysis. Change the two together.
 */
export const SHIPPED_TEMPLATES: Record<AiTemplateId, AiPromptTemplate> = {
  battle_narration: {
    ...builtIn.battle_narration,
    staticPrefix: [
      ...Object.values(battleRules),
      `输入给出的关键伤害、资源变化和回合结果，一处也不要漏掉。${NOT_CANON}`,
      '准确先于文采：用短句，写谁用了哪一招、还剩多少，少用形容词，不喝彩，不煽情；输的一方也要写得认真，把决定胜负的那一手留到最后。',
      battleForm,
    ],
  },
  article_summary: {
    ...builtIn.article_summary,
    label: 'AI 人生故事',
    staticPrefix: [
      ...Object.values(storyCraft),
      ...STORY_FACT_LINES,
      names,
      missing,
      NO_KEY,
      noRecital,
      storyForm,
    ],
  },
  duel_character_assist: {
    ...builtIn.duel_character_assist,
    label: '斗蛐蛐角色卡辅助',
    staticPrefix: [...CHARACTER_LINES, ...CHARACTER_LIMITS],
    dynamicSections: [...CARD_PROMPT_SECTIONS, 'sourceDocument'],
  },
  duel_atomic_effect_resolution: builtIn.duel_atomic_effect_resolution,
  duel_oc_effect_interpretation: builtIn.duel_oc_effect_interpretation,
  ai_assist: {
    label: 'AI 辅助模式',
    staticPrefix: [
      ...Object.values(FREE_ACTION_LINES),
      '只解释当前的页面、规则和选项。不得改变 selectedLegalResult、战斗数值、生死、阵营或正式结局；玩家写“我赢了”，只说明他想赢。',
      'payload.capabilityLedger 里没有的术式、领域、反转术式、咒具或资源，不得写成已经使用；玩家声称用了，就在 riskControl 里指出。',
      `不替玩家选择任何付费接口。${NO_KEY}`,
    ],
    dynamicSections: [
      'currentPageState',
      'selectedMode',
      'recentUserAction',
      'visibleRules',
      ...FREE_ACTION_SECTIONS,
    ],
    maxOutputChars: 800,
  },
  life_narrative: {
    ...builtIn.article_summary,
    label: '人生故事写作',
    staticPrefix: [...Object.values(storyCraft), ...STORY_FACT_LINES, noRecital, storyForm],
  },
  combat_explanation: {
    label: '机制解释',
    staticPrefix: [
      `你是战斗机制的讲解员，用平实的中文说明这场战斗为什么是现在的结果。${WHERE_PAYLOAD_IS}`,
      '依据 visibleMechanics、resourceDeltas、domainResponses 和 handSelections，先讲影响最大的原因，七百字以内。',
      '只作解释，不重新计算，也不改动任何数字。',
    ],
    dynamicSections: ['visibleMechanics', 'resourceDeltas', 'domainResponses', 'handSelections'],
    maxOutputChars: 700,
  },
  beta_feedback_summary: {
    label: 'Beta 反馈摘要',
    staticPrefix: [
      `你是测试反馈的整理员，把玩家的反馈和战斗导出整理成一份中文问题报告。${WHERE_PAYLOAD_IS}`,
      '依次写现象、复现步骤、预期结果、实际结果和相关日志；材料里没有的写“未提供”，不猜原因。',
      NO_KEY,
    ],
    dynamicSections: ['testerNotes', 'battleExportSummary', 'errors', 'recentLogs'],
    maxOutputChars: 1200,
  },
  ai_free_analysis: {
    label: 'AI自由行动解析',
    staticPrefix: [
      FREE_ACTION_LINES.role,
      '只把玩家的文字整理成行动倾向、可供展开的线索和对今后权重的影响，写成一个 JSON 对象：顶层只有 analysis，含 summary、tags（每项 {"key","amount"}，key 取自 payload.allowedInfluenceKeys）、futureInfluence、expansionHooks。',
      '正式结果只能来自 selectedLegalResult 或 legalCandidates。',
      '不得改变生死、阵营、最终战的胜负、核心人物的命运或当前节点的结果。',
      NO_KEY,
    ],
    dynamicSections: FREE_ACTION_SECTIONS,
    maxOutputChars: 700,
  },
  duel_analysis: {
    label: '赛博斗蛐蛐 AI 解析',
    staticPrefix: [
      `你是对战模式的战局分析员，用平实的中文讲清局势是怎样形成的，一千字以内。${WHERE_PAYLOAD_IS}`,
      '只依据 battleSummary、资源（resourceSnapshot）、出牌（handActionSummary）、领域（domainSnapshot）、审判与大奖状态（trialOrJackpotState），或玩家的角色草稿（draft）。',
      '数字一律照抄，不重新计算。',
      '胜负由规则决定：不替规则判胜负，也不改判。',
      '不得编造输入里没有的技能。',
      NO_KEY,
    ],
    dynamicSections: [
      'battleSummary',
      'resourceSnapshot',
      'handActionSummary',
      'domainSnapshot',
      'trialOrJackpotState',
      'recentLogs',
      'description',
      'draft',
      'allowedRanks',
      'allowedGrades',
      'allowedStages',
      'generatedTermTemplates',
      'customSpecialTerms',
      'mechanismHints',
    ],
    maxOutputChars: 1000,
  },
};
