// What a card's effects say to the player, in the order in which they are told.
import { isRecord, type JsonRecord, recordsOf } from '../../../base/json.ts';
import { readNumber } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import { asArray } from '../reading.ts';
import type { PreviewGroup, PreviewLine } from './preview-lines.ts';
import { formatPlainNumber, formatScalePercent, formatSignedPercent, signOf } from './preview-text.ts';

/**
 * Turns the loosely typed effects of a card into sentences, each paired with the group it belongs
 * to. Plain fields run through one table, whose order is the order of telling and whose rows each
 * carry the function that words the raw value. Statuses and delayed statuses are read separately,
 * because they are records with names and durations of their own. An empty text means there is
 * nothing to tell; such texts stay in the results, so the caller has to drop them.
 */
type Effects = Readonly<JsonRecord>;

interface EffectLine {
  group: PreviewGroup;
  field: string;
  /** Counts where the first field is silent. */
  otherField?: string;
  /** An empty text is no line. */
  say: (value: unknown) => string;
}

/**
 * The wording functions are called while the module loads, although they are declared further
 * down. That works because function declarations are hoisted; as const arrows they would throw
 * here.
 */
const effectLines: readonly EffectLine[] = [
  { group: 'combat', field: 'outgoingScale', say: scaled('输出倍率') },
  { group: 'combat', field: 'incomingHpScale', say: scaled('受到体势伤害') },
  { group: 'combat', field: 'incomingCeScale', say: scaled('受到咒力消耗压力') },
  { group: 'combat', field: 'evasionBonus', say: shifted('闪避') },
  { group: 'resource', field: 'selfHpCostRatio', say: sayHpShare },
  { group: 'resource', field: 'selfHpCostFlat', say: sayHpCost },
  { group: 'combat', field: 'sureHitScale', say: scaled('必中组件影响') },
  { group: 'combat', field: 'domainPressureScale', say: scaled('领域压制影响') },
  { group: 'combat', field: 'manualAttackScale', say: scaled('手动攻击影响') },
  { group: 'combat', field: 'hpDamage', otherField: 'flatHpDamage', say: sayHpDamage },
  { group: 'resource', field: 'stabilityDelta', say: shifted('稳定度') },
  { group: 'combat', field: 'opponentStabilityDelta', say: shifted('对手稳定度') },
  { group: 'resource', field: 'domainLoadDelta', say: counted('领域负荷') },
  { group: 'combat', field: 'opponentDomainLoadDelta', say: counted('对手领域负荷') },
  { group: 'resource', field: 'domainLoadScale', say: scaled('领域负荷增长') },
  { group: 'status', field: 'activateDomain', say: flagged('状态变化：展开己方领域，并开始计算领域负荷。') },
  { group: 'status', field: 'releaseDomain', say: flagged('状态变化：解除己方领域，降低领域崩解风险。') },
];

/** A card that explains its domain load itself does not have it told twice. */
export function describeEffects(effects: Effects, tellsDomainLoad: boolean): PreviewLine[] {
  // The second field is asked only when the first is null or undefined. A written 0 counts as an
  // answer: hpDamage 0 beside flatHpDamage 12 gives no line.
  return effectLines
    .filter(({ field }) => !(tellsDomainLoad && field === 'domainLoadDelta'))
    .map(({ group, field, otherField, say }) => [
      group,
      say(effects[field] ?? (otherField && effects[otherField])),
    ]);
}

export function describeStatuses(effects: Effects): PreviewLine[] {
  const lines = [
    buildStatusLine(effects.selfStatus, OWN),
    buildStatusLine(effects.opponentStatus, OPPOSING),
    ...asArray(effects.selfStatuses).map((status) => buildStatusLine(status, OWN)),
    ...asArray(effects.opponentStatuses).map((status) => buildStatusLine(status, OPPOSING)),
  ];
  // Zero passes on to the next name, so durationRounds 0 with rounds 2 gives 2. This duration
  // belongs to the effects as a whole and is told even when no status is named.
  const rounds = readNumber(effects.durationRounds || effects.rounds || effects.duration);
  if (isAboveZero(rounds)) lines.push(`持续：${formatPlainNumber(rounds)} 回合。`);
  return lines.map((line) => ['status', line]);
}

const OWN = '可能获得';
const OPPOSING = '可能施加给对手';

/**
 * What is not a record gives an empty text. A label goes before an id, and a duration that is
 * absent or 0 is simply left out.
 */
function buildStatusLine(status: unknown, owner: string): string {
  if (!isRecord(status)) return '';
  const rounds = readNumber(status.rounds || status.durationRounds);
  const lasting = rounds > 0 ? `，持续 ${rounds} 回合` : '';
  return `${owner}：${authoredText(status.label || status.id || '状态候选')}${lasting}。`;
}

/** Of the cards that borrow strength from later turns. */
export function describeDelayedStatuses(effects: Effects): PreviewLine[] {
  return recordsOf(effects.delayedSelfStatuses).flatMap(describeDelayedStatus);
}

function describeDelayedStatus(status: JsonRecord): PreviewLine[] {
  const delay = Math.max(0, readNumber(status.triggerDelayTurns || 0));
  // Without a scale the status counts as 1, which changes nothing and fails both tests below. A
  // written 0 is kept and is told by neither of them.
  const scale = readNumber(status.outgoingScale ?? status.value ?? 1);
  // Delays of 0 and 1 both read as the next turn; 3 reads "3 回合后".
  const start = delay <= 1 ? '下一回合' : `${delay} 回合后`;
  // Only these two ids have a wording, and only with a scale on the fitting side of 1: 1.25 reads
  // +25%, 0.8 reads -20%. Rounding also removes the floating-point remainder of 1 - 0.8.
  if (status.id === 'loaned_next_shot_boost' && scale > 1)
    return [['status', `延迟爆发：${start}输出倍率 +${Math.round((scale - 1) * 100)}%。`]];
  if (status.id === 'loaned_shot_debt' && scale > 0 && scale < 1) {
    const from = delay <= 1 ? `${start}起` : start;
    return [['risk', `后续负担：${from}输出倍率 -${Math.round((1 - scale) * 100)}%。`]];
  }
  return [];
}

/**
 * Takes a factor and tells its distance from 1: 1.15 reads +15%, and 1 gives no line.
 */
function scaled(title: string): EffectLine['say'] {
  return (factor) => titled(title, formatScalePercent(factor));
}

/**
 * Takes the change itself as a fraction, so 0.1 reads +10%. Choosing between this and the factor
 * form decides what a stored number means.
 */
function shifted(title: string): EffectLine['say'] {
  return (fraction) => titled(title, formatSignedPercent(fraction));
}

/**
 * For absolute amounts, not percentages: 3 reads +3, and -2 brings its own minus.
 */
function counted(title: string): EffectLine['say'] {
  return (value) => {
    const amount = readNumber(value);
    return isChange(amount) ? titled(title, signOf(amount) + formatPlainNumber(amount)) : '';
  };
}

function flagged(line: string): EffectLine['say'] {
  return (value) => (value ? line : '');
}

/**
 * The amount is known to be positive here, so its only sign is a plus, which is removed: a price
 * of 0.1 reads 10%, not +10%.
 */
function sayHpShare(ratio: unknown): string {
  return isAboveZero(readNumber(ratio))
    ? titled('体势代价', `最大体势 ${formatSignedPercent(ratio).replace('+', '')}`)
    : '';
}

function sayHpCost(amount: unknown): string {
  return isAboveZero(readNumber(amount)) ? titled('体势代价', formatPlainNumber(amount)) : '';
}

function sayHpDamage(amount: unknown): string {
  return isChange(readNumber(amount)) ? titled('预计体势伤害', formatPlainNumber(amount)) : '';
}

/**
 * An empty text passes through unchanged, so a title never stands without its value.
 */
function titled(title: string, text: string): string {
  return text && `${title}：${text}。`;
}

/**
 * NaN differs from 0 as well, so the finite test is what keeps it out.
 */
function isChange(amount: number): boolean {
  return amount !== 0 && Number.isFinite(amount);
}

function isAboveZero(amount: number): boolean {
  return amount > 0 && Number.isFinite(amount);
}
