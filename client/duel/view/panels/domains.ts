// The record of the domains that have opened, and of the trial or the jackpot that one of them holds.
import { formatNumber } from '../../../../game/base/format.ts';
import { getDuelDomainBarrierSummary } from '../../../../game/duel/domains/barrier-modifiers.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import { getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import { readJackpotGauge } from '../../../../game/duel/sub-phases/jackpot.ts';
import type { DomainProfileState, DuelBattle, JackpotSubPhase } from '../../../../game/duel/types.ts';
import { DUEL_DOMAIN_CLASS_LABELS } from '../../../../game/duel/vocabulary.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderFighterName } from '../fighter-marks.ts';
import { type Fact, renderFacts } from './parts.ts';
import { getDuelTrialDisplayMeta, type TrialDisplayMeta } from './trial-texts.ts';

export function renderDuelDomainProfilePanel(battle: DuelBattle): Markup | null {
  const opened = Object.values(battle.domainProfileStates);
  const trial = getDuelTrialDisplayMeta(battle);
  const subPhase = battle.domainSubPhase;
  // Any one of the three is enough for the panel: a domain on record, a sub-phase or a trial. With
  // none of them the answer is null and no empty section is drawn.
  if (opened.length === 0 && !subPhase && !trial) return null;
  return html`<section class="duel-domain-profile-panel" id="duelDomainPanel">
    <h2 class="duel-domain-profile-head">领域战况 <small>规则已载入</small></h2>
    <div class="duel-domain-profile-grid">
      ${opened.map((domain) => renderDomainCard(domain, battle))}
      ${trial && renderTrialCard(trial)}
      ${subPhase?.type === 'jackpot' && renderJackpotCard(subPhase, battle)}
    </div>
  </section>`;
}

/** The gauge can pass its mark. */
export function listJackpotFacts(jackpot: JackpotSubPhase, battle: DuelBattle): Fact[] {
  const { owner, jackpotRound, jackpotReady, jackpotResolved } = jackpot;
  // Matters only while the jackpot is unresolved. Once jackpotResolved is set it outranks
  // jackpotReady, so a jackpot that is both reads as won.
  const unclaimed = jackpotReady ? '可结算' : '推进中';
  return [
    ['中奖期待度', `${formatNumber(readJackpotGauge(battle, owner))} / 100`],
    ['循环回合', formatNumber(jackpotRound)],
    ['结算状态', jackpotResolved ? '已中奖' : unclaimed],
    ['领域规则', '运行中'],
  ];
}

/**
 * The first match decides, so the order of the tests is the order of precedence: a trial, then a
 * jackpot, then an active domain on either side, then the ordinary text. A trial held inside an
 * active domain therefore shows the trial's sentence.
 */
export function getDuelHandPoolInfluenceText({ domainSubPhase, resourceState }: DuelBattle): string {
  if (domainSubPhase?.type === 'trial') return '手札池：审判子阶段优先，审判 / 辩护手札不会被普通输出挤掉。';
  if (domainSubPhase?.type === 'jackpot')
    return '手札池：中奖规则阶段优先，推进演出 / 稳定循环 / 结算中奖保持可见。';
  // Asks the resources whether a domain is active now, not the record in domainProfileStates. A
  // domain that is on record but no longer active leads to the ordinary text below.
  if (resourceState.p1.domain.active || resourceState.p2.domain.active)
    return '手札池：普通手札上限 8；领域展开、维持、对抗与反领域牌进入独立领域操控位，不占普通手札。';
  return '手札池：普通手牌上限 8，每回合补 5 张；领域操控手札独立上限 3，每轮随机刷新，不占普通手牌。';
}

/**
 * A Map answers undefined for a key it does not hold, where a plain object could answer with an
 * inherited member. That keeps the fallback in listDetails dependable for any string.
 */
const CLASS_LABELS: ReadonlyMap<string, string> = new Map(Object.entries(DUEL_DOMAIN_CLASS_LABELS));

/**
 * Tags without an entry here are shown under one common label, so a new tag needs a line in this
 * table to be told apart on the card.
 */
const TAG_LABELS: ReadonlyMap<string, string> = new Map([
  ['information_overload', '信息过载'],
  ['jackpot_rule', '概率规则'],
  ['placeholder', '待判明效果'],
  ['rule_trial', '审判规则'],
  ['shikigami_auto_attack', '式神自动攻击'],
  ['slash_auto_attack', '斩击自动攻击'],
  ['soul_touch', '灵魂接触'],
  ['sure_hit', '必中'],
]);

/**
 * Joins two sources: the recorded state gives the name, the profile and the response, while the
 * load comes from the owner's resources as they are at this render.
 */
function renderDomainCard(domain: DomainProfileState, battle: DuelBattle): Markup {
  const { ownerSide, weakened } = domain;
  const { shape, completion } = getDuelDomainBarrierSummary(domain.profile);
  // A threshold of 0 makes the card say that there is no load, instead of a figure set against 0.
  const { load, threshold } = getDuelResourcePair(battle, ownerSide).domain;
  // The recorded detail is used only for a weakened domain. One that is not weakened gets the
  // sentence about full effect, even if a detail was recorded.
  const result = weakened
    ? domain.responseDetail || '专属领域完整展开被削弱。'
    : '专属领域效果完整进入战场。';
  // The id is made from the owner's side, so it stays the same from one render to the next. Two
  // cards for one side would share it.
  return html`<article class="duel-domain-profile-card" id="duelDomainOf-${ownerSide}">
    <h3><small>当前领域：${getDuelPerspectiveSideLabel(ownerSide, battle)}</small> ${domain.domainName}</h3>
    ${renderFacts([
      ['领域形态', shape],
      ['完成度', completion],
      ['当前负荷', threshold ? `${formatNumber(load)} / ${formatNumber(threshold)}` : '无领域负荷'],
      ['当前应对', domain.responseLabel || (weakened ? '已削弱' : '无硬防线')],
    ])}
    <p class="help">应对结果：${result}</p>
    <details class="fold">
      <summary>领域详情</summary>
      <p>${listDetails(domain).map((line) => html`${line}<br>`)}领域规则已载入</p>
    </details>
  </article>`;
}

function listDetails({ profile, domainClass, barrierHint, effectTags }: DomainProfileState): string[] {
  const { hint, risk, switchability } = getDuelDomainBarrierSummary(profile);
  // At most two effects are named, each by its label, else its description, else a placeholder. A
  // profile without effects joins to an empty string, which the line below replaces with a general
  // phrase.
  const effects = profile.domainEffects
    .slice(0, 2)
    .map(({ label, description }) => label || description || '未命名领域效果');
  // Cut to five before the lookup, so unknown tags use up places too. Two unknown tags among them
  // show the common label twice.
  const tags = effectTags.slice(0, 5).map((tag) => TAG_LABELS.get(tag) ?? '其他领域效果');
  // The hint recorded with the domain goes before the one derived from its profile. Risk and
  // switchability come from the profile alone.
  return [
    `领域类型：${CLASS_LABELS.get(domainClass) ?? '未分类领域'}`,
    `领域效果：${effects.join('、') || '通用领域效果'}`,
    `形态风险：${barrierHint || hint}`,
    `反制难度：${risk}；切换性：${switchability}`,
    `效果标签：${tags.join('、') || '未记录'}`,
  ];
}

/**
 * The texts arrive ready made from getDuelTrialDisplayMeta, the same source that the residual log
 * uses, so card and log speak of the trial in the same words.
 */
function renderTrialCard(trial: TrialDisplayMeta): Markup {
  return html`<article class="duel-domain-profile-card trial">
    <h3 class="name"><small>${trial.targetLabel}</small> ${renderFighterName(trial.targetName)}</h3>
    ${renderFacts([
      ['裁定类型', trial.verdictType],
      ['当前阶段', trial.currentStage],
      ['当前应对', trial.responseLabel],
      ['应对结果', trial.responseResult],
      ['证据口径', trial.evidenceLabel],
      ['证据压力', trial.evidence],
      ['辩护压力', trial.defense],
      ['审判轮次', trial.trialRound],
      ['裁定状态', trial.verdictState],
      ['暴力限制', trial.violenceBan],
      ['结束原因', trial.trialEndReasonLabel],
    ])}
    <p class="help">${trial.ownerName} 发起；${trial.scopeNote}</p>
  </article>`;
}

/**
 * Stays on the page after the jackpot is won, as long as the sub-phase lasts; then the state among
 * the facts and the closing sentence change together.
 */
function renderJackpotCard(jackpot: JackpotSubPhase, battle: DuelBattle): Markup {
  return html`<article class="duel-domain-profile-card trial">
    <h3><small>领域演出</small> 赞德洛</h3>
    ${renderFacts(listJackpotFacts(jackpot, battle))}
    <p class="help">${jackpot.jackpotResolved ? '中奖状态已经生效' : '中奖前会继续累积领域负荷与咒力压力'}</p>
  </article>`;
}
