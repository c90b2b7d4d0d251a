// What each side did in a round, and what came of it, in the few words that stand under its name.
import { formatNumber } from '../../base/format.ts';
import { recordFor } from '../../base/json.ts';
import { roundStored, sum, toNumber } from '../../base/numbers.ts';
import { formatSignedDuelDelta } from '../resources/log.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import {
  type DamageApplication,
  DUEL_SIDES,
  type DuelAction,
  type DuelActionResult,
  type DuelBattle,
  type DuelResourceLogEntry,
  type DuelSide,
  type HandBatchResult,
  type HandCardResult,
  otherSide,
  type RctOutputResult,
  type RoundDeed,
  type RoundResults,
  type SummonAssist,
} from '../types.ts';

/** By fighters who play no cards. The log has what it cost the other side as `damage`. */
export const ALLIED_STRIKE = '协同攻击';

/** What a side's domain or the round's event cost the other side in HP, and what it cost or gave its own. */
export interface RoundBlow {
  side: DuelSide;
  label: string;
  lost: number;
  own?: number;
  /** The cursed energy that it took from the other side. */
  drained?: number;
}

interface RoundOutcome {
  /** What the log says of the sides themselves: until the last card was played, such as a fuse that ran out ... */
  besideCards: readonly DuelResourceLogEntry[];
  hands: RoundResults;
  blows: readonly RoundBlow[];
  /** ... and after it. */
  aftermath: readonly DuelResourceLogEntry[];
  /** By how much each side's HP has moved. Of a newcomer nothing is told. */
  hpChange: Record<DuelSide, number | undefined>;
}

export function listRoundDeeds(
  battle: DuelBattle,
  { besideCards, hands, blows, aftermath, hpChange }: RoundOutcome,
): Record<DuelSide, RoundDeed[]> {
  const { firstSide, leftInvestment = 0, rightInvestment = 0 } = battle.initiativeState ?? {};
  const first = firstSide ?? 'left';
  const tellLog = (entries: readonly DuelResourceLogEntry[]): Told[] =>
    entries.flatMap((entry) => tellAftermath(entry, battle));
  const told: Told[] = [
    ...tellLog(besideCards),
    ...[first, otherSide(first)].flatMap((side) => tellHand(side, hands[side])),
    ...blows.flatMap((blow) => [tellRoundBlow(blow), ...tellDrain(blow)]),
    ...tellLog(aftermath),
  ];
  const bids = { left: leftInvestment, right: rightInvestment };
  const untold = DUEL_SIDES.flatMap((side) => {
    const change = hpChange[side];
    if (change === undefined) return [];
    const known = sum(told.map((deed) => (deed.side === side ? deed.own : -deed.lost))) - bids[side];
    return tellChange(side, '其他效果', change - known);
  });
  return recordFor(DUEL_SIDES, (wanted) =>
    [...told, ...untold].flatMap(({ side, ...deed }, at) => (side === wanted ? [{ ...deed, at }] : [])),
  );
}

type Told = Omit<RoundDeed, 'at'> & { side: DuelSide };

/** Every part of the sum is rounded. */
const WORTH_TELLING = 2;
const ROUNDED_AWAY = 0.15;

/** Whoever had chosen cards and fell before his turn wonders what became of them. */
function tellHand(side: DuelSide, { results, skipped }: HandBatchResult): Told[] {
  if (skipped) return [{ side, label: '来不及出手', outcome: '', lost: 0, own: 0 }];
  const cards = results.map((card, place) => tellCard(side, card, place === results.length - 1));
  const units = results.flatMap(({ result }) => (result && !result.blocked && result.summonAssist) || []);
  const labels = cards.map(({ label }) => label);
  return [...cards, ...units.flatMap((assist) => tellUnits(side, assist, labels))];
}

/** Of a refusal, whose figures and advice are for the hand. */
const FIRST_CLAUSE = /^[^，；（]*/;

function tellCard(side: DuelSide, { action, result, reason }: HandCardResult, isLast: boolean): Told {
  // Whoever sees a copy blade drawn wonders what it has become.
  const label = result?.copyBlade?.copiedName || action.label || '未命名手札';
  if (!result || result.blocked)
    return { side, label, outcome: reason && `未能使出，${FIRST_CLAUSE.exec(reason)}`, lost: 0, own: 0 };
  const { actorHp: own } = result;
  const lost = getLossByCard(result, isLast);
  return {
    side,
    label,
    outcome: join(tellBlow(result, lost), tellTool(result), tellTrial(result, action), tellOwnHp(own)),
    lost,
    own,
  };
}

/** Without what the side's units have added to its last card. After a refused one they are not in the sum. */
function getLossByCard({ opponentHp, summonAssist, passTurn }: DuelActionResult, isLast: boolean): number {
  const lost = 0 - opponentHp;
  if (!summonAssist || !isLast || passTurn) return lost;
  const rest = lost - getLossByUnits(summonAssist);
  return Math.abs(rest) < ROUNDED_AWAY ? 0 : rest;
}

function getLossByUnits({ attacks }: SummonAssist): number {
  const losses = attacks.map(({ damageApplication: hit }) =>
    hit?.targetType === 'character' ? (hit.beforeHp ?? 0) - (hit.afterHp ?? 0) : 0,
  );
  return roundStored(sum(losses), 1);
}

/** All units of a side strike together. A single one has its name told, unless the card that called it has that too. */
function tellUnits(side: DuelSide, assist: SummonAssist, cards: readonly string[]): Told[] {
  const blows = assist.attacks.filter(({ suppressed }) => !suppressed);
  const [name, ...others] = new Set(blows.map(({ unitName }) => unitName));
  if (!name) return [];
  const lost = getLossByUnits(assist);
  const hits = blows.flatMap(({ damageApplication }) => damageApplication ?? []);
  return [
    {
      side,
      label: others.length > 0 || cards.includes(name) ? '召唤物' : name,
      outcome: lost > 0 ? `打掉${tellHp(lost)}` : tellHits(hits),
      lost,
      own: 0,
    },
  ];
}

export function tellRoundBlow({ side, label, lost, own = 0 }: RoundBlow): Told {
  return { side, label, outcome: join(lost > 0 ? `打掉${tellHp(lost)}` : '', tellOwnHp(own)), lost, own };
}

/** An allied strike stands with its own side. Whatever else moved somebody's numbers stands with him, whoever did it. */
function tellAftermath({ side, title, delta }: DuelResourceLogEntry, battle: DuelBattle): Told[] {
  if (side !== 'left' && side !== 'right') return [];
  if (delta.damage) return [tellRoundBlow({ side, label: ALLIED_STRIKE, lost: toNumber(delta.damage) })];
  const ce = toNumber(delta.ce);
  const hp = toNumber(delta.hp);
  const isFatal = hp < 0 && getDuelResourcePair(battle, side).hp <= 0;
  const drain = ce < 0 ? [toDrain(side, title, ce)] : [];
  return [...tellChange(side, title, hp, isFatal ? 0 : WORTH_TELLING), ...drain];
}

/** It stands with the side that has lost it. */
const tellDrain = ({ side, label, drained = 0 }: RoundBlow): Told[] =>
  drained > WORTH_TELLING ? [toDrain(otherSide(side), label, -drained)] : [];

function toDrain(side: DuelSide, label: string, ce: number): Told {
  return { side, label, outcome: `咒力${formatSignedDuelDelta(Math.round(ce))}`, lost: 0, own: 0 };
}

function tellChange(side: DuelSide, cause: string, own: number, ignored = WORTH_TELLING): Told[] {
  if (Math.abs(own) <= ignored) return [];
  const outcome = formatSignedDuelDelta(Math.round(own));
  return [{ side, label: own > 0 ? '恢复' : cause, outcome, lost: 0, own }];
}

function tellOwnHp(own: number): string {
  if (own < 0) return `自损${tellHp(-own)}`;
  return own >= 1 ? `恢复${tellHp(own)}` : '';
}

function tellBlow(result: DuelActionResult, lost: number): string {
  const { evasion, reverseCursedTechniqueOutput: output } = result;
  if (lost > 0)
    return evasion?.evaded
      ? `擦过，打掉${tellHp(lost)}`
      : join(`打掉${tellHp(lost)}`, tellDefence(result, lost));
  if (output && !output.instantKill) return tellPositiveEnergy(output);
  const hits = listHits(result);
  return evasion?.evaded || hits.length > 0 ? tellHits(hits, evasion?.evaded) : '';
}

/** A blow against a whole side has met each of them. */
function listHits(result: DuelActionResult): DamageApplication[] {
  const { damageApplication, directDomainAction, rangeAdjustment, atomicAoe, maximumPomberly } = result;
  const area = rangeAdjustment?.result ?? atomicAoe?.result ?? maximumPomberly?.aoeResult;
  const units = area?.unitApplications?.map(({ application }) => application) ?? [];
  const single = area ? area.characterApplication : damageApplication;
  return [...units, ...[single, directDomainAction?.damageApplication].flatMap((hit) => hit ?? [])];
}

/** Of what has cost the other side's fighter nothing. A blow that he evaded may still have grazed a unit. */
function tellHits(hits: readonly DamageApplication[], hasMissed = false): string {
  const units = hits.filter(({ targetType }) => targetType === 'unit');
  const felled = units.find(({ defeated }) => defeated);
  if (felled) return `打倒${felled.targetName}`;
  const hurt = units.findLast(({ applied }) => applied > 0);
  if (hurt) return `打中${hurt.targetName}`;
  const hadFallen = hits.some(({ targetType, beforeHp }) => targetType === 'character' && beforeHp === 0);
  if (hadFallen) return '';
  const stopped = hasMissed ? undefined : hits.findLast(({ evaded }) => !evaded);
  if (!stopped) return '落空';
  const { targetType, targetName = '' } = stopped;
  return `被${targetType === 'unit' ? targetName : ''}挡下`;
}

/** It has purged nobody. What it heals of the fighter himself stands with his HP. */
function tellPositiveEnergy({ target, application, positiveEnergyShell }: RctOutputResult): string {
  if (positiveEnergyShell) return '被正能量外壳挡下';
  return target.type === 'unit' && application.applied > 0
    ? `${target.name}恢复${tellHp(application.applied)}`
    : '';
}

/**
 * Only where less than half of the blow has come through, and the card’s own number would be doubted. What a unit has
 * kept off is not the fighter’s.
 */
function tellDefence({ damageMitigation, damageApplication }: DuelActionResult, lost: number): string {
  if (damageMitigation?.targetType === 'unit') return '';
  const prevented = damageMitigation?.totalPrevented ?? 0;
  return prevented > lost && damageApplication?.afterHp !== 0 ? `被挡${tellHp(prevented)}` : '';
}

/** Which one lies ready for the side's next cursed-tool card. */
function tellTool({ weaponInventoryCurse: change }: DuelActionResult): string {
  if (!change || !('cycleCount' in change)) return '';
  return change.pendingUses > 0 && change.equipped ? `换上${change.equipped.label}` : '无法换装';
}

function tellTrial({ domainSpecific }: DuelActionResult, { domainClass }: DuelAction): string {
  if (!domainSpecific) return '';
  // The verdict has come before this card, which went nowhere.
  if (!('trial' in domainSpecific)) return domainClass === 'rule_trial' ? '已休庭' : '';
  const { trial } = domainSpecific;
  if ('verdict' in trial) return trial.verdict;
  if ('blocked' in trial) return '无权使用';
  const tell = (name: string, change: number) => (change ? name + formatSignedDuelDelta(change) : '');
  return join(tell('证据', trial.evidencePressure), tell('辩护', trial.defensePressure));
}

const join = (...parts: string[]): string => parts.filter(Boolean).join('，');

/** In whole numbers: the gauge beside it has the exact one. */
const tellHp = (hp: number): string => formatNumber(Math.max(1, Math.round(hp)));
