// Characters as players might write them in the workbench: any ranks, and cards with any effects that pass.
import {
  defaultEffectParams,
  EFFECT_TOOL_DEFINITIONS,
  type EffectToolField,
} from '../../game/authoring/character/tools.ts';
import { CARD_TYPES, DAMAGE_SCOPES, DAMAGE_TYPES, SCALE_KEYS } from '../../game/authoring/character/types.ts';
import { validateCardV3 } from '../../game/authoring/character/validation.ts';
import { buildCustomDuelCard } from '../../game/authoring/pool-card/build.ts';
import { readCustomDuelForm, readRanks } from '../../game/authoring/pool-card/form.ts';
import { toPlayedHandCard } from '../../game/authoring/pool-card/hand-forms.ts';
import { recordFor } from '../../game/base/json.ts';
import { type Random, randomInt, randomPick, randomSample } from '../../game/base/random.ts';
import { VISIBLE_GRADE_KEYS } from '../../game/base/visible-grades.ts';
import { DUEL_RANKS } from '../../game/character/ranks.ts';
import { ATOMIC_TARGETS, ATOMIC_TRIGGERS } from '../../game/duel/atomic-effects/tools.ts';
import { CARD_RISKS } from '../../game/duel/battle-cards/format.ts';

export function inventCharacter(id: string, random: Random) {
  // A few of the words in one text, at times none, which leaves the field empty.
  const some = (words: string[]) => randomSample(random, words, randomInt(random, 0, 2)).join('、');
  for (;;) {
    // The draws are made in the order in which the fields stand, so moving one changes what the
    // same random source yields.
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
    // Two gates: the form has to be readable, and the built card has to pass its own validation.
    // Failing either throws the whole character away, and the next one is drawn from where the
    // random source then stands.
    const form = readCustomDuelForm({ name: '岚', ...fields });
    const card = form.ok ? buildCustomDuelCard(form.value, id) : undefined;
    if (card?.canonicalValidation.ok) return card;
  }
}

function inventCard(place: number, random: Random) {
  // Retries on its own, so that one bad card does not cost the character its other draws. `place`
  // keeps the ids within a character apart: card-0, card-1 and so on.
  for (;;) {
    // The draws need not fit together; validateCardV3 decides. In `params` the presets are spread
    // first, so that what inventParam returns overrides them.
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
  // An empty list adds no entry in the flatMap and so leaves the preset. A text field is settled
  // before `random` is asked, and uses up no draw.
  if (field.type === 'text' || random() < 0.5) return [];
  if (field.type === 'checkbox') return [[field.key, random() < 0.5]];
  if (field.type === 'select') return [[field.key, randomPick(random, field.options)?.[0]]];
  // One of three: the least, the greatest or a number from the range. For 0 to 10 that is 0, 10
  // or, say, 4. The third is drawn even when a bound is picked.
  return [[field.key, randomPick(random, [field.min, field.max, randomInt(random, field.min, field.max)])]];
}
