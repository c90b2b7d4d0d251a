// A night told stop by stop, with every dialog.
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { formatTime } from '../../game/expedition/night.ts';
import type { DialogText, VelinDialog } from '../../game/expedition/types.ts';
import type { Moment, PlayedNight } from './night.ts';

/**
 * Turns a played night into plain text: a heading from the plan, the moments in the order they
 * happened, and the settled result. `tellMoment` gives an array of lines for each moment, so that
 * a dialog may take many and a tap one. Depth is shown by indentation, with dialogs and battles
 * set deeper than the stops they belong to.
 */
export function tellNight({ plan, moments, result }: PlayedNight): string {
  return [
    `\nNight ${plan.seed}: a ${plan.character} character on ${plan.branch}, by ${plan.lanes.join(', ')}`,
    ...moments.flatMap(tellMoment),
    `  ${result.outcome}: ${result.endingTitle}, ${result.score} points`,
  ].join('\n');
}

function tellMoment(moment: Moment): string[] {
  switch (moment.kind) {
    case 'tap': {
      const { timeLabel, timeMinutes, label, location, detail } = moment.node;
      // An empty label falls back to the minutes as well, not only a missing one.
      return [`  ${timeLabel || formatTime(timeMinutes)}  ${label}（${location}）${detail}`];
    }
    case 'dialog':
      return tellDialog(moment.dialog, moment.answer).map((line) => `      ${line}`);
    case 'battle':
      return [`      ${tellBattle(moment.battle)}`];
    case 'reload':
      return ['  -- the page is closed, and opened again'];
  }
}

/**
 * Empty parts are dropped, so a dialog without notes or a hint leaves no gaps. The answer is
 * looked up among the actions first and then the choices; null matches neither and reads as
 * `closed`.
 */
function tellDialog(dialog: VelinDialog, answer: string | null): string[] {
  const { title, eyebrow = '', paragraphs, notes = [], choices = [], hint = '', actions } = dialog;
  const body = [
    ...paragraphs.map(plainText),
    ...notes.map(({ label, text }) => `${label}：${[text].flat().join(' ')}`),
    ...choices.map(({ label, tags, subtitle, description, facts }) =>
      [`- ${label}`, tags, subtitle, description, facts].flat().filter(Boolean).join(' | '),
    ),
    hint,
    `> ${[...actions, ...choices].find(({ id }) => id === answer)?.label ?? 'closed'}`,
  ];
  return [`【${title}】${eyebrow}`, ...body.filter(Boolean).map((line) => `  ${line}`)];
}

function plainText(text: DialogText): string {
  if (typeof text === 'string') return text;
  // Emphasis is lost and the text stays: `['Take ', { strong: 'two' }]` becomes `Take two`.
  return text.map((piece) => (typeof piece === 'string' ? piece : piece.strong)).join('');
}

function tellBattle({ resourceState: { p1, p2 }, resolved, winnerSide, round }: VelinBattle): string {
  // Told from the left side, and used only once the battle is resolved; until then it reads as
  // broken off, whatever the winner says.
  const verdict = winnerSide === 'left' ? 'won' : 'lost';
  const pools = [p1, p2].map(({ name, hp, maxHp }) => `${name} ${Math.round(hp)}/${Math.round(maxHp)}`);
  return `${pools.join(' against ')}: ${resolved ? verdict : 'broken off'} after ${round} rounds`;
}
