// The session as the browser's tab keeps it.
import { isRecord, type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../../game/login-card/bytes.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';
import { faceOf } from '../../../game/login-card/png.ts';
import { parsePngChunks } from '../../../game/login-card/png-chunks.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { linesOf, resumeLines } from '../../../game/login-card/versions.ts';
import { tellOfStorage } from '../../page/storage-notice.ts';
import { sessionStore } from '../../platform/storage.ts';
import type { LoginCardSession } from './session.ts';

const LOGIN_CARD_SESSION_KEY = 'vesk-login-card-session-v1';
/** From this size on a picture is not offered to the tab. */
const PICTURE_LIMIT = 3_600_000;

export function readStoredSession(): LoginCardSession | null {
  const stored = sessionStore.readJson(LOGIN_CARD_SESSION_KEY);
  if (!isRecord(stored)) {
    if (sessionStore.read(LOGIN_CARD_SESSION_KEY)) tellOfStorage('login-damaged');
    return null;
  }
  const hasCard = stored.mode === 'login-card' && isRecord(stored.payload);
  if (!hasCard && (stored.mode === 'login-card' || stored.payload)) tellOfStorage('login-damaged');
  const otherMode = stored.mode === 'guest' ? 'guest' : 'login';
  return {
    mode: hasCard ? 'login-card' : otherMode,
    payload: hasCard ? readCard(recordOf(stored.payload), stored.lines) : null,
    pngBytes: hasCard ? readPicture(firstText(stored.pngDataUrl)) : null,
    fileName: firstText(stored.fileName),
    contentUri: firstText(stored.contentUri),
    managedFilename: firstText(stored.managedFilename),
    gateDismissed: stored.gateDismissed === true,
  };
}

function readCard(stored: JsonRecord, lines: unknown): LoginCardPayload {
  const nameNews = memberOf(['given', 'signed'], stored.nameNews);
  const payload = { ...sanitizeLoginCardPayload(stored, Date.now()), nameNews };
  resumeLines(payload, lines);
  return payload;
}

/** A tab has room for about five million characters. Where that is too little, the card stays without its face. */
export function writeStoredSession({ pngBytes, ...rest }: LoginCardSession): void {
  const write = (picture: Uint8Array | null): boolean =>
    (picture?.length ?? 0) < PICTURE_LIMIT &&
    sessionStore.writeJson(LOGIN_CARD_SESSION_KEY, {
      ...rest,
      lines: linesOf(rest.payload),
      pngDataUrl: picture ? bytesToDataUrl(picture) : '',
    });
  const isKept = write(pngBytes && faceOf(pngBytes)) || write(null);
  // What stands there now is an older state, perhaps of another card.
  if (!isKept) sessionStore.remove(LOGIN_CARD_SESSION_KEY);
}

/** A damaged picture costs the face, not the card. */
function readPicture(dataUrl: string): Uint8Array | null {
  try {
    const bytes = dataUrlToBytes(dataUrl);
    return bytes && parsePngChunks(bytes).length > 0 ? bytes : null;
  } catch {
    return null;
  }
}
