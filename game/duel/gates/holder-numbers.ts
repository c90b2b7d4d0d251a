// A card's numbers for its holder before anything is paid, and before any opponent has a say.
import { pickFields } from '../../base/json.ts';
import { getBattleRuntimeActionDamage } from '../actions/numbers.ts';
import { calculateDuelCardFinalPreview, type DuelCardFinalPreview } from '../cards/numbers/final-numbers.ts';
import type { DuelAction, DuelBattle, DuelResource, HeldCard } from '../types.ts';
import { fitForPreview } from './patch-chain.ts';

const TECHNIQUE_RECORDS = [
  'bloodRuntime',
  'starRageRuntime',
  'blackBirdRuntime',
  'projectionRuntime',
] as const;

/** With the record of each technique that has bent the numbers. */
export type ActionNumericPreview = DuelCardFinalPreview & Pick<HeldCard, (typeof TECHNIQUE_RECORDS)[number]>;

export function calculateActionNumericPreview(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): ActionNumericPreview {
  const card = fitForPreview(action, actor, battle);
  const preview = calculateDuelCardFinalPreview(card, actor);
  if (!TECHNIQUE_RECORDS.some((record) => card[record])) return preview;
  preview.base.damage = getBattleRuntimeActionDamage(card);
  return Object.assign(preview, pickFields(card, TECHNIQUE_RECORDS));
}
