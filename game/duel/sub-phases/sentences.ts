// What each verdict means for each kind of accused. Within a verdict, the first sentence that fits is passed.
import type { DuelStatusEffect, TrialSubject, VerdictKey } from '../types.ts';

/**
 * Each side has its own list of effects, and a missing list means that side gets none.
 */
export interface Sentence {
  /** How the log tells it. */
  detail: string;
  owner?: DuelStatusEffect[];
  accused?: DuelStatusEffect[];
  grantsSword?: true;
}

/** `verdict` is the name that the verdict has for this accused. */
export function findSentence(key: VerdictKey, verdict: string, subject: TrialSubject): Sentence {
  // The verdict's name is passed in because several sentences quote it in the log or use it as the
  // label of an effect.
  const sentences: Sentences = SENTENCES[key](verdict);
  // Only `legal` is sure to exist, so it stands in for a court that this verdict has no sentence
  // for. An insufficient verdict on a shikigami looks for `controller`, finds none and passes the
  // `legal` one.
  return sentences[findCourt(key, subject)] ?? sentences.legal;
}

type Court = 'legal' | 'incarnated' | 'exorcism' | 'controller' | 'object';
/**
 * Leaving `legal` out of a verdict is a type error, which keeps the fallback in findSentence from
 * giving undefined.
 */
type Sentences = Pick<Record<Court, Sentence>, 'legal'> & Partial<Record<Court, Sentence>>;

/** An execution goes by the vocabulary alone; the lesser verdicts also ask whether there is a defendant at all. */
function findCourt(
  key: VerdictKey,
  { verdictVocabulary: vocabulary, trialEligibility }: TrialSubject,
): Court {
  const eligibility = key === 'execution' ? null : trialEligibility;
  // The object test comes first, so it wins where vocabulary and eligibility disagree. A `legal`
  // vocabulary with `object_confiscation` goes to `object` for a light verdict, but to `legal` for
  // an execution, where the eligibility was set to null.
  if (vocabulary === 'object' || eligibility === 'object_confiscation') return 'object';
  if (vocabulary === 'controller' || eligibility === 'redirect_to_controller') return 'controller';
  if (vocabulary === 'exorcism') return 'exorcism';
  return vocabulary === 'incarnated' ? 'incarnated' : 'legal';
}

const mark = (id: string, label: string, rounds: number, value = 1): DuelStatusEffect => ({
  id,
  label,
  rounds,
  value,
});

/**
 * These marks are built once and shared by the sentences that name them, while a mark written
 * inside a sentence is new on each lookup. Changing a shared one in place would change it for
 * later verdicts too.
 */
const SHAKEN = mark('defenseShakenByVerdict', '判决动摇', 2);
const IMBALANCE = mark('techniqueImbalance', '术式失衡', 2);
const HOST_SUPPRESSED = mark('incarnatedSuppressed', '受肉意识压制', 2);
const CHAIN_SUPPRESSED = [
  mark('controllerRedirectPressure', '操控链压力', 2),
  mark('summonSuppressed', '召唤压制', 2),
];

const SENTENCES: Readonly<Record<VerdictKey, (verdict: string) => Sentences>> = {
  // A curse is exorcised and a shikigami called back: neither is a death sentence, so neither gives the sword.
  execution: (verdict) => ({
    exorcism: {
      detail: `残秽证据和咒力罪证极高，${verdict}成立；这不是自动死刑，只会施加祓除压力。`,
      owner: [mark('executionStateCandidate', verdict, 3, 0.85)],
      accused: [mark('exorcismOrderCandidate', '祓除令', 2), mark('curseTechniqueBound', '咒力枷锁', 2)],
    },
    controller: {
      detail: `审判压力指向操控链，${verdict}成立；式神不作为完整被告，效果转为召唤链压制。`,
      accused: CHAIN_SUPPRESSED,
    },
    incarnated: {
      detail: '受肉体证据压力极高，死刑判决成立；布拉文获得处刑人之剑手札。',
      owner: [mark('executionStateCandidate', verdict, 3)],
      accused: [HOST_SUPPRESSED, SHAKEN],
      grantsSword: true,
    },
    legal: {
      detail: '证据压力极高，死刑判决成立；布拉文获得处刑人之剑手札。',
      owner: [mark('executionStateCandidate', verdict, 3)],
      accused: [SHAKEN],
      grantsSword: true,
    },
  }),
  confiscation: (verdict) => ({
    object: {
      detail: `${verdict}成立，目标不作为被告，转为咒具没收/功能封锁判定。`,
      accused: [mark('cursedToolConfiscated', '咒具没收', 3), mark('toolFunctionLocked', '咒具功能封锁', 2)],
    },
    controller: {
      detail: `${verdict}成立，目标不作为完整被告，审判压力转向操控者或召唤链。`,
      accused: CHAIN_SUPPRESSED,
    },
    exorcism: {
      detail: `${verdict}成立，目标咒力流动被审判规则束缚。`,
      accused: [mark('curseTechniqueBound', '咒力枷锁', 3), mark('trialRulePressure', '祓除压力', 2)],
    },
    incarnated: {
      detail: `${verdict}成立，术式与咒物意识稳定受到压制。`,
      accused: [mark('techniqueConfiscated', '术式没收', 3), HOST_SUPPRESSED],
    },
    legal: {
      detail: `判决倾向${verdict}，对手术式手法被压制数回合。`,
      accused: [mark('techniqueConfiscated', verdict, 3)],
    },
  }),
  // `toolFunctionLocked`, `summonSuppressed` and `trialRulePressure` have the same ids as in a
  // confiscation, but last one round instead of two.
  light: (verdict) => ({
    object: {
      detail: `${verdict}形成，咒具功能被短暂标记和降权。`,
      accused: [mark('toolFunctionLocked', '咒具功能封锁', 1)],
    },
    controller: {
      detail: `${verdict}形成，式神不作为完整被告，召唤质量下降。`,
      accused: [mark('summonSuppressed', '召唤压制', 1)],
    },
    exorcism: {
      detail: `${verdict}形成，目标咒力流动被规则压制。`,
      accused: [mark('trialRulePressure', '祓除压力', 1), mark('techniqueImbalance', '术式失衡', 1, 0.7)],
    },
    incarnated: {
      detail: `${verdict}形成，受肉稳定下降并伴随术式失衡。`,
      accused: [mark('incarnatedStabilityDown', '受肉稳定下降', 2), IMBALANCE],
    },
    legal: { detail: `判决形成${verdict}，对手进入短暂术式失衡。`, accused: [IMBALANCE] },
  }),
  // The fallback brings each court here, and neither side receives an effect.
  insufficient: () => ({ legal: { detail: '证据压力不足，判决未形成实质惩罚。' } }),
};
