// The floors of the house, lowest first. A room imports values only from itself and from the rooms listed before it;
// types may come from anywhere. Inside a room the tree keeps its own order: what stands side by side in a folder never
// needs itself in a circle. `tests/unit/floors.test.ts` holds every import against both.
export const FLOORS: readonly string[] = [
  // What the game decides
  'game/base/',
  'game/registry/',
  'game/state/',
  'game/character/',
  'game/duel/',
  'game/authoring/',
  'game/login-card/',
  'game/community/',
  'game/tutorial/',
  'game/gauntlet/',
  'game/online/',
  'game/expedition/',
  // The life wheel stands above them, so that no duel can lean on a life
  'game/life-wheel/',
  'game/records/',
  'game/review/',
  'game/ai/',

  'server/',

  // What the player sees
  'client/platform/',
  'client/page/',
  'client/registries/',
  'client/usage/',
  'client/login-card/',
  'client/ai/',
  'client/duel/',
  'client/workbench/',
  'client/gauntlet/',
  'client/online/',
  'client/community/',
  'client/tutorial/',
  'client/expedition/',
  'client/wheel/',
  'client/start-up/',
  'client/application/',
];

/** A life's rules ask each other: its folders sort them, but they are one room. */
export const WITHOUT_FLOORS: readonly string[] = ['game/life-wheel/'];
