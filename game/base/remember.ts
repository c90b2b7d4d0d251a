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
  const memory = new Map<string, { answer: Answer }>();
  let document: unknown;
  return (text) => {
    if (getDocument() !== document) {
      document = getDocument();
      memory.clear();
    }
    let known = memory.get(text);
    if (!known) {
      known = { answer: ask(text) };
      memory.set(text, known);
    }
    return known.answer;
  };
}
