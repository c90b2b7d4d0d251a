// A joke that one page in five hundred tells. It changes nothing but its own counters on this device.
import { recordOf } from '../../game/base/json.ts';
import { toNumber } from '../../game/base/numbers.ts';
import { lookUp, publish } from '../../game/registry/namespaces.ts';
import { html, type Markup, show } from '../page/markup.ts';
import { persistentStore } from '../platform/storage.ts';

/**
 * Draws a small chance once per page and, when it hits, opens a dialog of one or two questions
 * after a short delay. maybeShow does the draw, open builds each step, and an answer either opens
 * the next step or counts an outcome and shows a short banner. Dialog and banner both go on the
 * page through place, which also adds the styles. The counters live in persistentStore under one
 * key, and count rereads them before it writes. The object is published as well, so the dialog can
 * be opened without a draw.
 */
const STATS_KEY = 'site-v3-femboy-easter-egg-stats';
const STYLE_ID = 'vesk-femboy-easter-egg-style';
const CHANCE = 500;
const OPENS_AFTER_MS = 900;
const REPLY_STAYS_MS = 3100;

const COUNTERS = ['shown', 'yes', 'backtracked', 'rejected'] as const;
type Counter = (typeof COUNTERS)[number];

interface Step {
  title: string;
  answers: readonly { text: string; leadsTo: { counts: Counter; reply: string } | Step }[];
}

/**
 * Has to be declared before firstStep, which refers to it while the module loads.
 */
const secondStep: Step = {
  title: '不喜欢男娘的有难了',
  answers: [
    { text: '其实我一直都好喜欢男娘', leadsTo: { counts: 'backtracked', reply: '哼，不坚定的家伙' } },
    { text: '我不要搞男同啊，滚', leadsTo: { counts: 'rejected', reply: '0分，无趣的家伙，站长讨厌你' } },
  ],
};
const firstStep: Step = {
  title: '你喜欢男娘吗',
  answers: [
    { text: '是', leadsTo: { counts: 'yes', reply: '站长认可了你的坚定' } },
    { text: '否', leadsTo: secondStep },
  ],
};

export const easterEgg = {
  show: (): void => open(firstStep),
  /** One chance a page; the answer tells whether it was the one. */
  maybeShow(random: () => number = Math.random): boolean {
    // Without a body nothing is marked, so a later call can still make the draw.
    if (!document.body || lookUp('__VESK_FEMBOY_EASTER_EGG_TRIED__')) return false;
    // Marked before the draw, so a losing draw uses up the page's chance too.
    publish('__VESK_FEMBOY_EASTER_EGG_TRIED__', true);
    // Only a random value below 1/500 hits: 0.0019 gives 0.95, floored to 0, while 0.002 gives 1
    // and misses.
    if (Math.floor(random() * CHANCE) !== 0) return false;
    // Counted as soon as the draw hits, before the timer runs; calling show directly leaves this
    // counter alone.
    count('shown');
    setTimeout(easterEgg.show, OPENS_AFTER_MS);
    return true;
  },
  stats: readStats,
};

publish('VeskFemboyEasterEgg', easterEgg);

function open(step: Step): void {
  const dialog = place(
    'vesk-easter-egg',
    html`<div class="enamel">
      <h2 id="veskEasterEggTitle">${step.title}</h2>
      ${step.answers.map(({ text }) => html`<button type="button" class="plate">${text}</button>`)}
    </div>`,
  );
  dialog.setAttribute('role', 'dialog');
  dialog.setAttribute('aria-modal', 'true');
  dialog.setAttribute('aria-labelledby', 'veskEasterEggTitle');
  const buttons = [...dialog.querySelectorAll('button')];
  step.answers.forEach(({ leadsTo }, index) => {
    buttons[index]?.addEventListener('click', () => {
      // Only a Step has a title. Opening it replaces this dialog, because place removes the
      // element of the same class, and nothing is counted yet.
      if ('title' in leadsTo) return open(leadsTo);
      count(leadsTo.counts);
      dialog.remove();
      reply(leadsTo.reply);
    });
  });
  dialog.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab') return;
    event.preventDefault(); // the page behind cannot be reached before there is an answer
    // Focus swings between the two buttons, with Shift+Tab as well. This fits steps of two
    // answers; a third would never be reached.
    buttons.find((button) => button !== document.activeElement)?.focus();
  });
  // The key handler hears only keys pressed inside the dialog, so focus has to start there.
  buttons[0]?.focus();
}

function reply(text: string): void {
  const banner = place('vesk-easter-egg-reply', html`${text}`);
  banner.setAttribute('role', 'status');
  // Outlasts the 2.8 s animation. The timer holds this very banner, so it cannot take away a later
  // one.
  setTimeout(() => banner.remove(), REPLY_STAYS_MS);
}

/** Puts an element of this class on the page, in place of the one that is there. */
function place(className: string, content: Markup): HTMLElement {
  if (!document.getElementById(STYLE_ID)) {
    const sheet = document.createElement('style');
    sheet.id = STYLE_ID;
    sheet.textContent = STYLE;
    document.head.append(sheet);
  }
  document.querySelector(`.${className}`)?.remove();
  const element = document.createElement('div');
  element.className = className;
  show(element, content);
  document.body.append(element);
  return element;
}

function readStats(): Record<Counter, number> {
  const record = recordOf(persistentStore.readJson(STATS_KEY));
  const read = (counter: Counter): number => Math.max(0, toNumber(record[counter]));
  return {
    shown: read('shown'),
    yes: read('yes'),
    backtracked: read('backtracked'),
    rejected: read('rejected'),
  };
}

function count(counter: Counter): void {
  const stats = readStats();
  // Writes just the four known counters back, so any other property stored under the key is
  // dropped.
  persistentStore.writeJson(STATS_KEY, { ...stats, [counter]: stats[counter] + 1 });
}

const STYLE = `
.vesk-easter-egg {
  position: fixed;
  z-index: 2147483000;
  inset: 0;
  display: grid;
  place-items: center;
  padding: var(--gutter);
  background: rgb(6 16 14 / 0.7);
  backdrop-filter: blur(6px);
}
.vesk-easter-egg > div {
  display: grid;
  gap: var(--s3);
  width: 100%;
  max-width: 420px;
  padding: var(--s6) var(--gutter);
}
.vesk-easter-egg h2 {
  margin-bottom: var(--s3);
  font-size: var(--t-name);
  line-height: 1.3;
}
.vesk-easter-egg-reply {
  position: fixed;
  z-index: 2147483001;
  top: 22%;
  left: 50%;
  width: max-content;
  max-width: calc(100% - 2 * var(--gutter));
  padding: var(--s3) var(--s5);
  border: 3px solid var(--enamel);
  background: var(--ink);
  color: var(--enamel);
  font: 700 var(--t-lead) / 1.4 var(--sign);
  transform: translateX(-50%);
  animation: vesk-easter-egg-reply 2.8s both;
}
@keyframes vesk-easter-egg-reply {
  0% { opacity: 0; translate: 0 24px; }
  15%, 78% { opacity: 1; translate: 0 0; }
  100% { opacity: 0; translate: 0 -24px; }
}
@media (prefers-reduced-motion: reduce) {
  .vesk-easter-egg-reply { animation: none; }
}`;

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskFemboyEasterEgg: typeof easterEgg;
    __VESK_FEMBOY_EASTER_EGG_TRIED__: boolean;
  }
}
