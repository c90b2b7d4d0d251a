// node scripts/run.mjs card-table --cards 40 --fighters ketrow_ambrel_corlandis,trovick_main_start --with 斩击
// What cards cost and do in the hands of fighters from the strongest to the weakest, side by side. Each cell holds
// the price in cursed energy, then damage (伤), block (防) and healing (疗) against a standard fighter.
import { readFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import type { JsonRecord } from '../../game/base/json.ts';
import { characterRankValue } from '../../game/character/ranks.ts';
import { duelCardTemplate } from '../../game/duel/cards/module.ts';
import { getDuelCharacterCombatStats } from '../../game/duel/cards/numbers/combat-stats.ts';
import { calculateDuelCardFinalPreview } from '../../game/duel/cards/numbers/final-preview.ts';
import { duelResource } from '../../game/duel/resources/module.ts';
import type { DuelResource } from '../../game/duel/types.ts';
import { column, median, shortName } from './layout.ts';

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

interface RosterCard extends JsonRecord {
  characterId: string;
  displayName: string;
  baseStats: Record<'cursedEnergy' | 'control' | 'efficiency' | 'body' | 'martial' | 'talent', string>;
}

const { values } = parseArgs({
  options: {
    cards: { type: 'string', default: '40' },
    fighters: { type: 'string', default: FIGHTERS.join(',') },
    with: { type: 'string', default: '' },
  },
});

const read = (path: string) => JSON.parse(readFileSync(`site/public/${path}`, 'utf8'));
const templates = read('data/battle/runtime/card-templates.json');
duelCardTemplate.registerDependencies({ state: { duelCardTemplateRules: templates } });
duelResource.registerDependencies({
  getDuelResourceRules: () => read('data/battle/runtime/resource-rules.json'),
  duelRankValue: (rank: unknown) => Math.max(0, characterRankValue(rank)),
  hasDuelDomainAccess: (profile: JsonRecord) => getDuelCharacterCombatStats(profile).hasDomainAccess,
});

const roster: RosterCard[] = read('character/runtime-bundle.json').characters.map(
  ({ card }: { card: RosterCard }) => card,
);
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
      String(card.name),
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

/** As the duel brings a character in: its stats as scores, and what follows from them. */
function enterDuel(card: RosterCard): DuelResource {
  const { cursedEnergy, control, efficiency, body, martial, talent } = card.baseStats;
  const score = (rank: string): number => Math.max(0, characterRankValue(rank));
  const raw = {
    cursedEnergyScore: score(cursedEnergy),
    controlScore: score(control),
    efficiencyScore: score(efficiency),
    bodyScore: score(body),
    martialScore: score(martial),
    talentScore: score(talent),
  };
  return duelResource.deriveDuelResourcesFromProfile({ ...card, name: card.displayName, raw });
}

/** The common cards in the form in which they are dealt, then battle cards taken evenly from their document. */
function pickCards(count: number, word: string): JsonRecord[] {
  const common: JsonRecord[] = templates.cards.map((card: JsonRecord) => ({
    ...card,
    id: card.actionId,
    cost: { ce: card.ceCost },
    effect: { damage: card.damage, block: card.block },
  }));
  const battle: JsonRecord[] = read('data/battle/cards.json').cards;
  const fitting = [...common, ...battle].filter((card) => JSON.stringify(card).includes(word));
  const first = fitting.filter((card) => common.includes(card)).slice(0, count);
  const rest = fitting.filter((card) => !common.includes(card));
  const room = Math.min(count - first.length, rest.length);
  return [
    ...first,
    ...Array.from({ length: room }, (_, at) => rest[Math.floor((at * rest.length) / room)] ?? {}),
  ];
}
