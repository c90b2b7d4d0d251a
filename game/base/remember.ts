// Answers that depend on nothing but their question are worked out once and remembered.

/** What follows from a record alone. The record must not change, and its answer is shared. */
export function oncePerRecord<Source extends object, Answer>(
  ask: (source: Source) => Answer,
): (source: Source) => Answer {
  const memory = new WeakMap<Source, { answer: Answer }>();
  return (source) => {
    let known = memory.get(source);
    if (!known) {
      known = { answer: ask(source) };
      memory.set(source, known);
    }
    return known.answer;
  };
}

/** What a document says about a text. Another document is asked anew. */
export function oncePerText<Answer>(
  ask: (text: string) => Answer,
  getDocument: () => unknown = () => null,
): (text: string) => Answer {
  let recall = createTextMemo<Answer>();
  let document: unknown;
  return (text) => {
    if (getDocument() !== document) {
      document = getDocument();
      recall = createTextMemo();
    }
    return recall(text, ask);
  };
}

/** Answers for the text, working it out when the text is new. */
export type TextMemo<Answer> = (text: string, workOut: (text: string) => Answer) => Answer;

/** The same text is read once, whichever copy of a record it stands in. At the limit everything is forgotten. */
export function createTextMemo<Answer>(limit = Number.POSITIVE_INFINITY): TextMemo<Answer> {
  const memory = new Map<string, { answer: Answer }>();
  return (text, workOut) => {
    let known = memory.get(text);
    if (!known) {
      if (memory.size >= limit) memory.clear();
      known = { answer: workOut(text) };
      memory.set(text, known);
    }
    return known.answer;
  };
}
