// The last round in a few lines: who hit, how the numbers moved, what the defences held off, which marks are new.
import { formatNumber } from '../../base/format.ts';
import { keysOf, recordFor } from '../../base/json.ts';
import { roundStored, sum, toNumber } from '../../base/numbers.ts';
import { isPassAction } from '../actions/kinds.ts';
import { hasMissed } from '../damage/miss.ts';
import { formatSignedDuelDelta } from '../resources/log.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import {
  type DamageMitigation,
  DUEL_SIDES,
  type DuelAction,
  type DuelActionResult,
  type DuelBattle,
  type DuelResource,
  type DuelResourceLogEntry,
  type DuelRoundMemo,
  type DuelSide,
  type DuelStatusEffect,
  type HandCardResult,
  type HandExecutionResult,
  otherSide,
  type PowerChange,
  type PreventedDamage,
  type RoundResults,
} from '../types.ts';
import { listRoundDeeds, type RoundBlow, tellRoundBlow } from './deeds.ts';

type MemoStatus = Pick<DuelStatusEffect, 'id' | 'label' | 'rounds'>;
type MemoNumbers = Record<'hp' | 'ce' | 'stability' | 'domainLoad', number>;
/** How both sides stand at one moment. */
export type MemoSnapshot = Record<DuelSide, MemoNumbers & { name: string; statuses: MemoStatus[] }>;

/**
 * Take it before the round changes anything: the memo is the difference between this and a second
 * snapshot. Numbers are copied and statuses rebuilt as new objects, so later changes to the
 * resources do not reach it.
 */
export function snapshotDuelMemoState({ resourceState: { p1, p2 } }: DuelBattle): MemoSnapshot {
  return { left: snapshotResource(p1), right: snapshotResource(p2) };
}

/** Of all that has changed since that snapshot. */
export function buildDuelRoundMemo(
  battle: DuelBattle,
  before: MemoSnapshot,
  hands: RoundResults,
  blows: readonly RoundBlow[] = [],
): DuelRoundMemo {
  // The same number picks the log entries below, so a turn still under way is matched by its own
  // number.
  const round = battle.turnUnderWay ?? battle.round;
  const after = snapshotDuelMemoState(battle);
  // Compared by id alone: a status that was already held and has merely been prolonged is not
  // listed as new.
  const listGained = (side: DuelSide): string[] =>
    after[side].statuses
      .filter(({ id }) => !before[side].statuses.some((held) => held.id === id))
      .map(formatDuelStatusEffectLabel);
  // `filter` has made a new array, so reversing in place leaves the battle's own log as it was.
  const log = battle.resourceState.resourceLog.filter(({ round: at }) => at === round).reverse();
  // Splits the log just behind the last entry that names an action. If that is at index 2 of five,
  // entries 0 to 2 stand beside the cards and 3 and 4 are aftermath. Without any such entry, -1 +
  // 1 = 0 and everything is aftermath.
  const afterCards = log.findLastIndex(({ delta }) => delta.actionId) + 1;
  const besideCards = log.slice(0, afterCards).filter(isNoDeedYet);
  const aftermath = log.slice(afterCards).filter(isNoDeedYet);
  // `ce` is the net change, whereas `ceRegained` adds up gains only: entries of +3, -5 and +2 give
  // 5. Entries that `isNoDeedYet` turns away are not counted.
  const changeOf = (side: DuelSide): PowerChange => ({
    hp: roundStored(after[side].hp - before[side].hp, 1),
    ce: roundStored(after[side].ce - before[side].ce, 1),
    ceRegained: sum(
      [...besideCards, ...aftermath].map((entry) =>
        entry.side === side ? Math.max(0, toNumber(entry.delta.ce)) : 0,
      ),
    ),
  });
  const changes = recordFor(DUEL_SIDES, changeOf);
  // For a newcomer the difference would compare two fighters, so the deeds are given undefined.
  // `changes` itself keeps the raw difference until `tellNewcomers` clears it.
  const hpChange = recordFor(DUEL_SIDES, (side) =>
    isNewcomer(battle, before, side) ? undefined : changes[side].hp,
  );
  const deeds = listRoundDeeds(battle, { besideCards, hands, blows, aftermath, hpChange });
  // What the left held off is written on the right's cards, and the other way round, so the
  // mitigation arguments are crossed on purpose.
  return {
    round,
    leftMiss: getDuelActionMissText(hands.left),
    rightMiss: getDuelActionMissText(hands.right),
    leftDeeds: deeds.left,
    rightDeeds: deeds.right,
    leftDelta: formatDuelMemoDelta(before.left, after.left),
    rightDelta: formatDuelMemoDelta(before.right, after.right),
    leftChange: changes.left,
    rightChange: changes.right,
    leftMitigation: summarizeDuelPreventedDamage(hands.right.results, 'left'),
    rightMitigation: summarizeDuelPreventedDamage(hands.left.results, 'right'),
    leftStatuses: listGained('left'),
    rightStatuses: listGained('right'),
  };
}

/** For a blow that falls once the round has been told. */
export function addBlowToMemo(memo: DuelRoundMemo, blow: RoundBlow): void {
  const { side, ...deed } = tellRoundBlow(blow);
  const struck = otherSide(side);
  // The memo's own object, not a copy: writing to it below changes the memo.
  const change = memo[`${struck}Change`];
  // `at` is worked out before the push, so it is the next free place across both lists: after 2
  // left and 3 right deeds it is 5.
  memo[`${side}Deeds`].push({ ...deed, at: memo.leftDeeds.length + memo.rightDeeds.length });
  // Text and number are kept in step: with a change of -10 and a blow of 4, this becomes -14 and
  // the line below appends the -4.
  change.hp = roundStored(change.hp - blow.lost, 1);
  memo[`${struck}Delta`] += `，${blow.label}${formatSignedDuelDelta(-blow.lost)}`;
}

export const JUST_ARRIVED = '刚刚上阵';

/** Whoever has taken the field in the round comes with his own numbers: its memo tells no change of them. */
export function tellNewcomers(battle: DuelBattle, before: MemoSnapshot): void {
  // Works on the memo stored in the battle, so that must be in place first; without one there is
  // nothing to do.
  const memo = battle.lastRoundMemo;
  if (!memo) return;
  // Only the change and its text are reset. Deeds, mitigation and statuses stay as told.
  for (const side of DUEL_SIDES.filter((each) => isNewcomer(battle, before, each))) {
    memo[`${side}Change`] = { hp: 0, ce: 0, ceRegained: 0 };
    memo[`${side}Delta`] = JUST_ARRIVED;
  }
}

/**
 * Fighters are told apart by name alone, so a successor of the same name does not count as a
 * newcomer.
 */
const isNewcomer = (battle: DuelBattle, before: MemoSnapshot, side: DuelSide): boolean =>
  getDuelResourcePair(battle, side).name !== before[side].name;

/** What blood was turned into is told with its card, and what units have done with their side. */
const isNoDeedYet = ({ delta }: DuelResourceLogEntry): boolean =>
  !(delta.bloodConversion || delta.summonAssist);

export function formatDuelMemoDelta(before: MemoNumbers, after: MemoNumbers): string {
  const rows = keysOf(NUMBER_LABELS).flatMap((field) => {
    const change = after[field] - before[field];
    // The threshold is applied before stability is turned into a percentage: a change of 0.004 is
    // dropped though it would be 0.4%, and one of 0.05 is told as 5%.
    if (Math.abs(change) < 0.005) return [];
    const figure =
      field === 'stability' ? `${formatSignedDuelDelta(change * 100)}%` : formatSignedDuelDelta(change);
    return NUMBER_LABELS[field] + figure;
  });
  return rows.join('，') || '无明显数值变化';
}

/** With the rounds that are left, where counting them means something. */
export function formatDuelStatusEffectLabel({ id, label, rounds = 0 }: MemoStatus): string {
  const name = label || '未命名状态';
  // A count of 0, or of 900 and more, is left out, and the two ids named here never show one.
  const isCounted = rounds > 0 && rounds < 900 && id !== 'blimmerathSubstitute' && id !== 'highCeSaturation';
  return isCounted ? `${name}（${formatNumber(rounds)}回合）` : name;
}

function summarizeDuelPreventedDamage(results: readonly HandCardResult[], target: DuelSide): PreventedDamage {
  // `results` are the attacker's cards. Blocked ones are already gone, and an attack that missed
  // is dropped here, so its account does not pass for a defence.
  const accounts = listSettled(results).flatMap(({ damageMitigation: account, evasion, opponentHp }) =>
    account?.targetSide === target && !hasMissed(evasion, opponentHp) ? [account] : [],
  );
  // Each figure is rounded after summing and on its own, so the parts may differ slightly from the
  // total.
  return recordFor(keysOf(ACCOUNT_FIELDS), (field) =>
    roundStored(sum(accounts.map((account) => account[ACCOUNT_FIELDS[field]])), 1),
  );
}

export function formatDuelPreventedDamageSummary(prevented: PreventedDamage): string {
  // The total decides: at 0 or below, no parts are listed even if some are positive.
  if (prevented.total <= 0) return '0';
  const details = keysOf(DEFENCE_LABELS)
    .filter((defence) => prevented[defence] > 0)
    .map((defence) => DEFENCE_LABELS[defence] + formatNumber(prevented[defence]));
  // A total of 12 that the shield took alone reads “12（护盾12）”.
  return formatNumber(prevented.total) + (details.length > 0 ? `（${details.join('、')}）` : '');
}

const NUMBER_LABELS = { hp: '体势', ce: '咒力', stability: '稳定', domainLoad: '领域负荷' };

/**
 * Maps the memo's short names to those of a card's account. `satisfies` makes the compiler refuse
 * a field of PreventedDamage that has no counterpart here.
 */
const ACCOUNT_FIELDS = {
  total: 'totalPrevented',
  panel: 'panelDefensePrevented',
  scale: 'scalePrevented',
  inverse: 'inversePrevented',
  blocked: 'blocked',
  reduced: 'reduced',
  shield: 'shieldAbsorbed',
} as const satisfies Record<keyof PreventedDamage, keyof DamageMitigation>;

/**
 * Its order is the order in which the parts are told. `total` is absent because it stands in front
 * of them.
 */
const DEFENCE_LABELS = {
  panel: '面板抗性',
  scale: '减伤',
  inverse: '逆向克制',
  blocked: '格挡',
  reduced: '单位减伤',
  shield: '护盾',
};

function snapshotResource({
  name,
  hp,
  ce,
  stability,
  domain,
  statusEffects,
}: DuelResource): MemoSnapshot[DuelSide] {
  // Id and label stand in for each other when one is empty, so a status without an id is still
  // recognised by its label in the next snapshot.
  const statuses = statusEffects.map(({ id, label = '', rounds = 0 }) => ({
    id: id || label,
    label: label || id || '异常状态',
    rounds,
  }));
  return { name, hp, ce, stability, domainLoad: domain.load, statuses };
}

/** A hand that attacked nobody has not hit either, and one evaded card spoils the word for all. */
function getDuelActionMissText({ actions, results }: HandExecutionResult): string {
  const rolls = listSettled(results).flatMap(({ evasion }) => (evasion?.checked ? [evasion] : []));
  // A damaging card for which no evasion was rolled also counts as an attack, and with no evaded
  // roll it is told as a hit.
  const hasAttacked = rolls.length > 0 || actions.some(isDamaging);
  return hasAttacked && !rolls.some(({ evaded }) => evaded) ? '命中' : '未命中';
}

function listSettled(results: readonly HandCardResult[]): DuelActionResult[] {
  // Drops cards without a result as well as blocked ones, for both the hit text and the
  // mitigation.
  return results.flatMap(({ result }) => (result && !result.blocked ? [result] : []));
}

function isDamaging(action: DuelAction): boolean {
  // The effect's damage goes first even when it is 0: `??` passes on to the action's own figure
  // only if the effect gives none.
  return !isPassAction(action) && (action.effect?.damage ?? action.damage ?? 0) > 0;
}
