/*
 * Checks how prompt documents, rules and context become a request, and what is told when no model
 * answers. The documents live in a registry shared by the module, and each test starts from the
 * shipped ones because several tests replace them. Rules are normalised on registration, a payload
 * is then built from template and context, and the context is trimmed to the token budget. The
 * last tests run this path with a played duel and with fetched documents.
 */
import { beforeEach, expect, test } from 'vitest';
import { buildLocalAiFallbackText } from '../../../../game/ai/prompts/fallback-texts.ts';
import { loadPromptAssets } from '../../../../game/ai/prompts/load.ts';
import { buildLocalLifeNarrativeFallback } from '../../../../game/ai/prompts/local-texts.ts';
import { buildAiPromptPayload } from '../../../../game/ai/prompts/payload.ts';
import {
  getAiProviderConfig,
  getProviderEndpoint,
  normalizeAiMode,
} from '../../../../game/ai/prompts/providers.ts';
import { normalizeProviderRules } from '../../../../game/ai/prompts/read-rules.ts';
import { getPromptTemplate, registerAiPromptAssets } from '../../../../game/ai/prompts/registry.ts';
import { sanitizeAiSettingsForExport } from '../../../../game/ai/prompts/summaries.ts';
import { trimAiContextToBudget } from '../../../../game/ai/prompts/trimming.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { trimUtf8Bytes, utf8ByteLength } from '../../../../game/base/utf8.ts';
import { buildDuelBattleAssistPayload } from '../../../../game/duel/reports/battle-assist.ts';
import { playOut } from '../../../../scripts/duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../../../../scripts/duels/match.ts';
import { AI_DOCUMENTS } from '../../../../scripts/prompts/documents.ts';
import { loadShippedDuel } from '../../../../scripts/shipped-duel.ts';
import { damageJson } from '../../damage.ts';

/**
 * Taken by position, so the order of the entries in `AI_DOCUMENTS` matters: rules, templates, card
 * prompt.
 */
const [rules, templates, cardPrompt] = Object.values(AI_DOCUMENTS);
const numbers = (length: number) => Array.from({ length }, (_, index) => index + 1);

// `void` drops the returned registry, as Vitest would take a function returned from this hook for
// a cleanup.
beforeEach(() => void registerAiPromptAssets(rules, templates, cardPrompt));

test('modes and providers are found by old names too', () => {
  // Every plain object inherits a member named "constructor". A careless lookup would find it, so
  // it has to come out as the default mode.
  expect(['user_proxy_endpoint', ' off ', 'constructor'].map((name) => normalizeAiMode(name))).toEqual([
    'custom',
    'off',
    'default',
  ]);
  expect(['custom', 'ark_ai', 'off'].map((name) => getAiProviderConfig(name)?.providerId)).toEqual([
    'openai_compatible',
    'deepseek_server',
    undefined,
  ]);
  // Slashes at the end of the base are dropped and exactly one is put before the path.
  expect(getProviderEndpoint({ baseUrl: 'http://a/v1//', path: 'chat' }, null)).toBe('http://a/v1/chat');
});

test('odd rules are bent into their ranges', () => {
  const odd = {
    tokenBudget: { maxOutputTokens: 0, maxPromptTokens: 40_000 },
    maxOutputTokens: 3000,
    temperature: 'warm',
  };
  // The 0 in the token budget gives way to the outer 3000, 40,000 prompt tokens are cut to 30,000,
  // and a temperature that is no number becomes 0.4.
  expect(normalizeProviderRules(odd)).toMatchObject({
    maxOutputTokens: 3000,
    maxPromptTokens: 30_000,
    temperature: 0.4,
  });
  expect(normalizeProviderRules({}).maxOutputTokens).toBe(1800);
  // Unknown fields are kept at both levels, while an empty provider id is filled in.
  expect(
    normalizeProviderRules({ note: 'x', modes: { custom: { providerId: '', note: 'x' } } }),
  ).toMatchObject({
    note: 'x',
    modes: { custom: { providerId: 'openai_compatible', note: 'x' } },
  });
  // The shipped rules are already in their normal form, so reading them changes nothing.
  expect(normalizeProviderRules(rules)).toEqual(rules);
});

test('damaged documents still give a request', () => {
  const random = seededRandom(1);
  // All documents draw on one seeded source, so the 300 rounds differ from each other but repeat
  // from run to run.
  const damaged = (document: unknown) => JSON.parse(damageJson(JSON.stringify(document), random).json);
  for (const _ of numbers(300)) {
    const { providerRules } = registerAiPromptAssets(damaged(rules), damaged(templates), damaged(cardPrompt));
    // Normalising twice must equal normalising once, however badly the rules were damaged.
    expect(normalizeProviderRules(providerRules)).toEqual(providerRules);
    expect(buildAiPromptPayload('duel_character_assist', {}).max_output_tokens).toBeGreaterThanOrEqual(64);
  }
});

test('without the templates, the card prompt alone makes the character template', () => {
  registerAiPromptAssets({}, {}, cardPrompt);
  expect(getPromptTemplate('duel_character_assist').staticPrefix).toHaveLength(26);
  // The empty line goes, and so does the one that mentions SPECIALHANDS. The domain rules follow
  // under a heading of their own.
  registerAiPromptAssets({}, {}, { systemPrompt: ['a', 'no SPECIALHANDS', ''], domainRules: ['b'] });
  expect(getPromptTemplate('duel_character_assist').staticPrefix).toEqual(['a', 'Domain rules:', 'b']);
});

test("only a template's sections are sent, and the budget says whose they are", () => {
  const payload = buildAiPromptPayload('duel_character_assist', {
    mode: 'x',
    description: '雨',
    allowedRanks: ['B'],
  });
  // `mode` is no section of this template, so it is not sent.
  expect(payload.input[1].content.dynamicContext).toEqual({ description: '雨', allowedRanks: ['B'] });
  expect(payload).toMatchObject({
    max_output_tokens: 8000,
    response_format: { type: 'json_object' },
    prompt_cache_key: 'vesk-wheel-v2:duel_character_assist',
    metadata: { maxPromptTokens: 24_000, budget: { userTokens: 10, contractTokens: 11 } },
  });
  // An output limit of 10 is raised to the floor of 64, but a temperature of 0 is a real choice
  // and must not be taken for a missing one.
  const unknown = buildAiPromptPayload('constructor', {}, { maxOutputTokens: 10, temperature: 0 });
  expect(unknown).toMatchObject({
    max_output_tokens: 64,
    temperature: 0,
    metadata: { responseFormat: 'text' },
  });
  // An unknown type falls back to the battle narration.
  expect(unknown.input[1].content.templateLabel).toBe('战斗叙事');
});

test('lists are cut before texts, and nothing within the budget', () => {
  const whole = {
    roundEvents: numbers(400),
    battles: numbers(25).map(() => ({})),
    raw: 1,
    deep: [{ note: 'x'.repeat(2401) }],
  };
  const trim = (maxPromptTokens: number) => trimAiContextToBudget(whole, { maxPromptTokens });
  // Measured under a roomy budget and then used as the budget itself, to show that a context of
  // exactly the allowed size is left whole.
  const size = trim(9000).metadata.estimatedPromptTokens;
  expect(trim(size)).toMatchObject({ context: whole, metadata: { trimmed: false } });
  const { context, metadata } = trim(500);
  // The steps come in a fixed order, and the long text is touched only after the lists and `raw`.
  expect(metadata.trimSteps).toEqual([
    'trimmed roundEvents to 12',
    'trimmed battles to 20',
    'removed raw',
    'trimmed text field note',
  ]);
  // The latest events are the ones kept, 389 to 400. The text of 2401 characters keeps 2200 and
  // gets a mark.
  expect(context).toMatchObject({
    roundEvents: numbers(400).slice(-12),
    deep: [{ note: `${'x'.repeat(2200)}\n[trimmed]` }],
  });
  // Trimming works on a copy; the caller's list still has all its events.
  expect(whole.roundEvents).toHaveLength(400);
  // With 1500 tokens, cutting the events is enough, so the long text stays as it was.
  const listsOnly = trimAiContextToBudget({ ...whole, battles: [] }, { maxPromptTokens: 1500 });
  expect(listsOnly.context.deep).toEqual(whole.deep);
});

// Without turning points there is still one paragraph. Of seven, the first five and the last are
// told, so 6 is missing.
test.each([
  [0, 1, []],
  [1, 2, [1]],
  [2, 3, [1, 2]],
  [7, 4, [1, 2, 3, 4, 5, 7]],
])('a local story of %i turning points', (count, paragraphs, told) => {
  const turningPoints = numbers(count).map((number) => ({ title: `${number}` }));
  const story = buildLocalLifeNarrativeFallback({ storyFacts: { turningPoints } });
  expect(story.split('\n\n')).toHaveLength(paragraphs);
  // Finds single digits, which works because the titles go no higher than 7 and the story has no
  // digits of its own.
  expect([...(story.match(/\d/g) ?? [])].map(Number)).toEqual(told);
});

test('exported settings hold no key', () => {
  // The key sits in a header and in a nested object. Both are removed, and what surrounds them
  // stays.
  const settings = { model: 'm', headers: { authorization: 'k', Accept: 'a' }, provider: { apiKey: 'k' } };
  expect(sanitizeAiSettingsForExport(settings)).toEqual({
    model: 'm',
    headers: { Accept: 'a' },
    provider: {},
  });
});

test('texts are cut between characters', () => {
  // 14 bytes hold four characters of three bytes and not a part of the fifth. The emoji needs four
  // bytes, so after "ab" it does not fit into 5.
  expect([trimUtf8Bytes('一二三四五', 14), trimUtf8Bytes('ab😀', 5)]).toEqual(['一二三四', 'ab']);
  // 1 + 2 + 3 + 4, and 3 more for the lone surrogate, which is encoded as the replacement
  // character.
  expect(utf8ByteLength('aé中😀\ud800')).toBe(13);
});

test('a played duel is told whole within its budget, and can be told without a model', () => {
  loadShippedDuel();
  const { battle } = playOut(prepareMatches(ANY_MATCH)(0));
  const request = buildDuelBattleAssistPayload(battle, []);
  expect(buildAiPromptPayload('battle_narration', request).metadata.trimmed).toBe(false);
  // At least one action must report damage, so the request is not merely small because it tells
  // nothing.
  expect(request.handActions.some(({ delta }) => delta.damageApplied)).toBe(true);
  expect(buildLocalAiFallbackText('battle_narration', request)).toContain(
    `${battle.left.name} 与 ${battle.right.name}`,
  );
});

test('documents that are fetched are registered together or not at all', async () => {
  const load = (templatesText: string) =>
    loadPromptAssets({
      version: '1 2',
      // Only the exact address of the rules, with the space in the version encoded, gets the
      // rules. Every other request gets the text under test.
      fetchImpl: async (url) =>
        new Response(
          url === './data/ai-provider-rules-v0.1-candidate.json?v=1%202'
            ? '{"temperature":1}'
            : templatesText,
        ),
    });
  // The rules arrive sound but the other text is no JSON. The temperature therefore has to stay at
  // 0.4, as the fetched rules may not be registered on their own.
  await expect(load('<html>')).rejects.toThrow();
  expect(buildAiPromptPayload('ai_assist', {}).temperature).toBe(0.4);
  await load('{"templates":{"ai_assist":{"label":"取来的","note":"x"}}}');
  expect(buildAiPromptPayload('ai_assist', {}).temperature).toBe(1);
  expect(getPromptTemplate('ai_assist')).toMatchObject({ label: '取来的', note: 'x' });
});
