// Words for something that has been deleted meanwhile. Nobody would find their box again, so they go into the forum's
// form for a new post, where their writer can use them or throw them away.
import { anything } from '../../game/base/shape.ts';
import { getCurrentServerIdentity } from '../login-card/server/identity.ts';
import { tellOfStorage } from '../page/storage-notice.ts';
import { showDraft } from './draft-forms.ts';
import { draftAt, draftPlaces, dropDraft, keepDraft } from './drafts.ts';
import { CommunityError, createRequester } from './request.ts';

const NEW_POST = '/api/debate-forum/posts';
/** Answers, and changes of what is published. Everything else that can be typed needs nothing that could be gone. */
const NEEDS_ITS_PLACE =
  /^\/api\/(debate-forum\/\w+\/\w+\/\w+|life-stories\/.+|oc-comments\/.+|oc-characters\/\w+)$/;

const request = createRequester(String);

/** For a room whose list has just been read: where the server has no such room, nothing has been deleted. */
export async function moveLostWords(room: string): Promise<void> {
  for (const place of draftPlaces()) {
    if (!place.startsWith(room) || !NEEDS_ITS_PLACE.test(place) || isOpen(place)) continue;
    if (await isGone(place)) moveToNewPost(place);
  }
}

const formsAt = (place: string) =>
  document.querySelectorAll<HTMLElement>(`[data-draft="${CSS.escape(place)}"]`);

/** A closed dialog still has its last view. */
const isOpen = (place: string): boolean =>
  [...formsAt(place)].some((form) => form.getClientRects().length > 0);

const isGone = (place: string): Promise<boolean> =>
  request(`${place}?limit=1`, anything, { identity: getCurrentServerIdentity() }).then(
    () => false,
    (error) => error instanceof CommunityError && error.status === 404,
  );

function moveToNewPost(place: string): void {
  const post = draftAt(NEW_POST);
  const words = [post.body, ...Object.values(draftAt(place))].filter(Boolean).join('\n\n');
  keepDraft(NEW_POST, { ...post, body: words });
  dropDraft(place);
  for (const form of formsAt(NEW_POST)) showDraft(form, NEW_POST);
  tellOfStorage('words-moved');
}
