// From a node of the night to a running duel: who fights, what he is told and takes along, the duel itself, and the
// record by which it survives a closed page.
import { copyJson } from '../../base/json.ts';
import { maybeResolveDuelBattle } from '../../duel/battle/end-check.ts';
import { applyEnemyCarryover, applyPlayerCombatCarryover } from '../battle/carryover.ts';
import { createEnemyCard } from '../battle/enemy-card.ts';
import { bossOf } from '../battle/find-boss.ts';
import {
  applyBossPreparationToBattle,
  applyBossPreparationToCharacterCard,
  chooseBossPreparationBuff,
} from '../battle/preparation.ts';
import { applyMemberResourcesToBattle, getPoolsOnEntry, scaleEnemyResources } from '../battle/resources.ts';
import { getEncounter, isVelinBattle } from '../battle/scene.ts';
import type {
  EncounterOptions,
  EncounterTerms,
  PendingFateHandoff,
  VelinActivityContext,
  VelinBattle,
} from '../battle/types.ts';
import { nowIso, render, showStatus } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { getEntryBonusRatio, requireLatest, saveRun } from '../records/card-record.ts';
import { getBossHistoryMission } from '../run/history.ts';
import { migrateRunToV2 } from '../run/run.ts';
import { synchronizePartyDamageBoost } from '../run/shared-rewards.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import { getVelinCpuDifficulty } from '../run/strength.ts';
import type {
  VelinEncounter,
  VelinLoginIdentity,
  VelinPartyMember,
  VelinRun,
  VelinRunNode,
} from '../types.ts';
import { showBossMechanicBriefing } from './briefing.ts';
import { createEncounterGuestMember } from './guest.ts';
import { chooseMember } from './member-choice.ts';

/** Answers whether a battle now runs and is recorded. */
export async function startEncounter(
  identity: VelinLoginIdentity,
  run: VelinRun,
  node: VelinRunNode,
  encounterId: string,
  options: EncounterOptions = {},
): Promise<boolean> {
  // Asked before the run is touched, so a runtime that cannot load leaves the run and its recorded
  // battle as they were.
  if (!(await nightPorts.duel.ensureRuntime())) {
    showStatus('战斗运行时未加载，无法开始维林事变战斗。', true);
    return false;
  }
  migrateRunToV2(run);
  synchronizeRunStage(run, node);
  synchronizePartyDamageBoost(run);

  const encounter = getEncounter(encounterId);
  const terms = settleTerms(encounter, options);
  const member = await findFighter(identity, run, encounter, terms, options);
  if (!member) return false;
  // A handoff or a carried enemy means that the fight is already under way, so the briefing is
  // left out. A restart from a record with neither shows it again.
  if (!terms.fateHandoffUsed && !terms.enemyCarryover)
    await showBossMechanicBriefing(identity, run, encounterId);
  // The buff of an earlier start is handed in, and the answer replaces it in `terms`, from where
  // it reaches the card, the battle and the record. Against a boss, no buff means no battle;
  // elsewhere null is fine.
  terms.bossBuff = await chooseBossPreparationBuff(member, encounter, terms.bossBuff);
  if (encounter.boss && !terms.bossBuff) return false;
  // Stands after the last dialog, because the run may have been held for a long time while the
  // player was choosing. Nothing from here to `saveRun` is awaited, so no other code of the page
  // can come between this check and the save.
  requireLatest(identity, run);

  const start = { identity, run, node, encounterId, encounter, member, terms };
  const battle = startDuel(start);
  if (!battle) return false;
  fitBattle(battle, start);
  recordBattle(battle, start);
  saveRun(identity, run);
  render();
  return true;
}

/**
 * The next battle of the fight that is due at this node. Where the last one took its last turn, it is decided before
 * anybody is asked for cards. Answers whether it has begun.
 */
export async function startDueBattle(
  identity: VelinLoginIdentity,
  run: VelinRun,
  node: VelinRunNode,
  { encounterId, options }: PendingFateHandoff,
): Promise<boolean> {
  const hasBegun = await startEncounter(identity, run, node, encounterId, options);
  const battle = nightPorts.duel.currentBattle();
  // `hasBegun` has to be tested too: after a failed start `currentBattle` can still be an older
  // duel, which must not be resolved here.
  if (hasBegun && battle) maybeResolveDuelBattle(battle);
  return hasBegun;
}

interface Start {
  identity: VelinLoginIdentity;
  run: VelinRun;
  node: VelinRunNode;
  encounterId: string;
  encounter: VelinEncounter;
  member: VelinPartyMember;
  terms: EncounterTerms;
}

/**
 * Options go before the encounter, and the encounter before the defaults. Where `||` or the length
 * is used, an empty value counts as not given: `phase` 0 becomes 1, and an empty `rotationActors`
 * falls back to `encounter.actors`. With `??` a zero stays, so `rotationIndex` 0 is kept. Negative
 * offsets and damage are raised to 0, so a `roundOffset` of -2 becomes 0.
 */
function settleTerms(encounter: VelinEncounter, options: EncounterOptions): EncounterTerms {
  return copyJson({
    forcedActor: options.forcedActor || encounter.forcedActor,
    guestActor: options.guestActor ?? encounter.guestActor ?? null,
    phase: options.phase || 1,
    rotationIndex: options.rotationIndex ?? 0,
    rotationActors: options.rotationActors?.length ? options.rotationActors : encounter.actors,
    roundOffset: Math.max(0, options.roundOffset ?? 0),
    phaseRoundOffset: Math.max(0, options.phaseRoundOffset ?? 0),
    cumulativeEnemyDamage: Math.max(0, options.cumulativeEnemyDamage ?? 0),
    enemyCarryover: options.enemyCarryover ?? null,
    playerCombatCarryover: options.playerCombatCarryover ?? null,
    bossBuff: options.bossBuff ?? null,
    fateHandoffUsed: options.fateHandoffUsed ?? false,
    fateHandoffFrom: options.fateHandoffFrom ?? '',
  });
}

/**
 * A guest is built without a question. Otherwise the party is narrowed here and `chooseMember`
 * asks. `allowedIds` falls back to `encounter.actors` only when it is undefined; an explicit empty
 * list opens the fight to the whole party.
 */
async function findFighter(
  identity: VelinLoginIdentity,
  run: VelinRun,
  encounter: VelinEncounter,
  { guestActor, forcedActor, fateHandoffUsed }: EncounterTerms,
  { allowedIds = encounter.actors, title }: EncounterOptions,
): Promise<VelinPartyMember | null> {
  if (guestActor) return createEncounterGuestMember(guestActor);
  // Whoever takes over was not among those whom the story sent.
  const isOpen = allowedIds.length === 0 || fateHandoffUsed;
  // This filter runs before `forcedId` is looked at, so a forced actor outside the allowed ids is
  // not found and the start ends with null. Members who are not present are dropped later, in
  // `chooseMember`.
  const allowed = run.party.filter(({ id }) => isOpen || allowedIds.includes(id));
  return chooseMember(allowed, {
    title: title || `选择迎战「${encounter.label}」的成员`,
    warning: '这一场输了，今夜就结束。上场的体势与CE随阶段换算。',
    forcedId: forcedActor,
    describe(member) {
      // The subtitle already shows the rounded current pools, so a second line appears only if
      // entry changes them. With `currentHp` 79.6 and an entry HP of 80 the HP counts as
      // unchanged; an entry HP of 84 brings the line.
      const { hp, maxHp, ce, maxCe } = getPoolsOnEntry(member, getEntryBonusRatio(identity, run), run);
      const isAsShown = hp === Math.round(member.currentHp) && ce === Math.round(member.currentCe);
      return isAsShown ? '' : `上场时 ${hp} / ${maxHp} · ${ce} / ${maxCe}`;
    },
  });
}

function startDuel(start: Start): VelinBattle | undefined {
  const { run, encounterId, encounter, member, terms } = start;
  const { duel } = nightPorts;
  const enemy = createEnemyCard(encounterId, run, terms.phase);
  // Kept for comparison, since the result of `startBattle` is not used. If `currentBattle` is the
  // same object afterwards, no new duel was made, and the old one must not be fitted and recorded
  // as if it were.
  const before = duel.currentBattle();
  duel.startBattle({
    left: duel.evaluate(applyBossPreparationToCharacterCard(member.card, terms.bossBuff)),
    right: duel.evaluate(enemy),
    cpuDifficulty: getVelinCpuDifficulty(run, encounter, enemy),
    activityContext: createContext(start),
  });
  const battle = duel.currentBattle();
  return battle !== before && isVelinBattle(battle) ? battle : undefined;
}

/** The duel keeps a copy of it, and that copy is the one record from then on. */
function createContext({
  identity,
  run,
  node,
  encounterId,
  encounter,
  member,
  terms,
}: Start): VelinActivityContext {
  // Both carryovers stay out of the context, because `fitBattle` applies them from `terms`.
  // `guestActor` is taken out since its meaning changes: the context holds the finished member
  // under that name and the catalog entry as `guestActorDefinition`. `initialEnemyHp` begins at 0,
  // which keeps `askBoss` silent during the first deal.
  const { forcedActor, guestActor, enemyCarryover, playerCombatCarryover, ...standing } = terms;
  // `disableFateHandoff` below needs both a guest and an explicit `allowFateHandoff: false`. A
  // mechanic that says nothing about it leaves the handoff enabled.
  const { bossMechanic = null } = encounter;
  return {
    ...standing,
    type: 'velin',
    cardKey: identity.cardKey,
    runId: run.runId,
    nodeId: node.id,
    encounterId,
    actorId: member.id,
    forcedActorId: forcedActor,
    guestActor: guestActor && member,
    guestActorDefinition: guestActor,
    disableFateHandoff: guestActor !== null && bossMechanic?.fixedOutcome?.allowFateHandoff === false,
    phaseStartRound: 0,
    bossMechanicId: bossMechanic?.id ?? '',
    bossMechanic,
    bossMission: getBossHistoryMission(encounterId),
    historyRewrite: run.historyRewrite,
    damageBoostRatio: 0,
    initialEnemyHp: 0,
    lastTrackedEnemyHp: 0,
  };
}

/**
 * The order matters. A boss sizes its state on the final pools, what is carried over replaces what it made, HP that
 * was lost before is not counted again, and the hand is dealt for all of this.
 */
function fitBattle(battle: VelinBattle, { identity, run, member, terms }: Start): void {
  applyMemberResourcesToBattle(battle, member, member.guest ? 0 : getEntryBonusRatio(identity, run), run);
  // The second half of the buff. `startDuel` has already applied it to the character card before
  // evaluation; this applies it to the battle made from that card.
  if (terms.bossBuff) applyBossPreparationToBattle(battle, terms.bossBuff);
  scaleEnemyResources(battle, run);
  bossOf(battle)?.start?.(battle);
  if (terms.enemyCarryover) applyEnemyCarryover(battle, terms.enemyCarryover);
  if (terms.playerCombatCarryover) applyPlayerCombatCarryover(battle, terms.playerCombatCarryover);
  // The baseline is the HP after scaling, boss start and carryover. If an enemy of 1000 HP comes
  // in with 600, tracking starts at 600, and the missing 400 are not taken for damage of this
  // battle.
  battle.activityContext.lastTrackedEnemyHp = Math.max(0, battle.resourceState.p2.hp);
  nightPorts.duel.refreshBattle(battle);
}

function recordBattle(
  battle: VelinBattle,
  { run, node, encounterId, encounter, member, terms }: Start,
): void {
  // Unlike the context, the record keeps both carryovers and the guest's catalog entry, because
  // `resumeActiveEncounter` spreads it into the options of a new start. `forcedActor` is stored as
  // `forcedActorId`; a restart forces `actorId` instead, so the same member fights again.
  const { forcedActor, ...kept } = terms;
  run.activeEncounter = {
    ...copyJson(kept),
    encounterId,
    nodeId: node.id,
    actorId: member.id,
    forcedActorId: forcedActor,
    disableFateHandoff: battle.activityContext.disableFateHandoff,
    historyRewrite: copyJson(run.historyRewrite),
    startedAt: nowIso(),
  };
  // The due battle has now become the active one. Both changes go into the one `saveRun` that
  // follows, so the handoff cannot fall due a second time. A handoff waiting at another node is
  // left alone.
  if (run.pendingFateHandoff?.nodeId === node.id) run.pendingFateHandoff = null;
  const buff = terms.bossBuff ? `，战前强化为「${terms.bossBuff.label}」` : '';
  run.message = `${member.name}正在迎战「${encounter.label}」${buff}。可返回事件树查看队伍状态，再从当前节点继续战斗。`;
}
