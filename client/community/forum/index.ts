// The forum ？！论战！？: its two views, and how it follows its tab. It asks nothing before that tab is opened.
import { keysOf } from '../../../game/base/json.ts';
import { TAG_LABELS } from '../../../game/community/forum.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { whenPanelOpens } from '../controls.ts';
import { keepDraftsIn } from '../draft-forms.ts';
import { bindActions } from './actions.ts';
import { bindComposers, showOnlyComposer } from './composers.ts';
import { loadPosts, renderPostReader } from './posts.ts';
import { tell } from './requests.ts';
import { type ForumView, forum } from './state.ts';
import { loadTopics, renderBallotStage, renderVoteMeter } from './topics.ts';

/**
 * Element names for each view, and what fills it. Both loaders are called alike from `switchView`,
 * so they must accept `preserveSelection`.
 */
const VIEWS = {
  topics: { tab: 'debateTopicsTab', pane: 'debateTopicsPane', toggle: 'debateTopicToggle', load: loadTopics },
  posts: { tab: 'debatePostsTab', pane: 'debatePostsPane', toggle: 'debatePostToggle', load: loadPosts },
} as const;

export const DebateForumModule = Object.freeze({
  namespace: 'VeskDebateForum',
  version: '26.7-r146-r3',
  initialize,
  loadTopics,
  loadPosts,
  renderBallotStage,
  renderVoteMeter,
  renderPostReader,
});
// Happens on import, but binds nothing: listeners and requests wait for `initialize`.
publish('VeskDebateForum', DebateForumModule);

function initialize(): void {
  // A second call would bind every listener twice. Where the forum's element is absent the mark is
  // not set, so a later call can still succeed.
  if (forum.initialized || typeof document === 'undefined' || !els.debateForum) return;
  forum.initialized = true;
  syncViewChrome();
  // The tags must be in the selects before `bindComposers` fills the forms from their drafts: a
  // select ignores a value for which it has no option yet, and the kept tag would be lost.
  for (const view of keysOf(VIEWS)) bindViewTab(view);
  for (const choice of els.debateForum.querySelectorAll('#debatePostTagFilter, [name="tag"]'))
    choice.append(...Object.entries(TAG_LABELS).map(([tag, label]) => new Option(label, tag)));
  bindComposers();
  bindActions(els.debateForum);
  keepDraftsIn(els.debateForum);
  onChange(els.debatePostTagFilter, ({ value }) => {
    forum.tag = value;
    // As with the order of comments, a new choice ends the special place of what was just written.
    // It is cleared before the list is read.
    forum.justWritten.postId = undefined;
    return loadPosts();
  });
  onChange(els.debatePostSort, ({ value }) => {
    forum.postSort = value;
    forum.justWritten.postId = undefined;
    return loadPosts();
  });
  // Opening goes through `switchView` with the view that was last in use, so a player returns to
  // where he was.
  whenPanelOpens(els.debateForum, () => switchView(forum.view));
  // Votes, likes and what was said of them are a card's own.
  listen('vesk-login-card-changed', () => {
    // Cleared even while the forum is hidden. Only the reading is put off in that case, until the
    // panel opens again.
    forum.justWritten = {};
    tell('');
    if (els.debateForum?.classList.contains('active')) void switchView(forum.view);
  });
}

/** Only the current tab lies in the keyboard's way, so the arrows lead to the other. */
function bindViewTab(view: ForumView): void {
  const tab = els[VIEWS[view].tab];
  const other = els[VIEWS[view === 'topics' ? 'posts' : 'topics'].tab];
  onClick(tab, () => switchView(view));
  tab?.addEventListener('keydown', ({ key }) => {
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return;
    // With two tabs either arrow means the other one. A tab with `tabindex` -1 can still be
    // focused from code, and the click takes the same way as a pointer's, through `switchView`.
    other?.focus();
    other?.click();
  });
}

/**
 * `forum.view` is set first, because `syncViewChrome` draws the tabs from it. Open composers are
 * closed, but what was typed in them stays.
 */
function switchView(view: ForumView): Promise<void> {
  forum.view = view;
  showOnlyComposer();
  syncViewChrome();
  return VIEWS[view].load({ preserveSelection: true });
}

/**
 * Exactly one tab keeps `tabindex` 0. The pane and the button for its composer are hidden
 * together, so a composer cannot be opened from the other view.
 */
function syncViewChrome(): void {
  for (const [view, { tab, pane, toggle }] of Object.entries(VIEWS)) {
    const isCurrent = view === forum.view;
    els[tab]?.classList.toggle('active', isCurrent);
    els[tab]?.setAttribute('aria-selected', String(isCurrent));
    els[tab]?.setAttribute('tabindex', isCurrent ? '0' : '-1');
    for (const part of [pane, toggle]) els[part]?.toggleAttribute('hidden', !isCurrent);
  }
}

/**
 * Adds this module to the typed list of names, so that the name given to `publish` and the
 * module's type stay in step.
 */
declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDebateForum: typeof DebateForumModule;
  }
}
