// The card that the companion's arsenal lends: anybody's technique, free, for one turn only.
import { distinct } from '../../base/lists.ts';
import { YSMEER_ARSENAL_HAND_SOURCE, YSMEER_ARSENAL_NAME } from '../actions/arsenal.ts';
import { markAsCopy } from '../actions/copy-kinds.ts';
import { getCopyableTechniqueCardPool } from '../actions/copyable.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { copyCard } from '../card-record.ts';
import { sharedBattleId } from '../chance.ts';
import type { ArsenalDraw, DuelAction, DuelBattle, HandCard } from '../types.ts';

/** Above every ordinary card, so that it is not the one that a full hand lets go. */
const LEAST_WEIGHT = 99;

/** The card that was drawn with the promise; where that is gone, one that every peer works out alike. */
export function pickYsmeerArsenalSpecialCard(draw: ArsenalDraw, battle: DuelBattle): DuelAction | undefined {
  const { id, side, createdRound, triggerRound, drawnCardId } = draw;
  const pool = getCopyableTechniqueCardPool();
  const drawn =
    drawnCardId && pool.find((card) => [card.id, card.cardId, card.actionId].includes(drawnCardId));
  if (drawn) return drawn;
  const text = [battle.seed, sharedBattleId(battle), side, id, createdRound, triggerRound, pool.length]
    .filter(Boolean)
    .join('|');
  const hash = text.split('').reduce((sum, unit) => (Math.imul(sum, 31) + unit.charCodeAt(0)) | 0, 0);
  return pool[Math.abs(hash) % pool.length];
}

/** It is prepared first: preparing it later would bring back the price and the words of its document. */
export function buildYsmeerArsenalFreeHandCard(
  source: DuelAction,
  draw: ArsenalDraw,
  turn: number,
): HandCard {
  const card = markAsCopy(prepareDirectBattleCardRuntimeAction(source));
  const cardId = source.cardId || source.id;
  const id = `ysmeer_arsenal_free_${draw.side}_${turn}_${cardId}`.replace(/[^\w\-\u4e00-\u9fa5]+/g, '_');
  const families = distinct([...(source.specialHandTags ?? []), ...(source.特殊手札 ?? [])]);
  const terms = card.ysmeerArsenalCopiedSpecialResourceBypass
    ? '（伊斯蜜武库调取：本次打出不消耗咒力；非赤血特殊资源限制视为已满足，伤害减半。）'
    : '（伊斯蜜武库调取：本次打出不消耗咒力。）';
  const summary = source.effectSummary || source.description || source.summary;
  return copyCard(card, {
    scalingProfile: card.scalingProfile ?? 'techniquePower + control',
    risk: card.risk ?? 'medium',
    rarity: card.rarity ?? 'rare',

    id,
    actionId: id,
    cardId,
    originalCardId: cardId,
    label: `伊斯蜜武库：${source.name || cardId}`,
    name: source.name || '特殊手札',
    description: summary || '由伊斯蜜武库临时调取。',
    effectSummary: `${summary ?? ''}${terms}`,
    cardType: source.cardType || 'technique',
    type: 'feature_technique',
    tags: distinct([...(source.tags ?? []), '伊斯蜜武库调取', '免咒力']),
    specialHandTags: families,
    特殊手札: families,

    apCost: Math.max(1, card.apCost ?? 1),
    cost: { ...card.cost, ce: 0 },
    ceCost: 0,
    costCe: 0,
    costType: 'zero_ce',
    zeroCeCostOverride: true,
    ysmeerArsenalOriginalCeCost: source.cost?.ce ?? 0,
    effects: { ...card.effects, ysmeerArsenalFreeUse: true },

    ysmeerArsenalFreeUse: true,
    ysmeerArsenalSourcePendingId: draw.id,
    ysmeerArsenalExpiresAfterRound: turn,
    generatedBy: YSMEER_ARSENAL_NAME,
    handSource: YSMEER_ARSENAL_HAND_SOURCE,
    drawnRound: turn,
    expiresAfterRound: turn,
    noRefresh: true,
    specialHandCard: true,
    normalHandOnly: true,
    weight: Math.max(LEAST_WEIGHT, source.weight ?? 0),
  });
}
