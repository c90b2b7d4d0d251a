// The player's free action in a life: what was written, how it was understood, and the bridge after it.
import type { AiFreeBiasKey } from '../../state/story-flags.ts';

/** How strongly later draws lean towards each of the ten tendencies, 0 to 6. */
export type AiFreeBias = Record<AiFreeBiasKey, number>;

export interface AiFreeTag {
  key: AiFreeBiasKey;
  label: string;
  amount: number;
}

export interface AiFreeUnderstanding extends AiFreeTag {
  reason?: string;
}

/** What the AI service adds to an influence. */
export interface AiFreeRemoteAnalysis {
  source?: 'remote' | 'local_fallback';
  provider?: string;
  model?: string;
  confidence?: string;
  systemUnderstanding?: readonly AiFreeUnderstanding[];
  futureInfluence?: readonly string[];
  /** Ideas for the bridge wheels that follow the action. */
  expansionHooks?: readonly string[];
  riskControl?: string;
  boundary?: string;
  rawSummary?: string;
  failures?: readonly string[];
  statuses?: readonly number[];
}

/** What a strategy text was understood to want. */
export interface ParsedAiFreeInfluence {
  text: string;
  tags: readonly AiFreeTag[];
  weightBias: Partial<AiFreeBias>;
  summary: string;
  remoteAnalysis?: AiFreeRemoteAnalysis;
}

/** An understood strategy together with the task and the drawn result that it follows. */
export interface AiFreeInfluence extends ParsedAiFreeInfluence {
  /** The drawn result, which no strategy changes. */
  anchorText: string;
  taskNodeId: string;
  taskTitle: string;
}

/** The explanation of one confirmed free action, kept for the life's story. */
export interface AiFreeAssistTrace {
  mode: 'AI自由辅助';
  legalMainResult: string;
  actionStrategy: string;
  summary: string;
  systemUnderstanding: readonly Required<AiFreeUnderstanding & { display: string }>[];
  futureInfluence: readonly string[];
  expansionHooks: readonly string[];
  remoteAnalysis: AiFreeRemoteAnalysis;
  boundary: string;
  analysisText: string;
  narrativeUse: string;
}

export interface AiFreeInteraction {
  text: string;
  anchorText: string;
  summary: string;
  analysis: AiFreeAssistTrace;
  sourceSelectionMode: string;
}

export type AiFreeBridgePhase = 'strategy' | 'consequence';

/** Marks an option of a bridge wheel, and the result drawn from it. */
export interface AiFreeBridgeMark {
  phase: AiFreeBridgePhase;
  tags: readonly AiFreeBiasKey[];
}
