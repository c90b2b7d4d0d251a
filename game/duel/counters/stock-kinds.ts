// The kinds of stock that a card can name, and the counter behind each. Name and limit stand in `definitions.ts`.

export type CounterAddress = readonly [namespace: string, counterId: string];

/** The environment that a disaster curse builds up. */
export const DISASTER_COUNTERS = {
  flameHeat: ['disaster', 'flameHeat'],
  curseSeeds: ['disaster', 'curseSeeds'],
  seaLayers: ['disaster', 'seaLayers'],
  poxCountdown: ['disaster', 'poxCountdown'],
} as const satisfies Record<string, CounterAddress>;

/** The one small resource that many a sorcerer carries. */
export const TACTICAL_COUNTERS = {
  ratioWeakpoint: ['tactical_resource', 'ratioWeakpoint'],
  throatStrain: ['tactical_resource', 'throatStrain'],
  boogieTempo: ['tactical_resource', 'boogieTempo'],
  constructionMaterial: ['tactical_resource', 'constructionMaterial'],
  nailMarks: ['tactical_resource', 'nailMarks'],
  iceLayers: ['tactical_resource', 'iceLayers'],
  skyFold: ['tactical_resource', 'skyFold'],
  graniteCharge: ['tactical_resource', 'graniteCharge'],
  cursedObjectSediment: ['tactical_resource', 'cursedObjectSediment'],
  bombrixCoreCharge: ['tactical_resource', 'bombrixCoreCharge'],
  ysmeerManifestSustain: ['ysmeer_manifestation', 'sustain'],
  miracleStockpile: ['miracles', 'stockpile'],
} as const satisfies Record<string, CounterAddress>;

export type DisasterKind = keyof typeof DISASTER_COUNTERS;
export type TacticalKind = keyof typeof TACTICAL_COUNTERS;
