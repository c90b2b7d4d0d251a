// What every scene without a battle is handed, and how it ends.
import { render } from '../night.ts';
import { saveRun } from '../records/card-record.ts';
import { completeCurrentNode } from '../run/nodes.ts';
import { addScore, scoreFor } from '../run/score.ts';
import type { ScoreType, VelinLoginIdentity, VelinRun, VelinRunNode } from '../types.ts';

/** The run is a copy. A scene saves it once, so a page closed in the middle finds the scene still to be played. */
export type Scene = (identity: VelinLoginIdentity, run: VelinRun, node: VelinRunNode) => Promise<void>;

export function completeScene(run: VelinRun, node: VelinRunNode, scoreType: ScoreType): void {
  completeCurrentNode(run);
  addScore(run, scoreType, scoreFor(run, scoreType), node);
}

export function saveAndShow(identity: VelinLoginIdentity, run: VelinRun): void {
  saveRun(identity, run);
  render();
}
