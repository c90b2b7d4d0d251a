// What a side's tactic, and the initiative of the turn, make of its actions and of the damage that it takes.

import { roundStored } from '../../base/numbers.ts';
import { createTextMemo } from '../../base/remember.ts';
import { includesAny } from '../../base/text.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelAction, DuelBattle, DuelResource, DuelSide, InitiativeState } from '../types.ts';
import { REMEMBERED_CARDS } from '../vocabulary.ts';
import { type DuelTactic, type DuelTacticId, getDuelTacticDefinition } from './tactics.ts';

const ACTION_CATEGORIES = ['domain', 'counter', 'melee', 'support', 'technique'] as const;
export type ActionCategory = (typeof ACTION_CATEGORIES)[number];

/**
 * The base under each tactic's own action figures: a tactic overrides what it names and keeps 1 or
 * 0 for the rest. Frozen, because all callers share this one object.
 */
export const NEUTRAL_ACTION_MODIFIERS = Object.freeze({
  damageScale: 1,
  ceCostScale: 1,
  healingScale: 1,
  blockScale: 1,
  domainLoadScale: 1,
  domainPressureScale: 1,
  hitRateBonus: 0,
});
export const NEUTRAL_DEFENSE_MODIFIERS = Object.freeze({ incomingDamageScale: 1, evasionBonus: 0 });

type ActionScales = { -readonly [Name in keyof typeof NEUTRAL_ACTION_MODIFIERS]: number };

export interface TacticActionModifiers extends ActionScales {
  tacticId: DuelTacticId;
  tacticLabel: string;
  category: ActionCategory;
  /**
   * Already contained in ceCostScale and given separately for information. Multiplying a cost by
   * both would grant the discount twice.
   */
  initiativeCostScale: number;
  /** Whether the tactic's late strength has come. */
  finishWindow: boolean;
}

export interface TacticDefenseModifiers {
  tacticId: DuelTacticId;
  tacticLabel: string;
  incomingDamageScale: number;
  evasionBonus: number;
  /**
   * Already contained in incomingDamageScale, so it must not be applied again.
   */
  initiativeDefenseScale: number;
}

/** Who acts first pays less; who acts second is better prepared. */
export const FIRST_CE_COST_SCALE = 0.95;
export const SECOND_INCOMING_DAMAGE_SCALE = 0.9;

/** What tactics read of a battle. */
export type TacticBattle = Pick<
  DuelBattle,
  'round' | 'selectedTactic' | 'opponentTactic' | 'initiativeState'
>;

export function getTacticIdForSide(battle: TacticBattle, side: DuelSide): DuelTacticId {
  // Any side other than 'right' reads selectedTactic, which is therefore the left side's.
  return side === 'right' ? battle.opponentTactic : battle.selectedTactic;
}

export function getTacticOfSide(battle: TacticBattle, side: DuelSide): Readonly<DuelTactic> {
  return getDuelTacticDefinition(getTacticIdForSide(battle, side));
}

export function getDuelTacticActionModifiers(
  action: DuelAction,
  { side }: Pick<DuelResource, 'side'>,
  opponent: Pick<DuelResource, 'hp' | 'maxHp'> | undefined,
  battle: TacticBattle,
): TacticActionModifiers {
  const tactic = getTacticOfSide(battle, side);
  const category = inferActionCategory(action);
  const scales = tactic.category ?? {};
  const isDomain = category === 'domain';
  // A domain also counts as a technique, so under the technique tactic it gets the 1.28 damage
  // factor and the 0.06 hit bonus too.
  const isTechnique = isDomain || category === 'technique';
  // Stays false for a tactic without a late factor, even from the third turn on.
  const finishWindow = scales.lateDamageScale !== undefined && isFinishWindow(battle, opponent);

  const modifiers = { ...NEUTRAL_ACTION_MODIFIERS, ...tactic.action };
  // The factors multiply, and a missing one counts as 1. The counter factor replaces the tactic's
  // general one: under the counter tactic a counter card deals 1.22, not 0.88 × 1.22, and other
  // cards deal 0.88. Under the finish tactic a card deals 0.9 before the window and 1.4 within it.
  const damageFactors = [
    (category === 'counter' ? scales.counterDamageScale : undefined) ?? modifiers.damageScale,
    category === 'melee' ? scales.meleeDamageScale : undefined,
    isTechnique ? scales.techniqueDamageScale : undefined,
    isDomain ? scales.domainDamageScale : scales.otherDamageScale,
    finishWindow ? scales.lateDamageScale : scales.earlyDamageScale,
  ];
  return {
    tacticId: tactic.id,
    tacticLabel: tactic.label,
    category,
    damageScale: roundScale(damageFactors.reduce<number>((scale, factor) => scale * (factor ?? 1), 1)),
    ceCostScale: getCeCostScale(battle, side),
    healingScale: roundScale(modifiers.healingScale),
    blockScale: roundScale(modifiers.blockScale),
    hitRateBonus: roundScale(
      modifiers.hitRateBonus + ((isTechnique ? scales.techniqueHitRateBonus : undefined) ?? 0),
    ),
    domainLoadScale: roundScale((isDomain ? scales.domainLoadScale : undefined) ?? 1),
    domainPressureScale: roundScale((isDomain ? scales.domainPressureScale : undefined) ?? 1),
    initiativeCostScale: getInitiativeCostScale(battle, side),
    finishWindow,
  };
}

/** The one modifier that is the same for every card. */
export function getCeCostScale(battle: TacticBattle, side: DuelSide): number {
  const { action } = getTacticOfSide(battle, side);
  // Assault acting first pays 1.1 × 0.95 = 1.045 of the price. Acting second, it pays 1.1.
  return roundScale((action?.ceCostScale ?? 1) * getInitiativeCostScale(battle, side));
}

function getInitiativeCostScale(battle: TacticBattle, side: DuelSide): number {
  // Without a contest result for this turn, neither side matches and the scale is 1.
  return getInitiativeStateForCurrentRound(battle)?.firstSide === side ? FIRST_CE_COST_SCALE : 1;
}

export function getDuelTacticDefenseModifiers(
  { side }: Pick<DuelResource, 'side'>,
  battle: TacticBattle,
): TacticDefenseModifiers {
  const tactic = getTacticOfSide(battle, side);
  const { incomingDamageScale, evasionBonus } = { ...NEUTRAL_DEFENSE_MODIFIERS, ...tactic.defense };
  // Assault acting second takes 1.2 × 0.9 = 1.08 of the damage, against 1.2 when it acts first.
  const initiativeDefenseScale =
    getInitiativeStateForCurrentRound(battle)?.secondSide === side ? SECOND_INCOMING_DAMAGE_SCALE : 1;
  return {
    tacticId: tactic.id,
    tacticLabel: tactic.label,
    incomingDamageScale: roundScale(incomingDamageScale * initiativeDefenseScale),
    evasionBonus: roundScale(evasionBonus),
    initiativeDefenseScale,
  };
}

/** Last turn's winner has no advantage any more. */
export function getInitiativeStateForCurrentRound(battle: TacticBattle): InitiativeState | null {
  const state = battle.initiativeState;
  // The state stays on the battle after its turn, so its round number has to match before it
  // counts.
  return state && state.round === getDuelActionTurnNumber(battle) ? state : null;
}

/** From the third turn on, or once the opponent is down to 40 %. */
export function isFinishWindow(battle: TacticBattle, opponent?: Pick<DuelResource, 'hp' | 'maxHp'>): boolean {
  if (getDuelActionTurnNumber(battle) >= 3) return true;
  // Exactly 40 of 100 HP opens the window. Without an opponent, the turn number alone decides.
  return opponent ? opponent.hp / highestHp(opponent) <= 0.4 : false;
}

export function highestHp({ hp, maxHp }: Pick<DuelResource, 'hp' | 'maxHp'>): number {
  // Falls back to the current HP when no maximum is set. The floor of 1 keeps the division in
  // isFinishWindow from dividing by zero.
  return Math.max(1, maxHp || hp || 0);
}

const roundScale = (scale: number): number => roundStored(scale, 4);

/** The first category that an action is marked as, or one of whose words it carries, is its own. */
const CATEGORY_SIGNS: readonly {
  category: ActionCategory;
  isMarked?: (action: DuelAction) => unknown;
  words: readonly string[];
}[] = [
  {
    category: 'domain',
    // Any one of these marks is enough, whatever words the action carries.
    isMarked: ({ domainHand, domainSpecific, effects }) =>
      domainHand || domainSpecific || effects?.activateDomain,
    words: ['domain', '领域', '简易领域', '梅洛瓦', '薇诺拉'],
  },
  {
    category: 'counter',
    isMarked: ({ karveltCounterFor }) => karveltCounterFor,
    words: ['counter', '反制', '拆招', '防御构筑', '避其锋芒', '蝇头干扰'],
  },
  { category: 'melee', words: ['melee', 'physical', 'martial', '近战', '体术', '拳', '踢'] },
  {
    category: 'support',
    words: ['support', 'resource', 'heal', 'block', '治疗', '回复', '防御', '格挡', '资源'],
  },
];

export function inferActionCategory(action: DuelAction): ActionCategory {
  // Only the word search is remembered. The marks are not part of the text, so two actions with
  // the same words may differ in them, and they are checked afresh each time.
  const named = recallNamed(collectActionText(action), findNamed);
  // The order of CATEGORY_SIGNS settles conflicts between marks and words. An action marked as a
  // counter whose words say melee is a counter, but one whose words say domain is a domain. With
  // neither mark nor word it is a technique.
  const sign = CATEGORY_SIGNS.find(({ category, isMarked }) => category === named || isMarked?.(action));
  return sign?.category ?? 'technique';
}

/** The planner asks for every card of every plan, so the same words are searched once. */
const recallNamed = createTextMemo<ActionCategory | undefined>(REMEMBERED_CARDS);

function findNamed(text: string): ActionCategory | undefined {
  // The text is lowered, so the Latin words in the table must be lower case. Order matters here
  // too: 防御构筑 also contains the support word 防御, yet counter is tried first and wins.
  const lowered = text.toLowerCase();
  return CATEGORY_SIGNS.find(({ words }) => includesAny(lowered, words))?.category;
}

function collectActionText(action: DuelAction): string {
  const { id, actionId, cardId, label, name, type, cardType, accuracyProfile } = action;
  // This text is also the memo's key, so any further field that the word search should see has to
  // be added here. Missing fields join as empty strings, and missing tag lists count as empty.
  const { tags = [], specialHandTags = [] } = action;
  return [
    id,
    actionId,
    cardId,
    label,
    name,
    type,
    cardType,
    accuracyProfile,
    ...tags,
    ...specialHandTags,
  ].join(' ');
}
