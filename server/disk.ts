// What the server keeps over a restart. A table is a folder in the data folder, a record one file in it. A record is
// on the disk, whole, before `set` returns: what has been confirmed survives even a server that is killed.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseJson } from '../game/base/json.ts';
import { anything, record, type Shape, text } from '../game/base/shape.ts';
import { settings } from './settings.ts';

const SET_ASIDE = '.damaged-';
const UNFINISHED = '.new';

/** Records are never changed in place: whoever changes one sets a new one, so a failed write changes nothing. */
export interface Table<Row> {
  get(key: string): Readonly<Row> | undefined;
  set(key: string, row: Row): void;
  delete(key: string): void;
  /** In no order that lasts over a restart. */
  all(): Readonly<Row>[];
  count(): number;
  /** Whether a record under this key could not be read, and waits beside the table to be mended. */
  hasSetAside(key: string): boolean;
}

const readings: (() => unknown)[] = [];

/** Thousands of records take seconds, for which nobody should wait who has come already. */
export function readAllTables(): void {
  for (const read of readings) read();
}

/** The folder is read when the table is first used, unless all have been read before. */
export function openTable<Row>(name: string, isRow: Shape<Row>): Table<Row> {
  const folder = join(settings.dataFolder, name);
  let loaded: Map<string, Row> | undefined;
  const rows = (): Map<string, Row> => {
    loaded ??= readFolder(folder, isRow);
    return loaded;
  };
  readings.push(rows);

  return {
    get: (key) => rows().get(key),
    all: () => [...rows().values()],
    count: () => rows().size,
    hasSetAside(key) {
      rows(); // sets aside what it cannot read
      const aside = fileOf(folder, key) + SET_ASIDE;
      return filesIn(folder).some((file) => file.startsWith(aside));
    },
    set(key, row) {
      const known = rows();
      const file = fileOf(folder, key);
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileSync(file + UNFINISHED, JSON.stringify({ key, row }), { flush: true });
      renameSync(file + UNFINISHED, file);
      known.set(key, row);
    },
    delete(key) {
      rmSync(fileOf(folder, key), { force: true });
      rows().delete(key);
    },
  };
}

/** Keys come from clients, so no key is ever a file's name. */
const fileOf = (folder: string, key: string): string =>
  join(folder, `${createHash('sha256').update(key).digest('hex')}.json`);

const isStored = record<{ key: string; row: unknown }>({ key: text, row: anything });

function readFolder<Row>(folder: string, isRow: Shape<Row>): Map<string, Row> {
  const rows = new Map<string, Row>();
  // Of a write that was cut short, and so never confirmed.
  for (const file of filesIn(folder).filter((name) => name.endsWith(UNFINISHED))) rmSync(file);
  for (const file of filesIn(folder).filter((name) => name.endsWith('.json'))) {
    const stored = parseJson(readFileSync(file, 'utf8'));
    // Under a damaged key it would pass for another record, and leave its own place free for the taking.
    if (isStored(stored) && file === fileOf(folder, stored.key) && isRow(stored.row))
      rows.set(stored.key, stored.row);
    else setAside(file);
  }
  return rows;
}

const filesIn = (folder: string): string[] =>
  existsSync(folder) ? readdirSync(folder).map((name) => join(folder, name)) : [];

/** Somebody may still mend it by hand, so the next record under its key must not overwrite it. */
function setAside(file: string): void {
  const aside = `${file}${SET_ASIDE}${Date.now()}`;
  renameSync(file, aside);
  process.stderr.write(`无法读取的记录已另存为 ${aside}\n`);
}
