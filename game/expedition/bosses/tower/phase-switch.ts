// The ritual is complete, and 戈瓦什 takes the grandson's place: in the same battle, and in the same round.
import { distinct } from '../../../base/lists.ts';
import { dropSelectedCards, emptyHands } from '../../../duel/field/hands.ts';
import { deriveDuelResourcesFromProfile } from '../../../duel/resources/derivation.ts';
import { DUEL_SIDES, type DuelCharacterCard } from '../../../duel/types.ts';
import { createEnemyCard, type EnemyOrder, generateEnemyCard } from '../../battle/enemy-card.ts';
import { findRunOfBattle, recordSecondPhase } from '../../battle/objectives.ts';
import { putStagePressure } from '../../battle/resources.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { nightConfig } from '../../night.ts';
import { nightPorts } from '../../ports.ts';
import { synchronizeRunStage } from '../../run/stage-sync.ts';
import { getStageDangerSnapshot } from '../../run/stages.ts';
import type { VelinRun } from '../../types.ts';
import { dealTacticCards } from '../contract/tactics.ts';
import { TOWER_DECK } from './cards.ts';
import { takeCursedEnergy } from './hunt.ts';
import type { RitualScene } from './scene.ts';
import { blankTowerTurn } from './state.ts';

export function createSeanceEnemyCard(order: EnemyOrder): DuelCharacterCard {
  const called =
    order.phase === 1
      ? { technique: '降灵术' }
      : { technique: '天与咒缚', specialHandTags: ['zero_ce_heavenly_restriction'] };
  return generateEnemyCard({ ...order, encounter: { ...order.encounter, ...called } });
}

/** The meters of the ritual stay as they are, and those of the hunt have not been touched yet. */
export function replaceTailGrannyWithGorvash({ battle, state }: RitualScene): void {
  const stored = findRunOfBattle(battle);
  bringGorvash(battle, stored?.run);
  Object.assign(battle.activityContext, { phase: 2, phaseStartRound: battle.round, phaseRoundOffset: 0 });
  Object.assign(state, blankTowerTurn(), { phase: 2, roundPrepared: 0, roundResolved: 0 });
  beginTurnAnew(battle);
  battle.towerPhaseTransitionedThisRound = true;
  battle.actionUiMessage = '皮芙蕾娜喊出了那个名字。戈瓦什的肉体信息覆盖孙的身体，并开始反过来压制依代灵魂。';

  if (!stored?.run.activeEncounter) return;
  // What a handoff brought along is the grandson's. A reload would lay his wounds and his phase on 戈瓦什.
  stored.run.activeEncounter.enemyCarryover = null;
  recordSecondPhase(battle, stored);
}

/** He enters unhurt, on the stage's plain numbers. */
function bringGorvash(battle: VelinBattle, run: VelinRun | undefined): void {
  const config = nightConfig();
  const stage = run ? synchronizeRunStage(run) : getStageDangerSnapshot(config, 'tower');
  const card = createEnemyCard(battle.activityContext.encounterId, run ?? { crisis: 1 }, 2);
  const profile = nightPorts.duel.evaluate(card);
  const gorvash = deriveDuelResourcesFromProfile(profile, card, 'right');
  const { boss } = config.expeditionDesign.enemyArchetypeMultipliers;
  gorvash.maxHp = Math.max(1, Math.round(stage.enemyBaseHp * boss.hp));
  gorvash.hp = gorvash.maxHp;
  takeCursedEnergy(gorvash);
  putStagePressure(gorvash, stage.danger, stage.enemyOutgoingScale);

  battle.right = {
    ...profile,
    flags: distinct([...profile.flags, 'zeroCE']),
    raw: { ...profile.raw, cursedEnergyScore: 0 },
  };
  battle.resourceState.p2 = gorvash;
  battle.activityContext.initialEnemyHp = gorvash.maxHp;
}

/** The player keeps his own cards. The other hands are marked as never dealt, or the first rush would be empty. */
function beginTurnAnew(battle: VelinBattle): void {
  battle.actionChoices = [...battle.handState.left.cards];
  dealTacticCards(battle, TOWER_DECK, []);
  emptyHands(battle, 'right', 0);
  for (const side of DUEL_SIDES) dropSelectedCards(battle, side, () => true);
  battle.actionRound = 0;
  battle.otherSideActionRound = 0;
  battle.pendingAction = null;
}
