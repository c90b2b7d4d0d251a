// Everything a life asks of the world around it. Unconnected, the ports answer at once and show nothing, so a
// life runs without a page; the page connects its own, and a simulation hands in its seed and its clock.
import type { Random } from '../base/random.ts';
import type { WheelDrawResult } from './result-types.ts';
import type { WheelTask } from './types.ts';

/** What a draw already knows when its options are weighted: the techniques picked earlier in the same draw. */
export interface DrawContext {
  selectedAdvancedTechniques?: readonly string[];
}

/** A result as the page shows it. */
export interface ResultCard {
  heading: string;
  text: string;
  note: string;
  /** What a multiple draw has brought so far. */
  drawnTexts: readonly string[];
  /** How many of its draws are still to come. */
  drawsToCome: number;
  /** The drawn options on the wheel. */
  selectedIndexes: readonly number[];
  /** What is read aloud. */
  speech: string;
}

/** The answer of a service that may refuse. `skipped` means that it had nothing to decide. */
export interface Permission {
  ok: boolean;
  skipped?: boolean;
  message?: string;
}

export interface DrawCycleRequest {
  reason: 'first-draw' | 'first-choice' | 'grade-confirm' | 'auto-grade';
  taskNodeId: string;
  taskTitle: string;
}

export interface WheelPagePorts {
  renderAll(): void;
  /** For work that may wait until the player sees what was rendered. */
  onceShown(work: () => void): void;
  /** Between the picks of a multiple draw: the wheel as its options weigh now, without a result. */
  renderWheel(task: WheelTask, context: DrawContext): void;
  spinWheel(selectedIndex: number, durationMs: number, context: DrawContext): void;
  /** Marks the drawn options, fills the result card and reads it aloud. */
  showResultCard(card: ResultCard): void;
  stopResultSpeech(): void;
  /** The prepared tone generator, or nothing while sound is off. */
  primeWheelAudio(): Promise<unknown>;
  playSpinSound(durationMs: number, audio: unknown): void;
  /** The draw button rests under this text until the page is rendered again. */
  holdDrawButton(text: string): void;
  /** No other choice can be made; the chosen one is marked. */
  holdChoices(chosenIndex: number): void;
  /** Freezes play mode and free action for the draw with this token. */
  beginSpinModeSnapshot(token: number): void;
  clearSpinModeSnapshot(): void;
  syncPlayMode(): void;
  syncStrengthDistributionMode(): void;
  hideExportBox(): void;
  alert(message: string): void;
  /** Whether the player writes a strategy before the result counts. */
  shouldWaitForAiFreeStrategy(task: WheelTask, result: WheelDrawResult | null): boolean;
  /** The panel accepts the result later, under the same token. */
  openAiFreeStrategy(task: WheelTask, result: WheelDrawResult | null, token: number): void;
  /** The option forced in the debug view, as the text of its index; empty for none. */
  readForcedOption(): string;
  clearForcedOption(): void;
}

export interface WheelTimingPorts {
  /** Resolves after that time. */
  wait(milliseconds: number): Promise<void>;
  preDelayMs(): number;
  /** 0 while the wheel's animation is off. */
  spinDurationMs(): number;
  resultHoldMs(): number;
  choiceDelayMs(): number;
}

export interface CompetitionPorts {
  /** Whether a competition card is logged in that still lacks characters. */
  isRosterOpen(): boolean;
  /** Shows its own message when it refuses. */
  ensureDrawQuota(): boolean;
  ensureDrawCycle(request: DrawCycleRequest): Promise<Permission>;
  /** Shows its own message when it refuses. `skipped` when there is nowhere to store a character. */
  storeCurrentResult(): Promise<Permission>;
  /** Reports the stored character and starts the life of the next one. */
  finishStoredResult(): Promise<void>;
  /** Whether the run was started for the card and slot of now. */
  isDraftFresh(): boolean;
  /** Undefined without a draft guard. */
  restartDraftForCurrentSlot(options?: { force?: boolean }): unknown;
  validateDraftForStore(): { ok: boolean; key?: string; slot?: number; message?: string };
}

/** Where the life is kept between two visits. */
export interface DraftStorage {
  read(): string | null;
  /** Whether the text was kept. */
  write(text: string): boolean;
  remove(): void;
}

/** How far a life has come. */
export interface LifeProgress {
  answers: number;
  last: string;
}

export interface LifeWheelPorts {
  random: Random;
  /** Milliseconds since 1970. */
  now: () => number;
  page: WheelPagePorts;
  timing: WheelTimingPorts;
  competition: CompetitionPorts;
  /** Null where nothing can be kept. */
  draftStorage: DraftStorage | null;
  /** The life could not be written down, or the one that was written down cannot be read. */
  tellOfDraft: (trouble: 'life-unsaved' | 'life-damaged') => void;
  /** Another tab has gone on with a life of its own, and there is room for one. Null leaves it open. */
  askWhichLifeStays: (here: LifeProgress, there: LifeProgress) => Promise<'here' | 'there' | null>;
  recordDiagnostic: (kind: string, detail: Readonly<Record<string, unknown>>) => void;
  countUsage: (counter: string) => void;
  /** For developers: something in the data does not fit. */
  warn: (message: string) => void;
  /** Whether records keep the audit of their draw. Whoever lives thousands of lives can do without. */
  keepsAudits: boolean;
}

const nothing = (): void => {};

export const lifeWheelPorts: LifeWheelPorts = {
  random: Math.random,
  now: Date.now,
  page: {
    renderAll: nothing,
    onceShown: (work) => work(),
    renderWheel: nothing,
    spinWheel: nothing,
    showResultCard: nothing,
    stopResultSpeech: nothing,
    primeWheelAudio: async () => null,
    playSpinSound: nothing,
    holdDrawButton: nothing,
    holdChoices: nothing,
    beginSpinModeSnapshot: nothing,
    clearSpinModeSnapshot: nothing,
    syncPlayMode: nothing,
    syncStrengthDistributionMode: nothing,
    hideExportBox: nothing,
    alert: nothing,
    shouldWaitForAiFreeStrategy: () => false,
    openAiFreeStrategy: nothing,
    readForcedOption: () => '',
    clearForcedOption: nothing,
  },
  timing: {
    wait: async () => {},
    preDelayMs: () => 0,
    spinDurationMs: () => 0,
    resultHoldMs: () => 0,
    choiceDelayMs: () => 0,
  },
  competition: {
    isRosterOpen: () => false,
    ensureDrawQuota: () => true,
    ensureDrawCycle: async () => ({ ok: true }),
    storeCurrentResult: async () => ({ ok: false, skipped: true }),
    finishStoredResult: async () => {},
    isDraftFresh: () => true,
    restartDraftForCurrentSlot: nothing,
    validateDraftForStore: () => ({ ok: true }),
  },
  draftStorage: null,
  tellOfDraft: nothing,
  askWhichLifeStays: async () => 'here',
  recordDiagnostic: nothing,
  countUsage: nothing,
  warn: nothing,
  keepsAudits: true,
};

type PortGroup = 'page' | 'timing' | 'competition';

/** Connects what is given; everything else stays as it was. */
export function connectLifeWheel(
  ports: Partial<Omit<LifeWheelPorts, PortGroup>> & { [Group in PortGroup]?: Partial<LifeWheelPorts[Group]> },
): void {
  const { page, timing, competition, ...single } = ports;
  Object.assign(lifeWheelPorts, single);
  Object.assign(lifeWheelPorts.page, page);
  Object.assign(lifeWheelPorts.timing, timing);
  Object.assign(lifeWheelPorts.competition, competition);
}
