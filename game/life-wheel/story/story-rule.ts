// Most story wheels are read alike: some flags are written whatever was answered, then the answer is searched
// for words in a fixed order. Such a wheel is declared as one rule; `storyRule` makes the setter of it.
import { state } from '../../state/state.ts';
import type { WheelStoryFlags } from '../../state/story-flags.ts';

/** Flags that take these values, a step of its own, or several of both in order. */
export type FlagChange = Partial<WheelStoryFlags> | ((answer: string) => void) | readonly FlagChange[];

/** Words of which the answer contains one, or a question about the whole answer. */
type Clue = string | readonly string[] | ((answer: string) => boolean);

type StoryCase = readonly [clue: Clue, change: FlagChange];

/** Flags that keep a text. */
export type TextFlag = {
  [Name in keyof WheelStoryFlags]-?: string extends WheelStoryFlags[Name] ? Name : never;
}[keyof WheelStoryFlags];

interface StoryRule {
  /** The flag that keeps the answer itself. */
  keep?: TextFlag;
  always?: FlagChange;
  /** Only the first case that fits counts. */
  first?: readonly StoryCase[];
  /** What happens when none of them fits. */
  otherwise?: FlagChange;
  /** Every case that fits counts. */
  each?: readonly StoryCase[];
}

export function storyRule({ keep, always = {}, first = [], otherwise = {}, each = [] }: StoryRule) {
  return (answer: string): void => {
    if (keep) state.flags[keep] = answer;
    apply(always, answer);
    const found = first.find(([clue]) => fits(clue, answer));
    apply(found ? found[1] : otherwise, answer);
    for (const [clue, change] of each) if (fits(clue, answer)) apply(change, answer);
  };
}

export function writeFlags(flags: Partial<WheelStoryFlags>): void {
  Object.assign(state.flags, flags);
}

function fits(clue: Clue, answer: string): boolean {
  if (typeof clue === 'function') return clue(answer);
  return typeof clue === 'string' ? answer.includes(clue) : clue.some((word) => answer.includes(word));
}

function apply(change: FlagChange, answer: string): void {
  if (typeof change === 'function') change(answer);
  else if (isList(change)) for (const step of change) apply(step, answer);
  else writeFlags(change);
}

function isList(change: FlagChange): change is readonly FlagChange[] {
  return Array.isArray(change);
}
