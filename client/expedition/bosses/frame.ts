// The platform display of a boss battle: where the fight stands, what comes next, and how to answer. Every boss is
// drawn by this one frame.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { isVelinBattle } from '../../../game/expedition/battle/scene.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderOrder, renderVelinBossMissionPanel } from './mission.ts';

export interface BossPanel {
  /** Its accessible name. */
  name: string;
  /** A change has all of it read out again. */
  isReadWhole?: true;
  /** Its classes. The styles cut the boss's edge by the first. */
  classes: string;
  /** Written as `data-…`. */
  marker: [name: string, value: string | number];
  place: string;
  heading: string;
  /** By `renderStageRoute`. */
  route?: Markup;
  /** "第3 / 6回合" */
  round: string;
  /** By `renderMeter` and `renderTile`. */
  meters: readonly Markup[];
  /** The largest text of the page. Two stand side by side. */
  intents: readonly ShownIntent[];
  /** In their place where there is none. */
  noIntent: string;
  /** A boss's own, between intent and answers. */
  extra?: Markup;
  /** A boss that is answered with ordinary cards alone has none. */
  answers?: { heading: string; note: string; buttons: readonly Markup[]; none: string };
  /** These three stand with the orders. */
  goal: string;
  /** Where the goal is not called "当前目标：". */
  goalLabel?: string;
  sceneNote: string;
  rule: string;
  /** More rows after them. */
  orders?: Markup;
}

export interface ShownIntent {
  eyebrow: string;
  title: string;
  detail: string;
  /** Small print. */
  hints?: readonly (string | false)[];
}

export const ORDINARY_CARD_HINT = '普通手札也可能奏效；根据现场征兆自行判断。';

/** From this length on a title no longer fits a phone's line at its full size. */
const LONG_TITLE = 10;

export function renderBossPanel(battle: DuelBattle, panel: BossPanel): Markup {
  const { marker, intents, answers, goal } = panel;
  const isTakenOver = isVelinBattle(battle) && battle.activityContext.fateHandoffUsed;
  return html`<section class="boss-panel ${panel.classes}" data-${marker[0]}="${marker[1]}" aria-label="${panel.name}" aria-live="polite" aria-atomic="${String(panel.isReadWhole ?? false)}">
    <div class="boss-column"><div class="boss-board" role="group" aria-label="战况" tabindex="0">
      <header class="boss-head"><p>${panel.place}</p><h2>${panel.heading}</h2></header>
      ${renderOrders(battle, panel)}
      <div class="boss-legs">${panel.route}<b>${panel.round}</b></div>
      ${isTakenOver && html`<p class="boss-goal"><b>接手后的目标：</b>${goal}</p>`}
      <dl class="boss-meters">${panel.meters}</dl>
      <div class="boss-intents">${intents.length > 0 ? intents.map(renderIntent) : html`<p class="boss-intent">${panel.noIntent}</p>`}</div>
      ${panel.extra && html`<div class="boss-extra">${panel.extra}</div>`}
    </div></div>
    ${answers && renderAnswers(answers)}
  </section>`;
}

/** A phone folds them away. They stand beside their foldout, not in it: a wide screen shows them with the foldout gone. */
function renderOrders(
  battle: DuelBattle,
  { goal, goalLabel = '当前目标：', sceneNote, rule, orders }: BossPanel,
): Markup {
  const rows = html`${renderOrder(goalLabel, [goal], 'is-goal')}${renderOrder('此刻战况：', [sceneNote, rule])}${orders}`;
  return html`<details id="bossOrders" class="boss-fold"><summary>战术任务</summary></details>
    <div class="boss-orders enamel">${renderVelinBossMissionPanel(battle, rows) ?? html`<dl>${rows}</dl>`}</div>`;
}

function renderIntent({ eyebrow, title, detail, hints = [] }: ShownIntent): Markup {
  return html`<div class="boss-intent">
    <p class="boss-eyebrow">${eyebrow}</p>
    <h3 class="${title.length >= LONG_TITLE ? 'long' : ''}">${title}</h3>
    <p class="boss-detail">${detail}</p>
    ${hints.map((hint) => hint && html`<p class="boss-hint">${hint}</p>`)}
  </div>`;
}

function renderAnswers({ heading, note, buttons, none }: NonNullable<BossPanel['answers']>): Markup {
  return html`<div class="boss-answers">
    <header><h3>${heading}</h3><p>${note}</p></header>
    ${buttons.length > 0 ? html`<div class="boss-counters">${buttons}</div>` : html`<p>${none}</p>`}
  </div>`;
}
