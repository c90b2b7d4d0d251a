// A streamed reply, put together from its chunks as if it had come whole. The page does it, and so does the proxy.
import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { firstWords, flattenProviderContent } from './reply-text.ts';

/**
 * The state that beginReply starts and addChunk changes in place. It has the shape of a whole
 * reply, so the readers of whole replies can take it as it stands, even halfway.
 */
export type StreamedReply = {
  id: string;
  model: string;
  choices: [
    { finish_reason: string; message: { role: 'assistant'; content: string; reasoning_content: string } },
  ];
  usage?: JsonRecord;
};

export const beginReply = (): StreamedReply => ({
  id: '',
  model: '',
  choices: [{ finish_reason: '', message: { role: 'assistant', content: '', reasoning_content: '' } }],
});

/**
 * Content and reasoning grow by each chunk: "Hel" and then "lo" give "Hello". Id, model and finish
 * reason are replaced instead, and a chunk that leaves them empty keeps the earlier word.
 */
export function addChunk(reply: StreamedReply, chunk: Readonly<JsonRecord>): void {
  const [kept] = reply.choices;
  const choice = recordOf(listOf(chunk.choices)[0]);
  const added = recordOf(choice.delta ?? choice.message);
  reply.id = firstWords(chunk.id, reply.id);
  reply.model = firstWords(chunk.model, reply.model);
  if (isRecord(chunk.usage)) reply.usage = chunk.usage;
  kept.message.content += flattenProviderContent(added.content ?? choice.text);
  kept.message.reasoning_content += flattenProviderContent(added.reasoning_content);
  kept.finish_reason = firstWords(choice.finish_reason, kept.finish_reason);
}
