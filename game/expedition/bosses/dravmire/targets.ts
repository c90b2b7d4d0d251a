// While the sword stands, a blow at one target is aimed: at the sword, to break it, or past it at its master.

import { formatNumber } from '../../../base/format.ts';
import { isReverseCursedTechniqueOutputAction } from '../../../duel/actions/kinds.ts';
import { isMaximumPomberlyAction } from '../../../duel/actions/summon-kinds.ts';
import { copyCard } from '../../../duel/card-record.ts';
import { getDuelSelectedHandActions } from '../../../duel/field/hands.ts';
import { getDuelHandCardViewModel } from '../../../duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../../duel/hand/cards/shown-attack.ts';
import type { HandCardView } from '../../../duel/hand/cards/view-model.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { ScenarioTarget } from '../../../duel/scenario.ts';
import type { DuelAction, HandCard, HeldCard } from '../../../duel/types.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { isTacticCard } from '../contract/tactics.ts';
import { findLiveHandSword } from './hand-sword.ts';
import { HAND_SWORD_NAME } from './mechanic.ts';
import { DRAVMIRE_DECK } from './tactics.ts';

/**
 * Offers the player a choice between the sword and the boss for an attack that would strike one
 * target, and writes the choice into the card. listDravmireTargets first sorts out cards that have
 * no such choice, then builds one entry per target. An entry carries a function that takes the
 * pressed card and gives back an aimed copy. The battle is only read here; the aim travels on the
 * card to whatever resolves the blow.
 */
interface DravmireTargetChoice {
  id: string;
  kind: 'cursed_tool' | 'boss';
  label: string;
  hp: number;
  maxHp: number;
}

/** The sword comes first, so a card that is pressed without a thought goes there. */
export function listDravmireTargets(battle: VelinBattle, card: HandCard): ScenarioTarget[] {
  if (!isDravmireSingleTargetAttackAction(card, battle)) return [];
  return getDravmireTargetChoices(battle).map((choice) => ({
    id: choice.id,
    label: `${choice.label}（${formatNumber(choice.hp)}/${formatNumber(choice.maxHp)}）`,
    aim: (pressed) => applyDravmireExplicitTargetChoice(pressed, choice),
  }));
}

/**
 * The choice exists only while the race is on and the sword stands. The view is built last, since
 * the earlier checks can refuse a card without it.
 */
function isDravmireSingleTargetAttackAction(card: HandCard, battle: VelinBattle): boolean {
  if (!battle.activityContext.dravmireInteraction || !findLiveHandSword(battle)) return false;
  const action = getDuelActionEntry(card);
  // Cards already picked count too: one that changes the range turns the next single blow into
  // something that cannot be aimed.
  const picks = getDuelSelectedHandActions(battle, 'left').map((pick) => pick.action);
  if (isTacticCard(DRAVMIRE_DECK, card) || findsOwnTarget(action) || [action, ...picks].some(widensRange))
    return false;
  const view = getDuelHandCardViewModel(card, battle.resourceState.p1, battle.resourceState.p2, battle);
  // A card that shows no attack value has nothing to aim.
  return !readsAsSummonOrArea(action, view) && getDuelCompactAttackValue(view, action) > 0;
}

/**
 * Summons, reverse technique output and the maximum Pomberly action are left out of the choice, so
 * their own targeting is not overwritten.
 */
function findsOwnTarget(action: DuelAction): boolean {
  return (
    Boolean(action.summonSpec || action.blimmerathProxySpec) ||
    isReverseCursedTechniqueOutputAction(action) ||
    isMaximumPomberlyAction(action)
  );
}

/**
 * The adjustment may stand on the action or among its effects, and either place is enough.
 */
function widensRange({ rangeAdjustment, effects }: DuelAction): boolean {
  return Boolean(rangeAdjustment || effects?.rangeAdjustment);
}

const SUMMON_WORDS = /summon|召唤|召喚|式神/i;
/**
 * The word aoe must stand alone, so the same letters inside a longer word do not count.
 */
const AREA_WORDS =
  /\baoe\b|all[_\- ]?enemies|area[_\- ]?(attack|damage)|[群全][体體]|范围(攻击|伤害)|範圍(攻擊|傷害)|多目[标標]/i;

function readsAsSummonOrArea(action: HeldCard, view: HandCardView): boolean {
  const {
    type,
    cardType,
    scaling,
    targetPlan,
    id,
    actionId,
    cardId,
    label,
    name,
    effectSummary,
    tags = [],
  } = action;
  // Missing fields join as empty text, so they cannot match by accident.
  const kinds = [type, cardType, view.cardType, scaling?.source, targetPlan?.selectionMode].join(' ');
  const words = [
    kinds,
    id,
    actionId,
    cardId,
    label,
    name,
    effectSummary,
    view.effectText,
    ...tags,
    ...view.tags,
  ];
  // Summon words are sought only in the kind fields, so an attack that merely mentions a summon in
  // its text can still be aimed. Area words are sought in names, texts and tags as well.
  return SUMMON_WORDS.test(kinds) || AREA_WORDS.test(words.join(' '));
}

function getDravmireTargetChoices(battle: VelinBattle): DravmireTargetChoice[] {
  const { id, side, hp, maxHp } = battle.resourceState.p2;
  // The side serves as id when the boss has none, and the hit points are shown as no less than 0.
  const boss: DravmireTargetChoice = {
    id: id || side,
    kind: 'boss',
    label: '菲利安德拉米',
    hp: Math.max(0, hp),
    maxHp,
  };
  const sword = findLiveHandSword(battle);
  return sword
    ? [{ id: sword.id, kind: 'cursed_tool', label: HAND_SWORD_NAME, hp: sword.hp, maxHp: sword.maxHp }, boss]
    : [boss];
}

/** Nothing may step in, so a blow whose sword is broken before it lands goes on to the boss. */
function applyDravmireExplicitTargetChoice(
  card: HandCard,
  { id, kind, label }: DravmireTargetChoice,
): HandCard {
  const action = getDuelActionEntry(card);
  // Written both on the card and into its target plan, so the two places agree.
  const aim = {
    primaryTargetId: id,
    targetSide: 'right',
    primaryTargetSide: 'right',
    allowUnitInterception: false,
  } as const;
  const selectionMode =
    kind === 'boss' ? 'dravmire_explicit_boss_bypass_guard' : 'dravmire_explicit_cursed_tool';
  // The aim comes after the old plan in the spread, so it replaces an earlier target while the
  // plan's other fields stay.
  const aimed = copyCard(action, {
    ...aim,
    targetId: id,
    dravmireTargetChoice: kind,
    dravmireTargetLabel: label,
    targetPlan: { ...action.targetPlan, ...aim, target: 'opponent', explicitTargetId: id, selectionMode },
  });
  // A card that wraps its action gets the aimed one put back inside; otherwise the action is
  // itself the card.
  return card.action ? copyCard(card, { action: aimed }) : aimed;
}
