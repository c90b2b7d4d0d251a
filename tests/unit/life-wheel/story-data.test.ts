// The story's rules find meaning in the words of the shipped wheels: here every such word is looked up.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { parseFaction } from '../../../game/life-wheel/story/faction.ts';
import { getMorvaneEntryStage } from '../../../game/life-wheel/story/morvane-entry.ts';
import type { OptionEffectsDocument } from '../../../game/life-wheel/story/option-effect-types.ts';
import { updateFlags } from '../../../game/life-wheel/story/story-flags.ts';
import type { TimelineItem, WheelFlowConfig, WheelsDocument } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { beginLife, wheelTask } from './life.ts';

/**
 * The path is relative to the working directory, so the tests must be started from the root of the
 * project. The type is only asserted; nothing checks the JSON against it.
 */
const read = <Document>(name: string): Document =>
  JSON.parse(readFileSync(`site/public/data/${name}`, 'utf8'));
const { wheels } = read<WheelsDocument>('wheels.json');
const flow = read<WheelFlowConfig>('flow-v1-candidate.json');
const { optionEffects } = read<{ optionEffects: OptionEffectsDocument }>('runtime-foundation.json');

const findWheel = (wheelId: unknown) => wheels.find(({ dbId }) => dbId === wheelId);
const story = Object.values(flow.timeline.periods).flat();
const titleOf = (item: TimelineItem): string => item.title ?? findWheel(item.wheelId)?.title ?? '';
/**
 * An item's own options come before those of its wheel, as its own title does above. With neither
 * there are no answers, which is why the tests below first make sure that some were found.
 */
const answersOf = (item: TimelineItem): string[] =>
  (item.options ?? findWheel(item.wheelId)?.items ?? []).map(({ text }) => text);

test('every stored consequence belongs to an option that can be drawn', () => {
  const records = optionEffects.records ?? [];
  expect(records).toHaveLength(42);
  for (const { wheelId, wheelTitle, optionText } of records) {
    // The number stands behind one leading letter: W076 becomes 076 and then 76, to be compared
    // with dbId.
    const wheel = findWheel(Number(wheelId.slice(1)));
    expect(wheel?.title).toBe(wheelTitle);
    expect(wheel?.items.map(({ text }) => text)).toContain(optionText);
  }
});

test('every entry into the fight against 摩沃恩 has its stage', () => {
  // flatMap gathers the answers of all matching items. Without the count below, a renamed title
  // would leave an empty list and the check would pass on nothing.
  const entries = story.filter((item) => titleOf(item).startsWith('决战摩沃恩入场顺序')).flatMap(answersOf);
  expect(entries.length).toBeGreaterThan(0);
  expect(entries.filter((answer) => !getMorvaneEntryStage(answer))).toEqual([]);
});

test('every answer about a side names one', () => {
  const sides = story
    .filter((item) => titleOf(item) === '维林事变阵营' || titleOf(item).includes('决战阵营'))
    .flatMap(answersOf);
  expect(sides.length).toBeGreaterThan(0);
  // parseFaction gives the empty string for an answer without a side, so whatever is left in this
  // list is such an answer.
  expect(sides.filter((answer) => !parseFaction(answer))).toEqual([]);
});

/** Wheels whose answers lead on: each must leave a trace beyond being the latest answer. */
test.each([
  'velinHighSchoolOpening',
  'velinHighSchoolImpact',
  'velinKetrowRescueResult',
  'velinSealFailureResult',
  'velinKetrowStateBridge',
  'velinUlmstradPlanState',
  'velinMorvaneAfterKetrowLine',
  'velinMorvaneAfterKetrowRevival',
  'velinWorldlineState',
])('the answers of %s lead to different stories', (nodeId) => {
  const item = story.find((candidate) => candidate.nodeId === nodeId);
  const outcomes = (item ? answersOf(item) : []).map((answer) => {
    beginLife({ flow });
    updateFlags(wheelTask({ nodeId }), answer, { text: answer }, null);
    // This flag is taken out because it would differ with every answer and hide that nothing else
    // did. In JSON a Set becomes {}, so a difference in skipPeriods alone does not count either.
    const { velinWorldlineState: _answer, ...remembered } = state.flags;
    return JSON.stringify(remembered);
  });
  expect(outcomes.length).toBeGreaterThan(1);
  // Two different outcomes are enough; several answers may share one.
  expect(new Set(outcomes).size).toBeGreaterThan(1);
});
