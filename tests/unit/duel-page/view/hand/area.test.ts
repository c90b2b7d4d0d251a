// @vitest-environment happy-dom

import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { normalizeDuelVisualSettings } from '../../../../../client/duel/look/duel-settings.ts';
import { renderDuelActionChoice } from '../../../../../client/duel/view/hand/card.ts';
import { readCardChoice } from '../../../../../client/duel/view/hand/card-choice.ts';
import { getDuelTurnExecuteControlState } from '../../../../../client/duel/view/hand/execute.ts';
import {
  applyPendingDuelHandAnimations,
  markDuelHandActionAnimation,
} from '../../../../../client/duel/view/hand/motion.ts';
import { show } from '../../../../../client/page/markup.ts';
import { toggleMaximumPomberlyUnitSelection } from '../../../../../game/duel/battle/curse-release.ts';
import { discardDuelCard, selectDuelCard } from '../../../../../game/duel/battle/moves.ts';
import type { DuelBattle, HandCard } from '../../../../../game/duel/types.ts';
import { state } from '../../../../../game/state/state.ts';
import { newProxy, newUnit } from '../../../duel/battle.ts';
import { blow } from '../../../duel/round/duel.ts';
import { withScenario } from '../../../duel/scenario.ts';
import { all, draw, joinRoom, sitDown, texts, ticket } from './table.ts';

/**
 * The ids count from blow0 and the labels from 一击0, so a test can name any card by its place in
 * the hand.
 */
const blows = (count: number): HandCard[] =>
  Array.from({ length: count }, (_, n) => blow(10 + n, { id: `blow${n}`, label: `一击${n}` }));
const pick = (battle: DuelBattle, actionId: string) => selectDuelCard(battle, { actionId });
/**
 * A unit on the left side with the tag that makes it eligible for the curse picker below.
 */
const curse = (id: string, hp: number) =>
  newUnit('left', { id, name: id, hp, tags: ['curse_spirit_manipulation'] });

describe('tickets', () => {
  it('numbers the picks in their order, and offers the last for taking back', () => {
    const battle = sitDown(blows(3));
    pick(battle, 'blow2');
    pick(battle, 'blow0');
    draw(battle);
    // The texts come in the order of the hand, not of the picking. blow0 was picked second and
    // blow2 first, so the first card reads 第 2 手.
    expect(texts('.duel-card-order')).toEqual(['第 2 手', '第 1 手']);
    expect(all('.duel-hand-choices .duel-hand-main:not([disabled])').map(readCardChoice)).toMatchObject([
      { actionId: 'blow1' },
    ]);
    // Only the latest pick can be taken back, which is blow0. Cards already picked are disabled
    // but not marked as closed, since nothing forbids them.
    expect(texts('[data-duel-hand-undo]')).toEqual(['撤销：一击0']);
    expect(all('.duel-hand-choices .closed')).toEqual([]);
  });

  it("says on the face why a card is closed, a scenario's reason first", () => {
    const battle = sitDown([blow(1, { id: 'dear', ceCost: 99999, costCe: 99999 }), ...blows(1)]);
    withScenario({
      // The scenario lets 'dear' pass and still the card is closed, because its cost is far out of
      // reach. Blow0 could be paid for and is closed by the scenario alone. A card has to get
      // through both checks.
      gateCard: (_, { id }) => ({ available: id !== 'blow0', reason: id === 'blow0' ? '塔不允许' : '' }),
    });
    draw(battle);
    expect(texts('.duel-hand-choices .closed .duel-hand-main:disabled .blocked')).toEqual([
      '咒力不足',
      '塔不允许',
    ]);
  });

  it('shows a domain card that strayed into the normal hand once, among its kind', () => {
    // The domain card stands both in the normal hand and among the domain candidates. It may be
    // drawn only in the domain row, and the activity tactic gets no hand card at all, which is why
    // the count is one.
    const battle = sitDown([{ id: 'domain_expand' }, { id: 'tactic', cardType: 'activity_tactic' }]);
    battle.domainHandCandidates = [{ id: 'domain_expand' }];
    draw(battle);
    expect(all('.duel-hand-card')).toEqual(all(`.duel-domain-hand-choices ${ticket('domain_expand')}`));
    expect(all('.duel-hand-card')).toHaveLength(1);
  });

  it('keeps the status line and drops the details in lite mode', () => {
    const battle = sitDown(blows(1));
    // A skin is chosen together with lite mode, and lite mode wins: the ticket carries the classic
    // skin class, and no animation is left waiting.
    state.duelVisualSettings = normalizeDuelVisualSettings({ liteMode: true, cardSkin: 'champion-brezzic' });
    draw(battle);
    expect(all('.duel-card-details')).toEqual([]);
    expect(texts(`${ticket('blow0')}.duel-card-skin-classic .duel-card-status`)[0]).toMatch(/^风险：/);
    expect(battle.pendingDuelHandAnimations).toEqual([]);
  });

  it('lets a spectator read a card that he can neither play nor afford', () => {
    const card = blow(5, { ceCost: 99999, costCe: 99999, skinCategory: 'trial' });
    // The card is drawn directly, outside the player's own hand. Its price would close it for a
    // player. For a spectator it only has its button disabled, and the summary that opens the
    // details remains.
    show(document.body, renderDuelActionChoice(card, sitDown(), { side: 'right', spectator: true }));
    expect(all('.duel-skin-trial:not(.closed) .duel-hand-main:disabled')).toHaveLength(1);
    expect(all('summary')).toHaveLength(1);
  });

  it('never makes markup of a name', () => {
    // The quotes would end an attribute and the tag would put an image into the page. The same
    // text goes into names, ids, tags and messages, so one place that forgets to escape is enough
    // to fail the test.
    const evil = `"'><img src=x onerror=alert(1)>`;
    const named = { label: evil, name: evil, summary: evil, tags: [evil], cardType: evil };
    const summonSpec = { unitCardId: evil, unitName: evil, zoneLabel: evil };
    const effects = { selfStatus: { id: evil, label: evil } };
    const battle = sitDown([
      blow(1, { ...named, id: `a${evil}` }),
      blow(1, { ...named, id: evil, summonSpec, effects, rctOutput: true }),
    ]);
    // Debug mode is on so that whatever the hand draws only then is covered too.
    state.debugMode = true;
    expect(pick(battle, `a${evil}`).outcome).toBe('done');
    battle.battlefieldUnits = [{ ...curse(evil, 5), zoneLabel: evil }];
    battle.maximumPomberlySelection = { actionId: evil, side: 'left', selectedUnitIds: [evil] };
    battle.handLockMessages = { left: { round: 1, message: evil, sourceDomainName: evil } };
    battle.handState.left.lastDiscarded = [{ actionId: evil, label: evil, reason: '' }];
    battle.actionUiMessage = evil;
    // With a discard pending the hand is drawn differently, so both states are checked.
    for (const pendingDiscardCount of [0, 1]) {
      battle.handState.left.pendingDiscardCount = pendingDiscardCount;
      draw(battle);
      expect(all('img, [onerror]')).toEqual([]);
      // The ids read back from the page equal the originals, character for character. They were
      // escaped and not stripped, so a press still finds its card.
      expect(all('.duel-hand-choices .duel-hand-main').map(({ dataset }) => dataset.duelAction)).toEqual([
        `a${evil}`,
        evil,
      ]);
    }
  });
});

describe('a hand that is too full', () => {
  it('keeps the place of a card that has gone, until the last has', () => {
    // Ten cards count towards the limit of 8 and the free one does not, so two have to go. The
    // free card gets no discard button, which makes ten buttons for eleven cards.
    const battle = sitDown([...blows(10), blow(1, { id: 'free', ignoreHandLimit: true })]);
    draw(battle);
    expect(all('[data-duel-discard]')).toHaveLength(10);
    expect(texts(`${ticket('free')} .duel-hand-main .duel-card-status`)).toEqual([
      '状态：免计上限，不需要弃置',
    ]);
    // Remembered before the first discard: the row must read the same afterwards, so no card
    // slides under the pointer between two discards.
    const names = texts('.duel-card-name');

    discardDuelCard(battle, 'blow3');
    draw(battle);
    expect(texts('.duel-card-name')).toEqual(names);
    expect(texts('.gone:has([data-duel-discard]:disabled) .duel-card-name')).toEqual(['一击3']);
    expect(texts('.duel-hand-count.warning')).toEqual(['计入上限：9 / 8']);

    // This brings the count down to 8, and the placeholders disappear. Eight counted cards and the
    // free one make nine that can be played.
    discardDuelCard(battle, 'blow0');
    draw(battle);
    expect(all('.duel-hand-choices .duel-hand-main:not([disabled])')).toHaveLength(9);
    expect(all('.gone, [data-duel-discard]')).toEqual([]);
  });
});

describe('the button that ends the turn', () => {
  // The number in the label is what exceeds the limit of 8: ten cards give 2, nine give 1. The
  // aside look belongs to a turn without picks that can still be pressed. A room changes the
  // wording and the button's id, and once locked the button is disabled.
  it.each([
    { cards: 2, label: '待机过回合', aside: true },
    { cards: 2, picks: true, label: '执行回合' },
    { cards: 2, picks: true, runs: true, label: '生成阶段中...', disabled: true },
    { cards: 10, label: '自动弃牌 2 张并待机', aside: true },
    { cards: 9, runs: true, label: '自动弃牌 1 张并待机', disabled: true },
    { cards: 2, room: 'open', label: '锁定待机', aside: true },
    { cards: 9, room: 'open', label: '自动弃牌 1 张并锁定待机', aside: true },
    { cards: 2, room: 'open', picks: true, label: '锁定行动' },
    { cards: 2, room: 'locked', picks: true, label: '已锁定，等待对手', disabled: true },
  ])('reads $label', ({ cards, picks, runs = false, room, label, aside = false, disabled = false }) => {
    const battle = sitDown(blows(cards));
    if (picks) pick(battle, 'blow0');
    if (room) joinRoom(room === 'locked');
    battle.autoRunning = runs;
    draw(battle);
    const id = room ? 'duelOnlineLockFromHandBtn' : 'duelAutoRunBtn';
    expect(getDuelTurnExecuteControlState(battle)).toMatchObject({ id, buttonText: label, disabled });
    expect(all(`.aside #${id}`)).toHaveLength(aside ? 1 : 0);
  });

  it("counts the right seat's picks, and leaves nothing to press once they are locked", () => {
    const battle = sitDown(undefined, {
      mode: 'online',
      playerSide: 'right',
      snapshot: { roomId: 'room', battleSeed: 's' },
    });
    joinRoom();
    draw(battle);
    // The card is taken from the drawn page and not from a fixed id, as this hand is dealt and not
    // given by the test. The pick has to land on the right side, or the button would still offer
    // to stand by.
    pick(battle, all('.duel-hand-main:not([disabled])')[0]?.dataset.duelAction ?? '');
    expect(battle.selectedHandActions.right).toHaveLength(1);
    expect(getDuelTurnExecuteControlState(battle).buttonText).toBe('锁定行动');
    joinRoom(true);
    draw(battle);
    // Locking bars everything on the page and not just the execute button.
    expect(all('button:not([disabled])')).toEqual([]);
  });
});

it.each([
  [true, '强行维持'],
  [false, '现在展开领域'],
])('warns of a loaded domain by what can be done with it (open: %s)', (active, move) => {
  const battle = sitDown();
  // The load is 90 of 100, high enough for the warning. An open domain can only be held by force,
  // a closed one can still be opened, so the advice depends on active.
  Object.assign(battle.resourceState.p1.domain, { active, threshold: 100, load: 90 });
  draw(battle);
  expect(texts('.duel-hand-danger')).toEqual([expect.stringContaining(move)]);
});

describe('pickers and locks', () => {
  it('offers to heal only friends who are hurt, and hands the choice to the press', () => {
    const battle = sitDown([{ id: 'heal', label: '外放', rctOutput: true }]);
    // The five units cover the cases. One is hurt and one is as good as whole, since 9.6 of 10 is
    // too little damage to offer. The berserk, the inactive and the enemy unit are not listed at
    // all.
    battle.battlefieldUnits = [
      newUnit('left', { id: 'hurt', name: '伤', hp: 5, maxHp: 10 }),
      newUnit('left', { id: 'whole', name: '全', hp: 9.6, maxHp: 10 }),
      newUnit('left', { id: 'wild', control: 'neutral_berserk', hp: 1 }),
      newUnit('left', { id: 'gone', active: false, hp: 1 }),
      newUnit('right', { id: 'foe', hp: 1 }),
    ];
    draw(battle);
    // The first option that can be chosen is skipped, since it names no unit. The player's own
    // side is listed but disabled, as is the whole unit.
    expect(texts('option:not([disabled])').slice(1)).toEqual(['伤（5/10）']);
    expect(all('option[disabled]').map((option) => option.getAttribute('value'))).toEqual([
      '__self__',
      'whole',
    ]);
    // The choice is made after the drawing, so reading the card has to look at the select's
    // present value and not at what was drawn.
    for (const select of document.querySelectorAll('select')) select.value = 'hurt';
    expect(all(`${ticket('heal')} .duel-hand-main`).map(readCardChoice)).toMatchObject([
      { healTargetId: 'hurt' },
    ]);
  });

  it('sums up the curses that go in, and refuses none at all', () => {
    const battle = sitDown();
    // The energy score is fixed at 5, so the expected damage does not hang on which shipped
    // fighter sits on the left.
    battle.left = { ...battle.left, raw: { ...battle.left.raw, cursedEnergyScore: 5 } };
    battle.battlefieldUnits = [curse('小', 20), curse('大', 30)];
    battle.maximumPomberlySelection = { actionId: 'gone', side: 'left', selectedUnitIds: ['小', '大'] };
    draw(battle);
    // The stronger curse comes first although it was added last. Together they put in 20 + 30 =
    // 50.
    expect(texts('.duel-pomberly-unit b')).toEqual(['大', '小']);
    expect(texts('.duel-pomberly-sum span')).toEqual(['已选 2 / 2', '投入体势 50', '预计基础伤害 94']);
    // Toggling takes both out again. With none chosen the damage estimate is left out and the
    // confirm button is disabled.
    for (const id of ['小', '大']) toggleMaximumPomberlyUnitSelection(battle, id);
    draw(battle);
    expect(texts('.duel-pomberly-sum span')).toEqual(['已选 0 / 2', '投入体势 0']);
    expect(all('[data-duel-pomberly-confirm]:disabled')).toHaveLength(1);
  });

  it('bars the hand in the turn that a lock names, and all the while that a proxy fights', () => {
    const battle = sitDown();
    // A lock names the turn being played, which is round + 1. Round 0 is turn 1, so a lock for 2
    // does nothing yet. It takes hold as soon as round is 1.
    battle.handLockMessages = { left: { round: 2, message: '封', sourceDomainName: '' } };
    draw(battle);
    expect(all('.duel-hand-barrier')).toEqual([]);
    battle.round = 1;
    draw(battle);
    expect(texts('.duel-hand-lock-message')).toEqual(['手札封锁封']);
    // The proxy bars the hand without naming a turn. Its banner takes over, and the domain cards
    // are no longer drawn.
    battle.blimmerathProxy = { left: newProxy('left', 'unit') };
    draw(battle);
    expect(texts('.duel-blimmerath-banner b')).toEqual(['布丽默拉代打中']);
    expect(all('.duel-domain-hand-choices')).toEqual([]);
  });
});

describe('motion', () => {
  // Draws first and then sets the hand in motion, since the animations need the cards on the page.
  // It returns the ids of the cards that are moving, dealt or played.
  function moving(battle: DuelBattle): string[] {
    draw(battle);
    applyPendingDuelHandAnimations(document.body, battle);
    return all('.deal-in, .play-out').map(({ dataset }) => dataset.duelCardId ?? '');
  }

  it('deals once, not again for a tap or a discard, and plays the picks once', () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const battle = sitDown(blows(9));
    // Only blow8 is noted as drawn, yet the first drawing deals the full hand: nine blows and all
    // the domain cards.
    battle.handState.left.lastDrawn = [{ actionId: 'blow8', label: '' }];
    expect(moving(battle)).toHaveLength(9 + battle.domainHandCandidates.length);
    // After 1100 ms the animation classes are gone again. Drawing the same hand once more must not
    // bring them back.
    vi.advanceTimersByTime(1100);
    expect(all('.deal-in, .deal-animation, .deal-variant-1')).toEqual([]);
    expect(moving(battle)).toEqual([]);

    discardDuelCard(battle, 'blow8');
    // The hand has changed through the discard, which could pass for a new deal, and the flag
    // prevents that. The tap on blow1 that follows moves nothing either.
    battle.suppressNextDealAnimation = true;
    expect(moving(battle)).toEqual([]);
    pick(battle, 'blow1');
    expect(moving(battle)).toEqual([]);

    // Only this mark sends the picked cards off. The next call uses it up, so one more drawing
    // shows no motion, even with the clock standing still.
    markDuelHandActionAnimation(battle);
    expect(moving(battle)).toEqual(['blow1']);
    expect(moving(battle)).toEqual([]);
  });
});
