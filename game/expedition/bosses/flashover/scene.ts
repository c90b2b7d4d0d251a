// The one boss who is never fought. The fire is over before anybody can act, and the player chooses what comes after.
import { ownEntry } from '../../../base/json.ts';
import { toPercent } from '../../battle/scene.ts';
import { ask, render, tell } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { hasHistoryMilestone, recordHistoryMilestone } from '../../run/history.ts';
import { ensurePartyPresent } from '../../run/party.ts';
import { chooseEventGrowth } from '../../scenes/growth.ts';
import type { Scene } from '../../scenes/scene.ts';
import type { DialogNote, VelinDialog } from '../../types.ts';
import { labelled } from '../contract/outcome.ts';
import { FLASHOVER_ENCOUNTER_ID, type FlashoverMechanic, findFlashoverMechanic } from './mechanic.ts';
import { initializeBurraskFlashoverBossMechanic, settleBurraskFlashoverCanonicalOutcome } from './outcome.ts';

/**
 * Plays the encounter as one question and one closing page, with no battle between. The scene
 * makes sure the three are in the party, opens the record, asks for a reaction, offers event
 * growth, settles, saves and then tells the result. The keys of this table serve as party ids as
 * well as for the notes in the dialog, so they have to agree with the actor ids of the mechanic.
 * Without a mechanic or a listed answer the scene ends before anything is settled.
 */
const INJURED: Readonly<Record<string, DialogNote>> = {
  fenstrow: { label: '芬斯卓', text: '重伤，后续仍会前进' },
  wenlith: { label: '温莉丝', text: '严重烧伤，退出当前战线' },
  hemmistor: { label: '赫米斯', text: '重伤，退出当前战线' },
};

export const resolveBurraskFlashover: Scene = async (identity, run, node) => {
  const mechanic = findFlashoverMechanic();
  if (!mechanic) return;
  ensurePartyPresent(run, Object.keys(INJURED));
  initializeBurraskFlashoverBossMechanic(run);
  const answer = await ask(describeFlashover(mechanic));
  // The answer is checked here because settling would turn an unknown id into the first reaction.
  // Leaving at this point keeps the record waiting, with no wound, cost or score applied.
  const reactionId = mechanic.reactions.find(({ id }) => id === answer)?.id;
  if (!reactionId) return;

  // Growth is chosen before settling, since settling also leaves the node.
  await chooseEventGrowth(run, node);
  const settled = settleBurraskFlashoverCanonicalOutcome(run, reactionId, node);
  if (!settled) return;
  // The milestone needs both this reaction and a stable exit reached earlier. It is recorded ahead
  // of the save so that the save includes it.
  if (reactionId === 'secure_the_passage' && hasHistoryMilestone(run, 'pholbri_exit_stable')) {
    const detail = { encounterId: FLASHOVER_ENCOUNTER_ID, evidence: { reactionId, stablePholbriExit: true } };
    recordHistoryMilestone(run, 'burrask_passage_secured', detail, node);
  }
  // Saved before the closing page is awaited, so the outcome does not depend on the player
  // finishing it.
  saveRun(identity, run);

  const { applied, reaction, playerHpCost } = settled;
  // If fenstrow was not ready to be wounded there is no entry for him, and the text falls back to
  // 1 / 1.
  const { currentHp = 1, maxHp = 1 } = applied.find(({ actorId }) => actorId === 'fenstrow') ?? {};
  const paragraphs = [
    '布拉斯离开后，通道里只剩尚未熄灭的火。',
    '三人的伤势已经无法回避；救援从这里开始。',
    labelled('剧情结果：', `芬斯卓保留 ${currentHp} / ${maxHp} 体势并继续前进；温莉丝、赫米斯退出当前战线。`),
    labelled(
      '选择结算：',
      `“${reaction.label}”使自定义角色损失 ${playerHpCost} 体势；无战斗治疗或战利品，事件成长按全局规则结算。`,
    ),
  ];
  await tell('余焰之后', paragraphs, '切向另一处战场', { kind: 'story' });
  render();
};

/** Its paragraphs are a headline, the scene, and the rules of the event. */
export function describeFlashover({ actorStates, reactions }: FlashoverMechanic): VelinDialog {
  // Choices and actions come from the same reactions, so either way the id is one the scene can
  // look up. The second reaction is the highlighted one; with a single reaction none is. An actor
  // outside the table is shown as an unnamed casualty.
  return {
    kind: 'reaction',
    title: '时刻不明 · 余焰之前',
    eyebrow: '时刻不明 · 维林站连接通道',
    paragraphs: [
      '火焰落下时，交战已经结束',
      '领域崩塌后的喘息尚未落定，灼热已经越过通道。你能做的，只从余焰之后开始。',
      labelled('事件规则：', '无Boss血条、出牌回合或战前强化；无战斗治疗与战利品。'),
    ],
    notes: actorStates.map(({ actorId }) => ownEntry(INJURED, actorId) ?? { label: '一名伤者', text: '' }),
    choices: reactions.map(({ id, label, summary, playerHpCostRatio }) => ({
      id,
      label,
      description: summary,
      facts: [playerHpCostRatio > 0 ? `体势 -${toPercent(playerHpCostRatio)}%` : '不损体势'],
    })),
    actions: reactions.map(({ id, label }, place) => ({ id, label, primary: place === 1 })),
    closable: false,
  };
}
