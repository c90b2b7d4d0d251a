// The workbench warns of exactly those cards that would never reach their owner's hand.
import { expect, it } from 'vitest';
import { readWrittenForm } from '../../../../game/authoring/pool-card/form.ts';
import { describeIdleParts } from '../../../../game/authoring/pool-card/idle-parts.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { filterInactiveRuleSubphaseCards } from '../../../../game/duel/sub-phases/held-cards.ts';
import { seat } from '../../duel/gates/seat.ts';
import { loadShippedDuel, shippedBattle } from '../../duel/shipped.ts';
import { build, GUARD, handCard } from './workbench.ts';

loadShippedDuel();

// The rows change one harmless card. 概率 as a tag or 审判 in a name keeps it from the hand, but the
// last row has both words just in its summary and is dealt. Its name also contains that of the
// domain without being equal to it.
it.each([
  [{ name: '静海' }, '手札“静海”用了领域的名字'],
  [{ name: '领域展开·改' }, '用了领域的名字'],
  [{ text: { summary: '无从辩护。' } }, '审判用语，不随角色保存'],
  [{ name: '最终审判' }, '不会发到手里'],
  [{ tags: ['概率'] }, '不会发到手里'],
  [{ name: '静海之盾', text: { summary: '有概率挡下审判。' } }, ''],
])('of %j it says: %s', (written, warning) => {
  const fields = { domain: '领域展开：静海', customHandCards: [handCard({ ...GUARD, ...written })] };
  const said = describeIdleParts(readWrittenForm(fields));
  // An empty warning is contained in any text, so for the last row this proves nothing; the
  // comparison at the end of the test does.
  expect(said).toContain(warning);

  const fighters = [build(fields, 'one'), build({}, 'other')] as const;
  const { pool, actor, battle } = seat(
    shippedBattle(evaluateDuelCharacterCard(fighters[0]), evaluateDuelCharacterCard(fighters[1])),
  );
  // The real filter of the duel decides whether the card is dealt, and the warning must agree with
  // it in both directions: silence for a dealt card, words for one that is not.
  const isDealt = filterInactiveRuleSubphaseCards(pool(), actor, battle).some(({ id }) => id === GUARD.id);
  expect(isDealt).toBe(said === '');
});

it.each([
  ['永夜当铺', '“永夜当铺”不会当作领域展开'],
  ['领域展开：永夜当铺', ''],
  ['领域展开：雾海（目前无法展开领域）', '“领域展开：雾海（目前无法展开领域）”不会当作领域展开'],
  ['领域展开：雾海，没有领域外壳', '“领域展开：雾海、没有领域外壳”不会当作领域展开'],
  ['领域展开：无', ''],
  ['领域展开：N/A', ''],
  ['无', ''],
  ['梅洛瓦', ''],
])('of the domain %s it says: %s', (domain, warning) => {
  const said = describeIdleParts(readWrittenForm({ domain }));
  // A warning is compared with the beginning of what was said. For an empty one the end becomes
  // undefined and the whole text is compared; a slice of length 0 would be empty whatever was
  // said.
  expect(said.slice(0, warning.length || undefined)).toBe(warning);
});
