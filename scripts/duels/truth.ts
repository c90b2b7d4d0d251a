// What the game tells must be what happens: each card deals what its face shows, and the log accounts for all HP.
import { roundTo, sum } from '../../game/base/numbers.ts';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { getDuelHandCardViewModel } from '../../game/duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../game/duel/hand/cards/shown-attack.ts';
import type { DuelScenario } from '../../game/duel/scenario.ts';
import { getDuelSideResources, isBlimmerathProxyActive } from '../../game/duel/sides.ts';
import {
  type DuelActionContext,
  type DuelActionResult,
  type DuelBattle,
  type DuelResourceLogEntry,
  type DuelSide,
  otherSide,
  type SelectedHandEntry,
} from '../../game/duel/types.ts';

/** Several amounts of one decimal, each rounded. */
const ROUNDING = 1.01;
/** A scale is told with four decimals, which shows in the blows that players write. */
const SCALE_ROUNDING = 2e-4;

/** Throws at the first untruth. `afterPress` looks back on a round, the scenario on each card. */
export function watchTruth(): { scenario: DuelScenario; afterPress: (battle: DuelBattle) => void } {
  let start = { left: 0, right: 0, entries: 0 };
  let coming: { id: string; face: number; hp: number } | undefined;
  const readFace = (battle: DuelBattle, side: DuelSide, card: SelectedHandEntry | undefined): void => {
    const { actor, opponent } = getDuelSideResources(battle, side);
    coming = card && {
      id: card.action.id,
      hp: actor.hp + opponent.hp,
      face: getDuelCompactAttackValue(getDuelHandCardViewModel(card, actor, opponent, battle), card.action),
    };
  };

  const scenario: DuelScenario = {
    replaceRound({ resourceState: { p1, p2, resourceLog } }) {
      start = { left: p1.hp, right: p2.hp, entries: resourceLog.length };
      return undefined;
    },
    aroundHand(battle, { side, cards }, play) {
      readFace(battle, side, cards[0]);
      return play();
    },
    recordHit(action, actor, opponent, result, battle) {
      const label = getActionLabel(action);
      // Whom a summoned general fights for cannot fall meanwhile.
      if (actor.hp - result.actorHp <= 0 && !isBlimmerathProxyActive(battle, actor.side))
        throw new Error(`${actor.name} had fallen, and played ${label}.`);
      // Another card may have been played in its place, and a timer that was due may have changed it.
      const hp = actor.hp - result.actorHp + opponent.hp - result.opponentHp;
      if (coming?.id === action.id && Math.abs(coming.hp - hp) < 1) checkFace(label, coming.face, result);
      checkGuards(label, result, battle.actionContext?.[opponent.side]);
      readFace(battle, actor.side, battle.pendingHandActions[actor.side]?.[1]);
    },
  };

  const afterPress = ({ resourceState: { p1, p2, resourceLog } }: DuelBattle): void => {
    const fresh = resourceLog.slice(0, resourceLog.length - start.entries);
    for (const { side, name, hp } of [p1, p2]) {
      const told = sum(fresh.map((entry) => readHpChange(entry, side)));
      const change = hp - start[side];
      // A miracle is told behind the blow that it has undone.
      const undone = sum(
        fresh.map((entry) => (entry.side === side ? readAmount(entry, 'preventedLethalDamage') : 0)),
      );
      if (Math.abs(change - told) > ROUNDING + undone)
        throw new Error(
          `${name}'s HP changed by ${roundTo(change, 1)}, and the log tells of ${roundTo(told, 1)}.`,
        );
    }
  };
  return { scenario, afterPress };
}

/** Held against what is sent, before any defence. The face of a card that only summons is its unit's. */
function checkFace(label: string, face: number, { damageScale, summon }: DuelActionResult): void {
  const sent = damageScale?.damageBeforeDefenderScale ?? 0;
  if (summon && sent === 0) return;
  if (Math.abs(sent - face) > ROUNDING) throw new Error(`${label} shows ${face}, and strikes with ${sent}.`);
}

/** Neither the guards with a budget nor those without may leave more of a blow than the others alone. */
function checkGuards(
  label: string,
  { damageScale }: DuelActionResult,
  guards: DuelActionContext | undefined,
): void {
  if (!damageScale || !guards || guards.incomingHpScale > 1 || guards.cappedIncomingHpScale > 1) return;
  const { damageBeforeDefenderScale: sent, damageAfterDefenderScale: left } = damageScale;
  const unlimited = guards.incomingHpScale * damageScale.effectiveDefenderCardBlockScale;
  const bare = (sent * damageScale.defenderIncomingHpScale) / unlimited;
  const budget = damageScale.defenderIncomingHpReductionCap ?? 0;
  const limited = bare * (1 - guards.cappedIncomingHpScale);
  const least = Math.min(bare * unlimited, bare - (budget > 0 ? Math.min(limited, budget) : 0));
  if (left > least * (1 + SCALE_ROUNDING) + ROUNDING)
    throw new Error(`A guard made ${label} heavier: ${left} in place of ${roundTo(least, 1)}.`);
}

/** What one entry says of that side's HP. */
function readHpChange(entry: DuelResourceLogEntry, asked: DuelSide): number {
  const { side, delta } = entry;
  const amount = (field: string): number => readAmount(entry, field);
  // The card itself tells of what it has turned into blood, or back.
  const own = delta.bloodConversion ? 0 : amount('hp') + amount('actorHp');
  const theirs = amount('opponentHp') + amount('takenByDomain') - amount('targetHpDamage');
  const bid = amount(`${asked}Investment`);
  return bid + (side === asked ? own : side === otherSide(asked) ? theirs : 0);
}

function readAmount({ delta }: DuelResourceLogEntry, field: string): number {
  return typeof delta[field] === 'number' ? delta[field] : 0;
}
