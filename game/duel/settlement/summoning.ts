// The unit that a card brings: an ordinary summon, or the unattuned general, to whom its summoner hands the fight.
import { isRecord } from '../../base/json.ts';
import { isBlimmerathTuningRitualAction } from '../actions/summon-kinds.ts';
import { getBlimmerathProxyState } from '../damage/proxy.ts';
import {
  buildRuntimeUnitFromHandInjection,
  getDuelCharacterV2RuntimeProfile,
} from '../field/hand-injections.ts';
import { markUnattunedGeneralSummoned } from '../field/once-summons.ts';
import { getDuelBattlefieldUnits } from '../field/units.ts';
import { file, type Play } from '../play.ts';
import { removeStatus } from '../statuses.ts';
import { applyDuelSummonAction } from '../summons/summoning.ts';
import { turnOf } from '../turns.ts';
import type { BattlefieldUnit, RitualReport, SummonReport, SummonResult } from '../types.ts';

const STANDS_IN = '夸德里韦 布丽默拉 代打中';
const SUBSTITUTE = { id: 'blimmerathSubstitute', label: STANDS_IN, rounds: 999, value: 1 };

export function summon(play: Play): undefined {
  const { action, actor, battle } = play;
  if (isBlimmerathTuningRitualAction(action)) file(play, 'blimmerathProxy', performRitual(play));
  else {
    const summoned = applyDuelSummonAction(action, actor, battle);
    if (summoned) file(play, 'summon', describeSummon(summoned));
  }
}

/** A second ritual beside a living general is paid for, and does nothing. */
function performRitual(play: Play): RitualReport {
  const { action, actor, battle } = play;
  const { side } = actor;
  if (getBlimmerathProxyState(battle, side)) return { active: false, reason: '布丽默拉已经存在于战场' };

  const general = callGeneral(play);
  markUnattunedGeneralSummoned(battle, side, general);
  getDuelBattlefieldUnits(battle).push(general);

  actor.hp = 1;
  removeStatus(actor, SUBSTITUTE.id);
  const written = getDuelCharacterV2RuntimeProfile('blimmerathProxy')?.statusEffect;
  actor.statusEffects.push({ ...SUBSTITUTE, ...(isRecord(written) && written) });
  battle.actionUiMessage = STANDS_IN;
  battle.blimmerathProxy ??= {};
  battle.blimmerathProxy[side] = {
    active: true,
    side,
    unitId: general.id,
    startedRound: turnOf(battle),
    ritualActionId: action.id,
    attackMemory: {},
  };
  return { active: true, side, unitId: general.id, name: general.name };
}

function callGeneral({ action, actor: { side }, battle }: Play): BattlefieldUnit {
  return buildRuntimeUnitFromHandInjection('blimmerath_unattuned_unit', {
    id: `blimmerath_unsubdued_${side}_${turnOf(battle)}`,
    cardId: 'card_unit_blimmerath_unattuned',
    actionId: 'unit_blimmerath_unattuned',
    name: '夸德里韦 布丽默拉',
    label: '夸德里韦 布丽默拉（未调幅）',
    side: 'neutral',
    ownerSide: side,
    controllerSide: 'neutral',
    control: 'neutral_berserk',
    placement: 'battlefield',
    tags: ['布丽默拉', '狂暴', '适应'],
    active: true,
    spawnedBy: action.id,
    spawnedRound: turnOf(battle),
    durationRounds: 0,
    expiresAfterRound: 0,
  });
}

function describeSummon({ unit, maintenanceCard, grantedHandCards }: SummonResult): SummonReport {
  const { id: unitId, name: unitName, side, ownerSide, control, hp, maxHp, damage } = unit;
  return {
    unitId,
    unitName,
    side,
    ownerSide,
    control,
    hp,
    maxHp,
    damage,
    maintenanceActionId: maintenanceCard?.id ?? '',
    grantedHandCards: grantedHandCards.map(({ id }) => id),
  };
}
