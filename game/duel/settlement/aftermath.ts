// What follows from the blow: for the techniques, for the opponent whom it touched, and for its player.
import { roundStored } from '../../base/numbers.ts';
import { applyDirectBattleCounterOperations } from '../actions/counter-operations.ts';
import { applyDuelHpHealingToTarget } from '../damage/hp.ts';
import { characterTarget } from '../damage/targets.ts';
import { file, type Strike } from '../play.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { changeStability } from '../resources/resource.ts';
import { upsertDuelStatusEffect } from '../statuses.ts';
import { applyDuelLifeDrainAfterDamage, LIFE_DRAINED_STATUS_ID } from '../techniques/life-drain.ts';
import { resolveTechniquesAfterDamage, weighBlow } from '../techniques/orders.ts';
import { loadDomain, putStatuses } from './own-effects.ts';

/** What is measured by the HP that the blow took. */
export function weighLanding(play: Strike): undefined {
  const { action, actor, opponent, battle, blow, records } = play;
  const { damageTarget, damageApplication, reverseCursedTechniqueOutput: output } = records;
  // Healing output turned on the opponent counts as no HP taken, unless it kills outright. A blow
  // that was never applied counts 0 as well.
  const taken = output && !output.instantKill ? 0 : (damageApplication?.applied ?? 0);
  // An atomic area credits nothing to the opponent by this path; any other blow credits the share
  // that reached a character.
  const ofArea = blow.area?.kind === 'atomic' ? 0 : (damageApplication?.characterApplied ?? 0);
  // If a unit was the target and lost 30, `byAll` is 30, but `byOpponent` holds only the
  // character's share.
  weighBlow(play, { byAll: taken, byOpponent: damageTarget?.type === 'character' ? taken : ofArea });

  const drain = applyDuelLifeDrainAfterDamage(
    action,
    actor,
    opponent,
    damageTarget,
    damageApplication,
    battle,
  );
  // `applyContactEffects` looks up this record, so the drain must be settled before
  // `touchOpponent` runs.
  file(play, 'lifeDrain', drain);
  // Added to the sum, not set: `healActor` adds the card's own healing to the same field.
  if (drain) play.healed = roundStored(play.healed + drain.hpRestored, 1);
}

/** A unit that took the blow keeps off all but the loss of cursed energy. A graze only shakes. */
export function touchOpponent(play: Strike): undefined {
  const { opponent, blow, evasion, records } = play;
  // Stands before the check for a unit, because this loss reaches the opponent in either case.
  // Cursed energy stops at 0.
  opponent.ce = Math.max(0, opponent.ce - blow.ceDamage);
  if (records.damageTarget?.type === 'unit') return;
  if (!evasion.evaded) applyContactEffects(play);
  // `shock` is a positive fraction, hence the minus: 0.12 takes 12 points of a hundred.
  changeStability(opponent, -blow.shock);
}

export function healActor(play: Strike): undefined {
  const { actor, battle, blow } = play;
  // The test for output is needed although `addSpecialBlows` clears its healing, since the late
  // shaping runs after that and may set it again.
  if (blow.isOutput || blow.healing <= 0 || actor.maxHp <= 0) return;
  // A card does not raise an actor who has already fallen. The flag is set only where there was
  // healing to withhold.
  if (isDuelResourceDefeated(actor, battle)) {
    play.records.healingBlockedByDefeat = true;
    return;
  }
  // Counts what was really applied, which is what the result should report, not what the card
  // offered.
  const { applied } = applyDuelHpHealingToTarget(characterTarget(actor), blow.healing);
  play.healed = roundStored(play.healed + applied, 1);
}

export function resolveTechniques(play: Strike): undefined {
  const { action, actor, opponent, battle, actorContext, packet: directResolution } = play;
  const landed = { action, actor, opponent, battle, actorContext, directResolution };
  // Merged into the records: an answer under a key already there replaces it.
  Object.assign(play.records, resolveTechniquesAfterDamage(landed));
}

function applyContactEffects(play: Strike): void {
  const { actor, opponent, battle, effects, tactic, records } = play;
  if (play.blow.isFlash) {
    const label = actor.characterCardProfile.isZeroCe ? '极限打击冲击' : '黑闪冲击';
    // Pushed, not upserted, so a shock from an earlier flash stays beside the new one.
    opponent.statusEffects.push({ id: 'blackFlashShock', label, rounds: 1, value: 1 });
  }
  const counted = applyDirectBattleCounterOperations(effects.opponentCounterOperations, battle, opponent);
  // Keeps the actor's own counters if some are recorded already, and replaces only the opponent's
  // list.
  if (counted.length > 0)
    records.directCounters = { self: records.directCounters?.self ?? [], opponent: counted };

  // The tactic scales the load: 10 at a scale of 1.2 becomes 12. The stability change below is not
  // scaled, and carries its own sign.
  loadDomain(play, opponent, (effects.opponentDomainLoadDelta ?? 0) * tactic.domainPressureScale);
  changeStability(opponent, effects.opponentStabilityDelta ?? 0);
  const { opponentRegenInterference: value } = effects;
  if (value)
    upsertDuelStatusEffect(
      opponent,
      { id: 'ceRegenInterference', label: '咒力回流受扰', rounds: 1, value },
      battle,
    );

  // Only a drain that was tried and did not trigger counts as failed; a card without one has no
  // record. After a failure the drained status is withheld, while the card's other statuses still
  // land.
  const drainFailed = records.lifeDrain?.triggered === false;
  const statuses = effects.opponentStatuses?.filter(
    ({ id }) => !drainFailed || id !== LIFE_DRAINED_STATUS_ID,
  );
  putStatuses(opponent, statuses, battle);
}
