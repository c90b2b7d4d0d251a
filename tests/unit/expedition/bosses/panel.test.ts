// @vitest-environment happy-dom
import '../../../../client/expedition/bosses/panels.ts';
import { beforeEach, expect, test } from 'vitest';
import { renderDuelRoundMemoPanel } from '../../../../client/duel/view/panels/resources.ts';
import { renderAbrevothBossInteractionPanel } from '../../../../client/expedition/bosses/abrevoth.ts';
import { renderDravmireInteractionPanel } from '../../../../client/expedition/bosses/dravmire.ts';
import { collectVelinBossMissionSignals } from '../../../../client/expedition/bosses/mission.ts';
import { renderSelviqueBossInteractionPanel } from '../../../../client/expedition/bosses/selvique.ts';
import { show } from '../../../../client/page/markup.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { getDravmireHandSword } from '../../../../game/expedition/bosses/dravmire/hand-sword.ts';
import { pickInOrder, planOrdinaryCards, playerOf } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

beforeEach(() => void openNight());

/**
 * The panel is drawn again on every call, because the page shows only the moment at which it was
 * drawn.
 */
function textsOf(battle: DuelBattle, selector: string): (string | null)[] {
  show(document.body, given(renderAbrevothBossInteractionPanel(battle)));
  return [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
}

test('the panel follows the fight into its second stage, and each answer says why it can be pressed or not', async () => {
  const battle = (await openBossFight('abrevoth_station', { milestones: ['curtain_opened'] })).battle();
  // So much HP carries the fighter through both rounds, whichever way they are played.
  Object.assign(battle.resourceState.p1, { hp: 2000, maxHp: 2000 });
  for (const way of ['best', 'none'] as const) await playRound(battle, playerOf(way));

  expect(textsOf(battle, '[aria-current], .boss-legs > b, .boss-intent h3')).toEqual([
    '引水',
    '第3 / 6回合',
    '血刃封住供水点前方',
  ]);
  expect(textsOf(battle, '.boss-meter dd:first-of-type')).toEqual(['1 / 5', '0 / 2', '1 / 3']);
  expect(textsOf(battle, '.duel-velin-mission dd')).toContain('帐钉解除');
  // A new turn begins with the discard, and until that is done all three answers are barred for
  // this reason.
  expect(textsOf(battle, '.boss-counter[disabled] em')).toEqual(Array(3).fill('请先完成弃牌'));

  planOrdinaryCards(battle);
  pickInOrder(battle, ['card_abrevoth_tactic_draw_into_water']);
  // Now only the answer already picked is barred, and the other two stay open.
  expect(textsOf(battle, '.boss-counter[disabled] em')).toEqual(['已选为本回合互动']);
  expect(textsOf(battle, '.boss-counter.is-available b')).toEqual(['击开供水点', '趁水幕换位']);
});

test('the orders show four signs of progress and two of danger, each once and the player’s first', async () => {
  const battle = (await openBossFight('abrevoth_station')).battle();
  const statuses = (category: string, ...labels: string[]) =>
    labels.map((label) => ({ id: label, label, category }));
  battle.resourceState.p1.statusEffects = [
    ...statuses('场景支援', '甲', ' ', '乙'),
    ...statuses('减益状态', '毒'),
  ];
  battle.resourceState.p2.statusEffects = [
    ...statuses('危险意图', '甲', '刀', '火'),
    ...statuses('场景目标', '乙', '丙', '丁', '戊'),
  ];
  // Blank labels are skipped, and each list drops repeats only within itself, so 甲 may stand in
  // both. Progress takes 甲 and 乙 from the player, then 丙 and 丁 from the boss, and 戊 is one too
  // many. 毒 belongs to a category that neither list collects.
  expect(collectVelinBossMissionSignals(battle)).toEqual({
    progress: ['甲', '乙', '丙', '丁'],
    danger: ['甲', '刀'],
  });
});

test('whoever takes over the last stand is told that only damage counts', async () => {
  const fight = await openBossFight('fenstrow_selvique_last_stand');
  await playRound(fight.battle(), playerOf('none'));
  // With no HP left, the next round brings the handoff. `fight.battle()` is asked each time
  // because the successor fights in another battle.
  fight.battle().resourceState.p1.hp = 0;
  await playRound(fight.battle(), () => {});
  // The ratio is set past the goal, and the meter still shows no more than 50 / 50.
  Object.assign(given(fight.battle().activityContext.selviqueInteraction), { damageRatio: 0.61 });

  show(document.body, given(renderSelviqueBossInteractionPanel(fight.battle())));
  const texts = (selector: string) =>
    [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
  expect(texts('.boss-meter dd:first-of-type')).toEqual(['2 / 5', '50 / 50']);
  expect(texts('.boss-board > .boss-goal')).toEqual([expect.stringMatching(/自选角色已接战/)]);
  expect(texts('.boss-legs > b')).toEqual(['第2 / 16回合']);
  expect(texts('.boss-cast b')).toEqual(['芬斯卓', '布伦沃', '塞维克']);
});

test('a blow can close in on 德拉米 past his sword, and without an aim once it is broken', async () => {
  const battle = (await openBossFight('manager_hunter')).battle();
  await playRound(battle, playerOf('best'));
  const tellClosingIn = () => {
    show(document.body, given(renderDravmireInteractionPanel(battle)));
    return document.querySelector('.is-strategy em')?.textContent;
  };
  expect(tellClosingIn()).toBe('可用 · 用单体攻击并把目标设为菲利安德拉米');
  // The sword's HP is read at drawing time, so breaking it here is enough to change the advice
  // from aiming a single-target attack to any attack card.
  given(getDravmireHandSword(battle)).hp = 0;
  expect(tellClosingIn()).toBe('可用 · 用攻击牌直取菲利安德拉米');
});

test.each([
  ['manager_hunter', 'best', ['识破伎俩', '贴身追击', '压制手形刀柄咒具'], ['攻击牌 / 控制牌']],
  ['fenstrow_dravmire', 'none', ['识破伎俩', '压制手形刀柄咒具'], ['防御牌 / 控制牌', '攻击牌']],
] as const)(
  'in the second turn of %s only what counts is offered',
  async (encounterId, way, answers, ordinary) => {
    const battle = (await openBossFight(encounterId)).battle();
    await playRound(battle, playerOf(way));
    show(document.body, given(renderDravmireInteractionPanel(battle)));
    expect([...document.querySelectorAll('.boss-counter b')].map(({ textContent }) => textContent)).toEqual(
      answers,
    );
    const { textContent: told } = document.body;
    // `.` does not match a line break, so each hint is captured to the end of its own line. A
    // second hint on the same line would be swallowed by the first.
    expect(Array.from(told.matchAll(/普通牌也可反制：(.+)/g), ([, cards]) => cards)).toEqual(ordinary);
    // The whole text is searched, so closing in may not be mentioned anywhere where it is not on
    // offer.
    expect(told.includes('贴身')).toBe(encounterId === 'manager_hunter');
  },
);

// 血势 rises to 1 after a failed answer, is still 1 when the fighter falls, and returns to 0 when
// his successor answers well. 降灵 goes from 1 to 2, and the third failure brings the next stage,
// whose own count starts at 0 of 3.
test.each([
  [
    'abrevoth_station',
    [
      ['best', /^你从“.+”的起势里抓住空当，.+；血势 0\/5$/],
      ['none', /^你判断迟了一瞬。.+；血势 1\/5$/],
      ['falls', /^血势 1\/5$/],
      // Whoever takes over is in a new battle, whose rounds begin at 1 again.
      ['best', /^你从“.+”的起势里抓住空当，.+；血势 0\/5$/],
    ],
  ],
  [
    'tail_granny_gorvash',
    [
      ['none', /^拳锋封住去路，.+；降灵 1\/3｜/],
      ['none', /^拳锋封住去路，.+；降灵 2\/3｜/],
      // 戈瓦什 comes in this turn, and its answer is told all the same.
      ['none', /^拳锋封住去路，.+；追击紧咬不放｜已撑过 0\/3 回合$/],
      ['none', /^没有咒力，也没有预兆。.+｜已撑过 1\/3 回合$/],
    ],
  ],
] as const)('in %s the memo of each round ends with what came of the answer', async (boss, turns) => {
  const fight = await openBossFight(boss);
  for (const [way, told] of turns) {
    // The battle is held from before the round, because after a fall `fight.battle()` would give
    // the successor's, and the memo wanted here is that of the round just played.
    const battle = fight.battle();
    // With 1 HP and no answer the fighter falls in this round; otherwise 2000 keeps him standing.
    Object.assign(battle.resourceState.p1, { hp: way === 'falls' ? 1 : 2000, maxHp: 2000 });
    await playRound(battle, playerOf(way === 'falls' ? 'none' : way));
    show(document.body, renderDuelRoundMemoPanel(battle));
    expect(document.querySelector('.duel-round-memo > :last-child')?.textContent).toMatch(told);
  }
});
