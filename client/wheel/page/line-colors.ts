// The colours of the train lines. An option keeps its colour when others drop out of its wheel.
import { WHEEL_COLORS } from '../../../game/life-wheel/constants.ts';

export function colorForIndex(index: number): string {
  return WHEEL_COLORS[index % WHEEL_COLORS.length] ?? WHEEL_COLORS[0];
}

/** The two violets carry white text. */
export function isDeepColor(color: string): boolean {
  return color === '#8338ec' || color === '#7c3aed';
}
