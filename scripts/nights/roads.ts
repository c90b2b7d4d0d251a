// The eight roads on which the night's five endings are reached: a branch, and a lane for each stage.
export interface Road {
  ending: string;
  branch: string;
  /** The last holds for the stages after it. */
  lanes: readonly string[];
}

const ORDERS = 'ordered_advance';
const RESCUE = 'relief_detour';
const RECON = 'fracture_recon';

/** A changed ending needs keys of both kinds. The one reconnaissance comes first, while the danger is lowest. */
export const ROADS = {
  'gate-a': { ending: '闭门', branch: 'N-A', lanes: [ORDERS] },
  'gate-c': { ending: '闭门', branch: 'N-C', lanes: [ORDERS] },
  'gate-d': { ending: '闭门', branch: 'N-D', lanes: [ORDERS] },
  'gate-e': { ending: '闭门', branch: 'N-E', lanes: [ORDERS] },
  shadow: { ending: '影线归还', branch: 'N-D', lanes: [RECON, RESCUE, ORDERS] },
  overtime: { ending: '加班之后', branch: 'N-C', lanes: [RECON, RESCUE] },
  awake: { ending: 'rezu未醒之夜', branch: 'N-E', lanes: [RECON, RESCUE, ORDERS] },
  soul: { ending: '未被吞下的灵魂', branch: 'N-E', lanes: [RECON, RESCUE] },
} satisfies Record<string, Road>;

export type RoadName = keyof typeof ROADS;
