// The floors of the house, lowest first. A room imports values only from itself and from the rooms listed before
// it; types may come from anywhere. A file belongs to the longest entry that its path begins with.
// `tests/unit/floors.test.ts` holds every import against this list.
export const FLOORS: readonly string[] = [
  // What the game decides
  'game/base/',
  'game/registry/',
  'game/character/visible-grades.ts',
  'game/state/',
  'game/character/',

  // The duel: its ground
  'game/duel/built-in/',
  'game/duel/',
  'game/duel/counters/',
  'game/duel/atomic-effects/',
  'game/duel/constitutions/',
  'game/duel/resources/',
  'game/duel/mechanism-scripts/',
  'game/duel/tactics/',
  'game/duel/special-abilities/',
  'game/duel/battle-data/',
  'game/duel/cards/',
  'game/duel/documents/',
  // ... one card, from its making to its settlement
  'game/duel/actions/',
  'game/duel/field/',
  'game/duel/fighters/',
  'game/duel/domains/',
  'game/duel/stocks/',
  'game/duel/damage/',
  'game/duel/summons/',
  'game/duel/atomic-runtime/',
  'game/duel/techniques/',
  'game/duel/sub-phases/',
  'game/duel/domain-opening/',
  'game/duel/gates/',
  'game/duel/pool/',
  'game/duel/settlement/',
  // ... a hand of them
  'game/duel/hand/state/',
  'game/duel/hand/cards/',
  'game/duel/hand/rights/',
  'game/duel/hand/scenes/',
  'game/duel/hand/worth/',
  'game/duel/hand/dealing/',
  'game/duel/hand/play/',
  'game/duel/cpu/',
  // ... a whole duel
  'game/duel/battle/',
  'game/duel/round/',
  'game/duel/reports/',
  'game/duel/facades/',
  'game/duel/index.ts',

  // Characters that players write
  'game/authoring/character/',
  'game/authoring/effects/',
  'game/authoring/interpretation/',
  'game/authoring/drafts/',
  'game/authoring/pool-card/',
  'game/authoring/hand-card/',
  'game/authoring/index.ts',

  'game/login-card/',

  'game/gauntlet/',

  // The night
  'game/expedition/',
  'game/expedition/document/',
  'game/expedition/run/',
  'game/expedition/records/',
  'game/expedition/battle/',
  'game/expedition/road/',
  'game/expedition/encounter/',
  'game/expedition/scenes/',
  'game/expedition/bosses/',
  'game/expedition/index.ts',

  // The life wheel stands last, so that no duel can lean on a life
  'game/life-wheel/',
  'game/records/',
  'game/review/',
  'game/ai/',

  'server/',

  // What the player sees: the ground
  'client/platform/',
  'client/page/',
  'client/registries/',
  'client/usage/',
  // ... the wings
  'client/login-card/',
  'client/ai/',
  'client/duel/look/',
  'client/duel/battle-page/',
  'client/duel/arena/',
  'client/duel/runtime/',
  'client/duel/view/',
  'client/workbench/',
  'client/workbench/hand-card/',
  'client/workbench/character/',
  'client/workbench/imports/',
  'client/workbench/designer/',
  'client/workbench/index.ts',
  'client/gauntlet/',
  'client/expedition/',
  'client/wheel/',
  // ... the roof
  'client/start-up/once.ts',
  'client/start-up/code/',
  'client/application/',
  'client/start-up/',
];
