// A data folder has one server. Each keeps all records in its memory, so a second one would write over what the first
// has confirmed.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { parseJson } from '../game/base/json.ts';
import { number, record, text } from '../game/base/shape.ts';
import { settings } from './settings.ts';

/** A killed server leaves its claim behind. */
const claim = join(settings.dataFolder, 'running.json');
const ANSWERS_WITHIN_MS = 2000;

interface Holder {
  pid: number;
  origin: string;
}
const isHolder = record<Holder>({ pid: number, origin: text });

/** Why this server may not have the folder, in words for whoever started it; nothing when it is free. */
export async function findOtherServer(): Promise<string | undefined> {
  const seen = readClaim();
  const holder = parseJson(seen);
  const isHeld = isHolder(holder) && isOtherProcess(holder.pid) && (await isListening(holder.origin));
  if (isHeld) return describe(holder);
  if (readClaim() === seen) rmSync(claim, { force: true });
  return undefined;
}

/** For a server that has just begun to listen, before it reads a record. Answers like `findOtherServer`. */
export function claimDataFolder(origin: string): string | undefined {
  try {
    mkdirSync(settings.dataFolder, { recursive: true, mode: 0o700 });
    writeFileSync(claim, JSON.stringify({ pid: process.pid, origin }), { flag: 'wx' });
  } catch (error) {
    const holder = parseJson(readClaim());
    if (isHolder(holder)) return describe(holder);
    // On a full disk the players can still read and fight.
    process.stderr.write(`数据目录无法写入：${String(error)}\n`);
  }
  return undefined;
}

const describe = ({ origin }: Holder): string =>
  `数据目录 ${settings.dataFolder} 已有服务器在使用：${origin}/\n要再开一个，请用 DATA_DIR 另选目录。\n`;

function readClaim(): string {
  try {
    return readFileSync(claim, 'utf8');
  } catch {
    return ''; // nobody has claimed it
  }
}

function isOtherProcess(pid: number): boolean {
  try {
    process.kill(pid, 0); // only asks
    return pid !== process.pid;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** Another program may have got the number of a killed server. A busy server takes connections all the same. */
function isListening(origin: string): Promise<boolean> {
  const { hostname, port } = new URL(origin);
  return new Promise((resolve) => {
    const socket = connect({ host: hostname, port: Number(port), timeout: ANSWERS_WITHIN_MS });
    const answer = (isHeard: boolean) => () => {
      socket.destroy();
      resolve(isHeard);
    };
    socket.on('connect', answer(true)).on('timeout', answer(true)).on('error', answer(false));
  });
}
