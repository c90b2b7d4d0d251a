// What each side did in a round, and what came of it, in the few words that stand under its name.
import { formatNumber } from '../../base/format.ts';
import { recordFor } from '../../base/json.ts';
import { sum, toNumber } from '../../base/numbers.ts';
import { formatSignedDuelDelta } from '../resources/log.ts';
import {
  DUEL_SIDES,
  type DuelActionResult,
  type DuelBattle,
  type DuelResourceLogEntry,
  type DuelSide,
  type HandCardResult,
  otherSide,
  type RoundDeed,
  type RoundResults,
} from '../types.ts';

/** What a side's domain or the round's event cost the other side in HP, and what it cost or gave its own. */
export interface RoundBlow {
  side: DuelSide;
  label: string;
  lost: number;
  own?: number;
}

interface RoundOutcome {
  hands: RoundResults;
  blows: readonly RoundBlow[];
  /** What the log says of the sides themselves. */
  aftermath: readonly DuelResourceLogEntry[];
  /** By how much each side's HP has moved. */
  hpChange: Record<DuelSide, number>;
}

export function listRoundDeeds(
  battle: DuelBattle,
  { hands, blows, aftermath, hpChange }: RoundOutcome,
): Record<DuelSide, RoundDeed[]> {
  const { firstSide, leftInvestment = 0, rightInvestment = 0 } = battle.initiativeState ?? {};
  const first = firstSide ?? 'left';
  const told: Told[] = [first, otherSide(first)]
    .flatMap((side) => hands[side].results.map((card) => tellCard(side, card)))
    .concat(blows.map(tellRoundBlow), aftermath.flatMap(tellAftermath));
  const bids = { left: leftInvestment, right: rightInvestment };
  const untold = DUEL_SIDES.flatMap((side) => {
    const known = sum(told.map((deed) => (deed.side === side ? deed.own : -deed.lost))) - bids[side];
    return tellChange(side, '其他效果', hpChange[side] - known);
  });
  return recordFor(DUEL_SIDES, (wanted) =>
    [...told, ...untold].flatMap(({ side, label, outcome, lost }, at) =>
      side === wanted ? [{ label, outcome, lost, at }] : [],
    ),
  );
}

/** With what it did to the HP of its own side. */
type Told = Omit<RoundDeed, 'at'> & { side: DuelSide; own: number };

/** Every part of the sum is rounded. */
const WORTH_TELLING = 2;

function tellCard(side: DuelSide, { action, result, reason }: HandCardResult): Told {
  const label = action.label || '未命名手札';
  if (!result || result.blocked) return { side, label, outcome: reason && '未能使出', lost: 0, own: 0 };
  const { actorHp: own, opponentHp } = result;
  return {
    side,
    label,
    outcome: join(tellBlow(result), tellTrial(result), tellOwnHp(own)),
    lost: 0 - opponentHp,
    own,
  };
}

function tellRoundBlow({ side, label, lost, own = 0 }: RoundBlow): Told {
  return { side, label, outcome: join(lost > 0 ? `打掉${tellHp(lost)}` : '', tellOwnHp(own)), lost, own };
}

/** What moved somebody's numbers without being a blow stands with him, whoever has brought it about. */
function tellAftermath({ side, title, delta }: DuelResourceLogEntry): Told[] {
  if (side !== 'left' && side !== 'right') return [];
  const ce = toNumber(delta.ce);
  const drain = {
    side,
    label: title,
    outcome: `咒力${formatSignedDuelDelta(Math.round(ce))}`,
    lost: 0,
    own: 0,
  };
  return [...tellChange(side, title, toNumber(delta.hp)), ...(ce < 0 ? [drain] : [])];
}

function tellChange(side: DuelSide, cause: string, own: number): Told[] {
  if (Math.abs(own) <= WORTH_TELLING) return [];
  const outcome = formatSignedDuelDelta(Math.round(own));
  return [{ side, label: own > 0 ? '恢复' : cause, outcome, lost: 0, own }];
}

function tellOwnHp(own: number): string {
  if (own < 0) return `自损${tellHp(-own)}`;
  return own >= 1 ? `恢复${tellHp(own)}` : '';
}

function tellBlow(result: DuelActionResult): string {
  const { opponentHp, directDamage, evasion, damageTarget, damageApplication } = result;
  if (opponentHp < 0)
    return evasion?.evaded
      ? `擦过，打掉${tellHp(-opponentHp)}`
      : join(`打掉${tellHp(-opponentHp)}`, tellDefence(result));
  const hadFallen = damageApplication?.targetType === 'character' && damageApplication.beforeHp === 0;
  if (hadFallen) return '';
  if (evasion?.evaded) return '落空';
  if (damageTarget && damageTarget.type !== 'character')
    return `${damageApplication?.defeated ? '打倒' : '打中'}${damageTarget.name}`;
  return directDamage > 0 ? '被挡下' : '';
}

/** Only where so little came of the blow that the card's own number would be doubted. */
function tellDefence({ opponentHp, damageMitigation, damageApplication }: DuelActionResult): string {
  const prevented = damageMitigation?.totalPrevented ?? 0;
  return prevented > -2 * opponentHp && damageApplication?.afterHp !== 0 ? `被挡${tellHp(prevented)}` : '';
}

function tellTrial({ domainSpecific }: DuelActionResult): string {
  if (!domainSpecific || !('trial' in domainSpecific)) return '';
  const { trial } = domainSpecific;
  if ('verdict' in trial) return trial.verdict;
  if ('blocked' in trial) return '无权使用';
  const tell = (name: string, change: number) => (change ? name + formatSignedDuelDelta(change) : '');
  return join(tell('证据', trial.evidencePressure), tell('辩护', trial.defensePressure));
}

const join = (...parts: string[]): string => parts.filter(Boolean).join('，');

/** In whole numbers: the gauge beside it has the exact one. */
const tellHp = (hp: number): string => formatNumber(Math.max(1, Math.round(hp)));
