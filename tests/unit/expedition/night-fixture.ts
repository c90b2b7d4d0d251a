// The night with its shipped document, an empty store and a login card, under a clock that ticks when it is read.
import '../../../game/expedition/index.ts';
import { readFileSync } from 'node:fs';
import type { JsonRecord } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { readIncidentConfig } from '../../../game/expedition/document/read.ts';
import { night } from '../../../game/expedition/night.ts';
import { connectNight, createMemoryStore } from '../../../game/expedition/ports.ts';
import { getLoginIdentity } from '../../../game/expedition/records/identity.ts';
import { fallbackCharacterCard } from '../../../game/expedition/run/members.ts';
import { createRun } from '../../../game/expedition/run/run.ts';
import { loadShippedDuel } from '../duel/shipped.ts';

/**
 * The path is relative, so the tests must be run from the project root. The document is parsed
 * anew at every call, which lets a test change its own copy before passing it in.
 */
export const writtenNight = (): JsonRecord =>
  JSON.parse(readFileSync('site/public/data/velin-incident-v1.json', 'utf8'));

/** The run is new, and not saved yet. */
export function openNight(document = writtenNight()) {
  loadShippedDuel();
  const config = readIncidentConfig(document);
  // `night.config` and the connected ports are shared by the whole module graph, so a second
  // opening in the same test replaces the first night.
  night.config = config;
  const store = createMemoryStore();
  const statuses: string[] = [];
  const card = fallbackCharacterCard('阿遥', 'player');
  let ticks = 0;
  connectNight({
    store,
    // Months count from zero, so 9 is October.
    now: () => Date.UTC(2018, 9, 31, 11, 14) + 1000 * ticks++,
    random: seededRandom(1),
    // It draws on the same counter as the clock, so no text comes twice in one night.
    uniqueText: () => String(ticks++),
    page: { showStatus: (message) => statuses.push(message) },
    loginCard: {
      holder: () => ({ nickname: '夜班', isCompetitionCard: false, cardId: 'card-1' }),
      characterCards: () => [card],
    },
  });
  // The identity is read from the connected holder, so this must follow `connectNight`.
  const identity = getLoginIdentity();
  if (!identity) throw new Error('The login card was not taken.');
  return { config, store, statuses, identity, run: createRun(identity, card) };
}
