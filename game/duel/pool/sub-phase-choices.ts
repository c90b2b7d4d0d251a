// The moves that a trial or a jackpot calls for, the most pressing first.
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import type { DuelBattle, DuelResource, TrialSubPhase } from '../types.ts';

/**
 * A trial goes before a jackpot: a side that is its owner or defender gets the trial's list, even
 * if that list is empty. A side with no part in either gets an empty list.
 */
export function getDuelSubPhasePreferredActionIds(
  { side }: DuelResource,
  battle: DuelBattle,
): readonly string[] {
  const trial = getRunningTrial(battle);
  if (trial?.owner === side) return listCharges(trial);
  if (trial?.defender === side) return listDefences(trial);
  const jackpot = getRunningJackpot(battle);
  // This also covers the case of no running jackpot, where the owner is undefined and so differs
  // from the side.
  if (jackpot?.owner !== side) return [];
  // Both lists hold the same six moves. Readiness mainly moves `claim_jackpot` from fifth place to
  // first.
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

/**
 * For confiscation and redirection the order is fixed, whether or not the verdict is ready. In the
 * other two cases readiness moves `request_verdict` from last place to first.
 */
function listCharges({ trialEligibility, verdictReady }: TrialSubPhase): readonly string[] {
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
      return verdictReady
        ? ['request_verdict', 'present_evidence', 'rule_pressure', 'advance_trial']
        : ['present_evidence', 'rule_pressure', 'advance_trial', 'request_verdict'];
    // Any other eligibility lands here, a missing one included, and only this case offers
    // `press_charge`.
    default:
      return verdictReady
        ? ['request_verdict', 'present_evidence', 'rule_pressure', 'press_charge', 'advance_trial']
        : ['present_evidence', 'press_charge', 'advance_trial', 'rule_pressure', 'request_verdict'];
  }
}

function listDefences({ trialSubjectType, canDefend, canRemainSilent }: TrialSubPhase): readonly string[] {
  // The three named kinds get their list without a look at `canDefend` or `canRemainSilent`; those
  // two matter only in the default case.
  switch (trialSubjectType) {
    case 'intelligent_curse':
      return ['curse_argument', 'distort_residue', 'curse_pressure', 'remain_silent'];
    case 'instinct_curse':
      return ['instinctive_struggle', 'curse_fluctuation', 'flee_exorcism'];
    case 'shikigami':
      return ['proxy_denial'];
    default:
      // Either right is enough for the whole list of five. With neither, nothing is preferred.
      return canDefend || canRemainSilent
        ? ['defend', 'challenge_evidence', 'remain_silent', 'deny_charge', 'delay_trial']
        : [];
  }
}
