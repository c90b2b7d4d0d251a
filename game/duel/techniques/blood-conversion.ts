// The two conversions of blood manipulation: cursed energy into HP, and HP into cursed energy. What they give may
// stand above the maximum until it is used up.

import { clamp, roundStored } from '../../base/numbers.ts';
import { isHpCostLethal } from '../actions/kinds.ts';
import { formatSignedDuelDelta, nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import type { BloodConversion, DuelAction, DuelBattle, DuelResource } from '../types.ts';

type Body = Pick<DuelResource, 'hp' | 'maxHp' | 'ce' | 'maxCe'>;

/** Where paying for the card, and its conversion if it has one, would leave its player. Changes nothing. */
export function forecastPayment(
  action: DuelAction,
  body: Body,
  { ceCost, hpCost }: { ceCost: number; hpCost: number },
): { hp: number; ce: number; paidCe: number; paidHp: number } {
  const paidCe = clamp(ceCost, 0, Math.max(0, body.ce));
  const paidHp = clamp(hpCost, 0, Math.max(0, body.hp - (isHpCostLethal(action) ? 0 : 1)));
  const hp = roundStored(body.hp - paidHp, 1);
  const ce = roundStored(body.ce - paidCe, 1);
  const conversion = convert(action, { hp, ce, maxHp: body.maxHp, maxCe: body.maxCe }, paidCe, paidHp);
  return { hp: conversion?.afterHp ?? hp, ce: conversion?.afterCe ?? ce, paidCe, paidHp };
}

/** Follows the payment, and converts what was really paid. Nothing for any other card. */
export function applyBloodManipulationConversion(
  action: DuelAction,
  actor: DuelResource,
  costCe: number,
  hpCost: number,
): BloodConversion | undefined {
  const conversion = convert(action, actor, costCe, hpCost);
  if (conversion) takeOver(actor, conversion);
  return conversion;
}

/** The last step of the play, behind its clamps: the player stands where the conversion left him, and it is told. */
export function finishBloodConversion(
  battle: DuelBattle,
  actor: DuelResource,
  conversion: BloodConversion,
): void {
  takeOver(actor, conversion);
  const { type, ceSpent, hpSpent, hpGain, ceGain, afterHp, afterCe } = conversion;
  const tell = (what: string, spent: number, into: string, gain: number, now: number, max: number) =>
    `${nameFighter(actor, actor.side)} 将${what}转化为${into}，${what} ${formatSignedDuelDelta(-spent)}，` +
    `${into} +${gain.toFixed(1)}；当前 ${now.toFixed(1)} / ${max.toFixed(1)}。`;
  const { title, detail, change } =
    type === 'ce_to_hp'
      ? {
          title: '咒力化血',
          detail: tell('咒力', ceSpent, '体势', hpGain, afterHp, actor.maxHp),
          change: { ce: -ceSpent, hp: hpGain },
        }
      : {
          title: '血铸咒力',
          detail: tell('体势', hpSpent, '咒力', ceGain, afterCe, actor.maxCe),
          change: { hp: -hpSpent, ce: ceGain },
        };
  const delta = { ...change, bloodConversion: type, allowOverCap: true };
  recordDuelResourceChange(battle, { side: actor.side, title, detail, type: 'resource', delta });
}

function convert(
  action: DuelAction,
  body: Body,
  paidCe: number,
  paidHp: number,
): BloodConversion | undefined {
  const type = action.bloodConversion;
  if (type !== 'ce_to_hp' && type !== 'hp_to_ce') return undefined;
  const gainOf = (spent: number, maximum: number, efficiency = 0.65) =>
    roundStored(
      Math.max(0, Math.min(spent * efficiency, maximum * (action.bloodConversionGainCapRatio || 0.18))),
      1,
    );
  const ceSpent = type === 'ce_to_hp' ? paidCe : 0;
  const hpSpent = type === 'hp_to_ce' ? paidHp : 0;
  const hpGain = gainOf(ceSpent, body.maxHp, action.bloodCeToHpEfficiency);
  const ceGain = gainOf(hpSpent, body.maxCe, action.bloodHpToCeEfficiency);
  return {
    type,
    hpGain,
    ceGain,
    ceSpent,
    hpSpent,
    beforeHp: body.hp,
    beforeCe: body.ce,
    afterHp: roundStored(body.hp + hpGain, 1),
    afterCe: roundStored(body.ce + ceGain, 1),
    allowOverCap: true,
  };
}

function takeOver(actor: DuelResource, { afterHp, afterCe }: BloodConversion): void {
  actor.hp = afterHp;
  actor.ce = afterCe;
  allowExcess(actor, 'temporaryHpOverCap', afterHp - actor.maxHp);
  allowExcess(actor, 'temporaryCeOverCap', afterCe - actor.maxCe);
}

function allowExcess(
  actor: DuelResource,
  field: 'temporaryHpOverCap' | 'temporaryCeOverCap',
  excess: number,
): void {
  const above = roundStored(excess, 1);
  if (above > 0) actor[field] = above;
  else delete actor[field];
}
