// The smaller rules of the ten shadows: each shikigami comes once a battle, one card keeps a summon going, and another
// draws up a contract against the unfinished domain.
import { finiteOr, roundStored } from '../../base/numbers.ts';
import { isTenShadowsUniqueShikigamiAction, summonsUnit } from '../actions/summon-kinds.ts';
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import type { JudgedCard } from '../cpu/situation.ts';
import { hasTenShadowsShikigamiBeenSummoned } from '../field/once-summons.ts';
import { file } from '../play.ts';
import { findStatus } from '../statuses.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type MaintenanceResult,
  OPEN,
  type RecontractResolution,
  refused,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { isPressed, isSummon, opening, pointsIf, says } from './planning.ts';

/**
 * Keeps the shikigami to one summon a battle, bends the damage of the contract card, scores shadow
 * cards for the planner and carries out maintenance cards. `gate`, `discards` and `recheck` share
 * one record of past summons, though they recognise the card differently: two by
 * `isTenShadowsUniqueShikigamiAction`, the discard by words in its text. `shapeBlow` passes the
 * running damage through the contract and writes the result back into the blow. The maintenance
 * function is no hook of the family; it changes the actor's statuses and the side's action points
 * directly.
 */
const SPENT = '该zud式神本场已经召唤过';

export const tenShadows = {
  gate: (action, { side }, battle) => (isSpent(action, side, battle) ? refused(SPENT) : OPEN),

  // Rabbit cards fail `callsOnce`, so they stay in hand even after an earlier summon.
  discards: (action, { side }, battle) =>
    summonsUnit(action) && callsOnce(action) && hasTenShadowsShikigamiBeenSummoned(battle, side, action),

  recheck: (action, { side }, battle) =>
    isSpent(action, side, battle) ? { reason: SPENT, duplicateSummonBlocked: true } : undefined,

  shapeBlow(play) {
    const { action, actor, opponent, battle, blow } = play;
    const contract = applyRecontractUnfinishedTenShadowsResolution(
      action,
      actor,
      opponent,
      battle,
      blow.damage,
    );
    file(play, 'specialResolution', contract);
    // The contract has already kept the old value as `damageBefore`, so overwriting the blow loses
    // nothing; whoever reads the blow afterwards sees the changed damage.
    if (contract) blow.damage = contract.damageAfter;
  },

  synergy: {
    has: isShadowCard,
    points: (card, now) => [
      126,
      pointsIf(isSummon(card), 72),
      pointsIf(saysGeneral(card), 90),
      pointsIf(saysAdaptation(card), 52),
      pointsIf(saysGuardian(card), isPressed(now, 0.62) ? 42 : 24),
      pointsIf(saysDomain(card), 42),
    ],
    behind: (before) => opening(before, 24, 0),
  },
} satisfies TechniqueFamily;

const isSpent = (action: DuelAction, side: DuelSide, battle: DuelBattle): boolean =>
  isTenShadowsUniqueShikigamiAction(action) && hasTenShadowsShikigamiBeenSummoned(battle, side, action);

/** The hand knows the shikigami by words of its own. To it, too, the rabbits always come again. */
const callsOnce = wordTest(
  collectDuelActionSearchText,
  (text) => /ten_shadows|zud/.test(text) && !/rabbit|蕾珀丝/.test(text),
);

/** Whatever the planner takes for a shadow: any shikigami, too. */
export function isShadowCard({ action }: JudgedCard): boolean {
  // The bare word shikigami counts only on a card that carries a `summonSpec`; a card that merely
  // mentions one is no shadow.
  return speaksOfShadows(action) || (action.summonSpec !== undefined && speaksOfShikigami(action));
}

const speaksOfShadows = wordTest(
  collectDuelActionSearchText,
  /ten_shadows|duraz|zud|十影|维斯特哈|布丽默拉|blimmerath|萨洛芬|奎布瑞|德姆布|蕾珀丝|式神|影法术/,
);
const speaksOfShikigami = wordTest(collectDuelActionSearchText, /shikigami/);
const saysGeneral = says(/布丽默拉|blimmerath/);
const saysAdaptation = says(/调伏|调幅|适应|法轮|adapt/);
/**
 * 式神 is among these words, so a card whose text names shikigami in general counts as a guardian
 * too.
 */
const saysGuardian = says(/守护|护卫|防御|guard|intercept|萨洛芬|奎布瑞|德姆布|蕾珀丝|式神/);
const saysDomain = says(/维斯特哈|领域|domain/);

export function applyDuelMaintenanceAction(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): MaintenanceResult | undefined {
  if (!action.maintenanceSpec) return undefined;
  const { grantsState = '', skipActiveTurn = false, apCostMode = '' } = action.maintenanceSpec;
  if (grantsState) {
    const held = findStatus(actor, grantsState);
    // A status already held is never shortened: 3 rounds stay 3, while 0 or a missing number
    // becomes 1. Nor is a second entry pushed beside it.
    if (held) held.rounds = Math.max(1, held.rounds ?? 0);
    else
      actor.statusEffects.push({
        id: grantsState,
        label: '影中藏身',
        rounds: 1,
        value: 1,
        actionId: action.id,
      });
  }
  const points = battle.actionPoints[actor.side];
  if (points && apCostMode === 'all_remaining_ap') {
    // Book the points before clearing them. With 2 left and 1 spent, this gives 3 spent and 0
    // left; in the other order the 2 would vanish from the count.
    points.spent += points.current;
    points.current = 0;
  }
  // `skipActiveTurn` is only reported here; ending the turn is left to the caller.
  return { grantsState, skipActiveTurn, apCostMode };
}

/** Only for somebody who stands in that domain without one of his own. */
export function applyRecontractUnfinishedTenShadowsResolution(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  damage: number,
): RecontractResolution | undefined {
  const rule = action.specialResolution?.unfinishedTenShadowsDomainRule;
  // The actor's own open domain rules the contract out, and so does an opponent whose domain is
  // closed or does not read as unfinished.
  if (!rule || actor.domain.active || !isUnfinishedTenShadowsDomainTarget(opponent, battle)) return undefined;
  // A missing or zero multiplier becomes 1, so a rule without a number leaves the damage as it
  // was, apart from rounding. At 1.5 a blow of 85 gives 127.5 and is stored as 128; the damage
  // uses the full multiplier, and only the report rounds it to three places.
  const multiplier = finiteOr(rule.damageMultiplier || 1, 1);
  return {
    id: 'recontract_unfinished_ten_shadows_domain',
    treatedAsSureHit: Boolean(rule.treatedAsSureHit),
    damageBefore: damage,
    damageAfter: Math.max(0, Math.round(damage * multiplier)),
    damageMultiplier: roundStored(multiplier, 3),
    reason: rule.reason || 'unfinished ten shadows domain special resolution',
  };
}

/** 维斯特哈, the shadow user's own domain, says both at once. */
const OF_THE_SHADOWS = /达弗雷伊斯|ysquell|zud|十影|ten[_\s-]?shadows|维斯特哈/i;
/**
 * 维斯特哈 stands in this pattern and in the one above, so that name alone passes both tests.
 */
const UNFINISHED = /未完成|不完全|incomplete|维斯特哈/i;

function isUnfinishedTenShadowsDomainTarget({ side, domain }: DuelResource, battle: DuelBattle): boolean {
  if (!domain.active) return false;
  const { id, name, displayName, domainProfile, techniqueText, externalResource } = battle[side];
  // This side may have no stored profile yet; the optional reads below then give undefined, which
  // `join` turns into empty text.
  const opened = battle.domainProfileStates[side];
  const text = [
    ...[id, name, displayName, domainProfile, techniqueText, externalResource],
    ...[opened?.domainName, opened?.barrierType, opened?.domainCompletion, domain.name, domain.label],
  ].join(' ');
  // The fields are tested as one text, so the two signs may come from different places: 十影 in the
  // technique text and incomplete in the domain's completion are enough together.
  return OF_THE_SHADOWS.test(text) && UNFINISHED.test(text);
}
