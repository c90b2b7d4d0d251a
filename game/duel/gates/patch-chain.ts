// What becomes of a card on its way from the print to the blow. The printed card never changes. In a hand it shows its
// numbers as its holder's stocks bend them now. By the time it is played the stocks and the turn's plan have changed,
// and no patch may count twice: so it keeps its own numbers beside the shown ones, and starts again from those.

import { pickFields } from '../../base/json.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { ensureCustomAtomicActionTransforms } from '../atomic-runtime/transforms.ts';
import { copyCard, restoreFields } from '../card-record.ts';
import { stripCurseSpiritSummonEntryDamage } from '../field/once-summons.ts';
import { getSixEyesRuntimeAction } from '../field/six-eyes.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { patchByTechniques, prepareByTechniques } from '../techniques/orders.ts';
import {
  type ActualCosts,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type HeldCard,
  otherSide,
  type PlayedCard,
} from '../types.ts';

// In a hand

/** All that the patches write which are only shown, markers included. */
const SHOWN_FIELDS = [
  'effect',
  'effects',
  'damage',
  'block',
  'healing',
  'ceDamage',
  'stabilityDamage',
  'domainPressure',
  'hitRateModifier',
  'blockIgnoreRatio',
  'blackBirdRuntime',
  'projectionRuntime',
] as const;

export type ShownField = (typeof SHOWN_FIELDS)[number];

/** The card as the pool has it, and every hand that is dealt from there. */
export function showToHolder(
  card: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): HeldCard {
  const own = patchByTechniques('lasting', withOwnNumbers(card), actor, opponent, battle);
  const shown = patchByTechniques('shown', own, actor, opponent, battle);
  return shown === own ? own : copyCard(shown, { unpatched: pickFields(own, SHOWN_FIELDS) });
}

/** For the gate, and the end of every longer chain. It may be run on its own result: nothing counts twice. */
export function fitToHolder(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource | null,
  battle: DuelBattle,
): HeldCard {
  return getSixEyesRuntimeAction(ensureCustomAtomicActionTransforms(action, actor, opponent, battle), actor);
}

/** For a look at its numbers. A card that is patched already is not changed twice. */
export function fitForPreview(action: HeldCard, actor: DuelResource, battle: DuelBattle): HeldCard {
  const opponent = getDuelResourcePair(battle, otherSide(actor.side));
  const patched = patchByTechniques('preview', action, actor, opponent, battle);
  return stripCurseSpiritSummonEntryDamage(fitToHolder(patched, actor, null, battle));
}

// When it is played. What comes out is for that moment only, and is never kept in a pool or a hand.

/**
 * The first thing that settlement and priming do to a card. The shown numbers go before it is prepared: a player's card
 * lies in the pool as it was written, and its own numbers know nothing of what the preparation adds. What the hand has
 * added, such as a target, stays.
 */
export function prepareForPlay(held: HeldCard, actor: DuelResource, battle: DuelBattle): PlayedCard {
  const own = prepareDirectBattleCardRuntimeAction(withOwnNumbers(held));
  return prepareByTechniques(own, actor, battle);
}

/** Of a prepared card whose turn will come. */
export function getDuelDefensePrimeRuntimeAction(
  card: PlayedCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PlayedCard {
  return fitToHolder(patchByTechniques('play', card, actor, opponent, battle), actor, opponent, battle);
}

/** The same when it has come. It is done again for a blood card once it is known what was really paid. */
export function patchForSettlement(
  card: PlayedCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  paid?: ActualCosts,
): PlayedCard {
  const patched = patchByTechniques('play', card, actor, opponent, battle, paid);
  return stripCurseSpiritSummonEntryDamage(fitToHolder(patched, actor, opponent, battle));
}

/** Compiling starts again from the untransformed card, which takes back what the chain did last. */
export function refitCompiled(card: PlayedCard, actor: DuelResource): PlayedCard {
  return stripCurseSpiritSummonEntryDamage(getSixEyesRuntimeAction(card, actor));
}

function withOwnNumbers(card: HeldCard): HeldCard {
  return card.unpatched ? restoreFields(card, [...SHOWN_FIELDS, 'unpatched'], card.unpatched) : card;
}
