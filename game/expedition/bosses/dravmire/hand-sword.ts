// The sword with a hand for a hilt. It is a unit of its own: it guards its master, and hunts without him.
import { clamp } from '../../../base/numbers.ts';
import { isDuelUnitAlive } from '../../../duel/resources/battlefield.ts';
import { applyDuelSummonAction } from '../../../duel/summons/summoning.ts';
import { getDuelActionTurnNumber } from '../../../duel/turns.ts';
import type { BattlefieldUnit, DuelAction, DuelBattle } from '../../../duel/types.ts';
import { type DravmireMechanic, HAND_SWORD_NAME } from './mechanic.ts';

/** Also when it is broken. */
export function getDravmireHandSword({ battlefieldUnits = [] }: DuelBattle): BattlefieldUnit | undefined {
  return battlefieldUnits.find(({ unitStats }) => unitStats.dravmireHandSword);
}

export function findLiveHandSword(battle: DuelBattle): BattlefieldUnit | undefined {
  const sword = getDravmireHandSword(battle);
  return sword && isDuelUnitAlive(sword) ? sword : undefined;
}

export function getDravmireCursedToolHpRatio(battle: DuelBattle): number {
  const sword = getDravmireHandSword(battle);
  return sword ? clamp(sword.hp / Math.max(1, sword.maxHp), 0, 1) : 0;
}

/** The duel compares the mark with its own turn, which does not count the earlier battles of the fight. */
export function suppressHandSword(battle: DuelBattle): void {
  const sword = getDravmireHandSword(battle);
  if (sword) sword.dravmireSuppressedRound = getDuelActionTurnNumber(battle);
}

/** It is as tough as a share of its master, and strikes for a share of its prey. */
export function releaseHandSword(battle: DuelBattle, tool: DravmireMechanic['cursedTool']): void {
  const { p1: player, p2: boss } = battle.resourceState;
  const hp = Math.max(1, Math.round(boss.maxHp * tool.maxHpBossRatio));
  const release: DuelAction = {
    id: 'dravmire_hand_sword_release',
    actionId: 'dravmire_hand_sword_release',
    cardId: 'card_dravmire_hand_sword_release',
    label: `${HAND_SWORD_NAME}·离手`,
    cardType: 'summon',
    tags: ['miracles', '菲利安德拉米', '咒具', '手形刀柄'],
    summonSpec: {
      unitCardId: 'card_dravmire_hand_sword_unit',
      unitName: HAND_SWORD_NAME,
      control: 'player_controlled',
      placement: 'battlefield',
      zoneLabel: '战场咒具',
      maintenanceCeCost: 0,
      durationRounds: 0,
    },
    unitStats: {
      dravmireHandSword: true,
      maxHp: hp,
      currentHp: hp,
      damage: Math.max(1, Math.round(player.maxHp * tool.damagePlayerMaxHpRatio)),
      damageType: 'cursed_tool_melee',
      actionsPerRound: 1,
      unitKind: 'cursed_tool_object',
      battlefieldObjectType: 'cursed_tool',
      tags: ['咒具', HAND_SWORD_NAME, 'dravmire_hand_sword'],
      attackProfile: {
        attackType: 'cursed_tool_pursuit',
        accuracyProfile: 'melee',
        hitRateModifier: 0,
        deterministicHit: tool.deterministicHit,
      },
    },
    guardRules: { protectOwner: true, interceptsOpponentAttacks: true, priority: tool.guardPriority },
    targetingRules: { selectionMode: 'dravmire_hand_sword_pursuit', allowUnitInterception: false },
  };
  applyDuelSummonAction(release, boss, battle);
}
