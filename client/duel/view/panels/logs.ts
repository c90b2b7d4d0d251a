// What has been put in writing about a battle: its rounds, the last changes of its resources, and its marks.
// Each foldout has an id, by which a render knows it again and leaves it open.
import type { DuelBattle, DuelResourceLogEntry } from '../../../../game/duel/types.ts';
import { DUEL_LOG_CATEGORY_LABELS } from '../../../../game/duel/vocabulary.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { getDuelTrialDisplayMeta, type TrialDisplayMeta } from './trial-texts.ts';

/**
 * Limits the badges as well as the list, since both are made from the same cut.
 */
const SHOWN_RESIDUES = 10;

/** It opens by itself once the battle is decided. */
export function renderDuelBattleLog({ log, resolved }: DuelBattle): Markup {
  // An empty log gets a plain line, so there is no foldout to open before the first round has been
  // written.
  if (log.length === 0) return html`<p class="duel-log empty">等待第一回合。</p>`;
  return html`<details class="fold duel-log-panel" id="duelLogPanel" ${resolved && 'open'}>
    <summary>战斗日志 <small>${log.length} 条</small></summary>
    <ol class="duel-log">${log.map(renderRoundEntry)}</ol>
  </details>`;
}

/**
 * Also used by the progress panel for the newest entry, so a change to this markup shows in both
 * places.
 */
export function renderRoundEntry({ round, title, detail }: DuelBattle['log'][number]): Markup {
  return html`<li><time>R${round}</time><p><b>${title}</b>${detail}</p></li>`;
}

export function renderDuelResidualLog(battle: DuelBattle): Markup {
  // The cut comes after the reordering. Card entries of the last played round thus keep their
  // places, even when ten or more other entries stand before them in the log.
  const entries = listLatest(battle.resourceState.residualLog).slice(0, SHOWN_RESIDUES);
  if (entries.length === 0)
    return html`<p class="duel-residual-log empty">残秽记录等待第一回合资源变化。</p>`;
  const trial = getDuelTrialDisplayMeta(battle);
  // Follows the order of the vocabulary, not that of the entries, and leaves out categories with a
  // count of 0. A category missing from the vocabulary gets no badge, though its entries are still
  // listed.
  const badges = [...CATEGORY_LABELS].map(([category, label]) => {
    const count = entries.filter((entry) => categoryOf(entry) === category).length;
    return count > 0 && html`<small class="duel-log-filter ${category}">${label} ${count}</small>`;
  });
  return html`<details class="fold duel-residual-log" id="duelResidualLog">
    <summary>残秽记录 <span>${badges}</span></summary>
    <ol class="duel-log">${entries.map((entry) => renderResidue(entry, trial))}</ol>
  </details>`;
}

/** Newest first, but what the last round's cards did stands before all that followed from it. */
function listLatest(log: readonly DuelResourceLogEntry[]): DuelResourceLogEntry[] {
  // The first card entry found gives the round, which is the last one played because the log runs
  // from new to old. Without any card entry this is undefined, nothing is moved and the log keeps
  // its order.
  const lastPlayed = log.find(isOfCard)?.round;
  const isLatest = (entry: DuelResourceLogEntry) => isOfCard(entry) && entry.round === lastPlayed;
  // Two filters with opposite tests put each entry in exactly one half and keep the order within
  // it. A log of R3 effect, R3 card, R2 card becomes R3 card, R3 effect, R2 card.
  return [...log.filter(isLatest), ...log.filter((entry) => !isLatest(entry))];
}

/**
 * An entry counts as a card's doing if its delta names an action; an empty id counts as none.
 */
const isOfCard = ({ delta }: DuelResourceLogEntry): boolean => Boolean(delta.actionId);

export function renderDuelReplayMeta({ battleId, seed, replayKey }: DuelBattle): Markup {
  // The property names themselves serve as the terms, so renaming one of these fields also changes
  // what is shown.
  const rows = Object.entries({ battleId, seed, replayKey }).map(
    ([term, value]) => html`<div class="whole"><dt>${term}</dt><dd>${value}</dd></div>`,
  );
  return html`<details class="fold duel-replay-meta duel-replay-meta-log" id="duelReplayMeta">
    <summary>复现标识</summary>
    <dl class="facts">${rows}</dl>
  </details>`;
}

const CATEGORY_LABELS: ReadonlyMap<string, string> = new Map(Object.entries(DUEL_LOG_CATEGORY_LABELS));

/**
 * Entries of these categories get the trial's particulars below their text, provided that there is
 * a trial to tell of.
 */
const TRIAL_CATEGORIES: ReadonlySet<string> = new Set([
  'subphase',
  'trialTarget',
  'verdict',
  'response',
  'system',
  'exorcismRuling',
  'objectConfiscation',
  'controllerRedirect',
]);

/**
 * The counts, the CSS class, the label and the choice of context all go through this fallback, so
 * an entry without a category is treated alike in each of them.
 */
const categoryOf = ({ category, type }: DuelResourceLogEntry): string => category || type;

function renderResidue(entry: DuelResourceLogEntry, trial: TrialDisplayMeta | undefined): Markup {
  const category = categoryOf(entry);
  // The shared vocabulary goes first, so that entry and badge carry the same label. The entry's
  // own label serves categories unknown to it, and a general word stands in when that is empty
  // too.
  const label = CATEGORY_LABELS.get(category) ?? (entry.categoryLabel || '记录');
  // The trial is read once per render and handed to each entry. Older entries therefore show the
  // trial as it stands now, not as it stood in their round.
  const context = trial && TRIAL_CATEGORIES.has(category) && renderDuelTrialLogContext(trial);
  return html`<li class="duel-log-entry ${category}">
    <time>R${entry.round}</time>
    <p><b>${entry.title} <small>${label}</small></b>${entry.detail}${context}</p>
  </li>`;
}

function renderDuelTrialLogContext(trial: TrialDisplayMeta): Markup {
  const items = [
    `${trial.targetLabel}：${trial.targetName}`,
    `裁定类型：${trial.verdictType}`,
    `当前阶段：${trial.currentStage}`,
    `应对：${trial.responseLabel}`,
    `证据 / 辩护：${trial.evidence} / ${trial.defense}`,
    `判决状态：${trial.verdictState}`,
    `结束原因：${trial.trialEndReasonLabel}`,
  ];
  return html`<span class="duel-log-context">${items.map((item) => html`<span>${item}</span>`)}</span>`;
}
