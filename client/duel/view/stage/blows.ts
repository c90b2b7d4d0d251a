// The last round's blows are felt one after the other, as they fell, while the next tickets are still on their way.
import { getDuelControlledSide } from '../../../../game/duel/sides.ts';
import { type DuelBattle, otherSide } from '../../../../game/duel/types.ts';
import { prefersReducedMotion } from '../../../platform/motion.ts';
import { isDuelLiteModeActive } from '../../look/duel-settings.ts';

/** The tickets are punched at the same pace. */
const STEP_MS = 52;
const BLOW_MS = 160;

let lastFelt = '';

/** Once for each round, and again for the rest of one that was played in two parts. */
export function letBlowsBeFelt(container: Element, battle: DuelBattle): void {
  const { lastRoundMemo: memo, battleId } = battle;
  const own = getDuelControlledSide(battle);
  const fighters = [otherSide(own), own].map((side) => ({ side, deeds: memo?.[`${side}Deeds`] ?? [] }));
  const round = [battleId, memo?.round, ...fighters.map(({ deeds }) => deeds.length)].join();
  if (round === lastFelt) return;
  lastFelt = round;
  if (isDuelLiteModeActive() || prefersReducedMotion()) return;

  const places = container.querySelectorAll('.duel-overview .duel-side');
  for (const [index, { deeds }] of fighters.entries()) {
    const told = places[index]?.querySelectorAll('.duel-deed') ?? [];
    const struck = places[1 - index]?.querySelector('.figure');
    for (const [order, { at, lost }] of deeds.entries()) {
      const timing = { delay: at * STEP_MS, duration: BLOW_MS, easing: 'ease-out' };
      told[order]?.animate({ opacity: [0, 1], scale: [1.3, 1] }, { ...timing, fill: 'backwards' });
      if (lost > 0) struck?.animate({ translate: ['0', '-6px 2px', '0'] }, timing);
    }
  }
}
