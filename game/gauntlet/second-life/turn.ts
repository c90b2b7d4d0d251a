// One turn of the second life: the attack is announced, the player may answer it, and the answer blunts it.
import { ownEntry } from '../../base/json.ts';
import { toSelectedHandEntry } from '../../duel/hand/play/picks.ts';
import { getDuelActionEntry } from '../../duel/hand-card.ts';
import { recordDuelResourceChange } from '../../duel/resources/log.ts';
import { isWithoutCe } from '../../duel/resources/resource.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import type {
  HandCard,
  KarveltSecondLifeIntent,
  PlayedCard,
  RoundCards,
  SelectedHandEntry,
} from '../../duel/types.ts';
import { SLASH_GUARD } from '../boss.ts';
import type { GauntletBattle } from '../challenge.ts';
import { page } from '../page-port.ts';
import {
  BOUND_WORLD_SLASH,
  buildKarveltSecondLifeBossAction,
  chooseKarveltSecondLifeIntentId,
} from './attacks.ts';
import { handOutCounters, isCounterCard } from './counter-cards.ts';
import { KARVELT_SECOND_LIFE_INTENT_CONFIG, type KarveltIntentConfig } from './intents.ts';

/** Asked at every refresh of the hand. It speaks once a turn, and hands out the counter whenever that is missing. */
export function prepareKarveltSecondLifeTelegraphForPlayerTurn(battle: GauntletBattle): void {
  const intent = findIntentOfTurn(battle) ?? announceIntent(battle);
  // The attack is rebuilt from the stored intent, not chosen again, so the counter belongs to what
  // was announced.
  if (intent) handOutCounters(battle, buildKarveltSecondLifeBossAction(intent.actionId, battle), intent);
}

/**
 * An old intent is not cleared; it stops counting once the turn moves on. One stored in turn 6
 * gives undefined in turn 7.
 */
export function findIntentOfTurn(battle: GauntletBattle): KarveltSecondLifeIntent | undefined {
  const intent = battle.karveltGauntlet.secondLifeIntent;
  return intent?.turn === getDuelActionTurnNumber(battle) ? intent : undefined;
}

/** Whoever has cursed energy may answer it, whatever his style. */
export function answersAnnouncedAttack(battle: GauntletBattle, card: HandCard): boolean {
  return (
    findIntentOfTurn(battle)?.counterId === getDuelActionEntry(card).id &&
    !isWithoutCe(battle.resourceState.p1)
  );
}

export function getKarveltSecondLifeBossSelections(battle: GauntletBattle): SelectedHandEntry[] {
  // While a proxy fights for the player no hand is laid out, and so nothing has been announced.
  if (!findIntentOfTurn(battle)) prepareKarveltSecondLifeTelegraphForPlayerTurn(battle);
  // The announced attack goes before a fresh choice, which could differ by now. If the World Slash
  // was announced in turn 4 and `boundWorldSlashLastRound` has since become 4, choosing again
  // would give the dismantle. The choice is made here only if nothing could be announced.
  const intentId = findIntentOfTurn(battle)?.actionId ?? chooseKarveltSecondLifeIntentId(battle);
  const attack = buildKarveltSecondLifeBossAction(intentId, battle);
  return [
    { ...toSelectedHandEntry(attack, battle.resourceState.p2, battle), source: 'karvelt-second-life-script' },
  ];
}

export function applyKarveltSecondLifeCounterToBossActions(
  battle: GauntletBattle,
  { left, right }: RoundCards,
): SelectedHandEntry[] {
  const gauntlet = battle.karveltGauntlet;
  const answered = findAnsweredIntent(battle, left);
  if (!answered) return right;
  // An answered World Slash counts as spent. Its turn is noted so that
  // chooseKarveltSecondLifeIntentId keeps the gap before the next one.
  if (gauntlet.secondLifeIntent?.actionId === BOUND_WORLD_SLASH) {
    gauntlet.boundWorldSlashLastRound = getDuelActionTurnNumber(battle);
    gauntlet.boundWorldSlashUsed = true;
  }
  // The entries and their actions are copied, so the boss's original selections keep their full
  // strength.
  return right.map((entry) => ({ ...entry, action: blunt(entry.action, answered) }));
}

/** Who answers a slash finds the boss's guard lower, for that one hand. */
export function withKarveltCounterDefenseWindow<Result>(
  battle: GauntletBattle,
  picks: readonly SelectedHandEntry[],
  play: () => Result,
): Result {
  // Only the two slashes have a reduction in their config. With the furnace or the World Slash the
  // hand is played with the guard as it is.
  const reduction = findAnsweredIntent(battle, picks)?.defenseReductionOnCounter;
  const findGuard = () => battle.resourceState.p2.statusEffects.find(({ id }) => id === SLASH_GUARD);
  const guard = findGuard();
  if (!reduction || !guard?.value) return play();
  const { value } = guard;
  // A guard of 0.5 against a reduction of 0.2 stands at 0.4 during the play.
  guard.value = value * (1 - reduction);
  guard.karveltCounterDefenseWindow = true;
  // The guard is restored even if the play throws. `play` has to finish its work before it
  // returns: were it to return a promise, the guard would be back up before that settles.
  try {
    return play();
  } finally {
    // A card may have put a copy in the status's place.
    const lowered = findGuard() ?? guard;
    // The value from before the play is written back, so a change made to it during the play does
    // not last.
    lowered.value = value;
    delete lowered.karveltCounterDefenseWindow;
  }
}

function announceIntent(battle: GauntletBattle): KarveltSecondLifeIntent | undefined {
  const gauntlet = battle.karveltGauntlet;
  const turn = getDuelActionTurnNumber(battle);
  const actionId = chooseKarveltSecondLifeIntentId(battle);
  // An attack without an entry is not announced: no intent is stored, and the callers have to do
  // without one.
  const config = ownEntry(KARVELT_SECOND_LIFE_INTENT_CONFIG, actionId);
  if (!config) return undefined;
  const { key, label, notice, counterId, counterLabel } = config;
  gauntlet.secondLifeIntent = { turn, actionId, key, label, notice, counterId, counterLabel };
  battle.actionUiMessage = notice;
  // The page and the log hear of it once per turn, even if the intent has to be stored again
  // within that turn.
  if (gauntlet.lastTelegraphNoticeRound !== turn) {
    gauntlet.lastTelegraphNoticeRound = turn;
    page.tell('telegraph', notice);
    recordDuelResourceChange(battle, {
      side: 'right',
      title: '摩沃恩术式预兆',
      detail: notice,
      type: 'system',
      delta: { karveltSecondLifeIntent: actionId },
    });
  }
  return gauntlet.secondLifeIntent;
}

function findAnsweredIntent(
  { karveltGauntlet: { secondLifeIntent } }: GauntletBattle,
  picks: readonly SelectedHandEntry[],
): KarveltIntentConfig | undefined {
  // The stored intent holds just the texts and ids; the scale, the hit rate and the defence
  // reduction have to come from the config. The turn is not compared here, so the intent must
  // already be that of the current turn.
  const config = secondLifeIntent && ownEntry(KARVELT_SECOND_LIFE_INTENT_CONFIG, secondLifeIntent.actionId);
  return config && picks.some((pick) => isCounterCard(pick, config)) ? config : undefined;
}

function blunt(attack: PlayedCard, config: KarveltIntentConfig): PlayedCard {
  const { counterLabel, damageScaleOnCounter: damageScale, forcedHitRateOnCounter: hitRate } = config;
  const blunted = { ...attack, karveltCounteredBy: counterLabel };
  // `damage` itself stays: a dismantle keeps its 118 and carries a scale of 0.2 in its effects.
  if (damageScale !== undefined) blunted.effects = { ...attack.effects, damageScale };
  // Compared with undefined because 0 is a valid rate, and the one that the World Slash gets.
  if (hitRate !== undefined) blunted.karveltForcedHitRate = hitRate;
  // The furnace leaves here with a rate of 0.1 and its full 195 damage.
  if (hitRate !== 0) return blunted;
  // The World Slash carries its instant kill twice, on the action and in its effects, so both have
  // to be switched off. The effects start again from the attack's own, so a `damageScale` set
  // above would be lost; no entry has both a scale and a rate of 0.
  const harmless = { instantKillOnHit: false, karveltImmediateWorldSlash: false };
  return {
    ...blunted,
    damage: 0,
    instantKillOnHit: false,
    effect: { damage: 0 },
    effects: { ...attack.effects, ...harmless },
  };
}
