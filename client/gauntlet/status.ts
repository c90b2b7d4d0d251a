// What a gauntlet adds to the stage: how far it has come, who has dealt how much, and what the boss has announced.
import { formatNumber } from '../../game/base/format.ts';
import type { DuelBattle, KarveltDamageShare } from '../../game/duel/types.ts';
import {
  type GauntletBattle,
  getKarveltChallengeModeLabel,
  isGauntletBattle,
  isKarveltRaidBattle,
} from '../../game/gauntlet/challenge.ts';
import { findIntentOfTurn } from '../../game/gauntlet/second-life/turn.ts';
import { isEndHeldForOwner } from '../../game/gauntlet/transitions.ts';
import { renderFighterName } from '../duel/view/fighter-marks.ts';
import { html, type Markup } from '../page/markup.ts';

/**
 * Taken from the front of the list, so the order of damageBroadcasts decides which ones are seen.
 */
const SHOWN_BROADCASTS = 3;

/**
 * Undefined tells the caller that this is an ordinary duel with nothing to add.
 */
export function renderKarveltGauntletStatus(battle: DuelBattle): Markup | undefined {
  if (!isGauntletBattle(battle)) return undefined;
  const gauntlet = battle.karveltGauntlet;
  const broadcasts = gauntlet.damageBroadcasts.slice(0, SHOWN_BROADCASTS);
  // The popup goes, and the first discard or pick takes the hand's notice with it.
  const intent = battle.resolved ? undefined : findIntentOfTurn(battle);
  // currentIndex counts from zero, so 2 in a roster of five reads 3 / 5. The other parts hang on
  // their own conditions: the damage shares appear only in a raid, and the world slash chip
  // changes its text once the slash has been used.
  return html`<div class="karvelt-status">
    <span class="duel-chip strong karvelt-place">卡维特大陆</span>
    <span class="duel-chip strong">${getKarveltChallengeModeLabel(gauntlet.challengeMode)}</span>
    <span class="duel-chip">挑战者 ${gauntlet.currentIndex + 1} / ${gauntlet.roster.length}</span>
    <span class="duel-chip">摩沃恩第 ${gauntlet.bossLife} 命</span>
    ${gauntlet.worldSlashGranted && html`<span class="duel-chip strong">${gauntlet.worldSlashUsed ? '后续世界斩转为束缚' : 'World Slash 已解锁'}</span>`}
    ${gauntlet.pendingBoundWorldSlash && html`<span class="duel-chip strong">束缚世界斩：下回合结算</span>`}
    ${isKarveltRaidBattle(battle) && html`<div class="karvelt-damage-share" role="group" aria-label="卡维特伤害占比">${gauntlet.damageBySlot.map(renderShare)}</div>`}
    ${broadcasts.length > 0 && html`<div class="karvelt-damage-broadcasts">${broadcasts.map(({ text }) => html`<span>${text}</span>`)}</div>`}
    ${isEndHeldForOwner(battle) && html`<p class="karvelt-intent" role="status">胜负以房主的战局为准，正在等待房主。</p>`}
    ${intent && html`<p class="karvelt-intent">${intent.notice}</p>`}
    ${awaitsWorldSlash(battle) && html`<p class="karvelt-intent">体势低于一半${gauntlet.worldSlashUsed ? '可能会' : '就会'}挨世界斩：先防守，再治疗。</p>`}
  </div>`;
}

/** In his first life nothing else tells the player how to be spared. */
function awaitsWorldSlash({ resolved, karveltGauntlet }: GauntletBattle): boolean {
  // All four conditions must hold. While a bound slash is pending, its own chip above announces
  // it, so this warning keeps quiet. In the markup, worldSlashUsed then only softens the wording
  // from certain to possible.
  const { bossLife, worldSlashGranted, pendingBoundWorldSlash } = karveltGauntlet;
  return !resolved && bossLife === 1 && worldSlashGranted && !pendingBoundWorldSlash;
}

export function renderKarveltSwapNotice(battle: DuelBattle): Markup | undefined {
  // Expiry is tested when the notice is drawn, against the battle's own clock; no timer is set
  // here, so an old notice stays on screen until the next draw. At exactly expiresAt it still
  // shows. Drawing changes the battle: the expired notice is deleted from it.
  if (battle.karveltSwapNotice && battle.karveltSwapNotice.expiresAt < battle.now())
    battle.karveltSwapNotice = undefined;
  // A resolved battle hides the notice without deleting it.
  const notice = battle.resolved ? undefined : battle.karveltSwapNotice;
  return notice && html`<p class="karvelt-swap-notice" role="status" aria-live="polite">${notice.text}</p>`;
}

/**
 * A share without a percent counts as zero. The title holds the plain name, while the visible one
 * goes through renderFighterName.
 */
function renderShare({ name, percent = 0, defeated }: KarveltDamageShare): Markup {
  return html`<span class="duel-chip ${defeated && 'danger'}" title="${name}"><span class="name">${renderFighterName(name)}</span> <b>${formatNumber(percent)}%</b></span>`;
}
