// The cards of a pool that suit a fighter best: first those that the moment plainly calls for, then by score.
import { distinct } from '../../base/lists.ts';
import { getDuelSubPhasePreferredActionIds } from '../sub-phases/choices.ts';
import { readSituation, type Situation } from '../techniques/situation.ts';
import type { DuelBattle, DuelResource, HeldCard } from '../types.ts';
import { buildDuelActionPool } from './pool.ts';
import { scoreDuelActionCandidate } from './score.ts';

/** Refused cards fill the list only when nothing else is left. Whoever has the pool already hands it in. */
export function pickDuelActionChoices(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  count = 3,
  pool: readonly HeldCard[] = buildDuelActionPool(actor, opponent, battle),
): HeldCard[] {
  const situation = readSituation(actor, opponent, battle);
  const preferred = distinct([
    ...getDuelSubPhasePreferredActionIds(actor, battle),
    ...climb(OFFERS, situation),
  ])
    .flatMap((id) => pool.find((action) => action.id === id) ?? [])
    .filter(isAvailable);
  const others = rank(
    pool.filter(({ id }) => !preferred.some((action) => action.id === id)),
    situation,
  );
  return [...preferred, ...others.filter(isAvailable), ...others.filter((action) => !action.available)].slice(
    0,
    count,
  );
}

/** The CPU's first idea; nothing when it can play no card at all. */
export function getDuelCpuAction(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  pool: readonly HeldCard[] = buildDuelActionPool(actor, opponent, battle),
): HeldCard | undefined {
  const situation = readSituation(actor, opponent, battle);
  const playable = pool.filter(isAvailable);
  for (const id of climb(CPU_LADDER, situation)) {
    const action = playable.find((candidate) => candidate.id === id);
    if (action) return action;
  }
  return rank(playable, situation)[0];
}

/** Each rung names the cards that it calls for, or none. */
type Ladder = readonly ((situation: Situation) => readonly string[] | false)[];

const OFFERS: Ladder = [
  ({ actor, load }) =>
    actor.domain.active
      ? [load > 0.68 ? 'domain_release' : 'domain_compress', 'domain_force_sustain']
      : ['domain_expand'],
  ({ actor, hp }) =>
    actor.maxHp > 0 && hp < 0.72 && ['reverse_cursed_technique_heal', 'curse_regen_candidate'],
  ({ answers }) => answers,
];

const CPU_LADDER: Ladder = [
  ({ actor, load }) => actor.domain.active && load > 0.75 && ['domain_release', 'domain_compress'],
  ({ isThreatened, answers }) => isThreatened && [...answers, 'defensive_frame'],
  ({ hp }) => hp < 0.36 && ['defensive_frame', 'ce_compression'],
  ({ ce }) => ce < 0.24 && ['residue_reading', 'ce_compression'],
  ({ actor, load }) => actor.domain.active && load < 0.45 && ['domain_force_sustain'],
  ({ actor, ce }) => !actor.domain.active && ce > 0.5 && ['domain_expand'],
  () => ['technique_interference', 'ce_reinforcement', 'defensive_frame', 'residue_reading'],
];

function climb(ladder: Ladder, situation: Situation): string[] {
  return ladder.flatMap((rung) => rung(situation) || []);
}

/** Best first; equal scores keep the pool's order. */
function rank(actions: readonly HeldCard[], situation: Situation): HeldCard[] {
  return actions
    .map((action) => ({ action, score: scoreDuelActionCandidate(action, situation) }))
    .sort((one, other) => other.score - one.score)
    .map(({ action }) => action);
}

const isAvailable = ({ available }: HeldCard): boolean => available === true;
