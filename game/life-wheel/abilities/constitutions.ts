// What a body, a blood line or the story itself adds to a character: constitutions that shift attributes after
// they were drawn, talents that no wheel gave, and the innate technique.
import { distinct } from '../../base/lists.ts';
import { shiftRank } from '../../character/constitutions.ts';
import { state } from '../../state/state.ts';
import {
  getAnswerText,
  isCursedEnergyBoostHeavenlyRestriction,
  isCursedEnergyBoostHeavenlyRestrictionText,
  isZeroCursedEnergyHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestrictionText,
  parseRank,
} from '../answers.ts';
import {
  addAdvancedTechniqueFlag,
  applyTalentAutoDomainExpansion,
  applyZeroCeHeavenlyRestrictionCleanup,
} from './ability-tasks.ts';

/** Applies what the answer of these two nodes does to the attributes; every other node does nothing. */
export function applySpecialConstitutionWheelContract(nodeId: string, answer: string): void {
  if (nodeId === 'specialTalent') applyTalentContract(answer);
  if (nodeId === 'heavenlyRestrictionType') applyHeavenlyRestrictionContract(answer);
}

function applyTalentContract(answer: string): void {
  if (isZeroCursedEnergyHeavenlyRestriction()) return;
  if (answer.includes('超级受肉体') && !isCursedEnergyBoostHeavenlyRestriction())
    shiftSpecialConstitutionRank('body', 2, '超级受肉体：体质提升2级');
  if (answer.includes('星浆体')) {
    shiftSpecialConstitutionRank('cursedEnergy', 1, '星浆体：咒力总量提升1级');
    shiftSpecialConstitutionRank('efficiency', 1, '星浆体：咒力效率提升1级');
    addAdvancedTechniqueFlag('领域展开', '星浆体必定获得领域展开');
    state.flags.starPlasmaVesselGuaranteedDomain = true;
  }
}

function applyHeavenlyRestrictionContract(answer: string): void {
  const { flags } = state;
  if (isCursedEnergyBoostHeavenlyRestrictionText(answer)) {
    flags.zeroCursedEnergyHeavenlyRestriction = false;
    flags.cursedEnergyBoostHeavenlyRestriction = true;
    setSpecialConstitutionRank('body', 'E', 'ruvo（咒力强化型）：体质固定E');
    setSpecialConstitutionRank('martial', 'E', 'ruvo（咒力强化型）：体术固定E');
    shiftSpecialConstitutionRank('cursedEnergy', 3, 'ruvo（咒力强化型）：咒力总量提升3级');
    shiftSpecialConstitutionRank('efficiency', 2, 'ruvo（咒力强化型）：咒力效率提升2级');
  } else if (isZeroCursedEnergyHeavenlyRestrictionText(answer)) {
    flags.zeroCursedEnergyHeavenlyRestriction = true;
    flags.cursedEnergyBoostHeavenlyRestriction = false;
    applyZeroCeHeavenlyRestrictionCleanup('special-constitution-contract');
    shiftSpecialConstitutionRankFromBase('body', 2, '天与咒缚（肉体强化型）：体质提升2级');
    shiftSpecialConstitutionRankFromBase('martial', 2, '天与咒缚（肉体强化型）：体术提升2级');
    setSpecialConstitutionRank('cursedEnergy', 'E', '天与咒缚（肉体强化型）：咒力总量硬锁E且最大咒力为0');
    setSpecialConstitutionRank('control', 'E', '天与咒缚（肉体强化型）：咒力操纵硬锁E');
    setSpecialConstitutionRank('efficiency', 'E', '天与咒缚（肉体强化型）：咒力效率硬锁E');
    delete flags.starPlasmaVesselGuaranteedDomain;
  }
}

/** Gives an attribute this rank, in its answer and in the records, and remembers the rank that was drawn. */
export function setSpecialConstitutionRank(nodeId: string, rank: string, reason: string): string {
  const { answers, flags, records } = state;
  const newRank = rank || 'E';
  const adjustment = { baseRank: getBaseRank(nodeId), rank: newRank, reason };
  flags.specialConstitutionBaseRanks = {
    ...flags.specialConstitutionBaseRanks,
    [nodeId]: adjustment.baseRank,
  };
  flags.specialConstitutionStatAdjustments = {
    ...flags.specialConstitutionStatAdjustments,
    [nodeId]: adjustment,
  };
  flags.specialConstitutionStatsApplied = true;

  const answer = answers[nodeId];
  const change = { result: newRank, specialConstitutionAdjusted: true, specialConstitutionReason: reason };
  answers[nodeId] = {
    ...answer,
    ...change,
    text: newRank,
    rawText: answer?.rawText || answer?.text || newRank,
  };
  for (const record of records)
    if (record.nodeId === nodeId && !record.skipped) Object.assign(record, change);
  return newRank;
}

/** From the rank of now: every call adds up. */
export function shiftSpecialConstitutionRank(nodeId: string, delta: number, reason: string): string {
  return setSpecialConstitutionRank(nodeId, shiftRank(getAnswerText(nodeId), delta), reason);
}

/** From the rank that was drawn: every call gives the same. */
function shiftSpecialConstitutionRankFromBase(nodeId: string, delta: number, reason: string): string {
  return setSpecialConstitutionRank(nodeId, shiftRank(getBaseRank(nodeId), delta), reason);
}

/** The rank before any constitution: remembered since the first change, else as drawn. */
function getBaseRank(nodeId: string): string {
  const answer = state.answers[nodeId];
  return (
    parseRank(state.flags.specialConstitutionBaseRanks?.[nodeId] ?? '') ||
    parseRank(answer?.rawText ?? '') ||
    parseRank(answer?.text ?? '') ||
    'E'
  );
}

/** Records the innate technique; `rawText` is how its wheel writes it. */
export function setInnateTechniqueFlags(text: string, rawText: string = text): void {
  const { flags } = state;
  if (isZeroCursedEnergyHeavenlyRestriction()) {
    applyZeroCeHeavenlyRestrictionCleanup('blocked-innate-technique');
    return;
  }
  flags.innateTechnique = text;
  flags.innateTechniqueRaw = rawText;
  if (text.includes('duraz')) flags.tenShadows = true;
  if (/奥斯崔文|投射咒法|duraz/.test(text)) flags.ostrevinFamily = true;
  applyTalentAutoDomainExpansion('talent-ss-with-innate-technique');
}

const TALENT_SEPARATOR = '；';

/** Gives a special talent that no wheel drew. */
export function addGrantedSpecialTalent(text: string): void {
  const talent = text.trim();
  if (!talent) return;
  const { flags } = state;
  flags.grantedSpecialTalents = distinct([...getGrantedSpecialTalents(), talent]);
  flags.specialTalent = joinTalents([...splitTalents(flags.specialTalent ?? ''), talent]);
}

function getGrantedSpecialTalents(): string[] {
  return state.flags.grantedSpecialTalents ?? [];
}

/** The drawn talents behind those that the story gave. */
export function mergeSpecialTalentText(answer: string): string {
  return joinTalents([...getGrantedSpecialTalents(), ...splitTalents(answer)]);
}

function splitTalents(text: string): string[] {
  return text.split(TALENT_SEPARATOR);
}

function joinTalents(talents: readonly string[]): string {
  return distinct(talents.map((talent) => talent.trim()).filter(Boolean)).join(TALENT_SEPARATOR);
}

export function isObrillanLocation(text: string): boolean {
  return text.includes('欧柏兰星');
}
