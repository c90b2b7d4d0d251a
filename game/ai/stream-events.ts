// The grammar of server-sent events, in which a model's reply arrives. The page reads it, and so does the proxy.
import { isRecord, parseJson } from '../base/json.ts';

export interface StreamEvent {
  /** Empty for an ordinary event. */
  name: string;
  data: string;
}

export interface EventSplitter {
  /** The events that this piece of text completes. Those without data are left out. */
  add(text: string): StreamEvent[];
  /** A last event may lack its closing blank line. */
  end(): StreamEvent[];
}

/** The data of the event that ends a reply. */
export const STREAM_DONE = '[DONE]';

export function createEventSplitter(): EventSplitter {
  let rest = '';
  return {
    add(text) {
      const blocks = (rest + text).split(/\r?\n\r?\n/);
      rest = blocks.pop() ?? '';
      return blocks.flatMap(readEvent);
    },
    end: () => readEvent(rest),
  };
}

function readEvent(block: string): StreamEvent[] {
  const lines = block.trim().split(/\r?\n/);
  const valuesOf = (field: string): string[] =>
    lines.filter((line) => line.startsWith(field)).map((line) => line.slice(field.length).trimStart());
  const name = valuesOf('event:').at(-1)?.trim() ?? '';
  // Not every proxy marks its chunks, or parts them with a blank line. A whole reply has no marks either.
  const data = lines[0]?.startsWith('{') ? lines : valuesOf('data:');
  const chunks = data.every(isChunk) ? data : [data.join('\n').trim()];
  return chunks.filter(Boolean).map((chunk) => ({ name, data: chunk }));
}

const isChunk = (line: string): boolean => line === STREAM_DONE || isRecord(parseJson(line));
