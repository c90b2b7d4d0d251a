// Strength, grade and synergy are asked for once per option of a wheel, and nothing about the life changes
// while a wheel is weighed. Inside `whileRunStandsStill` every such question is worked out a single time.

let answers: Map<() => unknown, unknown> | null = null;

/** Runs work that reads the run's answers, flags and documents but writes none of them. */
export function whileRunStandsStill<Result>(work: () => Result): Result {
  if (answers) return work();
  answers = new Map();
  try {
    return work();
  } finally {
    answers = null;
  }
}

/** The same question, remembered while the run stands still. Its answer is shared: never change it. */
export function onceWhileStill<Answer>(question: () => Answer): () => Answer {
  return () => {
    if (!answers) return question();
    if (!answers.has(question)) answers.set(question, question());
    return answers.get(question) as Answer;
  };
}

/** For the few places that must write a flag in between: what was remembered no longer counts. */
export function runHasChanged(): void {
  answers?.clear();
}
