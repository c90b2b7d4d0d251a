// Who is asked when. Pool, gate, hand, CPU, priming and settlement each put their question to the technique families in
// an order of their own; they walk these lists and name no family.
import type { PaidPlay, Play, Strike } from '../play.ts';
import {
  type ActualCosts,
  type DamageTarget,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type HandCard,
  type HeldCard,
  OPEN,
  type PlayedCard,
  type TechniqueResults,
  type Verdict,
} from '../types.ts';
import { agedFlash } from './aged-flash.ts';
import { amber } from './amber.ts';
import { arsenal } from './arsenal.ts';
import { blackBird } from './black-bird.ts';
import { blood } from './blood.ts';
import { bodyHopping } from './body-hopping.ts';
import { comedian } from './comedian.ts';
import { copyBlade } from './copy-blade.ts';
import { curseStock } from './curse-stock.ts';
import { disasters } from './disasters.ts';
import { domainAction } from './domain-action.ts';
import { extinguishment } from './extinguishment.ts';
import type {
  Announcement,
  AttackFactor,
  LandedCard,
  Replacement,
  TakenHp,
  TechniqueFamily,
  TechniqueRefusal,
} from './family.ts';
import { finisher } from './finisher.ts';
import { gauntletBoss } from './gauntlet-boss.ts';
import { inverse } from './inverse.ts';
import { manifestation } from './manifestation.ts';
import { orbit } from './orbit.ts';
import type { Synergy } from './planning.ts';
import { projection } from './projection.ts';
import { rope } from './rope.ts';
import type { ScoredCard } from './situation.ts';
import { stance } from './stance.ts';
import { starRage } from './star-rage.ts';
import { tactical } from './tactical.ts';
import { tenShadows } from './ten-shadows.ts';
import { tickets } from './tickets.ts';
import { untamedGeneral } from './untamed-general.ts';
import { weaponInventory } from './weapon-inventory.ts';

/** Families that have that step. */
type Order<Step extends keyof TechniqueFamily> = readonly Required<Pick<TechniqueFamily, Step>>[];

/** In the pool, the core cards stand right behind the battle cards, and the granted ones behind the feature hand. */
const CARDS: Record<'core' | 'granted', Order<'cards'>> = {
  core: [blood],
  granted: [gauntletBoss],
};

const COMPLETIONS: Order<'complete'> = [untamedGeneral, manifestation];

/**
 * What the pool's lasting patches do is never taken back: a mass card is played as it was shown, and blood keeps its
 * printed damage itself. What is only shown counts anew when the card is played.
 */
const PATCHES: Record<'lasting' | 'shown' | 'preview' | 'play', Order<'patch'>> = {
  lasting: [blood, starRage],
  shown: [blackBird, projection, disasters, tactical],
  preview: [blood, starRage, blackBird, projection],
  play: [
    ...[blood, starRage, blackBird, projection],
    ...[extinguishment, comedian, stance, disasters, tactical],
  ],
};

/** The gate asks the early ones before the special abilities, then those that count summons, and the rest. */
const GATES: Record<'early' | 'summons' | 'late', Order<'gate'>> = {
  early: [blood],
  summons: [tenShadows, manifestation, curseStock, finisher],
  late: [disasters, tactical, rope, tickets, comedian, stance, starRage, blackBird, projection],
};

const DISCARDS: Order<'discards'> = [tenShadows, curseStock, manifestation, gauntletBoss];
const DEALS: Order<'deal'> = [arsenal];
const MERITS: Order<'merit'> = [extinguishment, tickets, comedian, stance, amber, disasters, tactical];
const SYNERGIES: Order<'synergy'> = [curseStock, tenShadows, gauntletBoss, projection, starRage, blood];
const RESERVATIONS: Order<'reserve'> = [
  blackBird,
  starRage,
  blood,
  rope,
  tickets,
  comedian,
  stance,
  disasters,
  tactical,
];
const PREPARATIONS: Order<'prepare'> = [weaponInventory, orbit];
/** Blood knows what it needs only once the card is patched. */
const RECHECKS: Record<'prepared' | 'patched', Order<'recheck'>> = {
  prepared: [tenShadows, tactical],
  patched: [blood],
};
const REPLACEMENTS: Order<'replace'> = [copyBlade];
const SPENDS: Order<'spend'> = [weaponInventory, rope, tickets, comedian, stance, disasters, tactical];
const PAYMENTS: Order<'settlePayment'> = [blood];
const ANNOUNCEMENTS: Order<'announce'> = [gauntletBoss];
/** Between the two the card changes its player's counters, and announces what befalls him later. */
const ACTS: Record<'early' | 'late', Order<'act'>> = {
  early: [inverse, bodyHopping],
  late: [arsenal, amber],
};
/** Between the two the blow may become a black flash or positive energy, which is open to everybody. */
const BLOWS: Record<'early' | 'late', Order<'shapeBlow'>> = {
  early: [projection, amber, agedFlash, finisher],
  late: [gauntletBoss, tenShadows],
};
const STRENGTHS: Order<'strengthen'> = [manifestation];
const DEFERRED_GAINS: Order<'deferredGain'> = [disasters, tactical];
const PARRIES: Order<'parry'> = [untamedGeneral, inverse];
const MEETINGS: Order<'meetTarget'> = [agedFlash];
const WEIGHINGS: Order<'weighBlow'> = [finisher, agedFlash, gauntletBoss, projection];
const AFTER_DAMAGE: Order<'afterDamage'> = [domainAction, starRage, blackBird, weaponInventory, orbit];
const FINISHES: Order<'finish'> = [blood];
const SUMMONS: Order<'summon'> = [untamedGeneral];
const TURN_ENDS: Order<'endTurn'> = [projection];
const ROUND_COSTS: Order<'payRound'> = [amber];

// In the pool and at the gate

export function listTechniqueCards(
  place: keyof typeof CARDS,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DuelAction[] {
  return CARDS[place].flatMap((family) => family.cards(actor, opponent, battle));
}

export function completePool(
  gathered: readonly DuelAction[],
  actor: DuelResource,
  battle: DuelBattle,
): readonly DuelAction[] {
  return COMPLETIONS.reduce((pool, family) => family.complete(pool, actor, battle), gathered);
}

/** Bends the card's numbers. A blood card is patched once more, with what was paid for it. */
export function patchByTechniques(
  moment: keyof typeof PATCHES,
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  paid?: ActualCosts,
): HeldCard {
  let card = action;
  for (const family of PATCHES[moment]) card = family.patch(card, actor, opponent, battle, paid);
  return card;
}

/** The first refusal holds. */
export function askTechniqueGates(
  place: keyof typeof GATES,
  action: HeldCard,
  actor: DuelResource,
  battle: DuelBattle,
): Verdict {
  for (const family of GATES[place]) {
    const verdict = family.gate(action, actor, battle);
    if (!verdict.available) return verdict;
  }
  return OPEN;
}

// In the hand

export function isDiscardedByTechnique(action: HeldCard, actor: DuelResource, battle: DuelBattle): boolean {
  return DISCARDS.some((family) => family.discards(action, actor, battle));
}

export function dealByTechniques(actor: DuelResource, battle: DuelBattle): HandCard[] {
  return DEALS.flatMap((family) => family.deal(actor, battle));
}

// When the CPU chooses, and when a locked plan is tried out

export function weighByTechniques(card: ScoredCard): number {
  let merit = 0;
  for (const family of MERITS) merit += family.merit(card);
  return merit;
}

export const TECHNIQUE_SYNERGIES: readonly Synergy[] = SYNERGIES.map(({ synergy }) => synergy);

/** Writes the shadow's counters, also those before the first that fails: a shadow that failed is thrown away. */
export function reserveDuelDefensePrimeSpecialResources(
  action: HeldCard,
  actor: DuelResource,
  shadow: DuelBattle,
): boolean {
  return RESERVATIONS.every((family) => family.reserve(action, actor, shadow));
}

// When a card is played

export function prepareByTechniques(action: PlayedCard, actor: DuelResource, battle: DuelBattle): PlayedCard {
  return PREPARATIONS.reduce((card, family) => family.prepare(card, actor, battle), action);
}

export function recheckTechniques(
  state: keyof typeof RECHECKS,
  action: PlayedCard,
  actor: DuelResource,
  battle: DuelBattle,
): TechniqueRefusal | undefined {
  for (const family of RECHECKS[state]) {
    const refusal = family.recheck(action, actor, battle);
    if (refusal) return refusal;
  }
  return undefined;
}

export function findReplacement(
  action: PlayedCard,
  actor: DuelResource,
  battle: DuelBattle,
): Replacement | undefined {
  for (const family of REPLACEMENTS) {
    const replacement = family.replace(action, actor, battle);
    if (replacement) return replacement;
  }
  return undefined;
}

export function spendTechniqueStocks(
  action: PlayedCard,
  actor: DuelResource,
  battle: DuelBattle,
): TechniqueResults {
  const results: TechniqueResults = {};
  for (const family of SPENDS) Object.assign(results, family.spend(action, actor, battle));
  return results;
}

export function settlePaymentByTechniques(play: PaidPlay, refit: (paid: ActualCosts) => void): void {
  for (const family of PAYMENTS) family.settlePayment(play, refit);
}

export function announceTechnique(play: PaidPlay): Announcement | undefined {
  for (const family of ANNOUNCEMENTS) {
    const announcement = family.announce(play);
    if (announcement) return announcement;
  }
  return undefined;
}

export function letTechniquesAct(place: keyof typeof ACTS, play: PaidPlay): void {
  for (const family of ACTS[place]) family.act(play);
}

export function shapeBlow(place: keyof typeof BLOWS, play: Strike): void {
  for (const family of BLOWS[place]) family.shapeBlow(play);
}

export function strengthenBlow(play: Strike): AttackFactor {
  const factors = STRENGTHS.flatMap((family) => family.strengthen(play) ?? []);
  return {
    scale: factors.reduce((product, { scale }) => product * scale, 1),
    told: Object.assign({}, ...factors.map(({ told }) => told)),
  };
}

export function parryByTechniques(play: Strike): void {
  for (const family of PARRIES) family.parry(play);
}

export function meetTarget(play: Strike, target: DamageTarget): void {
  for (const family of MEETINGS) family.meetTarget(play, target);
}

export function weighBlow(play: Strike, taken: TakenHp): void {
  for (const family of WEIGHINGS) family.weighBlow(play, taken);
}

export function finishByTechniques(play: Strike): void {
  for (const family of FINISHES) family.finish(play);
}

export function summonByTechnique(play: Play): boolean {
  return SUMMONS.some((family) => family.summon(play));
}

/** With a side's last card, or its pass. */
export function endTechniqueTurn(actor: DuelResource, battle: DuelBattle, play: Play): void {
  for (const family of TURN_ENDS) family.endTurn(actor, battle, play);
}

export function payForTechniques(actor: DuelResource, battle: DuelBattle): void {
  for (const family of ROUND_COSTS) family.payRound(actor, battle);
}

/** For a card that was not evaded. Completes, in place, the records that its spending answered. */
export function settleDeferredGains(
  results: TechniqueResults,
  actor: DuelResource,
  battle: DuelBattle,
): void {
  for (const family of DEFERRED_GAINS) family.deferredGain(results, actor, battle);
}

export function resolveTechniquesAfterDamage(landed: LandedCard): TechniqueResults {
  const results: TechniqueResults = {};
  for (const family of AFTER_DAMAGE) Object.assign(results, family.afterDamage(landed));
  return results;
}
