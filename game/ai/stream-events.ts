// The grammar of server-sent events, in which a model's reply arrives. The page reads it, and so does the proxy.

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
      rest += text;
      if (isWholeReply(rest)) return [];
      const blocks = rest.split(/\r?\n\r?\n/);
      rest = blocks.pop() ?? '';
      return blocks.flatMap(readEvent);
    },
    end: () => (isWholeReply(rest) ? [{ name: '', data: rest }] : readEvent(rest)),
  };
}

/** Some endpoints do not stream. What they send is one object, and blank lines part nothing in it. */
const isWholeReply = (text: string): boolean => /^\s*\{/.test(text);

function readEvent(block: string): StreamEvent[] {
  const lines = block.split(/\r?\n/);
  const valuesOf = (field: string): string[] =>
    lines.filter((line) => line.startsWith(field)).map((line) => line.slice(field.length).trimStart());
  const data = valuesOf('data:').join('\n').trim();
  return data ? [{ name: valuesOf('event:').at(-1)?.trim() ?? '', data }] : [];
}
