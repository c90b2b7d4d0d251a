// Everything the night needs from outside itself. The page connects its own; unconnected, the night is played by
// nobody, with a store that lasts as long as the process.
import type { Random } from '../base/random.ts';
import { evaluateDuelCharacterCard } from '../duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../duel/types.ts';
import type { VelinWinnings } from '../login-card/types.ts';
import { type BattlePort, createHeadlessBattles } from './battle-port.ts';
import { createVelinScoreOutbox, type VelinScoreOutbox } from './scores/outbox.ts';
import { NO_NETWORK } from './scores/score-server.ts';
import type { VelinActivitySummary, VelinDialog } from './types.ts';

export interface NightPorts {
  store: NightStore;
  now(): number;
  /** For what need not replay: accidents, random nodes, ordinary enemies. Lanes and boons are seeded by the run. */
  random: Random;
  /** The random part of an id, unique on this device. */
  uniqueText(): string;
  /** The id of the action taken, or null for a dialog that was closed or replaced by another. */
  ask(dialog: VelinDialog): Promise<string | null>;
  /** Where settled scores wait for the board. */
  outbox: VelinScoreOutbox;
  page: {
    showStatus(message: string, isError: boolean): void;
    /** Something in the store could not be read, and the next write will leave it out. */
    tellOfLostProgress(): void;
    render(): void;
    /** Brings the current node into view. */
    focusCurrentNode(): void;
    /** `force` also reads what was read a moment ago: it does not know the night that has just ended. */
    refreshLeaderboards(how?: { force: boolean }): void;
    /** Until the opening has reached its map or was skipped. Its end is reported by `completeIntro`. */
    playCinematic(): Promise<void>;
  };
  loginCard: {
    /** Null for a guest. */
    holder(): LoginCardHolder | null;
    characterCards(): readonly DuelCharacterCard[];
    /** Whether the card took it. */
    setVelinActivitySummary(summary: VelinActivitySummary): boolean;
  };
  duel: BattlePort & {
    /** Whether battles can be started, once what they need has been asked for. Never rejects. */
    ensureRuntime(): Promise<boolean>;
    /** The player's own characters, then the roster. */
    characterCards(): readonly DuelCharacterCard[];
    evaluate(card: DuelCharacterCard): DuelCharacterProfile;
  };
}

export interface NightStore {
  read(key: string): string | null;
  /** Whether the value was kept. */
  write(key: string, value: string): boolean;
}

/** What a login card says of whose it is. The first of the five ids that it has names it. */
export interface LoginCardHolder {
  nickname: string;
  isCompetitionCard: boolean;
  competitionCardId?: string;
  cardId?: string;
  ownerId?: string;
  ipDerivedId?: string;
  id?: string;
  winnings?: VelinWinnings | undefined;
}

const nothing = (): void => {};

export const nightPorts: NightPorts = {
  store: createMemoryStore(),
  now: Date.now,
  random: Math.random,
  uniqueText: () => nightPorts.now().toString(36) + Math.random().toString(36).slice(2),
  ask: async () => null,
  outbox: createVelinScoreOutbox({
    storage: createMemoryStore(),
    now: Date.now,
    upload: async () => NO_NETWORK,
  }),
  page: {
    showStatus: nothing,
    tellOfLostProgress: nothing,
    render: nothing,
    focusCurrentNode: nothing,
    refreshLeaderboards: nothing,
    playCinematic: async () => {},
  },
  loginCard: { holder: () => null, characterCards: () => [], setVelinActivitySummary: () => false },
  duel: {
    ensureRuntime: async () => true,
    characterCards: () => getDuelCharacterCards([]),
    evaluate: (card) => evaluateDuelCharacterCard(card),
    ...createHeadlessBattles({ now: () => nightPorts.now(), random: () => nightPorts.random() }),
  },
};

type PortGroup = 'page' | 'loginCard' | 'duel';

/** Connects what is given; everything else stays as it was. */
export function connectNight(
  ports: Partial<Omit<NightPorts, PortGroup>> & { [Group in PortGroup]?: Partial<NightPorts[Group]> },
): void {
  const { page, loginCard, duel, ...single } = ports;
  Object.assign(nightPorts, single);
  Object.assign(nightPorts.page, page);
  Object.assign(nightPorts.loginCard, loginCard);
  Object.assign(nightPorts.duel, duel);
}

export function createMemoryStore(): NightStore {
  const values = new Map<string, string>();
  return {
    read: (key) => values.get(key) ?? null,
    write(key, value) {
      values.set(key, value);
      return true;
    },
  };
}
