// The sign above a battle: who meets whom and in which round. While a domain stands, it announces the domain.
import { getDuelDomainBarrierSummary } from '../../../../game/duel/domains/barrier-modifiers.ts';
import { getDuelActionTurnNumber } from '../../../../game/duel/turns.ts';
import { DUEL_SIDES, type DuelBattle } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderFighterName } from '../fighter-marks.ts';
import { getRoundCap } from '../panels/progress.ts';
import { findOpenDomain, type OpenDomain } from './domain-looks.ts';
import { findRunningSubPhase, renderSubPhasePicture } from './sub-phase.ts';

/**
 * With a domain open, the names stay in the markup as the heading and are only marked unseen,
 * while the notice takes their place. findOpenDomain yields nothing once the battle is resolved,
 * so the finished battle shows its names again.
 */
export function renderBattleHead(battle: DuelBattle, actions: Markup): Markup {
  const [domain, rival] = listOpenDomains(battle);
  const title = html`${renderFighterName(battle.left.name)} 对 ${renderFighterName(battle.right.name)}`;
  // A finished battle names the round it ended in, a running one the turn now being played along
  // with the cap.
  const round = battle.resolved
    ? `第 ${battle.round} 回合结束`
    : `第 ${getDuelActionTurnNumber(battle)} 回合 / 安全上限 ${getRoundCap(battle)}`;
  return html`<header class="duel-battle-head">
    <div class="duel-head-line">
      <h1 class="name ${domain && 'unseen'}">${title}</h1>
      ${domain && html`<p class="duel-notice">${domain.notice}</p>`}
      <p class="duel-round-badge">${round}</p>
      <div class="duel-head-actions" id="duelHeadActions">${actions}</div>
    </div>
    ${domain && renderDomainSign(battle, domain, rival)}
  </header>`;
}

/** First the one that holds a trial or a jackpot, else the younger. */
function listOpenDomains(battle: DuelBattle): OpenDomain[] {
  const leading = findRunningSubPhase(battle)?.owner ?? battle.domainProfileState?.ownerSide;
  // A side without an open domain gives an empty array, which flatMap removes; the list may
  // therefore be empty.
  const open = DUEL_SIDES.flatMap((side) => findOpenDomain(battle, side) ?? []);
  // Reversing matters only when both domains are open, and relies on DUEL_SIDES naming left first.
  return leading === 'right' ? open.reverse() : open;
}

function renderDomainSign(battle: DuelBattle, { name, opened }: OpenDomain, rival?: OpenDomain): Markup {
  // A domain opened without a profile has no shape to tell. A rival's name takes precedence over
  // the shape in the note.
  const shape = opened && getDuelDomainBarrierSummary(opened.profile).shape;
  const note = rival ? `与${rival.name}同时展开` : shape;
  return html`<div class="duel-domain-sign">
    <hgroup><h2>${name}</h2><p class="help">${note}</p></hgroup>
    ${renderSubPhasePicture(battle)}
  </div>`;
}
