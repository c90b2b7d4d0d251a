// The bosses of the night, one row each. A mechanic that no row names is fought as an ordinary battle.
import { ABREVOTH, ABREVOTH_MEMBERS } from './abrevoth/index.ts';
import type { Boss } from './boss.ts';
import { DRAVMIRE, DRAVMIRE_MEMBERS } from './dravmire/index.ts';
import { SELVIQUE, SELVIQUE_MEMBERS } from './selvique/index.ts';
import { KLOTHWIN, SEANCE, TOWER_MEMBERS } from './tower/index.ts';

export const BOSSES: readonly Boss[] = [ABREVOTH, DRAVMIRE, SEANCE, KLOTHWIN, SELVIQUE];

/** What they add to `VeskVelinIncident`. */
export const BOSS_MEMBERS = {
  ...ABREVOTH_MEMBERS,
  ...DRAVMIRE_MEMBERS,
  ...TOWER_MEMBERS,
  ...SELVIQUE_MEMBERS,
};
