// The encyclopedia promises only what workbench and duel do.
import { expect, it } from 'vitest';
import { ARTICLES } from '../../../client/workbench/encyclopedia/articles.ts';
import { compileAtomicEffectGraph } from '../../../game/authoring/effects/graph.ts';
import { normalizeChineseEffectText } from '../../../game/authoring/effects/normalizer.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { build, handCard } from '../authoring/pool-card/workbench.ts';
import { seat } from '../duel/gates/seat.ts';
import { HIT, play } from '../duel/settlement/bout.ts';
import { loadShippedDuel, shippedBattle } from '../duel/shipped.ts';

// Has to come first: the tables below build their cards while the tests are still being collected,
// before any test runs.
loadShippedDuel();
const BLOW = { id: 'blow', name: '一记', cardType: 'attack', risk: 'critical', power: { attack: 60 } };

// A sentence passes when the local rules need no AI for it and it compiles to exactly one effect.
// Articles without sentences add no cases.
it.each(ARTICLES.flatMap(({ sentences = [] }) => sentences))('understands %s', (sentence) => {
  const { aiRequired, graph } = normalizeChineseEffectText(sentence);
  expect(aiRequired).toBe(false);
  expect(handCard({ ...BLOW, effects: compileAtomicEffectGraph(graph) }).effectTools).toHaveLength(1);
});

const script = ARTICLES.find((article) => article.script)?.script;
const withBlock = { ...BLOW, power: { attack: 60, defense: 50 } };

// The flag says whether the outcome may differ from that of the plain blow. A false row pins down
// that the choice can be put on a card and still changes nothing; block counts only once the
// attack is tagged 防御.
it.each<[string, JsonRecord, boolean]>([
  ['real damage', handCard({ ...BLOW, damage: { type: 'real' } }), false],
  ['area', handCard({ ...BLOW, damage: { scope: 'aoe' } }), false],
  ['block on an attack', handCard(withBlock), false],
  ['block on an attack tagged 防御', handCard({ ...withBlock, tags: ['防御'] }), true],
  ['action points', handCard({ ...BLOW, cost: { ap: 3 } }), false],
  ['the example script', { ...handCard(BLOW), mechanismScript: script }, true],
])('is right about what %s changes', (_, card, changesDuel) => {
  expect(exchange(card) !== exchange(handCard(BLOW))).toBe(changesDuel);
});

/** What both are left with after the card has met a plain blow. */
function exchange(card: JsonRecord): string {
  // The card under test is the character's only custom card. It keeps the id blow in every row, so
  // both sides can be asked for the same id.
  const bearing = (hand: JsonRecord, id: string) =>
    evaluateDuelCharacterCard(build({ customHandCards: [hand] }, id));
  // The fixed rng gives both exchanges the same luck, so a difference can come only from the card.
  const battle = shippedBattle(bearing(card, 'one'), bearing(handCard(BLOW), 'other'), { rng: HIT });
  for (const side of ['left', 'right'] as const) play(battle, seat(battle, side).offered('blow'), side);
  const { p1, p2 } = battle.resourceState;
  // Joined to a string so that two outcomes compare with a plain !==.
  return [p1.hp, p1.ce, p2.hp].join();
}
