// The chance that replays: a run's id gives the same lanes and the same boons on every device.
import { hashCodePoints, type Random, seededRandom } from '../../base/random.ts';

type Seed = readonly (string | number)[];

export function chanceOf(...seed: Seed): Random {
  return seededRandom(hashCodePoints(seed.join(':')) || 0x6d2b79f5);
}

export function fingerprintOf(...seed: Seed): string {
  return hashCodePoints(seed.join(':')).toString(36);
}
