// A domain opens. It is settled once: its price in load and stability, the record that the rest of the duel reads,
// its trial or jackpot, its script, and the marks that its tags leave.
import { readKey } from '../../base/json.ts';
import { isIncomplete } from '../domains/barrier.ts';
import {
  getDuelDomainBarrierModifiers,
  getDuelDomainBarrierRiskHint,
  getDuelDomainBarrierSummary,
} from '../domains/barrier-modifiers.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { getDuelDomainProfileForCharacter } from '../domains/profiles.ts';
import { getDuelDomainProfileResponseImpact, isDuelDomainActivationAction } from '../domains/responses.ts';
import { changeStability, clampDuelResource } from '../resources/resource.ts';
import { retellForViewer } from '../sides.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DomainProfile,
  DomainProfileState,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  DuelStatusEffect,
} from '../types.ts';
import { DUEL_DOMAIN_CLASS_LABELS } from '../vocabulary.ts';
import { getDuelDomainSpecialEffectGate, type Opening } from './gate.ts';
import { openJackpot, openTrial } from './rule-domains.ts';
import { applyDuelDomainScriptEffect } from './script.ts';

/**
 * Settles the domains that were opened by the cards of a round. For each pair whose card opens a
 * domain, the other side's answer is weighed first, then the gate decides whether special effects
 * land, and both results travel in one Opening through every later step. The state of the opened
 * domain is written to the battle before the trial, jackpot or script runs, and marks, clamping
 * and the log entry follow. Pairs are settled one after another on the same resources, so the
 * second is judged after the first has paid.
 */
export interface DomainActivationContext {
  /** The first card that the other side played in this round. */
  responseAction?: DuelAction | null | undefined;
}

/** What the moment of its opening decides about a domain. */
export type DomainOpeningOutcome = Pick<
  DomainProfileState,
  | 'weakened'
  | 'specialEffectEffective'
  | 'specialEffectBlockType'
  | 'specialEffectBlockReason'
  | 'responseActionId'
  | 'responseLabel'
  | 'responseDetail'
  | 'roundStarted'
>;

/** One played card, and who played it against whom. */
export interface DomainActivationPair extends DomainActivationContext {
  action: DuelAction | null | undefined;
  actor: DuelResource;
  opponent: DuelResource;
}

/** Once a round, after both hands and before the round's event. Answers the domains that opened. */
export function resolveDuelDomainProfileActivations(
  battle: DuelBattle,
  pairs: readonly DomainActivationPair[],
): DomainProfileState[] {
  // A pair that opens nothing yields false, null or undefined, which becomes an empty list and so
  // vanishes from the answer.
  return pairs.flatMap((pair) => {
    const { action, actor, opponent } = pair;
    // The card alone is not enough: the actor's domain must already be active when this runs.
    const opens = action && isDuelDomainActivationAction(action) && actor.domain.active;
    return (opens && applyDuelDomainProfileOnActivation(actor, opponent, battle, pair)) || [];
  });
}

/** Null for a fighter without a domain, and for a domain that has opened in this turn already. */
export function applyDuelDomainProfileOnActivation(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  { responseAction }: DomainActivationContext = {},
): DomainProfileState | null {
  const domain = getDuelDomainProfileForCharacter(battle[actor.side]);
  if (!domain) return null;
  // Side, turn and domain make the key, so a domain "d1" opened by side "left" in turn 4 gives
  // "left:4:d1". The same domain may open again in a later turn, and both sides may open in the
  // same one.
  const key = `${actor.side}:${getDuelActionTurnNumber(battle)}:${domain.id}`;
  if (battle.domainProfileActivations.includes(key)) return null;
  // Noted before anything is paid or applied, so a second call in this turn returns null and
  // cannot charge the price twice.
  battle.domainProfileActivations.push(key);

  // This one impact serves twice: its scale reduces the price, and its effective flag can shut the
  // gate.
  const impact = getDuelDomainProfileResponseImpact(responseAction, domain);
  // The gate sees the load as it was before this opening.
  const gate = getDuelDomainSpecialEffectGate(domain, actor, opponent, impact);
  const opening: Opening = { domain, actor, opponent, battle, impact, gate };
  // Described before the price is paid, because the payment needs the load scale from the barrier
  // modifiers found here.
  const opened = describeOpened(opening);
  payForOpening(opening, opened.barrierModifiers.domainLoadScale);
  // One slot is kept for each side and one for the latest opening. When both sides open in a
  // round, domainProfileState ends up with the second, while domainProfileStates holds both.
  battle.domainProfileStates[actor.side] = opened;
  battle.domainProfileState = opened;

  // These run whether or not the gate is open, since each of them tells the log in its own way
  // what a shut gate has left over.
  if (domain.domainClass === 'rule_trial') openTrial(opening);
  if (domain.domainClass === 'jackpot_rule') openJackpot(opening);
  if (domain.domainScript) applyDuelDomainScriptEffect(domain.domainScript, opening);
  leaveMarks(opening);
  // Price, script and marks may have pushed the values of either fighter out of range, so both are
  // brought back before the opening is announced.
  clampDuelResource(actor);
  clampDuelResource(opponent);
  announce(opening);
  return opened;
}

/** A domain that an answer has weakened also weighs less on its owner. */
function payForOpening({ domain, actor, impact }: Opening, loadScale: number): void {
  const { domainLoadBase, stabilityPressure } = domain.resourceRules;
  // With a base of 20, an answer that scales to 0.5 and a barrier scale of 1.2, the load grows by
  // 20 × 0.5 × 1.2 = 12.
  actor.domain.load += domainLoadBase * impact.scale * loadScale;
  // An incomplete domain costs a fifth more stability: a pressure of 0.1 at scale 0.5 takes 0.06
  // instead of 0.05. The barrier's load scale plays no part here.
  changeStability(
    actor,
    -stabilityPressure * impact.scale * (domain.domainCompletion === 'incomplete' ? 1.2 : 1),
  );
}

function describeOpened({ domain, actor, battle, impact, gate }: Opening): DomainProfileState {
  const form = describeDomainForm(domain, actor.side);
  const isUnrevealed = form.effectDisclosure === 'unrevealed';
  // An open gate with an undisclosed effect is a case of its own: the domain is not weakened, yet
  // its special effect does not count as effective, and the block type says why. If the gate is
  // shut, the gate's own reason stands, disclosed or not.
  const landsUnseen = gate.effective && isUnrevealed;
  return {
    ...form,
    weakened: !gate.effective,
    specialEffectEffective: gate.effective && !isUnrevealed,
    specialEffectBlockType: landsUnseen ? 'unrevealed' : gate.blockType,
    specialEffectBlockReason: landsUnseen ? '领域效果尚未公开，正式模式只结算已确认部分。' : gate.reason,
    responseActionId: impact.actionId ?? '',
    responseLabel: impact.label,
    responseDetail: impact.detail ?? '',
    roundStarted: getDuelActionTurnNumber(battle),
  };
}

/** What an open domain is, however its opening went. */
export function describeDomainForm(
  domain: DomainProfile,
  ownerSide: DuelSide,
): Omit<DomainProfileState, keyof DomainOpeningOutcome> {
  // The whole profile is kept beside the fields copied from it, so readers of the state can reach
  // what has no field here.
  return {
    ownerSide,
    domainId: domain.id,
    domainName: domain.domainName,
    ownerName: domain.ownerName,
    domainClass: domain.domainClass,
    barrierType: domain.barrierType,
    domainCompletion: domain.domainCompletion,
    domainSwitchability: domain.domainSwitchability,
    barrierBehavior: domain.barrierBehavior,
    barrierModifiers: getDuelDomainBarrierModifiers(domain),
    effectTags: domain.effectTags,
    profile: domain,
    effectDisclosure: domain.domainScript?.intentionalNoEffect === true ? 'unrevealed' : 'implemented',
    barrierHint: getDuelDomainBarrierRiskHint(domain),
    status: 'CANDIDATE',
  };
}

/**
 * One matching tag is enough for a row, and a domain may match several rows. A row with two tags
 * still leaves its mark once.
 */
const TAG_MARKS: readonly { tags: readonly string[]; on: 'actor' | 'opponent'; status: DuelStatusEffect }[] =
  [
    {
      tags: ['information_overload'],
      on: 'opponent',
      status: { id: 'domainActionSuppression', label: '信息过载压制', rounds: 1 },
    },
    {
      tags: ['slash_auto_attack'],
      on: 'opponent',
      status: { id: 'openSlashPressure', label: '开放斩击压力', rounds: 2 },
    },
    {
      tags: ['soul_touch'],
      on: 'opponent',
      status: { id: 'soulTouchPressure', label: '灵魂接触压力', rounds: 1 },
    },
    {
      tags: ['shikigami_auto_attack'],
      on: 'opponent',
      status: { id: 'shikigamiAutoAttack', label: '式神洪流压制', rounds: 2 },
    },
    {
      tags: ['jackpot_rule', 'probability_loop'],
      on: 'actor',
      status: { id: 'jackpotCycleCandidate', label: '赞德洛循环候选', rounds: 2 },
    },
  ];

function leaveMarks(opening: Opening): void {
  const { domain, actor, gate } = opening;
  // A shut gate empties the list, so no tag leaves a mark.
  for (const { tags, on, status } of gate.effective ? TAG_MARKS : [])
    if (tags.some((tag) => domain.effectTags.includes(tag)))
      addOrRefreshDuelStatusEffect(opening[on], status);
  // Outside the gate's condition on purpose of order: an incomplete domain is unstable for its
  // owner even when an answer stopped its effects.
  if (isIncomplete(domain))
    addOrRefreshDuelStatusEffect(actor, {
      id: 'incompleteDomainInstability',
      label: '未完成领域不稳',
      rounds: 2,
    });
}

function announce({ domain, actor, battle, gate }: Opening): void {
  const { shape, completion, risk, hint } = getDuelDomainBarrierSummary(domain);
  const knownClass = readKey(DUEL_DOMAIN_CLASS_LABELS, domain.domainClass);
  // A class without a label is told by its raw value.
  const kind = knownClass ? DUEL_DOMAIN_CLASS_LABELS[knownClass] : domain.domainClass;
  const outcome = gate.effective
    ? retellForViewer('对方没有有效硬防线，专属领域效果完整进入战场。', actor.side, battle)
    : gate.reason;
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: `${domain.domainName}展开`,
    detail: `${actor.name} 展开${domain.domainName}，领域类型为${kind}，领域形态：${shape}，完成度：${completion}，反制风险：${risk}。${hint}${outcome}`,
  });
}
