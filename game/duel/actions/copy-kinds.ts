// Cards that copy another's technique, and the copies that they make. A copy of a technique that lives on a stock
// of its own does without that stock, and deals half the damage for it.
import { linear } from '../../base/patterns.ts';
import { copyCard } from '../card-record.ts';
import type { CopyMarks, DuelAction, HeldCard } from '../types.ts';
import { YSMEER_ARSENAL_HAND_SOURCE, YSMEER_ARSENAL_NAME } from './arsenal.ts';
import {
  BLOOD_WORDS,
  isBlackBirdManipulationAction,
  isBloodManipulationAction,
  isProjectionSorceryAction,
  isStarRageAction,
} from './family-kinds.ts';
import { isMaximumPomberlyAction } from './summon-kinds.ts';
import { getDuelActionIdentityText, wordTest } from './words.ts';

const STOCKLESS_DAMAGE_SCALE = 0.5;
const STOCK_WORDS = linear(
  /star_rage|星之怒|虚拟质量|black_bird_manipulation|黑鸟操术|乌羽|projection_sorcery|投射术式|投射咒法|帧率|maximum_pomberly|极之番.*潘柏|vaze/is,
);

/** What the blade has drawn does not draw again. */
export function isCopyBladeDrawAction(action: DuelAction): boolean {
  return action.legacyCopyBladeDraw === true && !action.copyBladeResolvedTechnique;
}

/** It opens the arsenal, which no copy does. */
export function isYsmeerArsenalAction(action: DuelAction): boolean {
  const isMarked =
    action.effects?.ysmeerArsenalNextTurnSpecialHand || action.ysmeerArsenalNextTurnSpecialHand;
  return (isMarked || speaksOfTheArsenal(action)) && !isYsmeerArsenalCopiedAction(action);
}

export const speaksOfTheArsenal = wordTest(getDuelActionIdentityText, /伊斯蜜武库|ysmeer[_\s-]?arsenal/i);

/** Drawn by the blade, or lent by the arsenal. */
function isYsmeerArsenalCopiedAction(action: HeldCard): boolean {
  const { effects } = action;
  return Boolean(
    action.copyBladeCopiedTechnique ||
      effects?.copyBladeCopiedTechnique ||
      action.ysmeerArsenalFreeUse ||
      effects?.ysmeerArsenalFreeUse ||
      action.handSource === YSMEER_ARSENAL_HAND_SOURCE ||
      action.generatedBy === YSMEER_ARSENAL_NAME ||
      action.id.includes('ysmeer_arsenal_free'),
  );
}

/** A copy of this card would do without its stock. Blood is paid by whoever plays it. */
export const isCopiedTechniqueSpecialResourceCard = wordTest(
  getDuelActionIdentityText,
  (text) => !BLOOD_WORDS.test(text) && STOCK_WORDS.test(text),
);

/** It is a copy, and does without its stock. */
export function isYsmeerArsenalCopiedSpecialResourceAction(action: DuelAction): boolean {
  if (!isYsmeerArsenalCopiedAction(action) || isBloodManipulationAction(action)) return false;
  return (
    action.ysmeerArsenalCopiedSpecialResourceBypass ||
    isStarRageAction(action) ||
    isBlackBirdManipulationAction(action) ||
    isProjectionSorceryAction(action) ||
    isMaximumPomberlyAction(action)
  );
}

export function getYsmeerArsenalCopyDamageScale(action: DuelAction): number {
  return isYsmeerArsenalCopiedSpecialResourceAction(action) ? STOCKLESS_DAMAGE_SCALE : 1;
}

/** Says on the card whether it does without its stock. */
export function markAsCopy(action: HeldCard): HeldCard {
  const isStockless = isCopiedTechniqueSpecialResourceCard(action);
  const marks: CopyMarks = {
    ysmeerArsenalCopiedSpecialResourceBypass: isStockless,
    ysmeerArsenalCopyDamageScale: isStockless ? STOCKLESS_DAMAGE_SCALE : 1,
  };
  return copyCard(action, { ...marks, effects: { ...action.effects, ...marks } });
}
