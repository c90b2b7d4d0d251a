// The bosses of the night, one row each. A mechanic that no row names is fought as an ordinary battle.
import { ABREVOTH, ABREVOTH_MEMBERS } from './abrevoth/index.ts';
import { BLIMMERATH, BLIMMERATH_MEMBERS } from './blimmerath/index.ts';
import type { Boss } from './boss.ts';
import { BURRASK, BURRASK_MEMBERS } from './burrask/index.ts';
import { DRAVMIRE, DRAVMIRE_MEMBERS } from './dravmire/index.ts';
import { FLASHOVER, FLASHOVER_MEMBERS } from './flashover/index.ts';
import { PHOLBRI, PHOLBRI_MEMBERS } from './pholbri/index.ts';
import { PURSUIT, PURSUIT_MEMBERS } from './pursuit/index.ts';
import { SELVIQUE, SELVIQUE_MEMBERS } from './selvique/index.ts';
import { KLOTHWIN, SEANCE, TOWER_MEMBERS } from './tower/index.ts';

export const BOSSES: readonly Boss[] = [
  ABREVOTH,
  DRAVMIRE,
  SEANCE,
  KLOTHWIN,
  PHOLBRI,
  PURSUIT,
  SELVIQUE,
  FLASHOVER,
  BURRASK,
  BLIMMERATH,
];

/** What they add to `VeskVelinIncident`. */
export const BOSS_MEMBERS = {
  ...ABREVOTH_MEMBERS,
  ...DRAVMIRE_MEMBERS,
  ...TOWER_MEMBERS,
  ...PHOLBRI_MEMBERS,
  ...PURSUIT_MEMBERS,
  ...SELVIQUE_MEMBERS,
  ...FLASHOVER_MEMBERS,
  ...BURRASK_MEMBERS,
  ...BLIMMERATH_MEMBERS,
};
