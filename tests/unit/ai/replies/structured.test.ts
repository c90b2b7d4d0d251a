/*
 * Pins how one JSON object is dug out of whatever a provider sends back. The first table lists
 * replies that all yield the same object, with the place where it was found and the repairs it
 * took. The second lists replies that are turned down and the reason code for each. The remaining
 * tests settle which of several objects is taken, what a repair must not touch and how long a
 * search may last.
 */
import { expect, test } from 'vitest';
import {
  parseStructuredAiResponseDetailed as parse,
  parseStructuredAiResponse,
} from '../../../../game/ai/replies/structured.ts';

/**
 * The two values differ on purpose: finding 1 shows that the arguments of the tool call go before
 * the content.
 */
const withCall = { content: '{"a":2}', tool_calls: [{ function: { arguments: '{"a":1}' } }] };

// The text parts of the last case may be objects or bare strings, and they are joined without
// anything between them: `{"a"` and `:1}` make one object.
test.each([
  ['bare', { text: '\ufeff{"a":1}' }, 'top-level-text:raw', []],
  ['fenced in prose', { text: '好的。\n```JSON\n{"a":1}\n```\n请查收。' }, 'top-level-text:fence', []],
  ['after a stray brace', '} 如下 {"a":1}', 'string:balanced-0', []],
  ['with a trailing comma', { text: '{"a":1, }' }, 'top-level-text:raw', ['removed-trailing-commas']],
  ['encoded twice', { text: JSON.stringify('{"a":1}') }, 'top-level-text:raw', ['decoded-double-json']],
  ['in a tool call', { choices: [{ message: withCall }] }, 'tool-call-0:raw', []],
  [
    'nested, in parts',
    { response: { choices: [{ text: [{ text: '{"a"' }, ':1}'] }] } },
    'nested-choice-0:raw',
    [],
  ],
])('an object is found %s', (_how, reply, selectedKind, repairs) => {
  const status = repairs.length > 0 ? 'repaired' : 'parsed';
  expect(parse(reply)).toMatchObject({
    ok: true,
    value: { a: 1 },
    diagnostics: { selectedKind, repairs, status },
  });
});

// A finish reason outweighs the text: `{"a":1}` is complete, yet with the reason "length" it
// counts as truncated. So does a complete object followed by one that breaks off. The trailing
// comma repaired above is a plain failure once repairs are switched off.
test.each([
  ['empty-provider-content', { text: ' ' }, {}],
  ['empty-provider-content', null, {}],
  ['invalid-structured-json', { text: '[1]' }, {}],
  ['invalid-structured-json', { text: 'word" {"a":1}' }, {}],
  ['invalid-structured-json', { text: '{"a":1,}' }, { allowRepair: false }],
  ['structured-output-truncated', { text: '{"a":1} {"b":' }, {}],
  ['structured-output-truncated', { text: '{"a":1}', choices: [{ finish_reason: 'length' }] }, {}],
  ['structured-schema-mismatch', { text: '{"schema":"B"}' }, { expectedSchema: 'A' }],
  ['provider-content-filter', { text: '{"a":1', finishReason: 'content_filter' }, {}],
])('%s: %j', (reasonCode, reply, options) => {
  expect(parse(reply, options)).toMatchObject({ ok: false, diagnostics: { reasonCode, status: 'rejected' } });
  expect(parseStructuredAiResponse(reply, options).structuredParseError).toBe(reasonCode);
});

test('of several objects the expected one wins, then the one with a suggestion', () => {
  const text = '{"a":1} {"suggestion":{}} {"schema":"A"}';
  expect(parse({ text }).value).toEqual({ suggestion: {} });
  expect(parse({ text }, { expectedSchema: 'A' }).value).toEqual({ schema: 'A' });
  // A reply that carries `analysis` at its top is itself taken as the answer, before the JSON in
  // its text.
  expect(parse({ analysis: 'x', text: '{"a":1}' }).diagnostics.selectedKind).toBe('direct-object');
});

test('braces, commas and quotes inside a string are left alone', () => {
  // The comma before the brace within the string has to survive, while the two outside it, after 1
  // and after the list, are removed.
  expect(parse('看：{"a":"\\"{,}","b":[1,],}').value).toEqual({ a: '"{,}', b: [1] });
});

test('a model that opens a fence and then writes only blanks does not hold the page up', () => {
  // The result matters less than the time. A pattern that scans the blanks again from every
  // position would need steps in the order of 300 000 squared.
  expect(parse({ text: `\`\`\`json${' '.repeat(300_000)}` }).ok).toBe(false);
});
