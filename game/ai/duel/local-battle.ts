// A finished duel in a few sentences, put together from its own record when no model tells it.
import { pickFields } from '../../base/json.ts';
import { normalizeCustomDuelText } from '../../character/custom-texts.ts';
import type { BattleAssistRequest } from '../../duel/reports/battle-assist.ts';
import { buildDuelProfileCombatHooks } from '../../duel/round/narration.ts';
import { describeLineFailures, LOCAL_ASSIST } from './local-assist.ts';

/**
 * Partial because a caller may hold an incomplete record; the defaults and fallback names below
 * stand in for what is absent.
 */
type ToldBattle = Partial<BattleAssistRequest['battle']>;

/**
 * Builds a story of up to three parts: who met and how it ended, what each side relied on, and the
 * first log entries. Without a battle the text still reads whole, with 左方 and 右方 as the names.
 */
export function buildLocalDuelBattleNarrativeAssist(
  { battle = {} }: { battle?: ToldBattle },
  failures: readonly string[] = [],
) {
  const { winnerSide, winnerName, roundRule, log = [] } = battle;
  const left = describeSide(battle.left, '左方');
  const right = describeSide(battle.right, '右方');
  // A draw is told by winnerSide alone. Otherwise winnerName is used, and a blank one becomes 胜者,
  // so the sentence keeps its subject.
  const outcome =
    winnerSide === 'draw' ? '双方未分胜负' : `${normalizeCustomDuelText(winnerName) || '胜者'} 获胜`;
  // A missing hook or rule leaves a blank or undefined entry, which the filter removes before the
  // commas are set.
  const context = [
    left.hook && `${left.name}以${left.hook}作为主轴`,
    right.hook && `${right.name}以${right.hook}应对`,
    roundRule && `本局按${roundRule}推进`,
  ].filter(Boolean);
  // An entry { round: 2, detail: '命中' } without a title reads 第2回合：命中.
  const events = log.slice(0, 3).map(({ title, round, detail }) => `${title || `第${round}回合`}：${detail}`);
  const story = [
    `${left.name} 对 ${right.name} 的交战按当前阶段记录结算，${outcome}。`,
    context.length > 0 ? `${context.join('，')}。` : '',
    events.join('；') || '胜负来自既有术式、领域、咒具资源与相性变化。',
  ].join('');
  return { ...LOCAL_ASSIST, battleText: [story, ...describeLineFailures(failures)].join(' ') };
}

function describeSide(side: ToldBattle['left'], unnamed: string) {
  // An absent side gives undefined means; the hook builder is still called, and its primary hook
  // may be blank, which the caller filters out.
  const means = side && pickFields(side, MEANS);
  return { name: side?.name || unnamed, hook: buildDuelProfileCombatHooks(means).primary };
}

const MEANS = ['techniqueText', 'domainProfile', 'loadout', 'externalResource', 'innateTraits'] as const;
