// The addresses of the lobby of own characters.
import type { Routes } from '../../router.ts';
import { createChallenge, settleChallenge, startChallenge } from './challenges.ts';
import {
  deleteCharacter,
  listCharacters,
  publishCharacter,
  rankCharacters,
  readCharacter,
  readOwnCharacter,
  saveStory,
} from './characters.ts';
import { deleteComment, like, listComments, postComment, unlike } from './reactions.ts';

/**
 * Ties each address and HTTP method of the lobby to its handler. The parts with a colon are read
 * by name from `call.params`, so renaming `:ocId` here without changing `askedCharacter` would
 * turn its requests into 404 answers. The two comment addresses differ in length: one names a type
 * and a character, the other a comment alone.
 */
export const lobbyRoutes: Routes = {
  '/api/oc-characters': { GET: listCharacters },
  '/api/oc-characters/publish': { POST: publishCharacter },
  '/api/oc-characters/own/:characterId': { GET: readOwnCharacter },
  '/api/oc-characters/:ocId': { GET: readCharacter, DELETE: deleteCharacter },
  '/api/oc-characters/:ocId/story': { PUT: saveStory },
  '/api/oc-rankings': { GET: rankCharacters },
  '/api/oc-reactions/:type/:ocId/like': { POST: like, DELETE: unlike },
  '/api/oc-comments/:type/:ocId': { GET: listComments, POST: postComment },
  '/api/oc-comments/:commentId': { DELETE: deleteComment },
  '/api/oc-challenges': { POST: createChallenge },
  '/api/oc-challenges/:challengeId/start': { POST: startChallenge },
  '/api/oc-challenges/:challengeId/settle': { POST: settleChallenge },
};
