// Whole duels of characters that were written in the workbench. `OWN_DUELS=1000` makes it a long run.
import { expect, it } from 'vitest';
import {
  defaultEffectParams,
  EFFECT_TOOL_DEFINITIONS,
  type EffectToolField,
} from '../../game/authoring/character/tools.ts';
import { CARD_TYPES, DAMAGE_SCOPES, DAMAGE_TYPES, SCALE_KEYS } from '../../game/authoring/character/types.ts';
import { validateCardV3 } from '../../game/authoring/character/validation.ts';
import { readRanks } from '../../game/authoring/pool-card/form.ts';
import { toPlayedHandCard } from '../../game/authoring/pool-card/hand-forms.ts';
import { recordFor } from '../../game/base/json.ts';
import { type Random, randomInt, randomPick, randomSample, seededRandom } from '../../game/base/random.ts';
import { DUEL_RANKS } from '../../game/character/ranks.ts';
import { VISIBLE_GRADE_KEYS } from '../../game/character/visible-grades.ts';
import { ATOMIC_TARGETS, ATOMIC_TRIGGERS } from '../../game/duel/atomic-effects/tools.ts';
import { CARD_RISKS } from '../../game/duel/battle-data/format.ts';
import { type Duel, playDuel } from '../../scripts/duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../../scripts/duels/match.ts';
import { build, HERO } from '../unit/authoring/pool-card/workbench.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();
const matchOf = prepareMatches(ANY_MATCH);
const DUELS = Number(process.env.OWN_DUELS ?? 20);

it('lets a character from the form fight one of the roster with its own cards', () => {
  const hero = build(HERO);
  const duels = [1, 2, 3].map((seed) =>
    playDuel({ ...matchOf(seed), left: hero.characterId, own: [hero], player: 'normal' }),
  );
  expect(duels.flatMap(listPlayed)).toContain('裂空横扫');
});

it(`brings ${DUELS} duels of random characters to a verdict`, { timeout: 600_000 }, () => {
  let withOwnCards = 0;
  for (let seed = 0; seed < DUELS; seed += 1) {
    const random = seededRandom(`own characters ${seed}`);
    const own = [inventCharacter('left', random), inventCharacter('right', random)];
    const duel = playDuel({ ...matchOf(seed), left: 'left', right: 'right', own });
    if (listPlayed(duel).some((label) => label?.startsWith('自创招式'))) withOwnCards += 1;
  }
  expect(withOwnCards).toBeGreaterThan(DUELS / 2);
});

function listPlayed({ turns }: Duel) {
  const results = turns.flatMap(({ hands }) => hands).flatMap((hand) => hand.results);
  return results.filter(({ result }) => result && !result.blocked).map(({ action }) => action.label);
}

function inventCharacter(id: string, random: Random) {
  const some = (words: string[]) => randomSample(random, words, randomInt(random, 0, 2)).join('、');
  for (;;) {
    const fields = {
      visibleGrade: randomPick(random, VISIBLE_GRADE_KEYS) ?? '',
      techniquePower: randomPick(random, DUEL_RANKS) ?? '',
      stats: readRanks(() => randomPick(random, DUEL_RANKS)),
      technique: some(['十影', 'zov', '汀瑞坎', '咒言', '星之怒', '构筑术式', '折纸']),
      domain: some(['领域展开：镜海', '简易领域']),
      tools: some(['德里斯', '欧佛林', '木刀']),
      traits: some(['六眼', '反转术式', '星浆体', '天与咒缚（肉体强化型）', '咒灵之躯', '胆小']),
      customHandCards: Array.from({ length: randomInt(random, 1, 8) }, (_, place) =>
        inventCard(place, random),
      ),
    };
    const card = build(fields, id);
    if (card.canonicalValidation.ok) return card;
  }
}

function inventCard(place: number, random: Random) {
  for (;;) {
    const validation = validateCardV3({
      id: `card-${place}`,
      name: `自创招式${place}`,
      cardType: randomPick(random, CARD_TYPES),
      risk: randomPick(random, CARD_RISKS),
      cost: { ap: randomInt(random, 0, 3), ce: randomInt(random, 0, 60) },
      power: { attack: randomInt(random, -30, 110), defense: randomInt(random, -60, 70) },
      damage: {
        scope: randomPick(random, DAMAGE_SCOPES),
        type: randomPick(random, DAMAGE_TYPES),
        penetrationRatio: random(),
      },
      scaleWith: recordFor(SCALE_KEYS, random),
      effects: randomSample(random, EFFECT_TOOL_DEFINITIONS, randomInt(random, 0, 4)).map((tool) => ({
        tool: tool.id,
        trigger: randomPick(random, tool.timings ?? ATOMIC_TRIGGERS),
        target: randomPick(random, ATOMIC_TARGETS),
        params: {
          ...defaultEffectParams(tool),
          ...Object.fromEntries(tool.fields.flatMap((field) => inventParam(field, random))),
        },
      })),
    });
    if (validation.ok) return toPlayedHandCard(validation);
  }
}

/** Half of the fields keep their preset; numbers go to their very bounds. */
function inventParam(field: EffectToolField, random: Random): [string, unknown][] {
  if (field.type === 'text' || random() < 0.5) return [];
  if (field.type === 'checkbox') return [[field.key, random() < 0.5]];
  if (field.type === 'select') return [[field.key, randomPick(random, field.options)?.[0]]];
  return [[field.key, randomPick(random, [field.min, field.max, randomInt(random, field.min, field.max)])]];
}
