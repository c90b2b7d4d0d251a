// The mythical beast amber is released once and for good. Its holder has other cards before and after.

import { roundStored } from '../../base/numbers.ts';
import { getRuntimeActionNumber, setRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { copyCard } from '../card-record.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import type { DuelAction, DuelResource } from '../types.ts';

export const BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID = 'brezzic_mythical_beast_release';
const BREZZIC_MYTHICAL_BEAST_NORMAL_ACTION_IDS: ReadonlySet<string> = new Set([
  'brezzic_charge_cursed_energy',
  'brezzic_thunder_charge_build',
]);
const BREZZIC_MYTHICAL_BEAST_RELEASED_ACTION_IDS: ReadonlySet<string> = new Set([
  'brezzic_emp_released',
  'brezzic_lightning_body_overload',
  'brezzic_electromagnetic_annihilation',
]);

export function isMythicalBeastAmberTagged({ specialHandTags, 特殊手札, tags }: DuelAction): boolean {
  return [specialHandTags, 特殊手札, tags].some(
    (list) => list?.includes('mythical_beast_amber') || list?.includes('brezzic_mythical_beast'),
  );
}

export function hasActiveMythicalBeastAmber(actor: DuelResource): boolean {
  return getDuelStatusEffectValue(actor, 'mythicalBeastAmber') > 0;
}

function hasUsedMythicalBeastAmber(actor: DuelResource): boolean {
  return hasActiveMythicalBeastAmber(actor) || getDuelStatusEffectValue(actor, 'mythicalBeastAmberUsed') > 0;
}

function getMythicalBeastAmberActionId({ actionId, id, cardId }: DuelAction): string {
  return actionId || id || cardId || '';
}

export function shouldIncludeMythicalBeastAmberCard(card: DuelAction, actor: DuelResource): boolean {
  if (!isMythicalBeastAmberTagged(card)) return true;
  const id = getMythicalBeastAmberActionId(card);
  const state = (card.requirements?.mythicalBeastAmberState || card.mythicalBeastAmberState)?.trim();
  if (id === BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID || state === 'release_available')
    return !hasUsedMythicalBeastAmber(actor);
  if (BREZZIC_MYTHICAL_BEAST_NORMAL_ACTION_IDS.has(id) || state === 'normal')
    return !hasActiveMythicalBeastAmber(actor);
  if (BREZZIC_MYTHICAL_BEAST_RELEASED_ACTION_IDS.has(id) || state === 'released')
    return hasActiveMythicalBeastAmber(actor);
  return true;
}

/** In the released body the flash step is faster, and cracks the amber. */
export function decorateMythicalBeastAmberAction(action: DuelAction, actor: DuelResource): DuelAction {
  const isFlashStep =
    action.actionId === 'brezzic_lightning_flash_movement' && isMythicalBeastAmberTagged(action);
  if (!isFlashStep || !hasActiveMythicalBeastAmber(actor)) return action;
  const { effects } = action;
  const strengthened: DuelAction = copyCard(action, {
    hitRateModifier: roundStored((action.hitRateModifier ?? 0) + 0.06, 4),
    effects: {
      ...effects,
      evasionBonus: Math.max(effects?.evasionBonus ?? 0, 0.24),
      mythicalBeastAmberFractureDelta: Math.max(effects?.mythicalBeastAmberFractureDelta ?? 0, 1),
    },
    effectSummary: `${action.effectSummary ?? ''} 幻兽琥珀解放中：身法强化，但叠加1层琥珀裂解。`,
  });
  setRuntimeActionEffectNumber(strengthened, 'damage', getRuntimeActionNumber(action, 'damage') + 6);
  return strengthened;
}
