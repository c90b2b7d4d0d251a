// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { bindDuelControlOnce, commitDuelHtml } from '../../../../client/duel/view/commit.ts';
import { asPiece } from '../../../../client/duel/view/pieces.ts';
import { duelRenderPerformance } from '../../../../client/duel/view/render-counters.ts';
import {
  connectDuelDrawing,
  renderDuelMode,
  requestDuelInteractionRender,
  requestDuelModeRender,
} from '../../../../client/duel/view/schedule.ts';
import { duelScroller } from '../../../../client/duel/view/scroll.ts';
import { html, type Markup } from '../../../../client/page/markup.ts';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * The cost stands in the text right after the id, so a card with the same id and another cost
 * reads differently: 'kept5' turns into 'kept7'.
 */
const card = (id: string, cost = 0) =>
  html`<button class="duel-hand-card" data-duel-card-id="${id}">${id}${cost}</button>`;
const findCard = (id: string) => find(`[data-duel-card-id="${id}"]`);
const commit = (markup: Markup) => commitDuelHtml(find('#duelBattle') ?? undefined, markup);
/**
 * The class matters: only a stage following a stage is patched in place. Anything else is written
 * anew as a whole.
 */
const stage = (...parts: Markup[]) => html`<div class="duel-battle-stage">${parts}</div>`;
const hand = (...cards: Markup[]) => html`<section class="duel-action-panel">${cards}</section>`;

beforeEach(() => {
  document.body.innerHTML = '<div id="duelBattle"></div>';
  // The counters live in one object shared by the module, so they are set back to 0 before each
  // test and the numbers below count that test's commits alone.
  for (const counter of Object.keys(duelRenderPerformance)) Reflect.set(duelRenderPerformance, counter, 0);
});

describe('a commit', () => {
  test('writes the same markup once', () => {
    // The result says whether anything was written. The second commit has the same text and is
    // skipped.
    expect([commit(stage()), commit(stage())]).toEqual([true, false]);
    expect(duelRenderPerformance).toMatchObject({ committed: 1, skippedIdentical: 1, fullReplacements: 1 });
  });

  test('keeps a card with its focus and its one listener while the battle changes around it', () => {
    const press = vi.fn();
    commit(stage(hand(card('gone'), card('kept', 5))));
    findCard('kept')?.focus();
    bindDuelControlOnce(findCard('kept'), 'click', 'pick', () => press());

    // Four things change at once: a warning appears before the hand, one card goes, another comes
    // in ahead of the kept one, and the kept one's cost rises from 5 to 7.
    const next = stage(html`<p>警告</p>`, hand(card('new'), card('kept', 7)));
    commit(next);
    // Bound again under the same name, as would happen after each drawing. The button is still the
    // same element, so the click must reach one listener and not two.
    bindDuelControlOnce(findCard('kept'), 'click', 'pick', () => press());
    findCard('kept')?.click();

    expect(find('#duelBattle')?.innerHTML).toBe(next.text);
    expect(document.activeElement).toBe(findCard('kept'));
    expect(press).toHaveBeenCalledOnce();
    expect(duelRenderPerformance).toMatchObject({
      incrementalPatches: 1,
      preservedHandPanels: 1,
      preservedHandCards: 1,
    });
  });

  // Cards are matched by id, and ids may repeat. 'aab' to 'baa' and 'a' to 'aa' need each old card
  // to be used for one new card at most. An empty string gives a hand without cards.
  test.each([
    ['ab', 'ba'],
    ['abc', ''],
    ['aab', 'baa'],
    ['a', 'aa'],
  ])('turns the hand %s into "%s"', (before, after) => {
    const stageOf = (ids: string) => stage(hand(...[...ids].map((id) => card(id))));
    commit(stageOf(before));
    commit(stageOf(after));
    expect(find('#duelBattle')?.innerHTML).toBe(stageOf(after).text);
  });

  test.each([
    ['a1 b1', 'a1 b2'],
    ['a1 b1 c1', 'c1 a1 b2'],
    ['a1', 'b1 a1 a1'],
  ])('turns the pieces %s into %s, also when their hand is made anew', (before, after) => {
    // Each word is an id of one letter followed by its cost: 'b2' is card b at cost 2.
    const cardsOf = (cards: string) => cards.split(' ').map(([id = '', cost]) => card(id, Number(cost)));
    commit(stage(hand(...cardsOf(before).map(asPiece))));
    commit(stage(hand(...cardsOf(after).map(asPiece))));
    expect(find('#duelBattle')?.innerHTML).toBe(stage(hand(...cardsOf(after))).text);
    // Now the cards stand in a paragraph and not in the hand panel, so no old hand can be reused.
    // The pieces must still write out their full content, the same as plain markup would.
    commit(stage(html`<p>${cardsOf(after).map(asPiece)}</p>`));
    expect(find('#duelBattle')?.innerHTML).toBe(stage(html`<p>${cardsOf(after)}</p>`).text);
  });

  test('does not look into a piece that reads as before', () => {
    commit(stage(hand(asPiece(card('same')), asPiece(card('other', 1)))));
    // The marks are put straight into the page, where the markup knows nothing of them. 'same'
    // keeps its mark because its piece is not touched, while 'other' is rewritten from cost 1 to 2
    // and loses it.
    for (const id of ['same', 'other']) findCard(id)?.append('!');
    commit(stage(hand(asPiece(card('same')), asPiece(card('other', 2)))));
    expect(find('.duel-action-panel')?.textContent).toBe('same0!other2');
  });

  test('leaves an opened foldout and the marks of an animation, and nothing else that the markup lacks', () => {
    commit(stage(html`<details class="old" title="old"></details>`));
    const foldout = find('details');
    foldout?.setAttribute('open', '');
    foldout?.setAttribute('data-duel-deal-animation-key', '3');
    // Only complete animation names survive. 'deal-variant-12' stays, while 'deal-variant-'
    // without a number and 'deal-animation-x' go, just as the old class and title do.
    foldout?.classList.add('play-out', 'deal-variant-12', 'deal-variant-', 'deal-animation-x');
    commit(stage(html`<details class="new"></details>`));
    expect(foldout?.className).toBe('new play-out deal-variant-12');
    expect(foldout?.getAttributeNames().sort()).toEqual(['class', 'data-duel-deal-animation-key', 'open']);
  });

  test('replaces everything when either side is no stage', () => {
    // The three commits cover a stage over the empty container, something else over a stage, and a
    // stage over something else. None of them finds a stage on both sides.
    for (const markup of [stage(), html`<div class="duel-spectator-stage"></div>`, stage()]) commit(markup);
    expect(duelRenderPerformance).toMatchObject({ fullReplacements: 3, incrementalPatches: 0 });
  });
});

describe('the schedule', () => {
  const settle = vi.fn();
  const draw = vi.fn();
  beforeEach(() => {
    vi.useFakeTimers();
    // mockReset returns the mock itself, so one line empties both mocks and connects them. It also
    // drops an implementation set by the test before.
    connectDuelDrawing({ settle: settle.mockReset(), draw: draw.mockReset() });
  });
  afterEach(() => void vi.useRealTimers());

  test('draws once for all requests of a frame', () => {
    for (let request = 0; request < 3; request++) requestDuelInteractionRender();
    expect(draw).not.toHaveBeenCalled();
    vi.runAllTimers();
    expect(draw).toHaveBeenCalledOnce();
  });

  test('a direct render takes the place of the waiting frame, and the next request gets a new one', () => {
    requestDuelModeRender();
    // The direct render cancels the frame already asked for, which leaves one drawing and one
    // cancelled frame. The request after it must find the slot free again, or it would never be
    // drawn.
    renderDuelMode();
    vi.runAllTimers();
    expect([draw.mock.calls.length, duelRenderPerformance.cancelledStaleFrames]).toEqual([1, 1]);
    requestDuelModeRender();
    vi.runAllTimers();
    expect(draw).toHaveBeenCalledTimes(2);
  });

  test('what comes in line before a drawing is drawn with it', () => {
    // Here settling asks for a drawing itself. That request has to be met by the drawing about to
    // happen; if it got a frame of its own, every drawing would bring on another. One direct
    // render and one request therefore make two of each.
    settle.mockImplementation(() => requestDuelModeRender());
    renderDuelMode();
    vi.runAllTimers();
    requestDuelModeRender();
    vi.runAllTimers();
    expect([settle.mock.calls.length, draw.mock.calls.length]).toEqual([2, 2]);
  });

  // The page starts at offset 50 with the hand at 100. If the hand moves to 130 the page follows
  // by 30, to 80. Half a pixel is ignored, and with no hand left to measure the old offset of 50
  // is restored.
  test.each([
    { story: 'the hand is pushed down: the page follows', top: 130, scrolledTo: 80 },
    { story: 'the hand moves by less than a pixel', top: 100.5, scrolledTo: undefined },
    { story: 'the hand is gone: back to the old offset', top: undefined, scrolledTo: 50 },
    { story: 'a later request does not care', top: 130, scrolledTo: undefined, isOverruled: true },
  ])('$story', ({ top, scrolledTo, isOverruled }) => {
    const placeHand = (at: number | undefined): void => {
      commit(at === undefined ? stage() : stage(hand()));
      const panel = find('.duel-action-panel');
      // The test page has no layout, so the panel's position is set by hand, after every commit
      // because the element may be a new one.
      if (panel) panel.getBoundingClientRect = () => new DOMRect(0, at);
    };
    const scrollTo = vi.fn();
    Object.assign(duelScroller(), { scrollTop: 50, scrollTo });
    // The hand has to stand somewhere before the request, since its shift is measured against that
    // position.
    placeHand(100);
    draw.mockImplementation(() => placeHand(top));

    requestDuelInteractionRender();
    // An ordinary request after the interaction takes away the wish to keep the hand in view, so
    // nothing scrolls although the hand has moved by 30.
    if (isOverruled) requestDuelModeRender();
    vi.runAllTimers();
    expect(scrollTo.mock.lastCall?.[0].top).toBe(scrolledTo);
  });
});
