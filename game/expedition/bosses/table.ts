// The bosses of the night, one row each. A mechanic that no row names is fought as an ordinary battle.
import type { Boss } from './boss.ts';

export const BOSSES: readonly Boss[] = [];
