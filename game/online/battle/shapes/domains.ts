// Open domains and what goes on inside them, as a room sends it.
import { isRecord, isSameJson, keysOf } from '../../../base/json.ts';
import {
  dictionary,
  each,
  either,
  type FieldShapes,
  list,
  number,
  oneOf,
  optional,
  record,
  text,
  truth,
} from '../../../base/shape.ts';
import { readDomainScript } from '../../../duel/battle-cards/domain-script.ts';
import { readDomainActionTemplates } from '../../../duel/domains/documents.ts';
import type {
  BarrierBehavior,
  BarrierCounterplay,
  DomainActionTemplate,
  DomainBarrierModifiers,
  DomainProfile,
  DomainProfileState,
  DomainScript,
  DomainTrialContext,
  JackpotSubPhase,
  TrialResponseStatus,
  TrialSubject,
  TrialSubPhase,
  TrialTargetProfile,
  VerdictKey,
} from '../../../duel/types.ts';
import {
  DUEL_DOMAIN_BARRIER_LABELS,
  DUEL_DOMAIN_COMPLETION_LABELS,
  DUEL_DOMAIN_SWITCH_LABELS,
} from '../../../duel/vocabulary.ts';
import { maybeNumber, maybeText, maybeTruth, side, texts } from './common.ts';

/**
 * The one status accepted by the open domain, both sub-phases, the trial context and its target
 * profile.
 */
const candidate = oneOf('CANDIDATE');

/**
 * The allowed values are the keys of the label tables, so a kind added to a table is accepted here
 * without further change. These fields are spread into the profile, the open domain and its
 * modifiers, and each copy is checked on its own.
 */
const BARRIER_KIND = {
  barrierType: oneOf(...keysOf(DUEL_DOMAIN_BARRIER_LABELS)),
  domainCompletion: oneOf(...keysOf(DUEL_DOMAIN_COMPLETION_LABELS)),
  domainSwitchability: oneOf(...keysOf(DUEL_DOMAIN_SWITCH_LABELS)),
};
/**
 * Serves twice with the same five numbers: as `counterplayModifier` in the behaviour and as
 * `counterplayScale` in the modifiers.
 */
const counterplay = record<BarrierCounterplay>(
  each(number, 'domainClash', 'simpleDomain', 'hollowWickerBasket', 'zeroCeBypass', 'physicalBreak'),
);
const barrierBehavior = record<BarrierBehavior>({
  ...each(text, 'escapeDifficulty', 'externalBreakRisk', 'sureHitStability'),
  domainLoadModifier: number,
  counterplayModifier: counterplay,
});

/** Moves and scripts have readers of their own. What has passed one is left alone by it. */
const moves = (value: unknown): value is DomainActionTemplate[] =>
  isSameJson(readDomainActionTemplates(value), value);
/**
 * A script passes only if its reader gives back the same JSON, so one that the reader would alter
 * or fill in is refused. The refusal spreads outwards: `domainScript` is part of `profile`, and
 * `profile` is part of `openDomain`. Only an object ever reaches the reader.
 */
const script = (value: unknown): value is DomainScript =>
  isRecord(value) && isSameJson(readDomainScript(value), value);

/**
 * Looser about trials than the shapes further down: `trialEligibility` may be free text or a
 * dictionary of texts, and `verdictLabels` may have keys of its own, where a running trial needs
 * the fixed lists.
 */
const profile = record<DomainProfile>({
  ...BARRIER_KIND,
  barrierBehavior,
  ...each(text, 'id', 'ownerId', 'ownerName', 'domainName', 'domainClass'),
  ...each(maybeText, 'source', 'trialSubjectType', 'verdictVocabulary', 'notes'),
  ...each(maybeTruth, 'hasLegalAgency', 'hasSelfAwareness', 'canDefend', 'canRemainSilent'),
  ...each(moves, 'domainActions', 'opponentActions'),
  effectTags: texts,
  resourceRules: record({ domainLoadBase: number, domainLoadGrowth: number, stabilityPressure: number }),
  domainEffects: list(record({ id: text, label: text, description: text })),
  domainScript: optional(script),
  trialEligibility: optional(either(text, dictionary(text))),
  verdictLabels: optional(dictionary(text)),
});

/**
 * Carries the whole `profile` and also repeats some of its fields, such as `domainName` and
 * `effectTags`. Both copies must be present and well formed, but they are not compared with each
 * other.
 */
export const openDomain = record<DomainProfileState>({
  ...BARRIER_KIND,
  barrierBehavior,
  barrierModifiers: record<DomainBarrierModifiers>({
    ...BARRIER_KIND,
    ...each(text, 'escapeDifficulty', 'externalBreakRisk'),
    ...each(
      number,
      'physicalBreakScale',
      'domainLoadScale',
      'sureHitScale',
      'pressureScale',
      'manualAttackScale',
    ),
    counterplayScale: counterplay,
  }),
  ...each(text, 'domainId', 'domainName', 'ownerName', 'domainClass', 'specialEffectBlockReason'),
  ...each(text, 'responseActionId', 'responseLabel', 'responseDetail', 'barrierHint'),
  ...each(truth, 'weakened', 'specialEffectEffective'),
  ownerSide: side,
  effectTags: texts,
  profile,
  specialEffectBlockType: oneOf(
    '',
    'unrevealed',
    'actor_domain_inactive',
    'opponent_domain_active',
    'domain_response',
  ),
  effectDisclosure: oneOf('implemented', 'unrevealed'),
  roundStarted: number,
  status: candidate,
});

// Trials and jackpots

const VERDICTS = ['insufficient', 'light', 'confiscation', 'execution'] as const;
/**
 * Already optional, so the shapes below use it as it is. A trial that has no verdict key yet can
 * leave the field out.
 */
const verdictKey = optional(oneOf(...VERDICTS));
/**
 * Unlike the profile's dictionary, this needs a text for all four verdicts. A verdict added to
 * `VERDICTS` becomes required here at once.
 */
const verdictLabels = record<Record<VerdictKey, string>>(each(text, ...VERDICTS));
const trialStatus = oneOf('pending', 'full', 'partial', 'weakened', 'suppressed', 'resolved', 'none');
/**
 * Closed list: an end reason that the rules newly produce has to be added here too, or the trial
 * that carries it is refused.
 */
const trialEndReason = oneOf(
  '',
  'verdictResolved',
  'domainMeltdown',
  'domainManuallyEnded',
  'domainOwnerDefeated',
  'domainResponseDisrupted',
  'battleEnded',
  'ineligibleTarget',
);

/**
 * Kept as bare fields rather than a finished record so that it can be spread into the trial, the
 * trial context and the target profile. The four ability flags are required here, although a
 * domain profile may omit them.
 */
const ACCUSED: FieldShapes<TrialSubject> = {
  trialSubjectType: oneOf(
    'human',
    'curse_user',
    'incarnated',
    'intelligent_curse',
    'instinct_curse',
    'shikigami',
    'cursed_tool',
    'cursed_object',
    'unknown',
  ),
  trialEligibility: oneOf(
    'full',
    'partial',
    'exorcism_ruling',
    'redirect_to_controller',
    'object_confiscation',
    'none',
  ),
  ...each(text, 'verdictVocabulary', 'targetLabel', 'eligibilityLabel', 'phaseLabel'),
  ...each(truth, 'hasLegalAgency', 'hasSelfAwareness', 'canDefend', 'canRemainSilent'),
};

/**
 * What a trial and a jackpot have in common. The three `endedBy` flags may be absent; the rest
 * must be there.
 */
const SUB_PHASE = {
  ...each(side, 'owner', 'defender'),
  ...each(text, 'domainId', 'domainName'),
  ...each(maybeTruth, 'endedByMeltdown', 'endedByRelease', 'endedByDefeat'),
  status: candidate,
};

/**
 * The literal `type` is what separates this from a jackpot.
 */
const trial = record<TrialSubPhase>({
  ...SUB_PHASE,
  ...ACCUSED,
  type: oneOf('trial'),
  ...each(number, 'evidencePressure', 'defensePressure', 'trialRound', 'heavyVerdictRisk'),
  ...each(number, 'selfIncriminationRisk', 'responseScale'),
  ...each(truth, 'verdictResolved', 'verdictReady', 'violenceRestricted', 'responseEffective'),
  ...each(text, 'targetNotes', 'responseActionId', 'responseLabel', 'responseDetail'),
  ...each(maybeText, 'verdict', 'redirectTrialTarget', 'confiscationTarget'),
  trialStatus,
  trialEndReason,
  verdictLabels,
  verdictKey,
});

/**
 * The trial fields are wrapped in `optional` here, while the trial itself requires
 * `verdictResolved`, `trialStatus` and `trialEndReason`.
 */
const jackpot = record<JackpotSubPhase>({
  ...SUB_PHASE,
  type: oneOf('jackpot'),
  jackpotRound: number,
  ...each(truth, 'jackpotReady', 'jackpotResolved'),
  jackpotResult: optional(oneOf('jackpotStateCandidate')),
  verdictResolved: maybeTruth,
  trialStatus: optional(trialStatus),
  trialEndReason: optional(trialEndReason),
});

/**
 * No value can pass as both, since each alternative demands its own `type`. A third kind of
 * sub-phase would need its own literal and a place in this choice.
 */
export const subPhase = either(trial, jackpot);

/**
 * Names its sides `owner` and `target`, where the sub-phases say `owner` and `defender`, so
 * `SUB_PHASE` cannot be spread into it.
 */
export const trialContext = record<DomainTrialContext>({
  ...ACCUSED,
  ...each(side, 'owner', 'target'),
  ...each(text, 'domainId', 'domainName'),
  ...each(maybeText, 'ownerName', 'targetName', 'verdict'),
  trialTargetProfile: optional(
    record<TrialTargetProfile>({ ...ACCUSED, verdictLabels, notes: text, status: candidate }),
  ),
  ...each(maybeNumber, 'roundStarted', 'roundJudged'),
  responseStatus: record<TrialResponseStatus>({
    ...each(text, 'responseType', 'responseLabel', 'responseDetail'),
    ...each(truth, 'responseEffective', 'suppressedByDomainResponse'),
  }),
  trialStatus,
  trialEndReason,
  status: candidate,
  verdictKey,
});
