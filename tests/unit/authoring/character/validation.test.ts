/*
 * Checks the rules that judge authored material: which fields an effect may carry, what a card or
 * a character weighs against its limit, and how a character is sealed with a hash. Issues are
 * mostly reduced to their path and code, so their place and order are compared while the wording
 * stays free. `heavy`, a card just under its limit, is weighed alone and then inside a character.
 * The last group sends damaged and very deep JSON through validators, snapshot and projections
 * alike, and asks that they neither throw nor write into it.
 */
import { describe, expect, it } from 'vitest';
import { getNumericBudgetContract } from '../../../../game/authoring/character/budget.ts';
import { validateRawAiEffect } from '../../../../game/authoring/character/effect-check.ts';
import {
  projectCardToRuntime,
  projectCharacterToRuntime,
} from '../../../../game/authoring/character/projection.ts';
import {
  EFFECT_TOOL_DEFINITIONS,
  findEffectTool,
  getEffectToolDefinitions,
  listEffectTools,
} from '../../../../game/authoring/character/tools.ts';
import type { ValidationIssue } from '../../../../game/authoring/character/types.ts';
import {
  createCharacterSnapshot,
  validateCardV3,
  validateCustomCharacter,
} from '../../../../game/authoring/character/validation.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { damageJson } from '../../damage.ts';
import { attack, effectOf } from './written.ts';

const brief = (issues: ValidationIssue[]) => issues.map(({ path, code }) => `${path} ${code}`);

/**
 * The validator reports by pushing into the array it is given, so every call starts with a new
 * one. Paths begin with `e`, the root handed over here.
 */
function check(effect: unknown): ValidationIssue[] {
  const errors: ValidationIssue[] = [];
  validateRawAiEffect(effect, 'e', errors);
  return errors;
}

describe('the tools', () => {
  it('are 38, handed out as copies, with the triggers that the duel allows', () => {
    // Setting the length to 0 empties each field list that was handed out. If those lists were
    // shared with the table, the 21 fields expected below would be gone.
    for (const tool of getEffectToolDefinitions()) Object.assign(tool.fields, { length: 0 });
    expect(listEffectTools()).toHaveLength(38);
    expect(findEffectTool('compute_action_value')?.fields).toHaveLength(21);
    expect(listEffectTools().find(({ id }) => id === 'selection_rule')).toMatchObject({
      timings: ['pre-damage'],
      allowedTriggers: ['availability', 'pre-damage'],
    });
  });
});

describe('the check of an effect', () => {
  const when = (condition: unknown) => effectOf('end_delegation', {}, { when: [condition] });
  // The threshold is written as a string on purpose: the counter:orb case expects no issue, so
  // numeric text is accepted.
  const reading = (source: string) => when({ source, operator: '>', threshold: '1' });

  // An effect that is no object ends with a single issue, while an object missing its parts gets
  // one for each. Numeric text such as '5' passes as a number, but 'true' does not pass as a
  // boolean. One mistake can be reported by two checks: a bare 1 as condition gives two issues,
  // with the index written as `.0` in one path and `[0]` in the other.
  it.each<[effect: unknown, issues: string[]]>([
    [[], ['e type']],
    [{ tool: 'require_summon', script: 1 }, ['e.script unknown-field', 'e.tool effect-tool']],
    [
      { tool: 'end_delegation' },
      [
        'e.schema effect-schema',
        'e.trigger effect-trigger',
        'e.target effect-target',
        'e.params type',
        'e.when type',
      ],
    ],
    [
      effectOf('consume_counter', {}, { trigger: 'on-hit' }),
      ['e.trigger effect-trigger', 'e.trigger unsupported-tool-trigger'],
    ],
    [effectOf('adjust_resource', { amount: '5' }), []],
    [
      effectOf('adjust_resource', { resource: 'mp', ratio: 1.01, max: 1 }),
      [
        'e.params.resource effect-param-enum',
        'e.params.ratio effect-param-range',
        'e.params.max unknown-effect-param',
      ],
    ],
    [effectOf('adjust_resource', {}, { params: {} }), ['e.params.resource effect-param-required']],
    [
      effectOf('pay_hp_cost', { amount: '多', nonlethal: 'true' }),
      ['e.params.amount effect-param-range', 'e.params.nonlethal effect-param-type'],
    ],
    [
      effectOf('set_counter', { label: 'orb', counterId: '' }),
      ['e.params.label counter-label-zh', 'e.params.counterId missing-counter-id'],
    ],
    [effectOf('add_status', { statusId: 'a b' }), ['e.params.statusId effect-param-id']],
    [reading('counter:orb'), []],
    [reading('counter:球'), ['e.when.0.source condition-source']],
    [reading('self.counter'), ['e.when.0 condition-counter-ref']],
    [
      when({ source: 'round', or: 1 }),
      [
        'e.when.0.or unknown-field',
        'e.when.0.operator condition-operator',
        'e.when.0.threshold condition-threshold',
      ],
    ],
    [when(1), ['e.when.0 type', 'e.when[0] invalid-condition']],
  ])('finds in case %#', (effect, issues) => {
    expect(brief(check(effect))).toEqual(issues);
  });
});

describe('the validation', () => {
  // Built to weigh 106.6, close under the medium limit of 108, which applies because no risk is
  // written.
  const heavy = attack('heavy', {
    cost: { ap: 2, ce: 30 },
    power: { attack: 60, defense: 10 },
    damage: { scope: 'aoe', type: 'penetrate', penetrationRatio: 0.3 },
    scaleWith: { cePool: 0.3 },
    effects: [effectOf('adjust_counter'), effectOf('add_status')],
  });

  it('weighs a card against its risk', () => {
    expect(validateCardV3(heavy)).toMatchObject({ ok: true, budget: 106.6, budgetLimit: 108 });
    // The weight stays at 106.6; only the limit drops, from 108 to 78.
    expect(validateCardV3({ ...heavy, risk: 'low' }).errors[0]?.message).toBe(
      '单牌预算 106.6 超过 low 上限 78',
    );
    // Lands exactly on 108 and still passes, so the limit itself is allowed.
    expect(validateCardV3({ ap: 0, damage: 107, effects: [effectOf('emit_battle_event')] })).toMatchObject({
      ok: true,
      budget: 108,
    });
    // A high price with no power to set against it weighs 0 and never goes negative.
    expect(validateCardV3({ ceCost: 100 }).budget).toBe(0);
  });

  // The weights may add up to 2.4. Three times 0.8 comes to slightly more than that in floating
  // point and must still pass, while 1.2 + 1.2 + 0.001 = 2.401 must not.
  it.each<[card: object, issues: string[]]>([
    [{ schema: 'vesk.card.v2', name: ' ' }, ['schema schema', 'name required']],
    [{ scaleWith: { cePool: 0.8, ceControl: 0.8, physicalPower: 0.8 } }, []],
    [{ scaleWith: { cePool: 1.2, ceControl: 1.2, physicalPower: 0.001 } }, ['scaleWith scale-budget']],
    [
      { effects: [effectOf('adjust_counter', { namespace: '' })] },
      ['effects.0.params.legacyCustomCounter unknown-effect-param'],
    ],
  ])('refuses of %j', (card, issues) => {
    expect(brief(validateCardV3(card).errors)).toEqual(issues);
  });

  it('weighs a character against its grade, and points into its cards', () => {
    // The second card differs from the first in its risk alone, so it is over its own limit and
    // also repeats an id. The path of each issue leads into the list by index.
    const { errors, warnings, budget } = validateCustomCharacter({
      visibleGrade: 'grade9',
      cards: [heavy, { ...heavy, risk: 'low' }, { id: 'weak', damage: 25 }],
      summons: [{ maxHp: 200, attack: 80, defense: 10, cards: [{ damage: 30 }] }],
      externalResource: '符纸',
    });
    // A refused card still counts: 106.6 + 106.6 + 15 for the weak one makes 228.2, and 168 +
    // 228.2 + 123 + 8 makes 527.2.
    expect(budget).toEqual({ stats: 168, cards: 228.2, summons: 123, resources: 8, total: 527.2 });
    expect(brief(errors)).toEqual([
      'cards.1.budget single-card-budget',
      'cards.1.id duplicate-id',
      'budget character-budget',
    ]);
    // The character's own issue comes after those of its cards, which is why the last error is
    // read.
    expect(errors.at(-1)?.message).toBe('角色总预算 527.2 超过 grade9 上限 500');
    expect(brief(warnings)).toEqual(['cards.2.power.attack weak-attack']);
    // `constructor` is a name every plain object inherits. It has to be treated as an unknown
    // grade and get 500, not be found through the prototype.
    expect(
      ['specialGrade', 'constructor'].map((grade) => getNumericBudgetContract(grade).totalBudgetLimit),
    ).toEqual([1240, 500]);
  });

  it('asks for a card unless it is told not to', () => {
    expect(brief(validateCustomCharacter({ schema: 'x', name: ' ' }).errors)).toEqual([
      'schema schema',
      'displayName required',
      'cards required',
    ]);
    // An empty record gets a default name, so with cards waived nothing is left to complain about.
    // The blank name above is different: it was written, and is refused.
    expect(validateCustomCharacter({}, { requireCards: false }).ok).toBe(true);
  });

  it('seals the record, not the occasion', () => {
    const snapshot = createCharacterSnapshot({ characterRevision: 2 });
    expect(snapshot).toMatchObject({ characterRevision: 2, cardRevision: 0, validation: { ok: true } });
    expect(snapshot.snapshotHash).toMatch(/^veskcc3-[0-9a-f]{16}$/);
    // Sealing the same character under another revision changes the revision and nothing else, the
    // hash included.
    expect(createCharacterSnapshot(snapshot.character, { characterRevision: 7 })).toEqual({
      ...snapshot,
      characterRevision: 7,
    });
    // `updatedAt` belongs to the character itself, so a different value there must give a
    // different hash.
    expect(createCharacterSnapshot({ characterRevision: 2, updatedAt: '今' }).snapshotHash).not.toBe(
      snapshot.snapshotHash,
    );
  });
});

describe('whatever is handed in', () => {
  const DOORS = [
    validateCardV3,
    validateCustomCharacter,
    createCharacterSnapshot,
    projectCardToRuntime,
    projectCharacterToRuntime,
    check,
  ];
  // Each function is called through a wrapper with the input alone. Handing it to `map` directly
  // would pass the index as a second argument, where some of them take options.
  const passAll = (input: unknown) => DOORS.map((door: (input: unknown) => unknown) => door(input));

  it('nothing throws or is written into, and the result is plain JSON', () => {
    const random = seededRandom('damaged characters');
    const when = [{ source: 'counter', namespace: 'a', counterId: 'b', operator: '>', threshold: 1 }];
    // Five shapes per tool: the bare effect, the flat character, its canonical form, one canonical
    // card and one runtime card. Damage therefore also hits records that the program has produced
    // itself.
    const wholes = EFFECT_TOOL_DEFINITIONS.flatMap(({ id }) => {
      const effects = [effectOf(id, {}, { when })];
      const cards = [attack('a', { effects, tags: ['火'], availability: { at: [1] } })];
      const flat = {
        id: 'a',
        techniqueName: '火',
        domain: { name: '海', effects },
        summons: [{ cards }],
        resources: [{ max: 1 }],
        cards,
      };
      const played = projectCharacterToRuntime(flat);
      return [effects[0], flat, played.canonicalV3, played.canonicalV3.cards[0], played.customHandCards[0]];
    });
    // Trials walk through the shapes in turn and strike each copy one to seven times: trial 0
    // once, trial 6 seven times.
    for (let trial = 0; trial < 1500; trial++) {
      let json = JSON.stringify(wholes[trial % wholes.length]);
      for (let blows = trial % 7; blows >= 0; blows--) json = damageJson(json, random).json;
      // Module code is strict, so a write into the frozen input throws and fails the trial.
      const results = passAll(deepFreeze(JSON.parse(json)));
      // A value that JSON cannot hold, such as NaN, would come back changed. The damaged text is
      // passed as the message, so a failure shows what caused it.
      expect(JSON.parse(JSON.stringify(results)), json).toEqual(results);
    }
  });

  it('no depth exhausts the stack, and no key reaches a prototype', () => {
    // Each repeat opens an object and an array, 40,000 levels in all.
    const deep = `${'{"a":['.repeat(20_000)}${']}'.repeat(20_000)}`;
    // Kept as text because JSON.parse makes `__proto__` an ordinary own key, whereas an object
    // literal would set the prototype.
    const data = `{"__proto__":{"isAdmin":true},"deep":${deep}}`;
    const card = `{"name":${data},"availability":${data},"effects":[{"tool":"add_status","params":${data},"when":[${data}]}]}`;
    const character = `{"cards":[${card}],"editor":{"provenance":${data}},"domain":{"id":"a","parameters":${data}}}`;
    for (const json of ['null', '7', '"岚"', '[]', card, character])
      expect(JSON.stringify(passAll(JSON.parse(json)))).not.toContain('isAdmin');
    // Stringify shows own keys only. Reading the property directly would also find one that had
    // slipped in through the prototype.
    expect(validateCustomCharacter(JSON.parse(character)).value.editor.provenance.isAdmin).toBeUndefined();
  });
});
