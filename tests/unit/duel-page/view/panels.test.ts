/*
 * Renders the panels of a duel from small battles and compares the words a player would read. Most
 * cases change a few fields of a new battle, pass it to one render function and strip the tags
 * from the result. The shipped data is loaded anew before each test, as some cases need real
 * fighters, their domains or a trial. The guest added to the stage is not taken out again, so it
 * answers only for battles of its own activity.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { deriveMobileBattleLayout } from '../../../../client/duel/view/layout/screen.ts';
import { renderDuelResidualLog } from '../../../../client/duel/view/panels/logs.ts';
import { renderPower, renderStatusTags } from '../../../../client/duel/view/panels/resources.ts';
import { renderDuelBattleResult } from '../../../../client/duel/view/panels/result.ts';
import { getDuelTrialDisplayMeta } from '../../../../client/duel/view/panels/trial-texts.ts';
import { renderDuelBattlefieldUnitsPanel } from '../../../../client/duel/view/panels/units.ts';
import { addBattleGuest } from '../../../../client/duel/view/places.ts';
import { DOMAIN_LOOKS, findOpenDomain } from '../../../../client/duel/view/stage/domain-looks.ts';
import { renderDuelBattleStage } from '../../../../client/duel/view/stage/stage.ts';
import { html, type Markup } from '../../../../client/page/markup.ts';
import { recordDuelResourceChange } from '../../../../game/duel/resources/log.ts';
import { normalizeOnlineResolvedActions } from '../../../../game/duel/round/online-plan.ts';
import { getRunningTrial } from '../../../../game/duel/sub-phase.ts';
import type { BattlefieldUnit, DuelAction, DuelBattle } from '../../../../game/duel/types.ts';
import { WHEEL_COLORS } from '../../../../game/life-wheel/constants.ts';
import { listFighters } from '../../../../scripts/duels/fighters.ts';
import { newBattle, newUnit } from '../../duel/battle.ts';
import { HUMAN, JUDGE, openDomain } from '../../duel/domains/opening.ts';
import { loadShippedDuel, shippedBattle } from '../../duel/shipped.ts';

beforeEach(loadShippedDuel);

/**
 * Tags are replaced by nothing, not by a space, so the texts of neighbouring elements may touch,
 * as in '5领域崩解' below. Expected texts have to allow for that.
 */
const read = ({ text }: Markup): string =>
  text
    .replace(/<[^>]*>/g, '')
    .replace(/\s+/g, ' ')
    .trim();

// A wide shape alone does not give two columns: 844 by 390 gets them, 560 by 320 does not. Without
// a flag for phone, touch or native runtime, 390 by 844 counts as a desktop, and so does a phone
// whose height is reported as 0.
it.each([
  [{ width: 390, height: 844, phoneLayout: true }, 'compact-single'],
  [{ width: 844, height: 390, nativeRuntime: true }, 'landscape-dual'],
  [{ width: 560, height: 320, compactTouch: true }, 'compact-single'],
  // The keyboard is up.
  [{ width: 700, height: 400, phoneLayout: true, orientation: 'portrait' }, 'compact-single'],
  [{ width: 390, height: 0, phoneLayout: true }, 'desktop'],
  [{ width: 390, height: 844 }, 'desktop'],
])('a screen of %j is laid out as %s', (screen, layout) => {
  expect(deriveMobileBattleLayout(screen)).toBe(layout);
});

describe('blood cards that are picked', () => {
  const toHp: DuelAction = { id: 'to_hp', bloodConversion: 'ce_to_hp', ceCost: 20 };
  const toCe: DuelAction = { id: 'to_ce', bloodConversion: 'hp_to_ce', effects: { selfHpCostFlat: 150 } };

  // A card without a conversion leaves the bar without an arrow. The same conversion picked twice
  // brings no more than once, 104.8 both times. The price of 150 is more than the 100 health there
  // is, and the forecast stops at 1.
  it.each([
    [[{ id: 'plain', ceCost: 10 }], '100 / 200'],
    [[toHp], '100 → 104.8 / 200'],
    [[toHp, { ...toHp, id: 'again' }], '100 → 104.8 / 200'],
    [[toCe], '100 → 1 / 200'],
    // Picked at a lower price than the card's own. The usual bid of 5 is paid before all of them.
    [[{ action: toHp, ceCost: 10 }], '100 → 101.5 / 200'],
  ])('show on the bar where they will leave their player', (cards, shown) => {
    const battle = newBattle();
    // Object.assign returns p1 itself, so the bar and the battle read the same numbers. The 15
    // energy is less than the 20 that the conversion to health costs.
    const resource = Object.assign(battle.resourceState.p1, { hp: 100, maxHp: 200, ce: 15 });
    // The rows hold bare cards as well as an action wrapped with its own price; normalizing brings
    // both into the form of a selected action.
    battle.selectedHandActions = { left: normalizeOnlineResolvedActions(cards, 'left', battle), right: [] };
    expect(read(renderPower(resource, 'hp', battle))).toBe(shown);
  });
});

// Special conditions are told from the left side: its win means the goal was reached, a win of the
// right that it was missed. The condition counts whether it is still pending or already settled.
// Its detail replaces the usual account of the round, and the $ makes sure that no end reason
// follows.
it.each<[Partial<DuelBattle>, RegExp]>([
  [
    { winnerSide: 'right', endReasonLabel: '体势崩溃' },
    /胜出 .*第 4 回合：.+体势被压到无法继续战斗。.+结束原因：体势崩溃。/,
  ],
  [{ winnerSide: 'draw' }, /战斗未自然分出胜负 .*没有被旧回合数开奖收束/],
  [
    { winnerSide: 'left', pendingSpecialEndCondition: { ended: true, detail: '撑住了。' } },
    /场景目标达成 .*第 4 回合：撑住了。$/,
  ],
  [{ winnerSide: 'right', specialEndCondition: { ended: true } }, /场景目标失败/],
])('the result of %j', (end, told) => {
  expect(read(renderDuelBattleResult(newBattle({ resolved: true, endingRound: 4, ...end })))).toMatch(told);
});

it.each([
  [0, '重拳'],
  [2, '红印'],
])('the result names what came last: a loss at place %i, a blow at 1', (at, told) => {
  // The right side loses 9 to the blow at place 1 and 3 through its own deed. With that deed at
  // place 0 the blow came later and is named; with it at place 2 the deed itself was the last hit.
  const deed = { outcome: '', lost: 0, own: 0 };
  const lastRoundMemo = {
    leftDeeds: [{ ...deed, label: '重拳', lost: 9, at: 1 }],
    rightDeeds: [{ ...deed, label: '红印', own: -3, at }],
  };
  const battle = newBattle({ resolved: true, winnerSide: 'left' });
  battle.resourceState.p2.hp = 0;
  Object.assign(battle, { lastRoundMemo });
  expect(read(renderDuelBattleResult(battle))).toContain(`最后一击：「${told}」`);
});

// The controller decides whose unit it is, even for one created on the left. An empty placement
// reads as the shikigami zone. A maximum of 0 falls back to the current health, giving 40 / 40,
// and a unit with 0 health is not listed at all.
it.each<[Partial<BattlefieldUnit>, RegExp]>([
  [{ unitStats: { unitKind: 'cursed_tool_object' } }, /我方咒具 .*自主咒具/],
  [{ control: 'neutral_berserk' }, /中立单位 .*中立狂暴/],
  [{ controllerSide: 'right', cardId: 'shadow_dog', placement: '' }, /对方式神 .*· 式神区 ·/],
  [{ tags: ['咒灵'], placement: 'battlefield' }, /咒灵式神区 \/ 战场/],
  [{ hp: 40, maxHp: 0 }, /40 \/ 40/],
  [{ hp: 0 }, /当前没有已显现/],
])('a unit with %j', (changes, told) => {
  const battle = newBattle({ battlefieldUnits: [{ ...newUnit('left'), ...changes }] });
  expect(read(renderDuelBattlefieldUnitsPanel(battle))).toMatch(told);
});

it('the residual log lists and counts only its ten newest entries', () => {
  const battle = newBattle();
  // Odd entries are meltdowns and even ones resource changes, six of each. The ten newest are 3 to
  // 12, which leaves five of each kind and drops the second entry.
  for (let count = 1; count <= 12; count++)
    recordDuelResourceChange(battle, {
      title: count % 2 ? '术式熔断' : `第${count}条`,
      type: count % 2 ? 'meltdown' : 'resource',
    });
  const log = read(renderDuelResidualLog(battle));
  expect(log).toContain('资源变化 5领域崩解 / 术式烧断 5');
  expect(log).not.toContain('第2条');
});

it('each look belongs to a domain that some fighter opens, and has a line of its own', () => {
  const shown = listFighters().map((left) => {
    const battle = newBattle({ left });
    battle.resourceState.p1.characterCardProfile = left;
    openDomain(battle);
    return findOpenDomain(battle, 'left')?.colour;
  });
  const colours = [...DOMAIN_LOOKS.values()].map(({ colour }) => colour);
  // Counts different colours, so a further look with a new colour needs a higher number here.
  expect(new Set(colours).size).toBe(10);
  // The check runs one way: each colour in the table must be opened by a fighter, but a fighter
  // may open a domain that has no look and yield undefined.
  expect(shown).toEqual(expect.arrayContaining(colours));
  expect(WHEEL_COLORS).toEqual(expect.arrayContaining(colours));
});

it('a guest fills its places on the stage and names its own way out', () => {
  const isOurs = ({ activityContext }: DuelBattle): boolean => activityContext?.type === 'outing';
  const exit = { label: '返回营地', shortLabel: '营地', allowsReset: false, arrive() {} };
  // Both callbacks return undefined for foreign battles, which leaves the plain stage its usual
  // exit and panels. With allowsReset false, the button that clears the battle disappears as well.
  addBattleGuest({
    handPanels: (battle) => (isOurs(battle) ? html`<p>今日任务</p>` : undefined),
    exit: (battle) => (isOurs(battle) ? exit : undefined),
  });
  const plain = read(renderDuelBattleStage(newBattle()));
  const outing = read(renderDuelBattleStage(newBattle({ activityContext: { type: 'outing' } })));
  expect(plain).toMatch(/返回完整界面清空战局/);
  expect(plain).not.toContain('今日任务');
  expect(outing).toMatch(/返回营地 .*今日任务/);
  expect(outing).not.toContain('清空战局');
});

it.each<[Partial<DuelBattle>, string | undefined]>([
  [{}, '换人或重开之前'],
  [{ activityContext: { type: 'oc-challenge' } }, '开始下一场之前'],
  [{ mode: 'online' }, undefined],
])('after a battle with %j its report stays %s', (fields, limit) => {
  const stage = read(renderDuelBattleStage(newBattle({ ...fields, resolved: true })));
  // Captures the unbroken run of characters before the phrase. An online battle has no such
  // sentence, so exec gives null and the result is undefined.
  expect(/(\S*)战报仍然保留/.exec(stage)?.[1]).toBe(limit);
});

// The id's prefix marks a card's own counter: its value 3 is shown and its 999 rounds are not. The
// other status shows its rounds and keeps its value to itself.
it("shows a card's own counter with its number, and any other status without", () => {
  const { p1 } = newBattle().resourceState;
  p1.statusEffects = [
    { id: 'customAtomicCounter:venom', label: '水母毒', value: 3, rounds: 999 },
    { id: 'numb', label: '发麻', value: 1, rounds: 2 },
  ];
  expect(renderStatusTags(p1).map(read)).toEqual(['水母毒 3', '发麻（2回合）']);
});

it('says before a verdict is asked for what it would be', () => {
  const battle = shippedBattle(JUDGE, HUMAN);
  openDomain(battle);
  const told = (evidencePressure: number) => {
    // Both calls edit the same running trial, so the second pressure overwrites the first. The
    // verdict is only announced, not asked for: 1.5 would fall short of proof, 5 would bring the
    // execution state.
    Object.assign(getRunningTrial(battle) ?? {}, { evidencePressure, verdictReady: true });
    return getDuelTrialDisplayMeta(battle)?.verdictState;
  };
  expect([1.5, 5].map(told)).toEqual(['可申请判决，现在会判：证据不足', '可申请判决，现在会判：处刑状态']);
});
