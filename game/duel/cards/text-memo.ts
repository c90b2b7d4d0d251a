// Words on cards and in profiles are searched by many rules and hardly ever change. The same text is read once,
// whichever copy of a record it stands in.

/** Answers for the text, working it out when the text is new. It forgets everything when it has grown too large. */
export type TextMemo<Answer> = (text: string, workOut: () => Answer) => Answer;

export function createTextMemo<Answer>(limit: number): TextMemo<Answer> {
  const answers = new Map<string, Answer>();
  return (text, workOut) => {
    const known = answers.get(text);
    if (known !== undefined) return known;
    if (answers.size >= limit) answers.clear();
    const answer = workOut();
    answers.set(text, answer);
    return answer;
  };
}
