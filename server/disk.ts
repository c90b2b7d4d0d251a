// What the server keeps over a restart. A table is a folder in the data folder, a record one file in it. A record is
// on the disk, whole, before `set` returns: what has been confirmed survives even a server that is killed.
import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { parseJson } from '../game/base/json.ts';
import { anything, record, type Shape, text } from '../game/base/shape.ts';
import { isShortOfStorage, noteStored } from './capacity.ts';
import { busy } from './http.ts';
import { settings } from './settings.ts';

const SET_ASIDE = '.damaged-';
const UNFINISHED = '.new';
/** Whoever asks next waits while files are deleted. */
const FREED_AT_ONCE = 50;
/** In bytes. What a battle has earned is written down however little memory is left, and so is an edit or a like. */
const SMALL_GROWTH = 350;

/** Records are never changed in place: whoever changes one sets a new one, so a failed write changes nothing. */
export interface Table<Row> {
  get(key: string): Readonly<Row> | undefined;
  /** While memory is short, a record that grows is refused. */
  set(key: string, row: Row): void;
  delete(key: string): void;
  /** In no order that lasts over a restart. */
  all(): Readonly<Row>[];
  entries(): [key: string, row: Readonly<Row>][];
  count(): number;
  /** Whether one more finds room among so many. Some of what nobody needs any longer goes for it. */
  makeRoom(most: number, isNeeded: (row: Readonly<Row>) => boolean): boolean;
  /** Told of each change, once it is on the disk. */
  watch(onChange: (before: Readonly<Row> | undefined, after: Readonly<Row> | undefined) => void): void;
  /** Whether a record under this key could not be read, and waits beside the table to be mended. */
  hasSetAside(key: string): boolean;
}

const preparations: (() => unknown)[] = [];

/** For whatever is worked out from whole tables, in the order of these calls. */
export const beforehand = (prepare: () => unknown): void => void preparations.push(prepare);

/** Reads all tables. Thousands of records take seconds, for which nobody should wait who has come already. */
export function prepareDisk(): void {
  for (const prepare of preparations) prepare();
}

/** The folder is read when the table is first used, unless all have been read before. */
export function openTable<Row>(name: string, isRow: Shape<Row>): Table<Row> {
  const folder = join(settings.dataFolder, name);
  let loaded: Folder<Row> | undefined;
  const read = (): Folder<Row> => {
    loaded ??= readFolder(folder, isRow);
    return loaded;
  };
  const rows = (): Map<string, Row> => read().rows;
  const watchers: Parameters<Table<Row>['watch']>[0][] = [];
  beforehand(read);

  const table: Table<Row> = {
    get: (key) => rows().get(key),
    all: () => [...rows().values()],
    entries: () => [...rows()],
    count: () => rows().size,
    hasSetAside: (key) => read().aside.has(fileOf(folder, key)),
    watch: (onChange) => void watchers.push(onChange),
    set(key, row) {
      const known = rows();
      const file = fileOf(folder, key);
      const json = JSON.stringify({ key, row });
      const growth = Buffer.byteLength(json) - sizeOf(file);
      if (growth > SMALL_GROWTH && isShortOfStorage()) throw busy();
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileSync(file + UNFINISHED, json, { flush: true });
      renameSync(file + UNFINISHED, file);
      noteStored(growth);
      const before = known.get(key);
      known.set(key, row);
      for (const tell of watchers) tell(before, row);
    },
    delete(key) {
      const before = rows().get(key);
      rmSync(fileOf(folder, key), { force: true });
      rows().delete(key);
      for (const tell of watchers) tell(before, undefined);
    },
    makeRoom(most, isNeeded) {
      let freed = 0;
      if (rows().size >= most)
        for (const [key, row] of rows()) {
          if (isNeeded(row)) continue;
          table.delete(key);
          freed += 1;
          if (freed === FREED_AT_ONCE) break;
        }
      return rows().size < most;
    },
  };
  return table;
}

/** A list whose place on the disk is taken beforehand, so that it can be written when nothing else can. */
export interface Reserve<Entry> {
  read(): Entry[] | undefined;
  /** What finds no room is lost with a restart. */
  write(entries: readonly Entry[]): void;
}

const RESERVED_BYTES = 64 * 1024;

export function openReserve<Entry>(name: string, areEntries: Shape<Entry[]>): Reserve<Entry> {
  const file = join(settings.dataFolder, `${name}.json`);
  const write = (json: string): void => {
    const blank = Buffer.alloc(Math.max(RESERVED_BYTES, sizeOf(file), Buffer.byteLength(json)), ' ');
    blank.write(json);
    const place = openSync(file, existsSync(file) ? 'r+' : 'w', 0o600);
    writeSync(place, blank, 0, blank.length, 0);
    fsyncSync(place);
    closeSync(place);
  };
  const reserve: Reserve<Entry> = {
    read() {
      const stored = existsSync(file) ? parseJson(readFileSync(file, 'utf8')) : undefined;
      return areEntries(stored) ? stored : undefined;
    },
    write(entries) {
      try {
        write(JSON.stringify(entries));
      } catch (error) {
        process.stderr.write(`${file} 无法写入：${String(error)}\n`);
      }
    },
  };
  beforehand(() => existsSync(file) || reserve.write([]));
  return reserve;
}

/** Keys come from clients, so no key is ever a file's name. */
const fileOf = (folder: string, key: string): string =>
  join(folder, `${createHash('sha256').update(key).digest('hex')}.json`);

const isStored = record<{ key: string; row: unknown }>({ key: text, row: anything });

const sizeOf = (file: string): number => statSync(file, { throwIfNoEntry: false })?.size ?? 0;

interface Folder<Row> {
  rows: Map<string, Row>;
  /** The places of the records that could not be read, also before earlier starts. */
  aside: Set<string>;
}

function readFolder<Row>(folder: string, isRow: Shape<Row>): Folder<Row> {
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
  const aside = filesIn(folder).flatMap((file) =>
    file.includes(SET_ASIDE) ? (file.split(SET_ASIDE)[0] ?? []) : [],
  );
  return { rows, aside: new Set(aside) };
}

const filesIn = (folder: string): string[] =>
  existsSync(folder) ? readdirSync(folder).map((name) => join(folder, name)) : [];

/** Somebody may still mend it by hand, so the next record under its key must not overwrite it. */
function setAside(file: string): void {
  const aside = `${file}${SET_ASIDE}${Date.now()}`;
  renameSync(file, aside);
  process.stderr.write(`无法读取的记录已另存为 ${aside}\n`);
}
