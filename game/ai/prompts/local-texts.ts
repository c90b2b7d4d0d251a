// What the game says by itself when no model is asked. Each text is made from the context that the model would get.
import { listOf, recordOf } from '../../base/json.ts';
import { firstWords } from '../replies/reply-text.ts';

/**
 * Counts only the points between the first and the last. Of eight turning points the first opens
 * the story, the next four are told, two are dropped and the eighth ends it.
 */
const MOST_MIDDLE_POINTS = 4;

export function buildLocalBattleNarrationFallback(context: unknown): string {
  const { battleSummary, battle: wholeBattle } = recordOf(context);
  const battle = recordOf(battleSummary || wholeBattle || context);
  // A side may be written as plain words, as a name field beside it or as a record with a name,
  // and each form is tried before the general word for the side.
  const left = firstWords(battle.left, battle.leftName, recordOf(battle.left).name, '左侧');
  const right = firstWords(battle.right, battle.rightName, recordOf(battle.right).name, '右侧');
  const reason = firstWords(battle.endReason, battle.resolutionReason, '规则结算');
  return `AI 未调用。本地记录：战斗由规则引擎结算，${left} 与 ${right} 的局势已经固定；结束原因为 ${reason}。`;
}

export function buildLocalMechanicExplanationFallback(context: unknown): string {
  const { endReason, result } = recordOf(context);
  return `AI 未调用。本地解释：${firstWords(endReason, result, '当前结果来自本地规则、资源变化和已选行动。')}`;
}

export function buildLocalLifeNarrativeFallback(context: unknown): string {
  const facts = recordOf(recordOf(context).storyFacts);
  const [opening, ...middle] = listOf(facts.turningPoints).map(recordOf);
  if (!opening) return 'AI 未调用。当前还没有足够事实生成人生故事。';
  // Taken off before the middle is cut to its limit, so the last point is told as the ending
  // however many there are. A single point is the opening and leaves no ending.
  const ending = middle.pop();
  const name = firstWords(recordOf(facts.identity).name, '这个人');
  const turns = middle
    .slice(0, MOST_MIDDLE_POINTS)
    .map(({ title, fact }) => `${firstWords(title, '某个转折')}带来了${firstWords(fact, '新的结果')}`)
    .join('；');
  const paragraphs = [
    'AI 未调用，以下为本地故事整理。',
    `${name}的人生从${firstWords(opening.title, '一次未命名的经历')}开始。${firstWords(opening.fact, '这段经历被记录下来')}，也由此决定了此后选择的方向。`,
    turns && `后来，${turns}。这些变化并非彼此孤立，而是一点点把最初的选择推向更沉重的后果。`,
    ending &&
      `最终，故事来到${firstWords(ending.title, '最后的节点')}：${firstWords(ending.fact, '结局已经确定')}。此前获得的力量、作出的判断与付出的代价，都在这里留下了余波。`,
  ];
  // With one point both later paragraphs are empty, and with two the middle one is. Dropping them
  // here keeps blank paragraphs out of the text.
  return paragraphs.filter(Boolean).join('\n\n');
}
