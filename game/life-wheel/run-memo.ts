// Strength, grade and synergy are asked for once per option of a wheel, and nothing about the life changes
// while a wheel is weighed. Inside `whileRunStandsStill` every such question is worked out a single time.

/** Each stretch of standing still has a number of its own; 0 means that the run moves. */
let stretch = 0;
let latestStretch = 0;

/** Runs work that reads the run's answers, flags and documents but writes none of them. */
export function whileRunStandsStill<Result>(work: () => Result): Result {
  if (stretch > 0) return work();
  beginStretch();
  try {
    return work();
  } finally {
    stretch = 0;
  }
}

/** Runs work that writes them in the midst of a longer stretch; a new one begins after it. */
export function whileRunChanges<Result>(work: () => Result): Result {
  const stoodStill = stretch > 0;
  stretch = 0;
  try {
    return work();
  } finally {
    if (stoodStill) beginStretch();
  }
}

/** The same question, remembered while the run stands still. Its answer is shared: never change it. */
export function onceWhileStill<Answer>(question: () => Answer): () => Answer {
  let memory: { stretch: number; answer: Answer } | undefined;
  return () => {
    if (stretch === 0) return question();
    if (memory?.stretch !== stretch) memory = { stretch, answer: question() };
    return memory.answer;
  };
}

/** For the few places that must write a flag in between: what was remembered no longer counts. */
export function runHasChanged(): void {
  if (stretch > 0) beginStretch();
}

function beginStretch(): void {
  latestStretch += 1;
  stretch = latestStretch;
}
