// What a course of the tutorial is: a place in the page, and a few steps that each point at one thing there.
import { deepFreeze } from '../base/json.ts';
import { clamp } from '../base/numbers.ts';
import { BATTLE_PAGES } from '../state/duel.ts';

/** The tabs that a course may lead to; the page has more. */
export const VALID_MAIN_TABS = [
  'run',
  'duel',
  'aiNarrative',
  'storyPlaza',
  'results',
  'changelog',
  'tree',
  'graph',
  'library',
  'creator',
  'notes',
] as const;

export const VALID_BATTLE_PAGES = BATTLE_PAGES;

export type TutorialMainTab = (typeof VALID_MAIN_TABS)[number];
export type TutorialBattlePage = (typeof VALID_BATTLE_PAGES)[number];

/** With neither of the two, the way leads to the settings of the whole page. */
export interface TutorialRoute {
  readonly mainTab?: TutorialMainTab;
  readonly battlePage?: TutorialBattlePage;
}

export interface TutorialStep {
  readonly id: string;
  readonly title: string;
  readonly body: string;
  /** The selector of what is ringed; empty where the step only explains. */
  readonly target: string;
  /** Takes the place of the course's route while the step is shown. */
  readonly action?: TutorialRoute & { readonly type: 'navigate' };
}

export interface TutorialAvailability {
  readonly requiresLogin?: boolean;
  readonly unavailableForCompetitionCard?: boolean;
  readonly debugOnly?: boolean;
}

export interface TutorialCourse {
  readonly id: string;
  readonly title: string;
  readonly summary: string;
  /** The heading under which the list shows it. */
  readonly group: string;
  readonly route: TutorialRoute;
  /** Raise it, and the course is offered again and no longer counts as completed. */
  readonly revision: number;
  readonly estimateMinutes: number;
  /** Only describes the occasion; the page has its own tables of when to offer what. */
  readonly trigger: { readonly type: string };
  readonly availability: TutorialAvailability;
  readonly steps: readonly [TutorialStep, ...TutorialStep[]];
}

type Draft<Whole, Needed extends keyof Whole> = Pick<Whole, Needed> & Partial<Whole>;

const MINUTES_PER_STEP = 0.7;

export function defineCourse(
  draft: Draft<TutorialCourse, 'id' | 'title' | 'summary' | 'group' | 'steps'>,
): TutorialCourse {
  return deepFreeze({
    route: {},
    trigger: { type: 'first-visit' },
    availability: {},
    ...draft,
    revision: draft.revision || 1,
    estimateMinutes: draft.estimateMinutes || Math.ceil(draft.steps.length * MINUTES_PER_STEP),
  });
}

/** The step that a stored index stands for: the course may have been shortened since, or the index damaged. */
export function stepAt(
  { steps }: TutorialCourse,
  storedIndex: number,
): { index: number; step: TutorialStep } {
  const index = clamp(Math.floor(storedIndex), 0, steps.length - 1);
  return { index, step: steps[index] ?? steps[0] };
}
