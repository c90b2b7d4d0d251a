// Playing one card: the only way in which a card changes a battle. The record of the play grows twice on its way,
// when the card is paid for and when it becomes a blow, so no stage can read what is not there yet.

import type { PaidPlay, Play, Stage, Strike } from '../play.ts';
import { findReplacement } from '../techniques/orders.ts';
import type { DuelActionOutcome, DuelBattle, DuelResource, PlayedCard } from '../types.ts';
import { admit, keepHouse, pass, patch } from './admission.ts';
import { healActor, resolveTechniques, touchOpponent, weighLanding } from './aftermath.ts';
import { addSpecialBlows, beginStrike } from './blow.ts';
import { closeBooks, leaveContext, runFollowUps } from './closing.ts';
import { land } from './landing.ts';
import { applyOwnEffects, moveDomains } from './own-effects.ts';
import { compile, pay } from './payment.ts';
import { report } from './report.ts';
import { evade } from './roll.ts';
import { scale } from './scaling.ts';
import { announce, settlePayment, spend } from './spending.ts';
import { summon } from './summoning.ts';

const BEFORE_PAYING: readonly Stage<Play>[] = [admit, playAnother, keepHouse, pass, patch];

const ONCE_PAID: readonly Stage<PaidPlay>[] = [spend, announce, settlePayment, moveDomains, applyOwnEffects];

const STRIKING: readonly Stage<Strike>[] = [
  addSpecialBlows,
  scale,
  evade,
  land,
  weighLanding,
  touchOpponent,
  healActor,
  resolveTechniques,
  summon,
  runFollowUps,
  leaveContext,
  closeBooks,
];

/**
 * Changes the battle in place, and never the card. It asks the hard gates itself, whatever the caller has checked;
 * a shortage of cursed energy is none of them: the actor pays what he has.
 */
export function applyDuelActionEffect(
  action: PlayedCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DuelActionOutcome {
  return settlePlay(beginPlay(action, actor, opponent, battle));
}

export function beginPlay(
  action: PlayedCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): Play {
  return { battle, actor, opponent, card: action, action, mechanisms: [], timers: [], records: {} };
}

/** For whoever wants to see how a card comes to its numbers: it is told of each stage that has run. */
export type StageWatcher = (stage: string, play: Play | PaidPlay | Strike) => void;

export function settlePlay(play: Play, watch?: StageWatcher): DuelActionOutcome {
  const ended = run(BEFORE_PAYING, play, watch);
  if (ended) return ended;
  const compiled = compile(play);
  if ('blocked' in compiled) return compiled;
  const paid = pay(play, compiled);
  watch?.(pay.name, paid);
  return run(ONCE_PAID, paid, watch) ?? strike(beginStrike(paid), watch);
}

function strike(play: Strike, watch: StageWatcher | undefined): DuelActionOutcome {
  watch?.(beginStrike.name, play);
  return run(STRIKING, play, watch) ?? report(play);
}

function run<Known extends Play>(
  stages: readonly Stage<Known>[],
  play: Known,
  watch: StageWatcher | undefined,
): DuelActionOutcome | undefined {
  for (const stage of stages) {
    const outcome = stage(play);
    watch?.(stage.name, play);
    if (outcome) return outcome;
  }
  return undefined;
}

/** Some cards play another in their place, from the start. With nothing to play there, they play as themselves. */
function playAnother({ action, actor, opponent, battle }: Play): DuelActionOutcome | undefined {
  const replacement = findReplacement(action, actor, battle);
  if (!replacement) return undefined;
  const outcome = applyDuelActionEffect(replacement.card, actor, opponent, battle);
  return { ...outcome, ...replacement.tell() };
}
