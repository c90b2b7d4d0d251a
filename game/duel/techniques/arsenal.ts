// Opening the companion's arsenal promises a free card for the next turn. It is drawn at once, and comes into the hand
// when its turn has come.
import { YSMEER_ARSENAL_NAME } from '../actions/arsenal.ts';
import { isYsmeerArsenalAction } from '../actions/copy-kinds.ts';
import { pickCopyableTechniqueCard } from '../actions/copyable.ts';
import { findHandCard } from '../field/hands.ts';
import { file } from '../play.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { ArsenalDraw, DuelAction, DuelBattle, DuelResource, HandCard } from '../types.ts';
import { buildYsmeerArsenalFreeHandCard, pickYsmeerArsenalSpecialCard } from './arsenal-card.ts';
import type { TechniqueFamily } from './family.ts';

export const arsenal = {
  act(play) {
    const { action, actor, battle } = play;
    if (isYsmeerArsenalAction(action))
      file(play, 'ysmeerArsenalPending', scheduleYsmeerArsenalDraw(action, actor, battle));
  },

  /** A promise that yields no new card now stays for the next look at the hand. */
  deal({ side }, battle) {
    const promised = battle.ysmeerArsenalPending?.[side] ?? [];
    if (promised.length === 0) return [];
    const turn = getDuelActionTurnNumber(battle);
    const hand = battle.handState[side];
    const dealt: HandCard[] = [];
    for (const draw of promised) {
      const isDue = !draw.consumed && draw.triggerRound <= turn;
      const source = isDue ? pickYsmeerArsenalSpecialCard(draw, battle) : undefined;
      if (!source) continue;
      const card = buildYsmeerArsenalFreeHandCard(source, draw, turn);
      if (findHandCard(battle, side, card.id)) continue;
      hand.cards = [card, ...hand.cards];
      dealt.push(card);
      draw.consumed = true;
      draw.consumedRound = turn;
      draw.drawnCardId = source.cardId || source.id;
      draw.drawnName = source.name ?? '';
    }
    battle.ysmeerArsenalPending = {
      ...battle.ysmeerArsenalPending,
      [side]: promised.filter(({ consumed }) => !consumed),
    };
    return dealt;
  },
} satisfies TechniqueFamily;

export function scheduleYsmeerArsenalDraw(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): ArsenalDraw {
  const { side } = actor;
  const createdRound = getDuelActionTurnNumber(battle);
  const triggerRound = createdRound + 1;
  const actionId = action.actionId || action.id;
  const promised = battle.ysmeerArsenalPending?.[side] ?? [];
  const id = `ysmeer_arsenal_${side}_${createdRound}_${promised.length + 1}`;
  const card = pickCopyableTechniqueCard(battle, side, id);
  const draw: ArsenalDraw = {
    id,
    side,
    createdRound,
    triggerRound,
    actionId,
    label: YSMEER_ARSENAL_NAME,
    consumed: false,
    ...(card && {
      drawnCardId: card.id,
      drawnName: card.name || card.label || card.id,
      expiresAfterRound: triggerRound,
    }),
  };
  battle.ysmeerArsenalPending = { ...battle.ysmeerArsenalPending, [side]: [...promised, draw] };
  // One status for each promise, so they are not merged.
  actor.statusEffects.push({
    id: 'ysmeerArsenalPending',
    label: '伊斯蜜武库待展开',
    rounds: 1,
    value: 1,
    triggerRound,
    actionId,
  });
  battle.actionUiMessage = '伊斯蜜武库已经打开：下个回合将随机调取一张全角色特殊手札，且本次打出不消耗咒力。';
  return draw;
}
