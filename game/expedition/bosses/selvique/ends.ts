// How the two fights end. 塞维克 never falls to 0 HP: the last stand is won by lasting or by taking half of him, and
// the finale by lasting. Pressure decides neither.
import { roundTo } from '../../../base/numbers.ts';
import { updateCumulativeEnemyDamage } from '../../battle/carryover.ts';
import { setSpecialBattleEnd, toPercent } from '../../battle/scene.ts';
import { hasHistoryMilestone } from '../../run/history.ts';
import { isRewriteOpen } from '../contract/outcome.ts';
import {
  getRequiredDamageRatio,
  getSelviqueRequiredRounds,
  isInheritedStand,
  isLastStand,
  type SelviqueScene,
  type SelviqueState,
} from './mechanic.ts';

/** The blow that reaches the damage goal wins, even for somebody who has fallen in the same turn. */
export function judgeSelviqueTurn(scene: SelviqueScene): void {
  const { battle } = scene;
  if (meetsDamageGoal(scene)) winByDamage(scene);
  else if (battle.resourceState.p1.hp <= 0 || !hasLasted(scene)) return;
  else if (!isLastStand(scene))
    winFinale(scene, '。塞维克并未被普通体势归零祓除，而是败退并走向23:36的既定事件。');
  else if (!battle.activityContext.fateHandoffUsed)
    win(
      scene,
      'survival',
      `芬斯卓完成了${getSelviqueRequiredRounds(scene)}个有效回合，最后托付条件已经达成。${
        isRescueOpen(scene)
          ? '走廊尽头的脚步声，比记录上来得早。'
          : '接下来仍按布伦沃目击、芬斯卓托付并倒下的顺序发生。'
      }`,
    );
  else if (scene.state.lastTurn && scene.turn >= scene.state.lastTurn) {
    const detail = '你替芬斯卓挡了下来，却没能逼退塞维克。他绕过你，走进了布伦沃正在赶来的那条走廊。';
    setSpecialBattleEnd(battle, 'right', 'velin_selvique_corridor_lost', detail);
  }
}

/** Whether 芬斯卓 has lasted is only asked when a turn is counted. */
export function checkSelviqueEnd(scene: SelviqueScene): void {
  if (scene.battle.resourceState.p1.hp <= 0) return;
  if (meetsDamageGoal(scene)) winByDamage(scene);
  else if (!isLastStand(scene) && hasLasted(scene)) winFinale(scene, '；塞维克败退，等待23:36的既定事件。');
}

/** Looks at his HP first. The finale has no such goal. */
export function meetsDamageGoal(scene: SelviqueScene): boolean {
  return isLastStand(scene) && trackDamage(scene) >= getRequiredDamageRatio();
}

/** Whoever takes over has only the damage to win by, and seldom hits that hard: a good answer wounds by itself. */
export function strikeThroughOpening(scene: SelviqueScene): void {
  if (!isInheritedStand(scene)) return;
  const boss = scene.battle.resourceState.p2;
  boss.hp = Math.max(1, roundTo(boss.hp - boss.maxHp * OPENING_WOUND, 1));
}

/** Answers the share that he has lost. */
export function trackDamage({ battle, state }: SelviqueScene): number {
  return Object.assign(state, updateCumulativeEnemyDamage(battle)).damageRatio;
}

/** Of his most HP. */
export const OPENING_WOUND = 0.05;

/** The way out of the corridor, by which 芬斯卓 can be saved. */
export const EXITS = ['pholbri_exit_stable', 'burrask_passage_secured'];

/** Then 塞维克 does not get away, if the night also knows where he is running to. */
export function isFinaleFlawless({
  battle: { activityContext },
  state,
}: Pick<SelviqueScene, 'battle' | 'state'>): boolean {
  return (
    hasHistoryMilestone(activityContext.historyRewrite, 'tahlix_remained_conscious') &&
    state.missedResponses === 0 &&
    state.openingProgress >= Math.max(1, state.maxOpeningProgress)
  );
}

function isRescueOpen({ battle }: SelviqueScene): boolean {
  const { historyRewrite } = battle.activityContext;
  return (
    EXITS.every((id) => hasHistoryMilestone(historyRewrite, id)) && isRewriteOpen(battle, 'fenstrow_survived')
  );
}

function hasLasted(scene: SelviqueScene): boolean {
  return scene.state.totalRounds >= getSelviqueRequiredRounds(scene);
}

function winFinale(scene: SelviqueScene, flight: string): void {
  const isCaught = isFinaleFlawless(scene) && isRewriteOpen(scene.battle, 'selvique_absorption_prevented');
  const fate = isCaught ? '。塞维克还活着，只是他要逃的那条路上已经有人。' : flight;
  win(scene, 'canon_finale', `格维林制造了最后的空隙，布伦沃以黑闪击败塞维克${fate}`);
}

function winByDamage(scene: SelviqueScene): void {
  const percent = toPercent(getRequiredDamageRatio());
  win(scene, 'damage', `累计削减塞维克至少${percent}%体势，最后托付条件已经达成。塞维克没有在这里被祓除。`);
}

function win(scene: SelviqueScene, method: SelviqueState['outcomeMethod'], detail: string): void {
  scene.state.outcomeMethod = method;
  const reason = isLastStand(scene)
    ? 'velin_fenstrow_last_trust_reached'
    : 'velin_selvique_defeated_and_retreats';
  setSpecialBattleEnd(scene.battle, 'left', reason, detail);
}
