// What happens at an end check, before it is asked whether the gauntlet is over.
import { formatNumber } from '../base/format.ts';
import { resolveDuelBattleEnd } from '../duel/battle/end-conditions.ts';
import { getDuelBattlefieldUnitsForSide } from '../duel/field/units.ts';
import { recordDuelResourceChange } from '../duel/resources/log.ts';
import type { DuelBattle } from '../duel/types.ts';
import { buildKarveltMorvaneProfile, patchKarveltMorvaneResourceForLife } from './boss.ts';
import { type GauntletBattle, isKarveltRaidBattle } from './challenge.ts';
import { getLostHp, sendInChallenger, takeField } from './field.ts';
import { advanceKarveltRaidPerspective, applyKarveltRaidAllyAssist } from './raid.ts';
import { grantKarveltWorldSlashIfNeeded } from './world-slash.ts';

/** Answers whether somebody new stands on the field. When both sides have fallen, both may. */
export function handleKarveltGauntletTransitions(battle: GauntletBattle): boolean {
  if (battle.resolved) return false;
  const isRaid = isKarveltRaidBattle(battle);
  if (isRaid) applyKarveltRaidAllyAssist(battle);
  grantKarveltWorldSlashIfNeeded(battle);

  const bossRises = battle.resourceState.p2.hp <= 0 && battle.karveltGauntlet.bossLife === 1;
  if (bossRises) transitionKarveltMorvaneSecondLife(battle);
  const relieve = isRaid ? advanceKarveltRaidPerspective : advanceKarveltChallenger;
  const isRelieved = battle.resourceState.p1.hp <= 0 && relieve(battle);
  return bossRises || isRelieved;
}

/** A member of a boss room who has played ahead to an end has neither won nor lost: he waits there for the owner. */
export function isEndHeldForOwner(battle: DuelBattle): boolean {
  return battle.onlineWaitsForOwner === true && resolveDuelBattleEnd(battle).ended;
}

/** Nothing of the first life's resource survives: neither his statuses, nor his CE, nor his domain. */
function transitionKarveltMorvaneSecondLife(battle: GauntletBattle): void {
  const gauntlet = battle.karveltGauntlet;
  gauntlet.bossLife = 2;
  gauntlet.worldSlashGranted = true;
  gauntlet.boundWorldSlashUsed = false;
  gauntlet.pendingBoundWorldSlash = null;
  // The ten shadows are lost with it: nobody steps in front of him any more.
  for (const shikigami of getDuelBattlefieldUnitsForSide(battle, 'right')) shikigami.active = false;
  takeField(battle, 'right', buildKarveltMorvaneProfile(2), (boss) =>
    patchKarveltMorvaneResourceForLife(boss, 2, gauntlet),
  );
  recordDuelResourceChange(battle, {
    side: 'right',
    title: '第二命显现',
    detail: `摩沃恩第一命归零后进入第二命：${formatNumber(battle.resourceState.p2.maxHp)} HP，体术 EX-，咒力总量 SS，失去十影与领域，并获得「束缚世界斩」。`,
    type: 'system',
    delta: { karveltBossLife: 2 },
  });
}

/** The next of the wheel meets the boss as the last one left him. False after the fifth. */
function advanceKarveltChallenger(battle: GauntletBattle): boolean {
  const gauntlet = battle.karveltGauntlet;
  const index = gauntlet.currentIndex + 1;
  const next = gauntlet.roster[index];
  if (!next) return false;

  gauntlet.totalDamageTaken = Math.round(gauntlet.totalDamageTaken + getLostHp(battle.resourceState.p1));
  gauntlet.deaths += 1;
  gauntlet.currentIndex = index;
  const notice = `第 ${index + 1} 位挑战者「${next.name}」上阵`;
  sendInChallenger(battle, next, notice);
  recordDuelResourceChange(battle, {
    side: 'left',
    title: '挑战者更替',
    detail: `${notice}。摩沃恩保留当前状态。`,
    type: 'system',
    delta: { karveltChallengerIndex: index },
  });
  return true;
}
