// The domain in the run: who is caught in it, how one battle hands the line to the next, and what is left when it breaks.
import { pickFields } from '../../../base/json.ts';
import { toPercent } from '../../battle/scene.ts';
import { continueEncounter } from '../../encounter/battle-end.ts';
import { startEncounter } from '../../encounter/start.ts';
import type { BattleEnd, VictoryTelling } from '../../encounter/types.ts';
import { nightConfig, nowIso, render, tell } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { ensurePartyPresent, partyMemberById } from '../../run/party.ts';
import type { DialogText, VelinLoginIdentity, VelinRun, VelinRunNode } from '../../types.ts';
import { earnMilestone, findReadyMember, labelled } from '../contract/outcome.ts';
import {
  ALLY_NAMES,
  LIFELINE_INDEX,
  listAllies,
  PHOLBRI_ENCOUNTER_ID,
  type PholbriState,
} from './mechanic.ts';

/**
 * Takes the run into the domain, from one battle to the next, and out again. Entering makes sure
 * of the four allies before the encounter starts, since the first actor is one of them. After a
 * win before the lifeline stage the line is handed over; after the last, the allies' conditions
 * are turned into HP and the victory is told. These steps share the interaction state kept in the
 * battle's activity context, and the ones that settle a battle do nothing without it.
 */
export async function enterDomain(
  identity: VelinLoginIdentity,
  run: VelinRun,
  node: VelinRunNode,
): Promise<boolean> {
  ensurePartyPresent(run, Object.keys(ALLY_NAMES));
  saveRun(identity, run);
  await startEncounter(identity, run, node, PHOLBRI_ENCOUNTER_ID, {
    forcedActor: 'fenstrow',
    rotationActors: ['fenstrow', 'player', 'player'],
  });
  return true;
}

export function recordStableExit(end: BattleEnd): void {
  const state = end.battle.activityContext.pholbriInteraction;
  // Stable means that the lifeline is full, which is more than the stage may ask for: with a
  // minimum of 4 and a maximum of 5, a progress of 4 wins without earning this.
  if (state && isExitStable(state))
    earnMilestone(end, 'pholbri_exit_stable', pickFields(state, ['lifelineProgress', 'domainPressure']));
}

/** After a won first or second battle. Nothing is scored or given before the third. */
export function continueRotation(end: BattleEnd): Promise<void> | undefined {
  // The index counts from 0, so 0 and 1 are handed over and 2 is not. A lost battle also gets
  // undefined, which leaves the ending to the caller.
  const { pholbriInteraction: state, rotationIndex } = end.battle.activityContext;
  return end.isWon && state && rotationIndex < LIFELINE_INDEX ? handLineOver(end, state) : undefined;
}

export function leaveDomain({ run, battle }: BattleEnd): VictoryTelling | undefined {
  const state = battle.activityContext.pholbriInteraction;
  if (!state) return undefined;
  // The wounds are applied as soon as this is called, not when the scene is shown.
  applyPholbriAllyConditionsToRun(run, state);
  const held = isExitStable(state)
    ? '你们守住了这条活路，没有让弗尔布把它重新压回海面。'
    : '你们带着伤势勉强维持住了这条活路。';
  const paragraphs = [
    `达弗雷伊斯先一步介入，${held}`,
    '缺口是留给你们出去的，却有人从外面跳了进来。那个男人谁也没看，踩着水面，径直走向弗尔布。',
    '海岸碎了，脚下又是车站的地砖。弗尔布已经被祓除。他甩掉手上的水，一言不发，把目光转向了达弗雷伊斯。',
  ];
  // The bonus grows with the lifeline: 4 of 5 gives 0.2, a full one 0.25.
  return {
    scene: () => tell('活路之外，有人闯了进来', paragraphs, '离开领域', { kind: 'story' }),
    efficiencyBonus: (state.lifelineProgress / state.maxLifelineProgress) * 0.25,
  };
}

function isExitStable({ lifelineProgress, maxLifelineProgress }: PholbriState): boolean {
  return lifelineProgress >= maxLifelineProgress;
}

async function handLineOver(end: BattleEnd, state: PholbriState): Promise<void> {
  const { run, battle, enemyCarryover } = end;
  const { rotationActors, bossBuff } = battle.activityContext;
  // This is already the coming battle's index. From 1 it becomes 2, which selects the lifeline's
  // text instead of a relief.
  const rotationIndex = battle.activityContext.rotationIndex + 1;
  const forcedActor = rotationActors[rotationIndex] ?? '';
  const { title, arrival, goal, button } =
    rotationIndex === LIFELINE_INDEX ? LIFELINE : describeRelief(end, forcedActor);
  const { recoverHpRatio, recoverCeRatio } = nightConfig().rewards.postBattle;
  const paragraphs: DialogText[] = [
    arrival,
    [
      '弗尔布仍是同一只，当前体势、咒力、队友伤势与海域压力全部继承；海域压力为 ',
      { strong: `${state.domainPressure}/${state.maxDomainPressure}` },
      '。',
    ],
    `短促换位间，全队存活成员恢复了少量体势与咒力（${toPercent(recoverHpRatio)}% / ${toPercent(recoverCeRatio)}%）。`,
    labelled('本段目标：', goal),
  ];
  // Whoever closes the page here would otherwise be told of a battle that is over.
  run.message = '防线没有崩溃，弗尔布仍在领域中。点击当前节点接过下一段。';
  // The enemy's carryover, the rotation and the buff pass on unchanged; only the actor and the
  // index move.
  const options = { forcedActor, rotationIndex, rotationActors, enemyCarryover, bossBuff };
  // The telling is passed as a function, so the page is not opened here. A falsy answer leads to a
  // fresh render.
  if (!(await continueEncounter(end, options, () => tell(title, paragraphs, button)))) render();
}

/**
 * When the same fighter stays on, nobody steps in, so the arrival is worded differently. The
 * return type is taken from the lifeline's text, which keeps both usable in the same place.
 */
function describeRelief({ run, fighter }: BattleEnd, nextId: string): typeof LIFELINE {
  const next = partyMemberById(run, nextId)?.name || '下一位支援者';
  return {
    title: '支援者补上防线',
    arrival:
      fighter?.id === nextId
        ? `${next}已经站在防线上，这一段也接着守。`
        : `${next}踏进式神群，接住${fighter?.name || '上一位成员'}留下的防线。`,
    goal: '继续守住防线。先看弗尔布动向，再决定从哪里补位。',
    button: '接过防线',
  };
}

const LIFELINE = {
  title: '达弗雷伊斯介入',
  arrival: '领域内的景色忽然被另一股术式撼动。达弗雷伊斯先一步介入，受困的众人终于看见一条活路。',
  goal: '护住达弗雷伊斯、牵制弗尔布，让刚出现的活路不被海域吞没。',
  button: '护住这条活路',
};

/** A condition caps the HP, down to a quarter. It heals nobody, and leaves nobody below 1. */
function applyPholbriAllyConditionsToRun(run: VelinRun, state: PholbriState): void {
  const allies = listAllies(state).flatMap(({ id, hp: condition, maxHp: maxCondition }) => {
    // An ally for whom no ready member is found is skipped, and is absent from the recorded
    // outcome too.
    const member = findReadyMember(run, id);
    if (!member) return [];
    // A condition of 1 out of 3 gives 0.25 + 0.25 = 0.5. A member with 200 max HP is then capped
    // at 100, but one who stands at 80 keeps 80.
    const retainedHpRatio = 0.25 + (condition / maxCondition) * 0.75;
    const beforeHp = member.currentHp;
    member.currentHp = Math.max(1, Math.min(beforeHp, Math.round(member.maxHp * retainedHpRatio)));
    return {
      id,
      label: member.name,
      condition,
      maxCondition,
      retainedHpRatio,
      beforeHp,
      afterHp: member.currentHp,
    };
  });
  const meters = pickFields(state, [
    'domainPressure',
    'maxDomainPressure',
    'lifelineProgress',
    'maxLifelineProgress',
    'successfulResponses',
    'missedResponses',
  ]);
  // Each call replaces the whole outcome. The HP before and after is kept for each ally, because
  // the member itself holds only the result.
  run.flags.pholbriOutcome = {
    schema: 'vesk.velin.pholbri-outcome.v1',
    gameplayAbstraction: true,
    ...meters,
    allies,
    recordedAt: nowIso(),
  };
}
