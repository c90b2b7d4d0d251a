// Whole battles between shipped fighters: after each turn all pages show the same.
import { beforeAll, expect, test } from 'vitest';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import {
  snapshotForSeats,
  snapshotOnlineResourceStateForReport,
} from '../../../../game/online/battle/snapshot.ts';
import { redactSecrets } from '../../../../game/online/redaction.ts';
import { fighterIds, loadShippedDuel } from '../../duel/shipped.ts';
import { openLocalTable, openServedTable, publicFacts } from './table.ts';

const TURNS = 10;
const STRIDE = 9;
/** The guest's page begins anew, from the owner's record. */
const RELOADED_AFTER = 3;

beforeAll(loadShippedDuel);

/** Their pages went apart over what one alone knew: a stock, a pick, a bird's number and a curve. */
const ONCE_APART: [seed: number, ids: string[]][] = [
  [21, ['prennix_gelvort_frostrend', 'estravo_corlandis']],
  [25, ['ondreth_exchange_event', 'opelsy_wexmoor_velin']],
  [22, ['prennix_gelvort_frostrend', 'estravo_corlandis']],
  [10, ['prennix_gelvort_frostrend', 'klothwin_uberr_velin']],
];

/** Neighbours in the roster. With a stride of 2, everybody fights once. */
function pairings(): string[][] {
  const ids = fighterIds();
  return ids.flatMap((id, place) => (place % STRIDE ? [] : [[id, ids[place + 1] ?? id]]));
}

/** A member that a page's door refuses is missing when the page writes the record again. */
function retold(battle: DuelBattle) {
  const { actionContext: _context, resolvedHandActionIds: _ids, ...record } = snapshotForSeats(battle);
  return without(UNREAD_NOTES, record);
}

/** No rule reads it, and a page draws it by itself. */
const UNREAD_NOTES = ['lastLockedAction'];

function without(keys: string[], record: object): unknown {
  return JSON.parse(JSON.stringify(record, (key, value) => (keys.includes(key) ? undefined : value)));
}

test('both seats and a spectator have the whole of the server’s battle after every turn', () => {
  for (const [seed, ids] of pairings().entries()) {
    const { server, pages, refusals, playTurn } = openServedTable(ids, seed);
    while (!server.resolved && server.round < TURNS) {
      playTurn();
      for (const [viewer, page] of Object.entries(pages)) {
        const where = `${ids} turn ${server.round} ${viewer}`;
        expect(publicFacts(page), where).toEqual(publicFacts(server));
        expect(retold(page), where).toEqual(retold(server));
      }
    }
    expect(refusals, `${ids}`).toEqual([]);
  }
});

test('two pages without a server play out every turn alike, and the redactor leaves their record whole', () => {
  const withArsenal = ['calvenne_thimbrel_volume0_true_ysmeer', 'calvenne_thimbrel_corlandis'];
  for (const [seed, ids] of [...[...pairings(), withArsenal].entries(), ...ONCE_APART]) {
    const { pages, start, show, playTurn } = openLocalTable(ids, seed);
    while (!pages.left.resolved && pages.left.round < TURNS) {
      if (pages.left.round === RELOADED_AFTER) {
        pages.right = start('right');
        show(pages.right, 'right');
      }
      playTurn();
      expect(publicFacts(pages.right), `${ids} turn ${pages.left.round}`).toEqual(publicFacts(pages.left));
      const record = snapshotOnlineResourceStateForReport(pages.left);
      expect(redactSecrets(record), `${ids}`).toEqual(record);
    }
  }
});
