// Which moves a trial or a jackpot calls for, and what speaks for a card while one runs.
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import { about, given, type Row, when } from '../techniques/situation.ts';
import type { DuelBattle, DuelResource, TrialSubPhase } from '../types.ts';

/** The most pressing first. */
export function getDuelSubPhasePreferredActionIds(
  { side }: DuelResource,
  battle: DuelBattle,
): readonly string[] {
  // One battle holds one sub-phase, so a side that is neither owner nor defender of a running
  // trial finds no jackpot either and gets an empty list.
  const trial = getRunningTrial(battle);
  if (trial?.owner === side) return listCharges(trial);
  if (trial?.defender === side) return listDefences(trial);
  const jackpot = getRunningJackpot(battle);
  // This also covers the case of no jackpot, since undefined equals no side. The opponent of a
  // jackpot has no preferred moves.
  if (jackpot?.owner !== side) return [];
  // Both lists hold the same six ids; only the order changes. An early claim adds load and costs
  // stability without paying, so `claim_jackpot` drops from first to fifth until the jackpot is
  // ready.
  return jackpot.jackpotReady
    ? [
        'claim_jackpot',
        'stabilize_cycle',
        'advance_jackpot',
        'raise_probability',
        'risk_spin',
        'advance_jackpot_cycle',
      ]
    : [
        'advance_jackpot',
        'raise_probability',
        'stabilize_cycle',
        'risk_spin',
        'claim_jackpot',
        'advance_jackpot_cycle',
      ];
}

function listCharges({ trialEligibility, verdictReady }: TrialSubPhase): readonly string[] {
  // The eligibility chooses the charges. For objects and for controllers the order is fixed and
  // `verdictReady` is not looked at.
  switch (trialEligibility) {
    case 'object_confiscation':
      return [
        'object_confiscation',
        'tool_function_lock',
        'wielder_liability',
        'request_verdict',
        'rule_pressure',
      ];
    case 'redirect_to_controller':
      return [
        'controller_redirect',
        'summon_suppression',
        'request_verdict',
        'rule_pressure',
        'present_evidence',
      ];
    case 'exorcism_ruling':
      // Readiness moves `request_verdict` from last place to first; the building moves keep their
      // order among themselves.
      return verdictReady
        ? ['request_verdict', 'present_evidence', 'rule_pressure', 'advance_trial']
        : ['present_evidence', 'rule_pressure', 'advance_trial', 'request_verdict'];
    // Any eligibility not named above lands here. `press_charge` appears only in these two lists.
    default:
      return verdictReady
        ? ['request_verdict', 'present_evidence', 'rule_pressure', 'press_charge', 'advance_trial']
        : ['present_evidence', 'press_charge', 'advance_trial', 'rule_pressure', 'request_verdict'];
  }
}

function listDefences({ trialSubjectType, canDefend, canRemainSilent }: TrialSubPhase): readonly string[] {
  // The three named kinds have defences of their own, whatever their rights say. Rights are asked
  // only in the default case.
  switch (trialSubjectType) {
    case 'intelligent_curse':
      return ['curse_argument', 'distort_residue', 'curse_pressure', 'remain_silent'];
    case 'instinct_curse':
      return ['instinctive_struggle', 'curse_fluctuation', 'flee_exorcism'];
    case 'shikigami':
      return ['proxy_denial'];
    default:
      // One right is enough for the whole list. If the accused may stay silent but not defend
      // itself, `defend` is still listed, and the weights in `TRIAL` tell them apart: -4 for
      // `defend`, 2.4 for `remain_silent`.
      return canDefend || canRemainSilent
        ? ['defend', 'challenge_evidence', 'remain_silent', 'deny_charge', 'delay_trial']
        : [];
  }
}

/**
 * These weights push the same way as the lists above. Asking for a verdict stands at 5.5 when it
 * is ready and at -3.5 before, so evidence comes first. The rights are weighed only for the
 * defender, as they are the defender's own.
 */
const TRIAL = given(
  ({ battle }) => {
    const trial = getRunningTrial(battle);
    // Gives null when no trial runs. The rows below read `trial` without a check, so they depend
    // on this being the way it reaches them.
    return trial && { trial };
  },
  [
    when(
      ({ action }) => action.domainSpecific,
      ({ actor, trial }) => (actor.side === trial.owner ? 4.2 : 3.9),
    ),
    about('request_verdict', ({ trial }) => (trial.verdictReady ? 5.5 : -3.5)),
    when(
      ({ trial }) => trial.violenceRestricted,
      about(['ce_reinforcement', 'domain_expand', 'domain_force_sustain', 'technique_interference'], -2.4),
    ),
    when(
      ({ actor, trial }) => actor.side === trial.defender,
      about(['defend', 'challenge_evidence', 'deny_charge', 'delay_trial'], ({ trial }) =>
        trial.canDefend ? 2.4 : -4,
      ),
      about('remain_silent', ({ trial }) => (trial.canRemainSilent ? 2.4 : -4)),
    ),
  ],
);

/**
 * A claim weighs 6 when ready and -4 when not, whoever holds the card; the other two weights are
 * for the owner alone.
 */
const JACKPOT = given(
  ({ battle }) => {
    const jackpot = getRunningJackpot(battle);
    return jackpot && { jackpot };
  },
  [
    about('claim_jackpot', ({ jackpot }) => (jackpot.jackpotReady ? 6 : -4)),
    when(
      ({ actor, jackpot }) => actor.side === jackpot.owner,
      when(({ action }) => action.domainSpecific, 4.2),
      about(['risk_spin', 'raise_probability', 'advance_jackpot', 'advance_jackpot_cycle'], 1.5),
    ),
  ],
);

/**
 * At most one of the two finds its sub-phase running, because both read the same `domainSubPhase`.
 */
export const SUB_PHASE_MERITS: readonly Row[] = [TRIAL, JACKPOT];
