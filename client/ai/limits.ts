// How often, how long and how much the AI service may be asked.

export const AI_DAILY_LIMIT = 2000;

export const AI_REQUEST_TIMEOUT_MS = 150_000;
export const AI_PROVIDER_PREFLIGHT_TIMEOUT_MS = 20_000;
export const DUEL_AI_CHARACTER_TIMEOUT_MS = 420_000;
export const AI_FREE_ANALYSIS_TIMEOUT_MS = 60_000;
/** Quiet time after the last keystroke before a free action is analysed. */
export const AI_FREE_ANALYSIS_DEBOUNCE_MS = 700;

/** A streamed reply may stay silent for so long, and last so long in all. */
export const AI_STREAM_IDLE_TIMEOUT_MS = 90_000;
export const AI_STREAM_TOTAL_TIMEOUT_MS = 600_000;

/** Longest character description, in code points. */
export const DUEL_AI_DESCRIPTION_MAX_CHARS = 10_000;
