// The wheel turns once a round for each phenomenon that has hurt, and from then on that phenomenon hurts less.
import { appendLimited } from '../../../base/lists.ts';
import { clamp } from '../../../base/numbers.ts';
import type { DuelAction, DuelBattle, DuelResource } from '../../../duel/types.ts';
import type { BlimmerathState } from './mechanic.ts';
import { classifyMorvaneBlimmerathPhenomenon, PHENOMENON_LABELS, type Phenomenon } from './phenomena.ts';
import { exorcism } from './scene.ts';

/**
 * The count from which the deeper damage scale is used; a count of 1 gets the ordinary adapted
 * scale.
 */
export const DEEP_ADAPTATION = 2;
/**
 * The count stops here. Since 3 is already past DEEP_ADAPTATION, the third step brings no further
 * scale of its own.
 */
const FULL_ADAPTATION = 3;
/**
 * How many hit keys are remembered for recognising a repeated hit.
 */
const KEPT_HIT_KEYS = 32;
/**
 * How many later hits one round's entry keeps.
 */
const KEPT_HITS = 8;

/**
 * A first meeting adds 1 to the analysis, each later one 0.5. Three turns for fire give counts 1,
 * 2, 3 and progress 1 + 0.5 + 0.5 = 2, if the maximum allows it. A fourth leaves the count at 3,
 * but wheelTurns and the progress still go up.
 */
export function turnWheel(state: BlimmerathState, phenomenon: Phenomenon): { before: number; after: number } {
  const before = state.adaptedPhenomena[phenomenon] ?? 0;
  const after = Math.min(FULL_ADAPTATION, before + 1);
  const learnt = before === 0 ? 1 : 0.5;
  state.adaptedPhenomena[phenomenon] = after;
  state.wheelTurns += 1;
  state.analysisProgress = Math.min(state.maxAnalysisProgress, state.analysisProgress + learnt);
  return { before, after };
}

/** The blow of a summoned unit has no card, and so no phenomenon. */
export function getMorvaneBlimmerathAdaptationDamageScale(
  action: DuelAction | undefined,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
) {
  // The wheel weakens blows from left to right only; 布丽默拉's own attacks keep scale 1.
  const scene = actor.side === 'left' && opponent.side === 'right' ? exorcism.look(battle) : null;
  if (!scene) return { applied: false, scale: 1, phenomenon: '', reason: 'not_morvane_blimmerath' };
  const phenomenon = action ? classifyMorvaneBlimmerathPhenomenon(action) : '';
  const count = phenomenon ? (scene.state.adaptedPhenomena[phenomenon] ?? 0) : 0;
  // An action without a phenomenon and a phenomenon that has not hurt yet both leave the damage as
  // it is.
  if (!phenomenon || count === 0)
    return { applied: false, scale: 1, phenomenon, count, reason: 'phenomenon_not_adapted' };
  const { adaptedDamageScale, deepAdaptedDamageScale } = scene.mechanic.initialState;
  // The clamp holds the mechanic's numbers within 0.05 and 1, so adaptation can neither cancel a
  // blow nor strengthen it: a written 0 works as 0.05, and 1.4 as 1.
  return {
    applied: true,
    scale: clamp(count >= DEEP_ADAPTATION ? deepAdaptedDamageScale : adaptedDamageScale, 0.05, 1),
    phenomenon,
    phenomenonLabel: PHENOMENON_LABELS[phenomenon],
    count,
    reason: 'blimmerath_phenomenon_adapted',
  };
}

/** A domain opens after its round is counted, so its hit is added to that round. */
export function recordMorvaneBlimmerathPhenomenonHit(
  battle: DuelBattle,
  action: DuelAction,
  damageApplied: number,
  options: { source?: string; hitKey?: string } = {},
) {
  const scene = exorcism.open(battle);
  if (!scene) return { applied: false, reason: 'not_morvane_blimmerath' };
  const interaction = scene.state;
  const phenomenon = classifyMorvaneBlimmerathPhenomenon(action);
  // Checked before a key is stored, so a hit without damage does not use up the key of a later one
  // that hurts.
  if (damageApplied <= 0) return { applied: false, reason: 'no_damage', interaction };
  if (!phenomenon) return { applied: false, reason: 'unknown_phenomenon', interaction };

  // The counted round comes first because this hit may arrive after its round was closed, and it
  // must find that round's history entry.
  const roundKey = interaction.roundResolvedKey || interaction.roundPreparedKey || `round:${scene.round}`;
  const source = options.source || 'external';
  // Without a key from the caller, hits of one source and phenomenon in one round share a key, so
  // a domain that strikes fire twice turns the wheel once.
  const hitKey = options.hitKey || `${roundKey}:${source}:${phenomenon}`;
  const repeated = { applied: false, duplicate: true, hitKey, phenomenon, interaction };
  if (interaction.phenomenonHitKeys?.includes(hitKey)) return { ...repeated, reason: 'duplicate_hit' };
  // Stored before the check against the round, so if the same hit is reported again it is
  // recognised by its key.
  interaction.phenomenonHitKeys = appendLimited(interaction.phenomenonHitKeys, hitKey, KEPT_HIT_KEYS);
  const round = interaction.history.findLast(({ key }) => key === roundKey);
  // The cards of the round may already have turned the wheel for this phenomenon; another key does
  // not make it turn twice.
  if (round?.successfulPhenomena.includes(phenomenon))
    return { ...repeated, reason: 'phenomenon_already_recorded_this_round' };

  const counts = turnWheel(interaction, phenomenon);
  const hit = { source, phenomenon, damageApplied, hitKey };
  // Adding the phenomenon to the closed entry is what lets the check above stop a further hit of
  // the same kind from another source.
  if (round) {
    round.successfulPhenomena.push(phenomenon);
    round.externalHits = appendLimited(round.externalHits, hit, KEPT_HITS);
  }
  exorcism.open(battle); // for its statuses
  const phenomenonLabel = PHENOMENON_LABELS[phenomenon];
  return { applied: true, duplicate: false, ...hit, phenomenonLabel, ...counts, interaction };
}
