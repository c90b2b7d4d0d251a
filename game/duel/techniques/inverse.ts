// The technique that turns strength around, as its user plays it and as a card meets it. How the curve bends a blow stands
// in `damage/inverse-curve.ts`, for whatever else strikes him.
import { activateDuelInverseDamageCurve, resolveDuelInverseDamageCurve } from '../damage/inverse-curve.ts';
import { file } from '../play.ts';
import type { TechniqueFamily } from './family.ts';

export const inverse = {
  act(play) {
    const { action, actor, battle } = play;
    file(play, 'inverseDamageCurveActivated', activateDuelInverseDamageCurve(action, actor, battle));
  },

  parry({ action, opponent, battle, blow, records }) {
    if (blow.killsOutright) return;
    const curve = resolveDuelInverseDamageCurve(blow.damage, opponent, battle, { action });
    if (!curve) return;
    records.inverseDamageCurve = curve;
    blow.damage = curve.damageAfter;
    records.damageScale &&= {
      ...records.damageScale,
      damageAfterDefenderScaleBeforeInverse: curve.damageBefore,
      damageAfterInverseDamageCurve: curve.damageAfter,
      inverseDamageCurveTier: curve.tier,
      inverseDamageCurveScale: curve.scale,
    };
  },
} satisfies TechniqueFamily;
