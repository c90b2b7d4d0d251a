// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { activateBattlePage, getBattlePageState } from '../../../client/duel/battle-page/battle-page.ts';
import { els } from '../../../client/page/elements.ts';
import { announce } from '../../../client/platform/page-events.ts';
import { TutorialSystem } from '../../../client/tutorial/index.ts';
import { writeProgress } from '../../../client/tutorial/memory.ts';
import type { RankedFlowStep } from '../../../game/online/constants.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { createInitialTutorialProgress } from '../../../game/tutorial/progress.ts';

/**
 * Publishes a login card with the two answers the tests vary; signing in again replaces it, which
 * changes the player's rights in the middle of a course.
 */
const signIn = (hasLogin: boolean, isCompetitionCard = false) =>
  publish('VeskLoginCard', { hasLogin: () => hasLogin, isCompetitionCard: () => isCompetitionCard });
const reach = (stage: RankedFlowStep) => announce('vesk-ranked-flow-stage', { stage, previousStage: '' });
const listed = (id: string) => document.querySelector<HTMLElement>(`[data-tutorial-course="${id}"]`);
const ringed = () => [...document.querySelectorAll('.tutorial-target-highlight')].map(({ id }) => id);
const dockText = () => (els.tutorialResumeDock?.hidden ? '' : els.tutorialResumeDock?.textContent);
/** The course and step on the card, or the centre's title; nothing while the dialog is hidden. */
function shown(): string {
  // The panel inside may keep its old text while the dialog is hidden, so the dialog is asked
  // first.
  if (els.tutorialCenterDialog?.hidden) return '';
  const step = els.tutorialCoursePanel?.hidden ? '' : ` ${els.tutorialStepCounter?.textContent}`;
  return `${els.tutorialDialogTitle?.textContent}${step}`;
}

beforeAll(() => {
  // Installed before initialize, so the timers of the tutorial system run on the simulated clock
  // for the whole file.
  vi.useFakeTimers();
  const panels = ['tutorial', 'tutorial-dock', 'top-bar'].map((name) =>
    readFileSync(`site/panels/${name}.html`, 'utf8'),
  );
  // The real panels are used, with small elements for the targets that lie outside them. The login
  // gate is hidden on purpose: one test needs a target that cannot be shown.
  document.body.innerHTML = `<div id="loginCardGate" hidden></div><button id="pointsStartMatchmakingBtn"></button>
    <button data-velin-node-id="first"></button>${panels.join('')}`;
  // Runs once, after the markup is in place; the tests share this one system, which is why the
  // state is put back before each of them.
  TutorialSystem.initialize();
});

beforeEach(() => {
  signIn(true);
  TutorialSystem.openCenter();
  // Opening and closing through the page's own controls ends whatever the previous test left on
  // show. Pending timers run next, and the progress is overwritten last, so that none of this
  // leaves a trace in it.
  els.tutorialCloseBtn?.click();
  vi.runOnlyPendingTimers();
  writeProgress(createInitialTutorialProgress());
  els.tutorialResumeDock?.toggleAttribute('hidden', true);
});

// Without force or start a request merely offers the first course in the dock. A forced request is
// still refused for debug-tools here and for an unknown course, and leaves the page untouched.
test.each([
  [{ force: true }, true, '首次游玩 1/4', ''],
  [null, true, '', '开始「首次游玩」教学'],
  [{ courseId: 'online', start: true }, true, '联机模式 1/4', ''],
  [{ courseId: 'debug-tools', force: true }, false, '', ''],
  [{ courseId: 'no-such-course', force: true }, false, '', ''],
])('the request %j is taken: %s', (request, isTaken, card, dock) => {
  // The event is cancelable, and a request that is taken is cancelled. The negation turns the
  // false returned by announce into "taken".
  expect(!announce('vesk-tutorial-request', request, { cancelable: true })).toBe(isTaken);
  expect([shown(), dockText()]).toEqual([card, dock]);
});

test('the course on ranked matches follows the match, even out of the dock, and presses nothing', () => {
  const queueUp = vi.fn();
  document.getElementById('pointsStartMatchmakingBtn')?.addEventListener('click', queueUp);
  // Accepting a match does not by itself offer the course, whereas selecting does, as the click on
  // the dock below relies on.
  reach('accepting');
  expect(dockText()).toBe('');
  reach('selecting');
  els.tutorialResumeDock?.click();
  reach('queueing');
  // The course moves to its third step of five, and the start button is ringed but not clicked,
  // which queueUp confirms at the end.
  expect([shown(), ringed()]).toEqual(['积分赛 3/5', ['pointsStartMatchmakingBtn']]);
  activateBattlePage('online');
  reach('battling');
  // Battling moves the card on to 4/5 but leaves the player on the page they had chosen.
  expect([shown(), getBattlePageState().activePage]).toEqual(['积分赛 4/5', 'online']);
  els.tutorialCollapseBtn?.click();
  activateBattlePage('archive');
  expect(dockText()).toBe('继续「积分赛」教学');
  reach('recap');
  // The last stage brings the collapsed card back, empties the dock and switches from the archive
  // to the points page.
  expect([shown(), dockText(), getBattlePageState().activePage]).toEqual(['积分赛 5/5', '', 'points']);
  expect(queueUp).not.toHaveBeenCalled();
});

test('a hidden target is highlighted after the whole search, unless the player has gone on', async () => {
  TutorialSystem.startCourse('getting-started');
  // The search for a hidden target lasts 1500 ms: at 1400 nothing is ringed, and 100 ms later the
  // hidden element is ringed all the same.
  await vi.advanceTimersByTimeAsync(1400);
  expect(ringed()).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  expect(ringed()).toEqual(['loginCardGate']);

  TutorialSystem.startCourse('getting-started');
  // Three clicks lead from step 1 to step 4 while the first search is still running. After 2000 ms
  // its target must not be ringed, so an outdated search has no effect.
  for (let step = 1; step < 4; step++) els.tutorialNextBtn?.click();
  await vi.advanceTimersByTimeAsync(2000);
  expect(ringed()).toEqual(['tutorialCenterBtn']);
});

test('a closed course goes on where it was left, and one that is no longer allowed says why', () => {
  TutorialSystem.startCourse('custom-character');
  els.tutorialNextBtn?.click();
  els.tutorialCenterBtn?.click();
  els.tutorialCloseBtn?.click();
  // Closing leaves no course active, but the position is remembered apart from that: choosing the
  // course in the list resumes at 2/5 and not at 1.
  expect(TutorialSystem.getState().progress.active).toBeNull();
  els.tutorialCenterBtn?.click();
  listed('custom-character')?.click();
  expect(shown()).toBe('自定义角色 2/5');

  // The competition card arrives in the middle of the course. The check is made on the next step,
  // which ends the course and returns to the centre, where the entry gives the reason.
  signIn(true, true);
  els.tutorialNextBtn?.click();
  expect([shown(), TutorialSystem.getState().progress.active]).toEqual(['教程中心', null]);
  expect(listed('custom-character')?.textContent).toContain('比赛卡模式不可用');
});

test('a stop of the night offers the course on the night', () => {
  document.querySelector<HTMLElement>('[data-velin-node-id]')?.click();
  // Runs timers due at once, as the offer may come just after the click has been handled.
  vi.advanceTimersByTime(0);
  expect(dockText()).toBe('开始「维林事变」教学');
});
