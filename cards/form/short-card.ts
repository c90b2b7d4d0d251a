// A card as its author writes it: only what sets it apart. docs/cards.md tells what the duel makes of each field.
import type {
  AccuracyProfile,
  BattleCard,
  BattleCardOperation,
  BattleCardSpecial,
  CardRisk,
} from '../../game/duel/battle-cards/types.ts';
import type { CardSpecial } from '../../game/duel/types.ts';
import type { ShortEffect } from './atomic.ts';
import type { ScalingName } from './scalings.ts';

export interface CardBasics {
  /** The action id, by which rules know it. The card's own id is `card_` and this. */
  id: string;
  /** For the rare card whose own id must read otherwise. */
  cardId?: string;
  name: string;
  summary: string;
  ce: number;
  /** Shown, never enforced. 1 unless said. */
  ap?: number;
  /** "medium" for an attack or a summon, else "low". */
  risk?: CardRisk;
  /** 1 unless said; 3 to 6 for the cards that make the fighter. */
  weight?: number;
  /** Between the card's type and its family, which are tags by themselves. */
  tags?: string[];

  /** Counts only on a `defense`. */
  block?: number;
  shield?: number;
  healing?: number;
  ceDamage?: number;
  /** In points of 100. */
  stabilityDamage?: number;
  domainLoad?: number;
  domainPressure?: number;
  /** "technique" for an attack that is no fist, else "none". */
  damageType?: string;
  /** "raw" where nothing is struck. */
  scaling?: ScalingName;

  effects?: BattleCardOperation[];
  atomic?: (ShortEffect | ShortEffect[])[];
  /** The fields that the rules of single families read. */
  special?: Omit<CardSpecial, 'atomicEffects' | 'resourceGainTiming'> &
    Pick<BattleCardSpecial, 'resourceGainTiming'>;

  /** Ids of the only fighters who are dealt it. */
  only?: string[];
  /** It needs the holder's domain open. */
  inDomain?: true;
  /** The action of that domain which it carries out; it needs the domain open too. */
  domain?: { id: string; action: string };
  /** A `domainActive` of "any" demands nothing, and keeps the card from being copied. */
  requirements?: Partial<Omit<BattleCard['requirements'], 'domainActive'>> & { domainActive?: 'any' };
  /** Dealt every turn. */
  guaranteed?: true;
  /** Not one of the turn's three cards. */
  ignoreLimit?: true;
}

export interface Strike {
  damage: number;
  scaling: ScalingName;
  aim: keyof typeof AIMS;
  /** "穿透攻击" ignores a quarter of the defence; "群体攻击" is only a word. Else the scaling decides. */
  source?: '穿透攻击' | '群体攻击';
  /** Body and technique count half each. */
  mixed?: true;
  /** Added to the chance to hit. */
  hitModifier?: number;
  /** It cannot be evaded. */
  sureHit?: true;
  /** The share of the damage that a miss still does, where its aim's is not wanted. */
  onMiss?: number;
}

export const AIMS = {
  melee: { profile: 'melee', onMiss: null },
  shot: { profile: 'technique_projectile', onMiss: 0.18 },
  area: { profile: 'technique_area', onMiss: 0.45 },
} as const satisfies Record<string, { profile: AccuracyProfile; onMiss: number | null }>;

export interface Unit {
  id: string;
  /** The card's, unless said. */
  name?: string;
  hp: number;
  /** Once a turn, whoever its owner is. */
  damage: number;
  block?: number;
  damageReductionRatio?: number;
  blockIgnoreRatio?: number;
  aim?: keyof typeof AIMS;
  damageType?: string;
  /** It takes its owner's hits; of several, the one with the highest number does. */
  guard?: number;
  /** Cursed energy each turn. */
  upkeep?: number;
  /** It leaves after so many turns. */
  rounds?: number;
  /** Under which the families that call a unit once a battle remember it. */
  uniqueKey?: string;
  lane?: string;
}

export type ShortCard = CardBasics & Partial<Strike> & { type: string; unit?: Unit };

export function attack(card: CardBasics & Strike): ShortCard {
  return { type: 'attack', ...card };
}

export function defense(card: CardBasics): ShortCard {
  return { type: 'defense', ...card };
}

export function support(card: CardBasics): ShortCard {
  return { type: 'support', ...card };
}

/** With a `damage` of its own the card also strikes as the unit enters. */
export function summon(card: CardBasics & Partial<Strike> & { unit: Unit }): ShortCard {
  return { type: 'summon', ...card };
}
