// The copy blade is played as an attack that it draws from everybody's cards, at the blade's own price.
import { pickFields } from '../../base/json.ts';
import { isCopyBladeDrawAction, markAsCopy } from '../actions/copy-kinds.ts';
import { pickCopyableTechniqueCard } from '../actions/copyable.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { getBattleRuntimeActionCostCe } from '../actions/price.ts';
import { getActionLabel } from '../actions/words.ts';
import type { CopyBladeResult, DuelBattle, DuelResource, PlayedCard } from '../types.ts';
import type { TechniqueFamily } from './family.ts';

export type DrawnCard = PlayedCard &
  Required<Pick<PlayedCard, 'name' | 'copyBladeSourceActionId' | 'copyBladeOriginalCardId'>>;

export const copyBlade = {
  replace(action, actor, battle) {
    const card = isCopyBladeDrawAction(action) && buildCopyBladeResolvedAction(action, actor, battle);
    return card ? { card, tell: () => ({ copyBlade: reportCopyBlade(card, battle) }) } : undefined;
  },
} satisfies TechniqueFamily;

/** Nothing when there is no card to copy: the blade is then played as itself. */
export function buildCopyBladeResolvedAction(
  blade: PlayedCard,
  actor: DuelResource,
  battle: DuelBattle,
): DrawnCard | undefined {
  const card = pickCopyableTechniqueCard(battle, actor.side, blade.id, { attacksOnly: true });
  if (!card) return undefined;
  const copy = markAsCopy(prepareDirectBattleCardRuntimeAction(card));
  const name = `复制刀·${card.name || getActionLabel(copy)}`;
  const ce = getBattleRuntimeActionCostCe(blade, actor);
  const hp = Math.max(0, blade.cost?.hp ?? blade.hpCost ?? 0);
  const ap = Math.max(0, blade.apCost ?? blade.cost?.ap ?? 2);
  return {
    ...copy,
    // It takes the blade's place in the plan: behind the last card the side's units attack, and its turn ends.
    ...pickFields(blade, ['selectedCount', 'selectedIndex', 'selectedLast']),
    label: name,
    name,
    generatedBy: '复制刀抽取',
    copyBladeResolvedTechnique: true,
    copyBladeCopiedTechnique: true,
    copyBladeSourceActionId: blade.id,
    copyBladeOriginalCardId: card.id,
    cost: { ...copy.cost, ap, ce, hp },
    apCost: ap,
    ceCost: ce,
    costCe: ce,
  };
}

/** Once the drawn card has been settled: tells the player, and answers the blade's part of the result. */
export function reportCopyBlade(drawn: DrawnCard, battle: DuelBattle): CopyBladeResult {
  battle.actionUiMessage = `复制刀抽取：${drawn.name} 已通过原术式结算管线发动。`;
  return {
    sourceActionId: drawn.copyBladeSourceActionId,
    copiedCardId: drawn.copyBladeOriginalCardId,
    copiedName: drawn.name,
    specialResourceBypass: Boolean(drawn.ysmeerArsenalCopiedSpecialResourceBypass),
    damageScale: drawn.ysmeerArsenalCopyDamageScale ?? 1,
  };
}
