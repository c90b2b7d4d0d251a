// What becomes of a rule domain's sub-phase as it opens. An answer only weakens a trial, but it stops a jackpot.
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import { buildDuelTrialTargetProfile } from '../sub-phases/accused.ts';
import { createDuelJackpotSubPhase } from '../sub-phases/jackpot.ts';
import { buildDuelDomainTrialContext, toTrialResponse } from '../sub-phases/trial-context.ts';
import { createDuelTrialSubPhase } from '../sub-phases/trial-opening.ts';
import type { Opening } from './gate.ts';

/** An answer that takes hold opens the weakened trial even where the gate is shut for another reason too. */
export function openTrial({ domain, actor, opponent, battle, impact, gate }: Opening): void {
  // Entries of a trial carry the type "response", those of a jackpot "subphase".
  const tell = (title: string, detail: string): void =>
    appendDuelDomainProfileLog(battle, { side: actor.side, title, detail, type: 'response' });
  // Built once and handed to the context and to whichever trial opens, so both judge the same
  // accused.
  const trialTargetProfile = buildDuelTrialTargetProfile(battle[opponent.side], domain);
  const answered = { trialTargetProfile, ...toTrialResponse(impact) };
  // Runs before the branches, and so also when no trial will open. Its return value is not used
  // here.
  buildDuelDomainTrialContext(domain, actor, opponent, battle, answered);

  // An open gate starts the trial without any response attached; the weakened one below gets the
  // answer along with the accused.
  if (gate.effective) {
    createDuelTrialSubPhase(domain, actor, opponent, battle, { trialTargetProfile });
  } else if (impact.effective) {
    const trial = createDuelTrialSubPhase(domain, actor, opponent, battle, answered);
    // The pressure is laid on the opponent whether or not a weakened trial came about. Only the
    // wording of the log depends on that.
    addOrRefreshDuelStatusEffect(opponent, {
      id: 'trialRulePressure',
      label: '审判规则压制',
      rounds: 1,
      value: 0.4,
    });
    const outcome = trial
      ? `削弱了${domain.domainName}，但审判对象上下文仍保留：${trial.targetLabel} / ${trial.eligibilityLabel}；${impact.detail}`
      : `阻止了${domain.domainName}完整进入审判程序，规则压力只以削弱状态残留。`;
    tell('审判规则被削弱', `${opponent.name} 的${impact.label}${outcome}`);
  } else tell('审判规则未命中', gate.reason);
}

export function openJackpot({ domain, actor, opponent, battle, impact, gate }: Opening): void {
  const tell = (title: string, detail: string): void =>
    appendDuelDomainProfileLog(battle, { side: actor.side, title, detail, type: 'subphase' });

  // Unlike a trial, a jackpot has no weakened sub-phase: if the gate is shut, none is created.
  if (gate.effective) {
    createDuelJackpotSubPhase(domain, actor, opponent, battle);
  } else if (impact.effective) {
    // The same status id as the mark left for the jackpot tags, but for one round and with a value
    // of 0.35. That mark needs an open gate, so one opening never sets both.
    addOrRefreshDuelStatusEffect(actor, {
      id: 'jackpotCycleCandidate',
      label: '赞德洛循环候选',
      rounds: 1,
      value: 0.35,
    });
    tell(
      '赞德洛循环受阻',
      `${opponent.name} 的${impact.label}削弱了赞德洛完整规则循环，jackpot 只保留低强度候选收益。`,
    );
  } else tell('赞德洛未进入循环', gate.reason);
}
