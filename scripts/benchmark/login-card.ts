// What a full login card weighs, and how long it takes to write and to read.
import '../../game/authoring/index.ts';
import { syncLoginCardCharacterCanonicalState } from '../../game/login-card/canonical.ts';
import { sanitizeLoginCardPayload } from '../../game/login-card/payload.ts';
import {
  createBlankPngBytes,
  embedLoginPayloadInPng,
  extractLoginPayloadFromPng,
} from '../../game/login-card/png.ts';

/** What browsers give a tab, in characters. */
const TAB_ROOM = 5 * 1024 * 1024;

export function measureLoginCard(): string[] {
  const characters = Array.from({ length: 15 }, (_, index) => fullCharacter(index));
  const payload = sanitizeLoginCardPayload({ ownerId: 'bench', characters }, 0);
  const writing = performance.now();
  const file = embedLoginPayloadInPng(createBlankPngBytes(), payload, 0);
  const reading = performance.now();
  extractLoginPayloadFromPng(file, 0);
  const done = performance.now();
  const stored = JSON.stringify(payload).length;
  return [
    `file ${(file.length / 1e6).toFixed(1)} MB, written in ${Math.round(reading - writing)} ms, read in ${Math.round(done - reading)} ms`,
    `the tab keeps ${stored} characters for a reload, ${Math.round((100 * stored) / TAB_ROOM)} % of its room`,
  ];
}

/** As heavy as a character gets: edited on the card, so with its canonical record and its snapshot. */
function fullCharacter(index: number) {
  const customHandCards = Array.from({ length: 16 }, (_, card) => ({
    id: `hand-${index}-${card}`,
    name: `第 ${card + 1} 式`,
    cardType: 'attack',
    summary: '踏前一步，把积蓄的咒力一次送出，随后稳住自己的架势。',
    effect: { damage: 20, stability: 0.05, domainLoad: -2 },
  }));
  const loose = { characterId: `character-${index}`, displayName: `泳者 ${index}`, customHandCards };
  return syncLoginCardCharacterCanonicalState(loose, { now: 0 });
}
