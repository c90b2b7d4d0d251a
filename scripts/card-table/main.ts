// node scripts/run.mjs card-table --cards 40 --fighters ketrow_ambrel_corlandis,trovick_main_start --with 斩击
// What cards cost and do in the hands of fighters from the strongest to the weakest, side by side. Each cell holds
// the price in cursed energy, then damage (伤), block (防) and healing (疗) against a standard fighter.

import { parseArgs } from 'node:util';
import { getBaseActionTemplates } from '../../game/duel/actions/templates.ts';
import { calculateDuelCardFinalPreview } from '../../game/duel/cards/numbers/final-numbers.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelAction } from '../../game/duel/types.ts';
import { state } from '../../game/state/state.ts';
import { enterDuel, loadShippedDuel } from '../shipped-duel.ts';
import { median } from '../tally.ts';
import { column, shortName } from './layout.ts';

/** From the one whom everybody fears to one who has hardly begun; the seventh has no cursed energy at all. */
const FIGHTERS = [
  'ketrow_ambrel_corlandis',
  'morvane_velin',
  'abrevoth_velin_frostrend',
  'burrask_velin',
  'fenstrow_caldrewe_velin',
  'tahlix_brenvoch_velin',
  'gorvash_dalvreth_velin_revenant',
  'quelthy_bostrecht_main_start',
  'clonvey_frostrend',
  'trovick_main_start',
];

const { values } = parseArgs({
  options: {
    cards: { type: 'string', default: '40' },
    fighters: { type: 'string', default: FIGHTERS.join(',') },
    with: { type: 'string', default: '' },
  },
});

loadShippedDuel();
const roster = getDuelCharacterCards([]);
const fighters = values.fighters.split(',').map((id) => {
  const card = roster.find(({ characterId }) => characterId === id);
  if (!card) throw new Error(`the roster has no ${id}`);
  return enterDuel(card);
});
const standard = {
  baseStats: Object.fromEntries(Object.keys(roster[0]?.baseStats ?? {}).map((stat) => [stat, 'A'])),
};

const cards = pickCards(Number(values.cards), values.with);
const previews = cards.map((card) =>
  fighters.map((fighter) => calculateDuelCardFinalPreview(card, fighter, { opponent: standard })),
);

const NAME = 22;
const CELL = 17;
const row = (title: string, cells: string[]): string =>
  column(title, NAME) + cells.map((cell) => column(cell, CELL)).join('');
const lines = [
  row(
    '',
    fighters.map(({ name }) => shortName(name, CELL - 1)),
  ),
  row(
    '体势 / 咒力',
    fighters.map(({ maxHp, maxCe }) => `${maxHp} / ${maxCe}`),
  ),
  ...cards.map((card, index) =>
    row(
      card.name ?? card.label ?? card.id,
      (previews[index] ?? []).map(({ cost, finalDamage, finalBlock, finalHealing }) =>
        [
          `${Math.round(cost.finalCost)}`.padStart(3),
          finalDamage && `伤${Math.round(finalDamage)}`,
          finalBlock && `防${Math.round(finalBlock)}`,
          finalHealing && `疗${Math.round(finalHealing)}`,
        ]
          .filter(Boolean)
          .join(' '),
      ),
    ),
  ),
  row(
    '攻击的中位伤害',
    fighters.map((_, at) => {
      const damages = previews.flatMap((all) => all[at]?.finalDamage || []);
      return String(Math.round(median(damages)));
    }),
  ),
];
process.stdout.write(`${lines.join('\n')}\n`);

/** The common cards in the form in which they are dealt, then battle cards taken evenly from their document. */
function pickCards(count: number, word: string): DuelAction[] {
  const common = getBaseActionTemplates();
  const battle = state.battleCards?.cards ?? [];
  const fitting: DuelAction[] = [...common, ...battle].filter((card) => JSON.stringify(card).includes(word));
  const first = fitting.filter((card) => common.includes(card)).slice(0, count);
  const rest = fitting.filter((card) => !common.includes(card));
  const room = Math.min(count - first.length, rest.length);
  return [
    ...first,
    ...Array.from({ length: room }, (_, at) => rest[Math.floor((at * rest.length) / room)] ?? []).flat(),
  ];
}
