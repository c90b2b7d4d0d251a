// The duel: the live battle, the mode of the battle page and the characters that can be chosen.
import type { JsonRecord } from '../base/json.ts';
import type { DuelBattle, DuelCharacterCard, DuelSpecialTerm } from '../duel/types.ts';

export const BATTLE_PAGES = [
  'home',
  'solo',
  'karvelt',
  'online',
  'points',
  'velin',
  'custom',
  'archive',
  'settings',
] as const;
export type BattlePage = (typeof BATTLE_PAGES)[number];

/** What the battle page shows and which battle runs; announced as `vesk-battle-page-state`. */
export interface BattlePageState {
  activePage: BattlePage;
  mode: 'none' | 'solo' | 'online';
  activeBattleId: string;
  activeRoomId: string;
  playerSide: 'left' | 'right' | 'spectator' | null;
  localLocked: boolean;
}

export interface DuelSlice {
  duelBattle: DuelBattle | null;
  duelModeState: BattlePageState;
  duelSpinToken: number;
  customDuelCards: DuelCharacterCard[];
  customDuelSeq: number;
  duelSpecialTerms: DuelSpecialTerm[];
  duelSpecialTermSeq: number;
  lastAiPromptEstimate: JsonRecord | null;
}

export function duelSlice(): DuelSlice {
  return {
    duelBattle: null,
    duelModeState: {
      activePage: 'home',
      mode: 'none',
      activeBattleId: '',
      activeRoomId: '',
      playerSide: null,
      localLocked: false,
    },
    duelSpinToken: 0,
    customDuelCards: [],
    customDuelSeq: 0,
    duelSpecialTerms: [],
    duelSpecialTermSeq: 0,
    lastAiPromptEstimate: null,
  };
}
