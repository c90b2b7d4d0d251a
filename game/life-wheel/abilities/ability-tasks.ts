// Answers that change which abilities are still asked for. Without 咒力 there is no technique, no domain and no
// question about them, not even in hindsight; an awakening and a great talent bring questions of their own.
import { state } from '../../state/state.ts';
import {
  hasTalentRankAtLeast,
  hasTechniqueNow,
  isZeroCursedEnergyHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestrictionText,
} from '../answers.ts';
import type { WheelTask } from '../types.ts';

/** The questions that nobody without 咒力 is asked: what they read as afterwards ... */
const ZERO_CE_ANSWERS: Readonly<Record<string, string>> = {
  hasTechnique: '否',
  familyTechniqueInheritance: '否',
  familyInnateTechnique: '无',
  innateTechnique: '无',
  ordinaryAwakening: '否',
  cursedEnergyNature: '无',
  cursedEnergyColor: '无',
  advancedTechniqueCount: '无',
  advancedTechniques: '无',
  blimmerathTune: '无',
  domainCompletion: '无领域',
  domainEffectCount: '无',
};

/** ... or that nothing is left of them. */
const ZERO_CE_REMOVED_ANSWERS = [
  'customTechnique',
  'customTechniqueTypeCount',
  'customTechniqueTypes',
  'custom-87',
  'custom-88',
  'custom-89',
  'custom-90',
  'custom-92',
  'easterEggGate',
  'domainGate',
  'domainType',
  'domainMainEffect',
  'domainEffects',
];

const ZERO_CE_BANNED_VESK_NODE_IDS: ReadonlySet<string> = new Set([
  ...Object.keys(ZERO_CE_ANSWERS),
  ...ZERO_CE_REMOVED_ANSWERS,
]);

const ZERO_CE_BANNED_VESK_TITLE_PATTERN = /术式|咒力性质|咒力颜色|高级技巧|领域|布丽默拉|自定义.*咒力/s;

/** Whether a character without 咒力 is never asked this. */
export function isZeroCeBannedVeskTask(
  task: Readonly<{ nodeId?: string; title?: string }> | null | undefined,
): boolean {
  if (!task) return false;
  return (
    ZERO_CE_BANNED_VESK_NODE_IDS.has(task.nodeId ?? '') ||
    ZERO_CE_BANNED_VESK_TITLE_PATTERN.test(task.title ?? '')
  );
}

/** Takes everything made of 咒力 out of the life. It runs after every later answer too, and changes nothing twice. */
export function applyZeroCeHeavenlyRestrictionCleanup(reasonCode = 'zero-ce-heavenly-restriction'): void {
  const { flags } = state;
  const restrictionText = `${flags.heavenlyRestrictionType ?? ''} ${flags.specialTalent ?? ''}`;
  if (
    flags.zeroCursedEnergyHeavenlyRestriction !== true &&
    !isZeroCursedEnergyHeavenlyRestrictionText(restrictionText)
  )
    return;

  Object.assign(flags, {
    zeroCursedEnergyHeavenlyRestriction: true,
    zeroCursedEnergyVeskBan: true,
    zeroCursedEnergyVeskBanReason: reasonCode,
    hasTechnique: '否',
    innateTechnique: '无',
    innateTechniqueRaw: '无',
    familyInnateTechnique: '',
    familyInheritedTechnique: false,
    awakenedTechnique: false,
    frostrendAwakenedTechnique: false,
    innateTechniqueLocked: true,
    innateTechniqueLockReason: '零咒力ruvo禁用生得术式',
    tenShadows: false,
    blimmerathTuned: false,
    blimmerathTune: '',
    cursedEnergyNature: '无',
    cursedEnergyColor: '无',
    advancedTechniqueBaseCount: 0,
    advancedTechniqueCount: 0,
    advancedTechniques: [],
    domainCompletion: '无领域',
    domainIncomplete: false,
    domainOpenDownsideRetained: false,
    domainType: '',
    domainMainEffect: '',
    domainEffectCount: 0,
    domainEffects: [],
    customTechniqueTypes: [],
  } satisfies Partial<typeof flags>);
  delete flags.starPlasmaVesselGuaranteedDomain;
  delete flags.talentAutoDomainExpansion;
  delete flags.talentAutoDomainExpansionReason;
  delete flags.advancedTechniqueGrantSources;

  for (const [nodeId, text] of Object.entries(ZERO_CE_ANSWERS)) setZeroCeAnswer(nodeId, text);
  for (const nodeId of ZERO_CE_REMOVED_ANSWERS) deleteZeroCeAnswer(nodeId);
  state.taskQueue = state.taskQueue.filter((task) => !isZeroCeBannedVeskTask(task));
  markZeroCeBannedRecords();
}

function setZeroCeAnswer(nodeId: string, text: string): void {
  const answer = text || '无';
  state.answers[nodeId] = {
    text: answer,
    rawText: answer,
    result: answer,
    normalizedBy: 'zeroCursedEnergyHeavenlyRestriction',
  };
}

function deleteZeroCeAnswer(nodeId: string): void {
  delete state.answers[nodeId];
}

/** Why a record about 术式 or 咒力 counts as passed over. */
export const ZERO_CE_RECORD_REASON = '零咒力ruvo禁用玄契/咒力流程';

function markZeroCeBannedRecords(reason: string = ZERO_CE_RECORD_REASON): void {
  for (const record of state.records) {
    if (record.skipped || !isZeroCeBannedVeskTask(record)) continue;
    record.skipped = true;
    record.zeroCeDisabled = true;
    record.why = [record.why, reason].filter(Boolean).join('；');
  }
}

/** Who awakens a technique draws it next. */
export function enqueueAwakenedInnateTechnique(): void {
  if (isZeroCursedEnergyHeavenlyRestriction()) return;
  enqueueOnce({
    type: 'wheel',
    nodeId: 'innateTechnique',
    wheelId: 11,
    title: '觉醒后的生得术式',
    stage: '能力构建',
    why: '普通人后天觉醒术式后，补抽实际获得的生得术式池。',
  });
}

/** Who turns down the easter-egg line has drawn a door and no technique yet. */
export function enqueueInnateTechniqueInsteadOfEasterEgg(): void {
  delete state.answers.innateTechnique;
  enqueueOnce({
    type: 'wheel',
    nodeId: 'innateTechnique',
    wheelId: 11,
    title: '生得术式',
    stage: '能力构建',
    why: '拒绝了彩蛋，照常抽一种。',
  });
}

/** A talent of SS with a technique opens a domain by itself. */
export function applyTalentAutoDomainExpansion(reasonCode = 'talent-ss-domain'): boolean {
  if (isZeroCursedEnergyHeavenlyRestriction() || !hasTalentRankAtLeast('SS') || !hasTechniqueNow())
    return false;
  addAdvancedTechniqueFlag('领域展开', reasonCode);
  state.flags.talentAutoDomainExpansion = true;
  state.flags.talentAutoDomainExpansionReason = reasonCode;
  enqueueTalentDomainMainEffectPriorityTask();
  return true;
}

function enqueueTalentDomainMainEffectPriorityTask(): void {
  enqueueOnce({
    type: 'wheel',
    nodeId: 'domainMainEffect',
    wheelId: 182,
    title: '领域主要效果',
    stage: '领域',
    why: '天赋 SS 及以上且拥有术式时，自动获得领域展开，并优先判定领域效果类别。',
    condition: 'talent >= SS and hasTechnique == 是',
  });
}

/** Puts the task first, unless it was answered or already waits. */
function enqueueOnce(task: WheelTask): void {
  if (state.answers[task.nodeId] || state.taskQueue.some((queued) => queued.nodeId === task.nodeId)) return;
  state.taskQueue.unshift(task);
}

/** Adds an advanced technique that was not drawn. False when the text names none. */
export function addAdvancedTechniqueFlag(text: string, source = ''): boolean {
  const technique = text.trim();
  if (!technique || technique === '无') return false;
  const known = state.flags.advancedTechniques ?? [];
  if (!known.some((entry) => entry.trim() === technique))
    state.flags.advancedTechniques = [...known, technique];
  if (source)
    state.flags.advancedTechniqueGrantSources = {
      ...state.flags.advancedTechniqueGrantSources,
      [technique]: source,
    };
  return true;
}

export function mergeAdvancedTechniqueResults(texts: readonly string[]): void {
  for (const text of texts) addAdvancedTechniqueFlag(text);
}
