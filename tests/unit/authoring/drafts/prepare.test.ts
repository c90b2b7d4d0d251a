/*
 * Follows replies through prepareAiDraft, from repair to the canSave verdict, and holds the
 * contracts shown to the model against it. The contract test builds calls from the parameter
 * descriptions alone and expects no errors, so a description and its check have to change
 * together. The bare import runs the authoring index for its effects.
 */
import { expect, test } from 'vitest';
import '../../../../game/authoring/index.ts';
import {
  getAiEffectCapabilityContract,
  getAiHandPipelineContract,
} from '../../../../game/authoring/drafts/contracts.ts';
import { buildAiPromptSeed, prepareAiDraft } from '../../../../game/authoring/drafts/prepare.ts';
import { lookUp } from '../../../../game/registry/namespaces.ts';
import { soundDraft } from './sound-draft.ts';

test('a loose reply becomes a candidate that says where it came from', () => {
  const reply = {
    name: '灰羽',
    card: { name: '烟', attack: 30, effect: { type: 'adjust_counter', label: '烟尘' } },
  };
  const draft = prepareAiDraft(reply, { model: 'manual', generatedAt: '2026-01-01T00:00:00Z' });
  expect(draft).toMatchObject({ canSave: true, analysis: '{}', validation: { ok: true, budgetLimit: 500 } });
  expect(draft.character.editor.provenance).toEqual({
    aiModel: 'manual',
    generatedAt: '2026-01-01T00:00:00Z',
  });
  // The reply has no summary, so a placeholder text stands first and the effect's label follows
  // it.
  expect(draft.character.cards[0]?.text.summary).toBe('效果待人工确认 可执行效果：烟尘。');
  expect(prepareAiDraft(reply).character.editor.provenance.generatedAt).toMatch(/^\d{4}-.+Z$/);
});

test('either check can forbid saving', () => {
  expect(prepareAiDraft(soundDraft({ cards: [] })).canSave).toBe(false);
  expect(prepareAiDraft(soundDraft({ notes: 'fetch(x)' }, { analysis: { why: 1 } }))).toMatchObject({
    canSave: false,
    analysis: '{"why":1}',
  });
});

test('the seed of a request is the repaired form', () => {
  // A lone text under tools becomes a loadout of one entry, and defaultName fills in for the
  // absent name.
  expect(buildAiPromptSeed({ tools: '刀' }, { defaultName: '无名' })).toMatchObject({
    displayName: '无名',
    loadout: ['刀'],
    cards: [],
  });
});

test('a model that calls each tool as the contract describes it is accepted', () => {
  const { tools } = getAiEffectCapabilityContract();
  expect(tools).toHaveLength(38);
  expect(tools.find(({ id }) => id === 'set_action_order')?.params).toStrictEqual([
    { key: 'priority', type: 'number', min: -1000, max: 1000, default: 0 },
  ]);
  expect(tools[0]?.params[0]).toStrictEqual({
    key: 'resource',
    type: 'select',
    enum: ['hp', 'ce', 'stability', 'domainLoad'],
  });
  const { specialMechanismPatterns } = getAiHandPipelineContract();
  const { setupA, setupB, finisher } = specialMechanismPatterns[1]?.example ?? {};
  const unlock = prepareAiDraft({ cards: [{ effect: setupA }, { effect: setupB }, { effects: finisher }] });
  expect(unlock.validation.errors).toEqual([]);
  for (const { id, params } of tools) {
    // Takes the default, else the first choice: priority gives 0, resource gives hp. A parameter
    // with neither is passed as undefined.
    const effect = {
      tool: id,
      params: Object.fromEntries(params.map((one) => [one.key, one.default ?? one.enum?.[0]])),
    };
    // A first card with adjust_counter goes along, so acceptance is shown in that company, not for
    // the tool alone.
    const { validation } = prepareAiDraft({ cards: [{ effect: { tool: 'adjust_counter' } }, { effect }] });
    expect(validation.errors, id).toEqual([]);
  }
});

test('whoever changes a contract changes only their own', () => {
  for (const getContract of [getAiEffectCapabilityContract, getAiHandPipelineContract]) {
    const before = JSON.stringify(getContract());
    // Spoils one copy; if two calls shared even a nested list, the next call would show the
    // question marks.
    scribbleOn(getContract());
    expect(JSON.stringify(getContract())).toBe(before);
  }
});

test('the namespace is read-only, and its operations are helpers of the character registry', () => {
  expect(Object.isFrozen(lookUp('VeskCustomCharacterV3')?.ranks)).toBe(true);
  expect(lookUp('VeskCustomCharacterV3')?.prepareAiDraft).toBe(prepareAiDraft);
  expect(lookUp('VeskCharacter')).toHaveProperty('prepareAiDraft', prepareAiDraft);
});

function scribbleOn(value: unknown): void {
  if (typeof value !== 'object' || value === null) return;
  for (const [key, member] of Object.entries(value)) {
    scribbleOn(member);
    // Object.assign throws on a frozen target, so the contracts must also be handed out writable.
    Object.assign(value, { [key]: '?' });
  }
}
