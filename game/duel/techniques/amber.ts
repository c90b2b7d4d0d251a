// What the mythical beast amber does when a card is played. Release, charges and fracture are written among the
// special abilities; this asks them, and tells what came of it.
import { formatNumber } from '../../base/format.ts';
import { roundStored } from '../../base/numbers.ts';
import { adjustCounter, readCounter } from '../counters/state.ts';
import { file } from '../play.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../rule-documents.ts';
import { runBattleSpecialEntry } from '../special-abilities/runtime.ts';
import type { ScaledDamage, SpecialEntryContext } from '../special-abilities/types.ts';
import { getDuelStatusEffectValue, upsertDuelStatusEffect } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { AmberSummary, DuelAction, DuelBattle, DuelResource } from '../types.ts';
import {
  BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID,
  hasActiveMythicalBeastAmber,
  isMythicalBeastAmberTagged,
} from './amber-cards.ts';
import type { TechniqueFamily } from './family.ts';
import { about, addUp, type Row, when } from './situation.ts';

const NAMESPACE = 'mythical_beast_amber';

const OVERLOAD = 'brezzic_lightning_body_overload';
const ANNIHILATION = 'brezzic_electromagnetic_annihilation';

export const amber = {
  merit: (card) => addUp(MERITS, card),

  act(play) {
    const { action, actor, opponent, battle } = play;
    file(play, 'mythicalBeastAmber', applyMythicalBeastAmberRuntimeEffects(action, actor, opponent, battle));
  },

  shapeBlow({ action, actor, opponent, battle, blow, records }) {
    const chargeDamage = applyMythicalBeastAmberChargeDamage(action, opponent, blow.damage, actor, battle);
    if (!chargeDamage) return;
    records.mythicalBeastAmber = { ...records.mythicalBeastAmber, chargeDamage };
    blow.damage = chargeDamage.after;
  },

  /** The released beast eats its own body, but never the last point of it. */
  payRound(actor, battle) {
    if (getDuelStatusEffectValue(actor, 'mythicalBeastAmber') <= 0) return;
    if (isDuelResourceDefeated(actor, battle) || actor.maxHp <= 0) return;
    const { side, maxHp } = actor;
    const fracture = readCounter(battle, side, NAMESPACE, 'fracture');
    const wear = Math.max(1, roundStored(maxHp * Math.min(0.14, 0.035 + 0.02 * fracture), 1));
    const damage = roundStored(Math.min(wear, Math.max(0, actor.hp - 1)), 1);
    actor.hp = roundStored(actor.hp - damage, 1);
    if (actor.hp <= maxHp * 0.18 || fracture >= 5) upsertDuelStatusEffect(actor, COLLAPSE, battle);
    if (damage <= 0) return;
    recordDuelResourceChange(battle, {
      side,
      title: '幻兽琥珀自损',
      type: 'resource',
      detail: `${nameFighter(actor, side)} 承受幻兽琥珀的肉体术式化损耗，体势 -${formatNumber(damage)}（裂解 ${formatNumber(fracture)}层）；当前 ${formatNumber(actor.hp)} / ${formatNumber(maxHp)}。`,
      delta: { hp: -damage, mythicalBeastAmberSelfDamage: damage, fracture },
    });
  },
} satisfies TechniqueFamily;

const MERITS: readonly Row[] = [
  when(
    ({ action }) =>
      action.id === BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID && isMythicalBeastAmberTagged(action),
    ({ opponentHp }) => (opponentHp < 0.45 ? 5.2 : -3.8),
    when(({ hp, opponentHp }) => hp < 0.35 && opponentHp > 0.28, -4.2),
    when(({ isThreatened }) => isThreatened, 2.2),
    when(({ battle }) => battle.round <= 1, -2.8),
  ),
  when(
    ({ actor }) => hasActiveMythicalBeastAmber(actor),
    about('brezzic_emp_released', 3.4),
    about(OVERLOAD, ({ hp, opponentHp }) => (opponentHp < 0.38 || hp < 0.42 ? 2.6 : -1.4)),
    about(ANNIHILATION, ({ opponentHp }) => (opponentHp < 0.32 ? 4.8 : -2.2)),
  ),
  about([OVERLOAD, ANNIHILATION], ({ actor, battle }) => {
    const fracture = readCounter(battle, actor.side, NAMESPACE, 'fracture');
    return fracture >= 3 ? -(1.8 + 0.45 * fracture) : 0;
  }),
];

const COLLAPSE = {
  id: 'mythicalBeastAmberCollapse',
  label: '肉体崩坏',
  rounds: 999,
  value: 1,
  outgoingScale: 0.88,
  incomingHpScale: 1.1,
} as const;

/** Runs before the card's damage, so a release already counts for the card that makes it. */
export function applyMythicalBeastAmberRuntimeEffects(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): AmberSummary | undefined {
  if (!isMythicalBeastAmberTagged(action)) return undefined;
  const { operations } = runBattleSpecialEntry(
    'afterCardResolved',
    momentOf(action, actor, opponent, battle),
  );
  let summary: AmberSummary | undefined;
  for (const { op, statusId, namespace, counterId, valueBefore = 0, valueAfter = 0 } of operations) {
    if (op === 'addStatus' && statusId === 'mythicalBeastAmber') summary = { ...summary, released: true };
    if (op === 'adjustCounter' && namespace === NAMESPACE && counterId === 'fracture')
      summary = { ...summary, fractureBefore: valueBefore, fractureAfter: valueAfter };
  }

  const cracks = action.effects?.mythicalBeastAmberFractureDelta ?? 0;
  if (cracks > 0) {
    const { before, after } = adjustCounter(battle, actor.side, NAMESPACE, 'fracture', cracks);
    return { ...summary, fractureBefore: before, fractureAfter: after };
  }
  return summary ?? (operations.length > 0 ? { specialRuntime: true } : undefined);
}

/** What the charges on the opponent make of a card's damage: its `after` is the new damage. */
export function applyMythicalBeastAmberChargeDamage(
  action: DuelAction,
  opponent: DuelResource,
  damage: number,
  actor: DuelResource,
  battle: DuelBattle,
): ScaledDamage | undefined {
  if (damage <= 0) return undefined;
  return runBattleSpecialEntry('damageModifier', { ...momentOf(action, actor, opponent, battle), damage })
    .damage;
}

function momentOf(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SpecialEntryContext {
  const abilities = getBattleSpecialAbilitiesForRuntime();
  return {
    abilities,
    battle,
    side: actor.side,
    actor,
    opponent,
    action,
    card: action,
    turn: getDuelActionTurnNumber(battle),
  };
}
