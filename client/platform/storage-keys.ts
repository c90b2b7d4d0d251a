// Where the web view keeps what the runtime remembers. A key's version changes when its format does.

export const USAGE_STATS_KEY = 'vesk-wheel-usage-stats-v1';
export const WHEEL_SETTINGS_STORAGE_KEY = 'vesk-wheel-player-settings-v1';
export const LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY = 'vesk-life-wheel-run-draft-v1';
export const TUTORIAL_PROGRESS_STORAGE_KEY = 'vesk-tutorial-progress-v2';

export const DUEL_VISUAL_SETTINGS_STORAGE_KEY = 'vesk-duel-visual-settings-v2.24';
export const DUEL_CPU_DIFFICULTY_STORAGE_KEY = 'vesk-duel-cpu-difficulty-v1';
export const DUEL_CPU_COMPUTE_MODE_STORAGE_KEY = 'vesk-duel-cpu-compute-mode-v1';
export const DUEL_AI_ASSIST_STORAGE_KEY = 'vesk-duel-ai-assist-enabled-v1';

export const AI_PROVIDER_MODE_STORAGE_KEY = 'vesk-ai-provider-mode-v1';
export const AI_PROVIDER_ID_STORAGE_KEY = 'vesk-ai-provider-id-v1';
export const AI_BASE_URL_STORAGE_KEY = 'vesk-ai-base-url-v1';
export const AI_PATH_STORAGE_KEY = 'vesk-ai-path-v1';
export const AI_MODEL_STORAGE_KEY = 'vesk-ai-model-v1';
export const AI_OUTPUT_TOKENS_STORAGE_KEY = 'vesk-ai-output-tokens-v1';
/** For this session only; the local key holds it when the player chose to keep it on the device. */
export const AI_BYOK_SESSION_KEY = 'vesk-ai-byok-key-session-v1';
/** Beside that key: the address that it was typed for. */
export const AI_BYOK_SESSION_BASE_URL_KEY = 'vesk-ai-byok-base-url-session-v1';
export const AI_BYOK_LOCAL_KEY = 'vesk-ai-byok-key-local-v1';
export const AI_BYOK_PERSIST_LOCAL_STORAGE_KEY = 'vesk-ai-byok-persist-local-v1';
export const AI_DAILY_USAGE_STORAGE_KEY = 'vesk-ai-daily-usage-v1';
export const AI_DIAGNOSTICS_STORAGE_KEY = 'vesk-ai-diagnostics-v1';
export const AI_CREDIT_MODEL_CHOICE_STORAGE_KEY = 'vesk-ai-credit-model-choice-v1';

/** Followed by the room's id: a room of the local backend. */
export const ROOM_STORAGE_PREFIX = 'vesk-online-battle-v1:';
export const PLAYER_ID_STORAGE_KEY = 'vesk-online-battle-player-id-v1';
export const SPECTATOR_ID_STORAGE_KEY = 'vesk-online-battle-spectator-id-v1';
export const ACTIVE_ROOM_STORAGE_KEY = 'vesk-online-battle-active-room-v1';
/** In the state of the page's history entry, for web views whose storage is blocked. */
export const ACTIVE_ROOM_HISTORY_KEY = 'veskOnlineActiveRoomV1';
export const BACKEND_MODE_STORAGE_KEY = 'vesk-online-battle-backend-mode-v1';
export const CUSTOM_ENDPOINT_STORAGE_KEY = 'vesk-online-battle-custom-endpoint-v1';
export const DEBUG_LOG_STORAGE_KEY = 'vesk-online-battle-debug-log-v1';
export const ONLINE_HELP_SEEN_STORAGE_KEY = 'vesk-online-battle-help-seen-v1';
export const RANKED_MATCHMAKING_STORAGE_KEY = 'vesk-ranked-matchmaking-ticket-v1';
