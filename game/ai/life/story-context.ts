// The facts of this life, from which a model writes its story and beyond which it may not go.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { readKey } from '../../base/json.ts';
import { getRunProfile } from '../../life-wheel/run/run-profile.ts';
import { getStateSummaryRows } from '../../records/state-summary.ts';
import { state } from '../../state/state.ts';
import { type AiCapabilityLedger, buildAiCapabilityLedger } from './capability-ledger.ts';
import {
  type AiNarrativeRecord,
  compactAiNarrativeRecord,
  getPlayerIntent,
  selectAiStoryTurningPoints,
} from './turning-points.ts';

/**
 * One entry for each kind of text that can be asked for. The keys are also the list of accepted
 * kinds, label becomes the payload's kindLabel, and form becomes requestedForm, the instruction
 * the model is given.
 */
const KINDS = {
  finalBiography: { label: '完整人生经历', form: '第三人称完整人生故事' },
  stageSummary: { label: '当前阶段小结', form: '聚焦当前阶段如何改变人物' },
  logicAudit: { label: '流程合理性检查', form: '审计事件因果是否连贯，不进行文学扩写' },
};
export type AiNarrativeKind = keyof typeof KINDS;
/**
 * Derived from what the builder returns, so a changed payload field shows up as a type error where
 * the request is read, as in buildLifeStoryDraft.
 */
export type AiNarrativeRequest = ReturnType<typeof buildAiNarrativePayload>;

/**
 * Counted in usable records, from the end. A life with 100 of them sends the last 90 and reports
 * 10 as omitted.
 */
const AI_NARRATIVE_RECORD_LIMIT = 90;

/**
 * A kind that KINDS does not hold becomes the full biography, so callers need no error path.
 */
export function readAiNarrativeKind(written: unknown): AiNarrativeKind {
  return readKey(KINDS, written) ?? 'finalBiography';
}

/**
 * Skipped records are dropped before the limit is applied, so they neither take up one of the 90
 * places nor count as omitted. It reads the shared state as it stands at the moment of the call.
 */
export function buildAiNarrativePayload(kind: AiNarrativeKind) {
  const usable = state.records.filter(({ skipped }) => !skipped);
  const records = usable.slice(-AI_NARRATIVE_RECORD_LIMIT).map(compactAiNarrativeRecord);
  return {
    schema: 'vesk-life-ai-narrative-request',
    version: 2,
    buildVersion: APP_BUILD_VERSION,
    kind,
    kindLabel: KINDS[kind].label,
    language: 'zh-CN',
    storyFacts: buildAiStoryFacts(kind, records, usable.length - records.length),
  };
}

/**
 * Tested against the shortened title and result, so a word that was cut off there does not count.
 * Without a g flag the expression carries no position from one test to the next.
 */
const COSTLY = /死亡|失去|损失|代价|重伤|失败|退出|牺牲|消耗/;

/**
 * Everything here comes from the compacted records and the capability ledger. Opening and ending
 * are the first and last selected turning points: the same one when only one was selected, null
 * when there is none. The lists of costs and of intents keep their latest 6 and 8 entries. The
 * second hard boundary names capabilities and turningPoints in its text, so renaming either key
 * means rewording that sentence too.
 */
function buildAiStoryFacts(kind: AiNarrativeKind, records: AiNarrativeRecord[], omittedRecordCount: number) {
  const ledger = buildAiCapabilityLedger();
  const turningPoints = selectAiStoryTurningPoints(records);
  return {
    identity: {
      name: ledger.identity || '未记录',
      faction: ledger.faction || '未记录',
      grade: ledger.visibleGrade,
      dead: state.flags.dead,
      runProfile: getRunProfile(),
    },
    opening: turningPoints[0] ?? null,
    turningPoints,
    capabilities: describeCapabilities(ledger),
    relationshipsAndFaction: {
      faction: ledger.faction,
      stateSummary: Object.fromEntries(getStateSummaryRows()),
    },
    costsAndLosses: records
      .filter(({ title, result }) => COSTLY.test(`${title} ${result}`))
      .slice(-6)
      .map(({ stage, title, result }) => ({ stage, title, fact: result })),
    ending: turningPoints.at(-1) ?? null,
    playerIntentTimeline: records
      .filter(({ selectionMode }) => selectionMode === 'aiFree')
      .slice(-8)
      .map(describeIntent),
    omittedRecordCount,
    hardBoundaries: [
      '不得改变事件结果、死亡、阵营、等级、能力获得与最终胜负。',
      '未出现在 capabilities 或 turningPoints 中的能力视为不可用。',
      ...ledger.forbiddenClaims,
    ],
    requestedForm: KINDS[kind].form,
  };
}

/**
 * The domain is given as words or an empty string, while the other two abilities pass on the
 * ledger's own values. Of the combat profile three fields go out; where there is no profile, its
 * empty value is passed on.
 */
function describeCapabilities(ledger: AiCapabilityLedger) {
  const { instantCombatProfile: profile } = ledger;
  return {
    innateTechnique: ledger.innateTechnique,
    domain: ledger.canUseDomainExpansion ? '已确认可用' : '',
    antiDomain: ledger.canUseAntiDomain,
    reverseCursedTechnique: ledger.canUseReverseCursedTechnique,
    cursedTools: ledger.cursedTools,
    visibleGrade: ledger.visibleGrade,
    combatProfile: profile && {
      visibleGrade: profile.visibleGrade,
      winPaths: profile.winPaths,
      risks: profile.risks,
    },
  };
}

/**
 * The wish stands beside the result that was fixed, so that the story can tell an attempt without
 * turning it into a success. The trace is already plain text here, because compacting reduced it
 * to its boundary.
 */
function describeIntent(record: AiNarrativeRecord) {
  return {
    stage: record.stage,
    situation: record.title,
    intent: getPlayerIntent(record),
    fixedResult: record.result,
    boundary: record.aiFreeAssistTrace ?? '',
  };
}
