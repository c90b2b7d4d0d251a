// Where the words stand in a provider's reply. Every kind of endpoint puts them somewhere else.
import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';

export const parseProviderText = (reply: unknown): string => withoutThoughts(textOf(reply));

const BEGIN_OF_THOUGHTS = /[<[]th(?:ink|inking|ought)\s*[>\]]/.source;
const END_OF_THOUGHTS = /[<[]\/th(?:ink|inking|ought)\s*[>\]]/.source;
const THOUGHTS = new RegExp(`${BEGIN_OF_THOUGHTS}[^]*?(?:${END_OF_THOUGHTS}|$)`, 'gi');
const UNTIL_THEIR_END = new RegExp(`^[^]*${END_OF_THOUGHTS}`, 'i');

/**
 * Local models write their thoughts into the text, drafts of the answer among them, and each marks them in its own way.
 * Some servers swallow the first mark, and a reply that was cut may have no last one.
 */
export const withoutThoughts = (text: string): string =>
  text.replace(THOUGHTS, '').replace(UNTIL_THEIR_END, '');

function textOf(reply: unknown): string {
  if (typeof reply === 'string') return reply;
  if (!isRecord(reply)) return '';
  const plain = [reply.text, reply.markdown, reply.output_text].find((text) => typeof text === 'string');
  if (plain !== undefined) return plain;
  if (Array.isArray(reply.choices)) return reply.choices.map(textOfChoice).join('');
  if (Array.isArray(reply.output))
    return reply.output
      .map(recordOf)
      .map((item) => flattenProviderContent(item.content ?? item.text))
      .join('');
  return isRecord(reply.response) ? textOf(reply.response) : '';
}

/** Content comes as a text, a part, or a list of parts. */
export function flattenProviderContent(content: unknown): string {
  if (typeof content === 'string') return content;
  if (Array.isArray(content)) return content.map(flattenProviderContent).join('');
  return isRecord(content)
    ? flattenProviderContent(content.text ?? content.content ?? content.output_text)
    : '';
}

export function textOfChoice(choice: unknown): string {
  const { message, text } = recordOf(choice);
  return flattenProviderContent(recordOf(message).content ?? text);
}

export function getAiResponseFinishReason(data: unknown): string {
  const reply = recordOf(data);
  return firstWords(
    reply.finishReason,
    reply.finish_reason,
    recordOf(reply.veskResponseMeta).finishReason,
    firstChoice(reply).finish_reason,
    firstChoice(reply.response).finish_reason,
  ).trim();
}

export function getAiResponseMessage(data: unknown): Readonly<JsonRecord> {
  const messages = [firstChoice(data).message, firstChoice(recordOf(data).response).message];
  return messages.find(isRecord) ?? {};
}

/** The first of the values that is a text with something in it. */
export function firstWords(...values: unknown[]): string {
  return values.find((value): value is string => typeof value === 'string' && value !== '') ?? '';
}

function firstChoice(reply: unknown): Readonly<JsonRecord> {
  return recordOf(listOf(recordOf(reply).choices)[0]);
}
