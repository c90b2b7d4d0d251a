// What a card promises: its numbers as they would be settled if it was played now, and as its damage the HP that it
// takes from this opponent when it hits and he has no guard up.
import { compileDamage } from '../atomic-runtime/compile.ts';
import type { DuelCardFinalPreview } from '../cards/numbers/final-numbers.ts';
import { applyActionPatch } from '../constitutions/hooks.ts';
import { prepareForPlay } from '../gates/patch-chain.ts';
import type { PaidPlay } from '../play.ts';
import { askScenarios } from '../scenario.ts';
import { getDuelSideResources } from '../sides.ts';
import { letTechniquesAct } from '../techniques/orders.ts';
import type { DuelAction, DuelBattle, DuelSide } from '../types.ts';
import { patch } from './admission.ts';
import { addSpecialBlows, beginStrike } from './blow.ts';
import { putStatuses } from './own-effects.ts';
import { compile, pay } from './payment.ts';
import { getAttackScale } from './scaling.ts';
import { beginPlay } from './settle.ts';
import { castShadow } from './shadow.ts';
import { settlePayment } from './spending.ts';

export function forecastCard(card: DuelAction, side: DuelSide, battle: DuelBattle): DuelCardFinalPreview {
  const shadow = castShadow(battle);
  const { actor, opponent } = getDuelSideResources(shadow, side);
  if (askScenarios((scenario) => scenario.hidesBody?.(battle, opponent)))
    opponent.characterCardProfile = { ...opponent.characterCardProfile, baseStats: {} };

  const prepared = applyActionPatch(prepareForPlay(card, actor, shadow), actor);
  const play = beginPlay(prepared, actor, opponent, shadow);
  patch(play);
  const compiled = compile(play, compileDamage);
  if ('blocked' in compiled) throw new Error(compiled.reason);

  const paid = pay(play, compiled);
  settlePayment(paid);
  takeOwnEffects(paid);
  const strike = beginStrike(paid);
  addSpecialBlows(strike);
  const damage = strike.blow.damage * getAttackScale(strike);
  return Object.assign(paid.preview, { finalDamage: Math.round(damage) });
}

/** Those that count for the card's own blow. */
function takeOwnEffects(play: PaidPlay): void {
  const { actor, battle, effects } = play;
  if (effects.activateDomain) actor.domain.active = true;
  if (effects.releaseDomain) actor.domain.active = false;
  putStatuses(actor, effects.selfStatuses, battle);
  letTechniquesAct('late', play);
}
