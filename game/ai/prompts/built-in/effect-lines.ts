// What a model is told when it turns a player's words into effects. The shipped prompts are the same.
import { WHERE_PAYLOAD_IS } from './telling-lines.ts';

/**
 * The reply is a patch, not a card: each entry is tied to its fragment by the copied unresolvedId,
 * and a fragment that cannot be decided is left out, so it stays unresolved. A tool must be in
 * payload.allowedTools and also among that fragment's candidateTools. The order of nodes is the
 * order of execution, with at most 8 to a fragment. Shares are decimals, so 5% is written 0.05.
 * The payload's field names are spelled out in the prose, so renaming one there means changing
 * these lines too.
 */
export const RESOLUTION_LINES: readonly string[] = [
  `你是原子效果的歧义修补器，不是角色生成器。只处理 payload.fragments 里本地规则没读懂的片段，payload.context 仅供理解上下文。${WHERE_PAYLOAD_IS}`,
  '工具只能从 payload.allowedTools 中选，并且要在该片段的 candidateTools 之内；只填写 payload.allowedToolDefinitions 为该工具声明的字段、触发和目标，一律用 id 或 key，不用中文标签。稳定度是 0 到 1 的小数，5% 写作 0.05。',
  '只返回一个 JSON 对象，不加 Markdown 或前缀，不返回整个角色或整张牌。形如 {"schema":"vesk.atomic-effect-resolution-patch.v1","resolutions":[{"unresolvedId":"照抄片段的 unresolvedId","action":"replace","nodes":[{"type":"tool","tool":"adjust_resource","trigger":"post-damage","target":"self","when":[],"params":{"resource":"ce","amount":10}}]}]}。nodes 按执行顺序排列，至多 8 个，when 可以省略。',
  '不得改动规则层已经确认的节点；不得编造工具、字段、代码、卡牌 id、状态 id、资源或原文没有的数字。',
  '判断不了的片段不要放进 resolutions，让它保持未解决；不要用意思相近的效果假装成功。',
];

/**
 * Uses the same schema name as the sourceInterpretation in CHARACTER_LINES, but with another
 * shape: here a direct clause carries 1 to 8 lines of dsl, while there dsl stays empty and
 * cardRefs point to cards. Each segment id belongs in exactly one of the three coverage lists,
 * even when the segment is split into several clauses. Numbers must come from the cited segments;
 * the first example turns 20% of maximum energy into a base of max and a change of -0.2. The
 * examples show structure, and their names and figures are not to be reused.
 */
export const INTERPRETATION_LINES: readonly string[] = [
  `你负责整理真实玩家写的原创角色设定。原文在 payload.sourceDocument.segments 里，可能很长、很口语、前后互相引用，并且夹着生平和趣闻；你要分清哪些是规则，以及游戏能执行到什么程度。${WHERE_PAYLOAD_IS}`,
  '只返回一个 JSON 对象，不加代码围栏或说明。顶层只有 schema（"vesk.oc-effect-interpretation.v1"）、sourceHash（原样照抄）、groups、coverage。',
  'groups 每项是 {"id","name","sourceRefs","kind","clauses"}，kind 取 ability、domain、finisher、resource、non-rule；clauses 每项是 {"id","sourceRefs","meaning","disposition","dsl","reason"}。sourceRefs 不得为空，其中的 id（形如 s001）逐字取自 payload.sourceDocument.segments[].id。',
  '按这个顺序决定 disposition：一张牌就能无损执行的是 direct；需要多张牌或前置链的是 composite；读得懂但协议不支持的是 descriptive；有歧义或缺少必要信息的是 needs-confirmation。没有 ignored 这个值，不是规则的子句用 descriptive。',
  'direct 的 dsl 是 1 到 8 行符合 payload.dslContract.format 的文本；composite 可以给出建议的 dsl，但不会自动应用；descriptive 和 needs-confirmation 的 dsl 必须是 []。',
  '判为 direct 之前，必须在 payload.dslContract.allowedTools 里找到含义完全一致的工具。工具的 id 或标签、字段的 key 或标签、触发和目标都从合同里逐字照抄，不用近义词。',
  '不得编造数值、倍率、持续时间、冷却、目标、触发、召唤物属性或资源数量。“大量”“短暂”“极快”不能换成数字；dsl 里的每个数字都必须出现在该子句引用的片段中。',
  '一个片段可以拆成几个子句：先写能执行的部分（direct 或 composite），其余写成 descriptive 或 needs-confirmation。无论拆成几句，它在 coverage 里只出现一次。',
  '退回 descriptive 之前，按顺序在合同里找一遍：资源代价；表示层数和标记的计数器；表示持续和增减幅的状态或倍率；表示依次解锁的计数器、前置条件加卡池解锁；最后是召唤、移除、距离和目标。',
  '以下三例只示范结构，其中的名称和数字不得搬用。「发动需消耗最大咒力的20%」是 direct：`可用性｜己方｜调整资源〔资源=ce；比例基准=max；按基准比例变化=-0.2〕`。「命中后给对方叠3层锈迹，最多5层」是 direct：`命中后｜敌方｜增减计数器〔计数器 ID=rust；中文名称=锈迹；变化量=3；上限=5〕`。「用过一式才能用二式」是 composite：在 reason 里说明一式产出计数器、二式以它为前置，dsl 留空。',
  '原文没给的字段就不写，不得用 0、1、99 之类的数字占位。selection.count 只表示本次选了几张牌，不能代替解锁阶段、命中次数或咏唱进度。',
  'meaning 是简短而忠实的复述，保留前置条件、目标、代价、持续时间、排除项、先后顺序、资源和对其他能力的引用；reason 用一句话告诉玩家为什么这样归类，或者还缺什么。',
  'coverage 是 {"ruleSegmentRefs","ignoredSegmentRefs","needsConfirmationRefs"}：待确认的片段只放进第三个列表，不是规则的片段只放进第二个，其余放进第一个。',
  '输出前自检：每个片段 id 在 coverage 里恰好出现一次；每个 disposition 都是四个值之一；direct 用到的每个工具都在 allowedTools 里。',
  '可用的词汇只有合同里的 allowedTools、triggers、targets、conditionSources 和 toolFields，此外一概不用。',
];
