// The squad: what each member has left, those who have gone their own way too.
import { atLeastZero } from '../../../game/base/numbers.ts';
import { initializeMemberResources } from '../../../game/expedition/run/members.ts';
import { synchronizePartyDamageBoost } from '../../../game/expedition/run/shared-rewards.ts';
import type { ReadyMember, VelinRun } from '../../../game/expedition/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup } from '../../page/markup.ts';
import { commitVelinHtml } from './commit.ts';
import { formatShare } from './figures.ts';

/**
 * Draws the squad in the order of `run.party`, including members who have left. The damage boost
 * is synchronized over the whole party first, and each member then passes through
 * `initializeMemberResources`, so that the drawing works on complete resources. The finished list
 * is written only when its markup has changed.
 */
export function renderParty(run: VelinRun): void {
  synchronizePartyDamageBoost(run);
  const members = run.party.map((member) => drawMember(initializeMemberResources(member)));
  commitVelinHtml(els.velinPartyList, html`${members}`, 'party');
}

/**
 * The initial is taken by code point, so a character outside the basic plane is not cut in half,
 * and an empty name gives "?". The line on growth appears only when the three values add up to
 * more than zero.
 */
function drawMember(member: ReadyMember): Markup {
  const { name, present, damageBoostRatio, damageBoostStacks, sharedBattleRewardCount } = member;
  const { cursedEnergy, ceControl, martial } = member.eventGrowth;
  const role = member.role === 'player' ? '登录卡成员' : '行动成员';
  return html`<li class="member${!present && ' is-left'}">
    <i aria-hidden="true">${[...name][0] ?? '?'}</i>
    <h3>${name}<small>${present ? role : '已离开当前路线'}</small></h3>
    <dl>${drawPool('体势', member.currentHp, member.maxHp)}${drawPool('CE', member.currentCe, member.maxCe)}</dl>
    <p><b>伤害提升 +${Math.round(atLeastZero(damageBoostRatio) * 100)}%</b>全队共享 ${atLeastZero(damageBoostStacks)} 层 · 共享战奖 ${atLeastZero(sharedBattleRewardCount)} 次</p>
    ${cursedEnergy + ceControl + martial > 0 && html`<p><b>事件成长</b>咒力 ${cursedEnergy} · 咒操 ${ceControl} · 体术 ${martial}</p>`}
  </li>`;
}

/**
 * The figures are rounded, the bar is not: 45.4 of 120 reads "45/120" with a bar of 37.8%.
 */
function drawPool(label: string, held: number, most: number): Markup {
  return html`<div><dt>${label}</dt><dd><b>${Math.round(held)}</b>/${Math.round(most)}<i class="bar" style="--v: ${formatShare(held, most)}"></i></dd></div>`;
}
