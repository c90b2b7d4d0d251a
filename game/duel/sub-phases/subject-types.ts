// The nine kinds of being that a court knows, and how it treats each.
import { readKey } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import type {
  TrialEligibility,
  TrialRights,
  TrialSubjectType,
  VerdictKey,
  VerdictVocabulary,
} from '../types.ts';

/**
 * One record steers the trial of a kind: `eligibility` sets where the trial starts, `rights` which
 * ordinary defence moves it may use, `vocabulary` helps to pick the court that sentences it, and
 * `verdicts` names the outcomes.
 */
export interface SubjectRules {
  label: string;
  eligibility: TrialEligibility;
  rights: TrialRights;
  vocabulary: VerdictVocabulary;
  verdicts: Record<VerdictKey, string>;
  notes: string;
  /** The class of the trial rules that has moves for it. */
  ruleClassId?: string;
}

export function normalizeDuelTrialSubjectType(value: unknown): TrialSubjectType {
  // Surrounding blanks are ignored, and a name that is no key of the table becomes `unknown`, so
  // the result can index SUBJECT_RULES without a further check.
  return readKey(SUBJECT_RULES, authoredText(value).trim()) ?? 'unknown';
}

export function getDuelTrialTargetLabel(type: unknown): string {
  return SUBJECT_RULES[normalizeDuelTrialSubjectType(type)].label;
}

/**
 * Several kinds share this one object, so it must not be changed in place. A kind that differs
 * spreads it into a copy, as the intelligent curse does to drop `hasLegalAgency`.
 */
const PERSON: TrialRights = {
  hasLegalAgency: true,
  hasSelfAwareness: true,
  canDefend: true,
  canRemainSilent: true,
};
/**
 * An accused with these rights gets no ordinary defence moves, though the trial rules may still
 * give a kind its own.
 */
const THING: TrialRights = {
  hasLegalAgency: false,
  hasSelfAwareness: false,
  canDefend: false,
  canRemainSilent: false,
};

/**
 * The arguments run from the mildest outcome to the heaviest. All four are plain strings, so a
 * swapped pair would still compile.
 */
const verdicts = (insufficient: string, light: string, confiscation: string, execution: string) => ({
  insufficient,
  light,
  confiscation,
  execution,
});

/**
 * `ruleClassId` is set for four kinds, and only those can draw extra moves from the trial rules.
 * It need not equal the key: `intelligent_curse` looks up `high_intelligence_curse`.
 * `cursed_object` is the one kind with eligibility `none`, for which no trial sub-phase is
 * created.
 */
export const SUBJECT_RULES: Readonly<Record<TrialSubjectType, SubjectRules>> = {
  human: {
    label: '人类',
    eligibility: 'full',
    rights: PERSON,
    vocabulary: 'legal',
    verdicts: verdicts('证据不足', '轻判', '没收', '处刑状态'),
    notes: '人类目标按完整审判主体处理。',
  },
  curse_user: {
    label: '诅咒师 / 术师',
    eligibility: 'full',
    rights: PERSON,
    vocabulary: 'legal',
    verdicts: verdicts('证据不足', '轻判', '术式没收', '处刑状态'),
    notes: '诅咒师仍按有责任能力的人类审判主体处理。',
  },
  incarnated: {
    label: '受肉体',
    eligibility: 'partial',
    rights: PERSON,
    vocabulary: 'incarnated',
    verdicts: verdicts('证据不足', '受肉稳定下降', '术式/咒物意识压制', '处刑状态'),
    notes: '受肉体按部分审判处理；当前规则不细分宿主与受肉意识。',
  },
  intelligent_curse: {
    label: '高智能咒灵',
    eligibility: 'partial',
    rights: { ...PERSON, hasLegalAgency: false },
    vocabulary: 'exorcism',
    verdicts: verdicts('残秽证据不足', '咒灵裁定', '咒力罪证成立', '祓除令'),
    notes: '高智能咒灵不按普通法律被告处理，判决语义转为咒灵裁定。',
    ruleClassId: 'high_intelligence_curse',
  },
  instinct_curse: {
    label: '低级咒灵',
    eligibility: 'exorcism_ruling',
    rights: THING,
    vocabulary: 'exorcism',
    verdicts: verdicts('残秽不足', '祓除压力', '咒力枷锁', '祓除令'),
    notes: '本能型咒灵不走完整辩护流程，只进入简化祓除裁定。',
    ruleClassId: 'low_grade_curse',
  },
  shikigami: {
    label: '式神',
    eligibility: 'redirect_to_controller',
    rights: THING,
    vocabulary: 'controller',
    verdicts: verdicts('操控链不明', '召唤链压制', '式神控制封锁', '操控者责任裁定'),
    notes: '式神不作为完整被告，审判压力优先指向操控链或召唤质量。',
    ruleClassId: 'shikigami',
  },
  cursed_tool: {
    label: '咒具',
    eligibility: 'object_confiscation',
    rights: THING,
    vocabulary: 'object',
    verdicts: verdicts('非审判主体', '咒具风险标记', '咒具没收', '咒具封锁'),
    notes: '咒具默认不是审判主体，只能作为没收或封存对象。',
    ruleClassId: 'cursed_tool',
  },
  cursed_object: {
    label: '咒物',
    eligibility: 'none',
    rights: THING,
    vocabulary: 'object',
    verdicts: verdicts('非审判主体', '咒物风险标记', '咒物没收', '咒物封印'),
    notes: '普通咒物默认不审判；受肉咒物或有意识咒物需明确按受肉体规则处理。',
  },
  unknown: {
    label: '未知对象',
    eligibility: 'partial',
    rights: { ...THING, canDefend: true, canRemainSilent: true },
    vocabulary: 'legal',
    verdicts: verdicts('证据不足', '轻判', '没收', '处刑状态'),
    notes: '类型未知时按有限审判处理，并在战况中提示目标类型未确认。',
  },
};
