// How one of the three battles ends: after its last turn the line has held, or it has not.
import { getEffectiveBattleRound, getEncounter, setSpecialBattleEnd, toPercent } from '../../battle/scene.ts';
import { isTurnUnderWay } from '../contract/state.ts';
import { hasLifeline, PHOLBRI_ENCOUNTER_ID, type PholbriScene } from './mechanic.ts';

/**
 * Decides whether a battle in the domain is over and who has won it. Both checks wait until the
 * stage has run its length: the stage's own rounds, else the encounter's, else 3, with 0 counting
 * as unset. They then share one judgement, each bringing its own closing words. A single shortfall
 * gives the battle to the right side; without any, the left side wins, under a reason that depends
 * on whether the lifeline is open.
 */
export function getStageLength({ stage }: PholbriScene): number {
  return Math.max(1, stage.rounds || rotation().roundsPerActor || 3);
}

export function judgeStageTurn(scene: PholbriScene): void {
  if (scene.turn < getStageLength(scene)) return;
  judge(scene, {
    held: '弗尔布仍在同一片领域中，伤势与咒力不会重置。',
    escaped: '达弗雷伊斯的支援让众人找到活路。就在弗尔布转向那里时，达弗雷戈瓦什突然闯入战局。',
  });
}

/** For a last turn that was never counted. One whose hands are still being played is left to its own count. */
export function checkStageEnd(scene: PholbriScene): void {
  const { battle, state } = scene;
  // In round 4 with a turn still under way, 3 turns have been counted.
  const turnsCounted = getEffectiveBattleRound(battle) - (isTurnUnderWay(state) ? 1 : 0);
  if (battle.resourceState.p1.hp <= 0 || turnsCounted < getStageLength(scene)) return;
  judge(scene, {
    held: '弗尔布仍在同一片领域中。',
    escaped: '达弗雷伊斯先一步介入并为众人带来活路；随后，达弗雷戈瓦什突然闯入战局。',
  });
}

const rotation = () => getEncounter(PHOLBRI_ENCOUNTER_ID);

function judge(scene: PholbriScene, { held, escaped }: { held: string; escaped: string }): void {
  const { battle, stage } = scene;
  const shortfalls = listShortfalls(scene);
  if (shortfalls.length > 0) {
    const detail = `${stage.displayName || '领域战'}没能守住：${shortfalls.join('；')}`;
    setSpecialBattleEnd(battle, 'right', 'velin_pholbri_stage_failed', detail);
  } else if (hasLifeline(scene))
    setSpecialBattleEnd(battle, 'left', 'velin_pholbri_canon_sequence_reached', escaped);
  else {
    const detail = `${stage.displayName || '这一段战线'}没有崩溃。${held}`;
    setSpecialBattleEnd(battle, 'left', 'velin_pholbri_stage_complete', detail);
  }
}

function listShortfalls(scene: PholbriScene): string[] {
  const { battle, state, stage } = scene;
  const { hp, maxHp } = battle.resourceState.p1;
  const leastHp = rotation().minHpRatio || 0.2;
  // Before the lifeline opens nothing is asked of it, as its progress cannot be below 0.
  const leastLifeline = hasLifeline(scene) ? stage.minimumLifelineProgressToClear : 0;
  // Standing exactly on the limit is a failure: with a ratio of 0.2 and 100 max HP, 20 falls short
  // and 21 holds. All the shortfalls are collected, so the detail can name several at once.
  return [
    hp / Math.max(1, maxHp) <= leastHp && `当前角色体势没有高于${toPercent(leastHp)}%`,
    state.domainPressure >= state.maxDomainPressure && '海域压力已经合拢到极限',
    state.lifelineProgress < leastLifeline &&
      `活路只有${state.lifelineProgress}/${leastLifeline}，至少要正确回应一次达弗雷伊斯介入后的攻势`,
  ].filter((shortfall) => shortfall !== false);
}
