// The card of a summon that comes only once a battle leaves pool and hand when it has been used. The hand knows
// shikigami and stocked curses by words of its own, not quite those by which the gate refuses them.
import { isDuelActionCalvenneYsmeerManifestation } from '../../actions/summon-kinds.ts';
import { collectDuelActionSearchText, wordTest } from '../../actions/words.ts';
import {
  hasCalvenneYsmeerManifestationBeenSummoned,
  hasCurseSpiritManipulationSummonBeenUsed,
  hasTenShadowsShikigamiBeenSummoned,
} from '../../field/once-summons.ts';
import { actionOf } from '../../hand-card.ts';
import type { DuelBattle, DuelSide, HandCard } from '../../types.ts';

const ONCE_A_BATTLE = [
  {
    // The rabbits always come again.
    isOfKind: wordTest(
      collectDuelActionSearchText,
      (text) => /ten_shadows|zud/.test(text) && !/rabbit|蕾珀丝/.test(text),
    ),
    isUsed: hasTenShadowsShikigamiBeenSummoned,
  },
  {
    isOfKind: wordTest(
      collectDuelActionSearchText,
      /curse_spirit_manipulation|vaze|低级咒灵|奥洛佩|希瑟莉|化身卢内瓦/,
    ),
    isUsed: hasCurseSpiritManipulationSummonBeenUsed,
  },
  { isOfKind: isDuelActionCalvenneYsmeerManifestation, isUsed: hasCalvenneYsmeerManifestationBeenSummoned },
];

export function isSpentSummonCard(card: HandCard, battle: DuelBattle, side: DuelSide): boolean {
  const action = actionOf(card);
  if (!action.summonSpec?.unitCardId) return false;
  return ONCE_A_BATTLE.some(({ isOfKind, isUsed }) => isOfKind(action) && isUsed(battle, side, action));
}
