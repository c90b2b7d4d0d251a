// What a card's file is called.
import { UNNAMED_OWNER } from './payload.ts';

/** In the phone's library, where the end of the name tells two players of one nickname apart. */
export function formatManagedLoginCardFilename(nickname: string, ownerId: string): string {
  const owner = ownerId.replace(/[^\w-]/g, '').slice(0, 8);
  return `泳者“${namePart(nickname || UNNAMED_OWNER)}”的登录卡${owner && `-${owner.toLowerCase()}`}.png`;
}

export const formatLoginCardDownloadFilename = (nickname: string): string =>
  `泳者“${namePart(nickname)}”的登录卡.png`;

/** Every name passes here before it reaches a file system. */
export function sanitizeLoginCardStorageFilename(name: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not get through.
  const harmless = name.replace(/[\\/:：*?"<>|\u0000-\u001f]+/g, '_').replace(/^\.+/, '');
  return tidyUnderscores(harmless).slice(0, 96) || 'login-card.png';
}

function namePart(nickname: string): string {
  return tidyUnderscores(nickname.replace(/[\\/:*?"<>|\s]+/g, '_')).slice(0, 60) || 'login-card';
}

const tidyUnderscores = (name: string): string => name.replace(/_+/g, '_').replace(/^_|_$/g, '');
