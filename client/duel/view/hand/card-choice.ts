// What a press on a ticket's face means: the card, and the targets that its selects show at that moment.
import type { CardChoice } from '../../../../game/duel/battle/moves.ts';

export function readCardChoice(face: HTMLElement): CardChoice {
  const shownBy = (select: string) =>
    face.closest('.duel-hand-card')?.querySelector<HTMLSelectElement>(select)?.value;
  return {
    actionId: face.dataset.duelAction ?? '',
    cardInstanceId: face.dataset.cardInstanceId,
    targetId: shownBy('[data-duel-dravmire-target]'),
    healTargetId: shownBy('[data-duel-rct-target]'),
  };
}
