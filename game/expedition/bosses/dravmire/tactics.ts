// The cards that the hunt lends the player: all that the document lists, or else those that answer this turn.
import { ownEntry } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import type { HandCard } from '../../../duel/types.ts';
import { dealTactics, listTacticCards, type TacticDeck } from '../contract/tactics.ts';
import type { TacticDefinition } from '../contract/types.ts';
import type { Hunt } from './types.ts';

/** 芬斯卓's own card. What it does depends on whether the sword still stands. */
export const RATIO_INTERCEPT = 'fenstrow_ratio_intercept';

const BUILT_IN_DECK: TacticDeck = {
  family: 'dravmire',
  idPrefix: 'card_dravmire_tactic_',
  otherIds: ['activity_dravmire_fenstrow_ratio_intercept'],
  handSource: 'dravmire-boss-tactic',
  marks: ['dravmireTacticId'],
  tags: ['德拉米Boss互动', '战术动作'],
  category: '',
  summary: '占用1个出牌位，处理本回合公开意图。',
};

/**
 * Differs from the built-in deck by its key word and its category, which must stand after the
 * spread to replace the empty one.
 */
export const DRAVMIRE_DECK: TacticDeck = {
  ...BUILT_IN_DECK,
  keyWord: 'dravmire-interaction',
  category: 'support',
};

export function injectDravmireTacticCards(hunt: Hunt): HandCard[] {
  const { battle, rules, state, turn } = hunt;
  // The length of the raw list decides. If the document lists tactics but none suits the current
  // actor, no cards are dealt, and the built-in deck does not step in.
  const [deck, definitions] =
    rules.tactics.length > 0 ? [DRAVMIRE_DECK, listConfigured(hunt)] : [BUILT_IN_DECK, listRequired(hunt)];
  state.availableTactics = dealTactics(battle, deck, definitions, turn);
  return listTacticCards(battle, deck);
}

function listConfigured({ battle, rules }: Hunt): TacticDefinition[] {
  // A tactic without an id is dropped. An empty requiresActorId suits every actor.
  return rules.tactics
    .filter(({ id, requiresActorId }) => id && ['', battle.activityContext.actorId].includes(requiresActorId))
    .map((card) => {
      const effect = getCanonicalDravmireTacticId(card);
      // The document's own words win, then those of the table. An effect that is not in the table
      // falls back to the card's id and an empty summary.
      const [label = card.id, summary = ''] = ownEntry(DRAVMIRE_TACTIC_CARD_DEFINITIONS, effect) ?? [];
      return { ...card, effect, label: card.label || label, summary: card.summary || summary };
    });
}

/** Closing in is done with an attack, and has no card. */
function listRequired({ state }: Hunt): TacticDefinition[] {
  // Both intents are read, so they must be chosen before the cards are dealt. An answer that
  // serves both gives one card.
  const wanted = [state.dravmireIntent, state.toolIntent].flatMap((intent) => intent?.counterIds ?? []);
  return distinct(wanted).flatMap((effect) => {
    const words = ownEntry(DRAVMIRE_TACTIC_CARD_DEFINITIONS, effect);
    // suppress_tool_attack has no words in the table either, so it gets no card.
    if (!words) return [];
    const [label, summary] = words;
    return { id: BUILT_IN_DECK.idPrefix + effect, effect, label, summary, category: '', idempotencyKey: '' };
  });
}

/**
 * The first row that fits by exact effect or by part of the id wins, so close_escape_route becomes
 * block_exit. Without a row the effect itself is used, or the id if that is empty; read_feint
 * passes through this way.
 */
function getCanonicalDravmireTacticId({ id, effect }: TacticDefinition): string {
  const spelling = SPELLINGS.find(([, longEffect, idPart]) => effect === longEffect || id.includes(idPart));
  return spelling?.[0] ?? (effect || id);
}

const SPELLINGS: readonly [tacticId: string, effect: string, idPart: string][] = [
  ['protect_target', 'protect_redline_target', 'cover_escort'],
  ['suppress_tool', 'suppress_cursed_tool_intent', 'suppress_cursed_tool'],
  ['block_exit', 'close_escape_route', 'block_escape'],
  [RATIO_INTERCEPT, 'break_cursed_tool_or_interrupt_escape', RATIO_INTERCEPT],
];

/**
 * Keyed by the short tactic ids. The built-in deck can deal only what has an entry here.
 */
const DRAVMIRE_TACTIC_CARD_DEFINITIONS: Readonly<Record<string, [label: string, summary: string]>> = {
  protect_target: ['掩护弱者', '占用1个出牌位：截断本回合红色追猎线，保护护送目标。'],
  suppress_tool: ['压制手形刀柄咒具', '占用1个出牌位：本回合咒具不能侦测、拦截或独立追击。'],
  block_exit: ['封锁出口', '占用1个出牌位：阻止本回合逃路推进，也能截住奇迹制造的意外距离。'],
  read_feint: ['识破伎俩', '占用1个出牌位：不理会假求饶，反过来增加对德拉米的压迫。'],
  [RATIO_INTERCEPT]: [
    '衡裁截步',
    '占用1个出牌位：芬斯卓沿衡裁弱点切断咒具的动作；咒具已破坏时则转为截断德拉米退路。',
  ],
};
