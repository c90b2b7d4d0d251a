/*
 * Drives the AI settings panel through its form fields and checks what the page reports and what
 * lands in the two web storages. Most tests begin with useOwnEndpoint, act through change or a
 * click, and read the outcome with page.getAiProviderSettings, keys or answers. Storage is the
 * shared state: writing to it directly plays the part of another tab, and reload makes the panel
 * read it again. The last tests leave the panel for victory credits, the credit store and the
 * request builder that is looked up by name.
 */
import { expect, test, vi } from 'vitest';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { lookUp } from '../../../../game/registry/namespaces.ts';
import { refuses, says } from '../../../scripted-endpoint.ts';
import { change, field, OWN_KEY, openAiPage, page, theirs, useOwnEndpoint } from './ai-page.ts';

openAiPage();

/**
 * The session copy comes first and the device copy second. getItem gives null for an absent entry,
 * so [OWN_KEY, null] means that the key lives in this session alone.
 */
const keys = () => [
  sessionStorage.getItem('vesk-ai-byok-key-session-v1'),
  localStorage.getItem('vesk-ai-byok-key-local-v1'),
];

test("a visit to default mode leaves the player's address and model his own", () => {
  useOwnEndpoint();
  // The round ends on 'custom', so the settings read below are the player's own again after
  // passing through both other modes.
  for (const mode of ['default', 'off', 'custom']) change('aiProviderMode', mode);
  expect(page.getAiProviderSettings()).toMatchObject({
    baseUrl: theirs.baseUrl,
    model: 'own-model',
    apiKey: OWN_KEY,
  });
  expect(localStorage.getItem('vesk-ai-base-url-v1')).toBe(theirs.baseUrl);
});

test('the saved key follows its box, and never stands in its field', () => {
  useOwnEndpoint();
  // The field shows a row of bullets in place of the key, while the real key sits in the session
  // slot.
  expect([field('aiByokKeyInput').value, ...keys()]).toEqual(['••••••••••••', OWN_KEY, null]);
  change('aiByokPersistLocal', true);
  expect(keys()).toEqual([null, OWN_KEY]);
  change('aiByokPersistLocal', false);
  expect(keys()).toEqual([OWN_KEY, null]);
  // The pasted text follows the mask and is wrapped in a zero-width space and an ideographic one;
  // only 'pasted' may be stored. A plain trim would drop the ideographic space but keep the
  // zero-width one.
  change('aiByokKeyInput', '••••••••••••\u200bpasted\u3000');
  expect(keys()).toEqual(['pasted', null]);
  field('clearAiAllSettingsBtn').click();
  // Both storages must be completely empty, so clearing may not write anything back, not even the
  // mode to which the select returns.
  expect([localStorage.length, sessionStorage.length, field('aiProviderMode').value]).toEqual([
    0,
    0,
    'default',
  ]);
});

// The two rows put the key in different storages before it is cleared, since each slot has to be
// emptied.
test.each([false, true])('a key that is cleared is nowhere any more (kept on the device: %s)', (isKept) => {
  useOwnEndpoint();
  change('aiByokPersistLocal', isKept);
  field('clearAiKeyBtn').click();
  expect([page.getAiProviderSettings().apiKey, ...keys()]).toEqual(['', null, null]);
});

/**
 * Initializes the panel anew without touching either storage, which is what loading the page again
 * amounts to here.
 */
const reload = () => page.aiService.initializeAiNarrativePanel();

/** As another tab does. */
const storeElsewhere = (name: string, value: string) => localStorage.setItem(`vesk-ai-${name}-v1`, value);

// Neither act concerns the endpoint. The panel is not told of the entries written behind its back,
// so an act that saved the whole form would put the old address and model over the new ones.
test.each([
  ['mode', () => change('aiProviderMode', 'custom')],
  ['token limit', () => change('aiOutputTokenInput', '900')],
])("a change of the %s leaves another tab's later endpoint, and its key on the device", (_, act) => {
  useOwnEndpoint();
  // The player's own key goes first; one that stayed in the session would take precedence over the
  // other tab's, as the next test shows.
  field('clearAiKeyBtn').click();
  storeElsewhere('base-url', 'https://new.example/v1');
  storeElsewhere('model', 'new-model');
  storeElsewhere('byok-persist-local', 'yes');
  storeElsewhere('byok-key-local', 'new.key');
  act();
  reload();
  const endpoint = { baseUrl: 'https://new.example/v1', model: 'new-model', apiKey: 'new.key' };
  expect(page.getAiProviderSettings()).toMatchObject({ ...endpoint, byokPersistLocal: true });
  expect(keys()).toEqual([null, 'new.key']);
});

test("a key of this session stays in it, and another tab's on the device", () => {
  useOwnEndpoint();
  // The stored choice now says that keys are kept on the device, but this session's key was not
  // saved under that choice. It must neither move there nor replace 'new.key'.
  storeElsewhere('byok-persist-local', 'yes');
  storeElsewhere('byok-key-local', 'new.key');
  for (const mode of ['off', 'custom']) change('aiProviderMode', mode);
  reload();
  change('aiModelInput', 'other');
  expect(keys()).toEqual([OWN_KEY, 'new.key']);
});

const OTHER_ADDRESS = 'https://other.example/v1';
const [THEIR_ADDRESS, THEIR_KEY] = ['https://new.example/v1', 'new.key'];

/**
 * Closing a browser ends sessionStorage and keeps localStorage, so only what was put on the device
 * is left after this.
 */
const reopenBrowser = () => {
  sessionStorage.clear();
  reload();
};
const keepKey = () => change('aiByokPersistLocal', true);
const clearKey = () => field('clearAiKeyBtn').click();
const changeAddress = () => change('aiBaseUrlInput', OTHER_ADDRESS);
const storeTheirAddress = () => storeElsewhere('base-url', THEIR_ADDRESS);
const storeTheirs = () => {
  storeTheirAddress();
  storeElsewhere('byok-key-local', THEIR_KEY);
};

// The acts of a row run in order, and 'own' stands for theirs.baseUrl. The third and fourth rows
// differ only in their last act: a reload keeps the session and gives OTHER_ADDRESS with OWN_KEY,
// while a reopened browser gives THEIR_ADDRESS with THEIR_KEY. The changed address must therefore
// live with the session's key and leave the device's pair alone. The last row stores the other
// tab's pair again after clearKey, because clearing leaves the player's address behind, as the
// next test shows.
test.each<[string, acts: (() => void)[], address: string, key: string]>([
  ['of the session, after a reload', [storeTheirs, reload], 'own', OWN_KEY],
  ['that is put on the device', [storeTheirAddress, keepKey, reopenBrowser], 'own', OWN_KEY],
  ['of the session, to which he changes', [storeTheirs, changeAddress, reload], OTHER_ADDRESS, OWN_KEY],
  ['of another tab, while he does so', [storeTheirs, changeAddress, reopenBrowser], THEIR_ADDRESS, THEIR_KEY],
  [
    'of another tab, when he has done so and cleared his',
    [storeTheirs, changeAddress, clearKey, storeTheirs, () => change('aiOutputTokenInput', '900'), reload],
    THEIR_ADDRESS,
    THEIR_KEY,
  ],
])('the address of a key %s, stays with it', (_, acts, address, apiKey) => {
  useOwnEndpoint();
  for (const act of acts) act();
  const baseUrl = address === 'own' ? theirs.baseUrl : address;
  expect(page.getAiProviderSettings()).toMatchObject({ baseUrl, apiKey });
});

test('clearing the key leaves its address', () => {
  useOwnEndpoint();
  // The other tab's address is stored before the key is cleared, yet the player's own one has to
  // come back after the reload.
  storeTheirAddress();
  clearKey();
  reload();
  expect(page.getAiProviderSettings()).toMatchObject({ baseUrl: theirs.baseUrl, apiKey: '' });
});

/**
 * The answer beside the settings comes first, the general status line second; tests that look at
 * index 0 mean the former.
 */
const answers = () => ['aiSettingsAnswer', 'aiNarrativeStatus'].map((id) => field(id).textContent);
const bothSay = (words: string) => [expect.stringContaining(words), expect.stringContaining(words)];

// isOver marks what makes a connection a different one: address, model or key, an emptied model
// included. The token limit and the place where the key is kept do not touch it, so the success
// message stays.
test.each<[field: string, value: string | boolean, isOver: boolean]>([
  ['aiBaseUrlInput', 'https://elsewhere.example/v1', true],
  ['aiModelInput', 'other', true],
  ['aiModelInput', '', true],
  ['aiByokKeyInput', 'another', true],
  ['aiOutputTokenInput', '900', false],
  ['aiByokPersistLocal', true, false],
])('a passed test is no longer said of another connection (%s: %s)', async (changed, value, isOver) => {
  useOwnEndpoint();
  await page.testAiProviderConnection();
  expect(answers()).toEqual(bothSay('连接测试通过'));
  change(changed, value);
  // When the result is outdated, the answer is emptied, but the status line falls back to naming
  // the custom mode.
  expect(answers()).toEqual(
    isOver ? ['', expect.stringContaining('当前为自定义模式')] : bothSay('连接测试通过'),
  );
});

test('a test that ends after its connection was changed says nothing', async () => {
  useOwnEndpoint();
  let letGo = (): void => {};
  // A promise runs its executor at once, so letGo is already the real resolver when the test calls
  // it.
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  theirs.answerPings(async (...asked) => {
    await held;
    return says('OK')(...asked);
  });
  // Not awaited yet: the reply hangs on held, so the model changes while the test is still under
  // way. Awaiting here would never end, since letGo is called only afterwards.
  const test = page.testAiProviderConnection();
  change('aiModelInput', 'other');
  letGo();
  await test;
  expect(answers()[0]).toBe('');
});

test('why a test has failed can be read while it is mended', async () => {
  useOwnEndpoint();
  theirs.answerPings(refuses(404, 'Ask for small or large.'));
  await page.testAiProviderConnection();
  // Unlike a success, a failure outlives a change of model, because its words tell the player what
  // to enter.
  change('aiModelInput', 'small');
  expect(answers()).toEqual(bothSay('Ask for small or large.'));
});

test('that the key was cleared is said until there is one again', () => {
  useOwnEndpoint();
  field('clearAiKeyBtn').click();
  // A change of model does not remove the notice; only the new key below does.
  change('aiModelInput', 'other');
  expect(answers()).toEqual(bothSay('已清除本机保存的 API Key'));
  change('aiByokKeyInput', OWN_KEY);
  expect(answers()[0]).toBe('');
});

test('a panel that is not filled yet saves nothing over what is stored', () => {
  useOwnEndpoint();
  // A disabled mode select is the sign that the panel is not filled. Its empty fields mean nothing
  // then and must not be saved.
  field('aiProviderMode').disabled = true;
  change('aiModelInput', '');
  expect(localStorage.getItem('vesk-ai-model-v1')).toBe('own-model');
});

test('stored settings hold before the panel is filled; only the server lets a template talk longer', () => {
  field('aiProviderMode').disabled = true;
  localStorage.setItem('vesk-ai-provider-mode-v1', 'openai_byok_direct');
  localStorage.setItem('vesk-ai-output-tokens-v1', '9000');
  const forCharacter = () => page.getAiProviderSettingsForTemplate('duel_character_assist');
  // The stored mode 'openai_byok_direct' counts as custom, and the stored 9000 tokens are cut to
  // 4000. Through the server the same template gets 8000 below.
  expect(forCharacter()).toMatchObject({ aiMode: 'custom', maxOutputTokens: 4000 });
  // A mode that is not known falls back to the server, where the stored choice 'pro' decides the
  // model.
  localStorage.setItem('vesk-ai-provider-mode-v1', 'unheard-of');
  localStorage.setItem('vesk-ai-credit-model-choice-v1', 'pro');
  expect(forCharacter()).toMatchObject({
    model: 'deepseek-v4-pro',
    maxOutputTokens: 8000,
    serverProxy: true,
  });
});

test('only victories against the CPU and in the night earn credits', async () => {
  const won = { mode: 'solo', winnerSide: 'left', activityContext: null };
  // Each row is laid over won, so {} is a plain victory. The rows without credits stand first,
  // while there is no status from a credited victory yet.
  const ends: [object, number | undefined][] = [
    [{ winnerSide: 'draw' }, undefined],
    [{ mode: 'online' }, undefined],
    [{ karveltGauntlet: {} }, undefined],
    [{}, 15],
    [{ activityContext: { type: 'velin' } }, 27],
  ];
  for (const [place, [end, credits]] of ends.entries()) {
    // Each battle gets an id of its own, so that no row is taken for a repeat of an earlier one.
    await page.reportVictory({ ...won, battleId: ` duel-${place} `, ...end } as DuelBattle);
    expect(page.getAiCreditsStatus()?.credits).toBe(credits);
  }
});

test('a store that sells shows its tiers as text and follows a claim until it is credited', async () => {
  vi.useFakeTimers();
  const credited = { status: 'credited', paidAmountFen: 1200, credits: 25, orderNo: '999123456' };
  // One reply for each fetch, in order: the tiers, the claim, two looks at its progress, and the
  // new balance.
  const replies = [
    { tiers: [{ paidAmountFen: 1200, credits: 25, collectionItem: '<b>奶茶</b>' }] },
    { status: 'pending', claimId: 'a/1' },
    { claim: { status: 'collector_unavailable' } },
    { claim: credited },
    { credits: 35 },
  ];
  const asked = vi.fn(async (_address: string) => Response.json(replies.shift()));
  vi.stubGlobal('fetch', asked);
  const store = page.AiCreditsModule.showCreditStore();
  const claim = (orderNo: string) => {
    Object.assign(store.querySelector('input') ?? {}, { value: orderNo });
    store.querySelector<HTMLElement>('[data-claims]')?.click();
  };
  const shows = (text: string) => vi.waitFor(() => expect(store.textContent).toContain(text));
  // Had the item's name been parsed as HTML, the text would lack its tags; finding them shows that
  // it was inserted as text. 1200 fen appear as ¥12.00.
  await shows('¥12.00 25 AI 积分<b>奶茶</b>');
  // One digit short, so it is refused before any request; otherwise it would use up the reply
  // meant for the real claim.
  claim('1'.repeat(31));
  await shows('请粘贴完整的32位');
  claim('1'.repeat(32));
  await shows('订单不会丢失');
  await vi.advanceTimersByTimeAsync(2000);
  await shows('验证成功：¥12.00 已到账 25 积分（订单尾号 123456）。');
  // Another minute brings no sixth request: the polling ends once the claim is credited.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked).toHaveBeenCalledTimes(5);
  // The slash in the claim id 'a/1' has to be escaped, or it would split the path.
  expect(asked.mock.calls[3]?.[0]).toMatch(/collection-claims\/a%2F1$/);
});

const own = { aiMode: 'custom', apiKey: 'k', baseUrl: 'http://a/v1/', model: 'm' };

// A string in the last column is the expected refusal; an object holds what differs from the
// default payload. Limits are brought into range, 20 tokens to 64 and temperature 3 to 2. Of the
// three inputs in the last row only the one with content becomes a message, its number 7 turned
// into text.
test.each<[string, unknown, unknown, string | object]>([
  ['nothing', undefined, undefined, 'API key is required for BYOK direct mode.'],
  ['no model', { ...own, model: undefined }, {}, 'Custom AI model is required.'],
  ['no payload', own, undefined, {}],
  ['odd limits', { ...own, maxOutputTokens: 20, temperature: 3 }, {}, { max_tokens: 64, temperature: 2 }],
  [
    'another format',
    own,
    { max_output_tokens: 900, response_format: { type: 'text' }, input: [{ content: 7 }, {}, 'x'] },
    { max_tokens: 900, messages: [{ role: 'user', content: '7' }] },
  ],
])(
  'a foreign caller who gives %s gets defaults, or is refused in words',
  (_what, settings, payload, told) => {
    const build = () => lookUp('VeskAiPromptBuilder')?.buildAiProviderRequest(settings, payload).payload;
    if (typeof told === 'string') expect(build).toThrow(told);
    else expect(build()).toEqual({ model: 'm', messages: [], max_tokens: 8000, temperature: 0.4, ...told });
  },
);

test('rules may lack their fields, and what a caller receives is his own', () => {
  const builder = lookUp('VeskAiPromptBuilder');
  expect(builder?.getActiveAiProvider({ aiMode: 'custom' }, {}).providerId).toBe('openai_compatible');
  // The list is altered and then fetched again; if the builder lent out its own array, both would
  // be the same and the comparison would fail.
  const changed = builder?.getPromptTemplate('ai_assist').staticPrefix;
  changed?.push('');
  expect(builder?.getPromptTemplate('ai_assist').staticPrefix).not.toEqual(changed);
});
