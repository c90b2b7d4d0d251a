// What the player's cards say to the two intents. A tactic card gives its own response; an ordinary card answers by
// its kind and by where it is aimed, as the document's counter rules have it.
import { ownEntry, recordFor } from '../../../base/json.ts';
import { includesAny } from '../../../base/text.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { DuelBattle, HandCard, HeldCard, SelectedHandEntry } from '../../../duel/types.ts';
import { labelOfCard } from '../contract/grading.ts';
import { getTacticId, isTacticCard } from '../contract/tactics.ts';
import { findLiveHandSword, getDravmireHandSword } from './hand-sword.ts';
import { getDravmireIntentKind } from './intents.ts';
import { type CounterRule, normalizeDravmireBossMechanic } from './mechanic.ts';
import { DRAVMIRE_DECK, RATIO_INTERCEPT } from './tactics.ts';
import { type Hunt, RESPONSE_IDS, type ResponseId } from './types.ts';

/**
 * Translates the player's cards into responses to the current pair of intents. Tactic cards map
 * directly to a response, while ordinary cards are first profiled by words, numbers and aim and
 * then held against the document's counter rules, once for the hunter and once for the sword. The
 * same matching can be asked about a single card, or about a plain blow that nobody has played.
 * Nothing here changes the battle; the answers depend on whether the sword is still alive.
 */
type Card = HandCard | SelectedHandEntry;

/** In place of the card's own aim. */
interface Aim {
  /**
   * Taken before the choice stored on the card.
   */
  target?: string;
  targetId?: string;
}

/**
 * Responses are a yes or no for each known id, so two cards with the same answer count once.
 * Labels are gathered from tactic cards only.
 */
export function classifyDravmireInteractionResponses(hunt: Hunt, cards: readonly Card[]) {
  const isTactic = (card: Card) => isTacticCard(DRAVMIRE_DECK, card);
  const given = cards.flatMap((card) =>
    isTactic(card) ? readTactic(hunt, card) : readOrdinaryCard(hunt, card),
  );
  return {
    responses: recordFor(RESPONSE_IDS, (id) => given.includes(id)),
    labels: cards.filter(isTactic).map(labelOfCard),
  };
}

export function resolveDravmireOrdinaryCardCounter(
  card: Card,
  intentId: string,
  battle: DuelBattle,
  aim: Aim = {},
) {
  const profile = getDravmireOrdinaryActionProfile(getDuelActionEntry(card), battle, aim);
  const { categories, target, normalizedText } = profile;
  const intentKind = getDravmireIntentKind(intentId);
  // A rule must pass every test: category, kind of intent, aim, and at least one required tag. An
  // empty target or an empty tag list asks for nothing. Kinds are compared, so a rule may name an
  // intent by any id of its kind.
  const fits = (rule: CounterRule) =>
    categories.includes(rule.category.toLowerCase()) &&
    rule.counters.map(getDravmireIntentKind).includes(intentKind) &&
    (!rule.target || rule.target === target) &&
    (rule.requiredTagsAny.length === 0 ||
      rule.requiredTagsAny.some((tag) => normalizedText.includes(tag.toLowerCase())));
  // Without this mechanic, or with the race switched off, no rule exists and nothing is countered.
  const rules = normalizeDravmireBossMechanic(battle)?.interaction?.counterRules.filter(fits) ?? [];
  // The first fitting rule in the document's order supplies the category and result; the others
  // are only handed along.
  const [rule = null] = rules;
  return {
    countered: rule !== null,
    intentId,
    intentKind,
    category: rule?.category ?? categories[0] ?? '',
    categories,
    target,
    result: rule?.result ?? '',
    rule,
    rules,
    profile,
  };
}

/** Not in every fight: 芬斯卓's hunter feigns a retreat that no plain blow sees through. */
export function isAnsweredByBlow(intentId: string, battle: DuelBattle): boolean {
  // The blow has no label or tags, so it counts as an attack through its damage alone, and a rule
  // that requires a tag does not fit it.
  const blow = { id: 'plain_blow', damage: 1 };
  return resolveDravmireOrdinaryCardCounter(blow, intentId, battle, { target: 'boss' }).countered;
}

function readTactic({ battle }: Hunt, card: Card): string[] {
  const id = getTacticId(DRAVMIRE_DECK, card);
  if (id !== RATIO_INTERCEPT) return [id];
  // One card, two uses: against a live sword it suppresses, and without one it cuts off the hunter
  // himself.
  return findLiveHandSword(battle) ? ['suppress_tool'] : ['block_exit', 'close_distance'];
}

const ANSWERS: Readonly<Record<string, ResponseId>> = {
  hunt_protectee: 'protect_target',
  false_surrender: 'read_feint',
  slip_exit: 'block_exit',
};

function readOrdinaryCard({ battle, state }: Hunt, card: Card): string[] {
  // With no intent chosen yet the id is empty.
  const own = resolveDravmireOrdinaryCardCounter(card, state.dravmireIntent?.id ?? '', battle);
  const tool = resolveDravmireOrdinaryCardCounter(card, state.toolIntent?.id ?? '', battle);
  // Card, battle and aim are the same in both calls, so either profile would do.
  const { target, damage, categories } = own.profile;
  // One card can give several answers. With a fitting rule, 30 damage aimed at the boss during a
  // false surrender gives both 'read_feint' and 'close_distance'; a damaging control card aimed at
  // the sword can give both kinds of suppression.
  return [
    own.countered && ownEntry(ANSWERS, own.intentKind),
    own.countered && target === 'boss' && damage > 0 && 'close_distance',
    tool.countered && target === 'cursedTool' && damage > 0 && 'suppress_tool_attack',
    tool.countered && categories.includes('control') && 'suppress_tool',
  ].filter((id) => typeof id === 'string');
}

function getDravmireOrdinaryActionProfile(action: HeldCard, battle: DuelBattle, aim: Aim) {
  const { label, name, effectSummary, description, cardType, type, tags = [], effect, effects } = action;
  const text = [label, name, effectSummary, description, cardType || type, ...tags].filter(Boolean).join(' ');
  // Lower case is needed because the category words are lower case and the required tags are
  // lowered before they are compared.
  const normalizedText = text.toLowerCase();
  // The first defined number wins, even if it is 0: an effect damage of 0 hides an action damage
  // of 20. Negative numbers count as 0.
  const numbers = {
    damage: Math.max(0, effect?.damage ?? action.damage ?? effects?.damage ?? 0),
    block: Math.max(0, effect?.block ?? action.block ?? action.baseShield ?? 0),
    healing: Math.max(0, action.baseHpRestore ?? effects?.healing ?? 0),
  };
  // A card may fall into several categories: 12 damage and the word 追击 make it both attack and
  // control. The order of the list carries over, and its first entry is reported when no rule
  // fits.
  const categories = CATEGORIES.filter(
    ({ words, shownBy }) => includesAny(normalizedText, words) || (shownBy && numbers[shownBy] > 0),
  ).map(({ category }) => category);
  // Empty ids are passed over, and an aim given by the caller comes before the card's own.
  const targetId =
    aim.targetId || action.targetPlan?.primaryTargetId || action.primaryTargetId || action.targetId || '';
  const hint = aim.target || action.dravmireTargetChoice || '';
  // Once the sword is broken, the player is not asked for an aim any more.
  const isLeftToHim = numbers.damage > 0 && !hint && !targetId && !findLiveHandSword(battle);
  // Only a damaging card with no aim at all falls to the boss by default; a card without damage
  // keeps an empty target.
  const target = isLeftToHim ? 'boss' : nameTarget(battle, hint, targetId);
  return { action, categories, text, normalizedText, target, targetId, ...numbers };
}

function nameTarget(battle: DuelBattle, hint: string, targetId: string): 'cursedTool' | 'boss' | '' {
  // The sword is tested first, so its id outweighs a hint of 'boss'. A broken sword still answers
  // to its id.
  if (['cursed_tool', 'cursedTool'].includes(hint) || targetId === getDravmireHandSword(battle)?.id)
    return 'cursedTool';
  // The empty id is ruled out first, so a missing aim cannot match a boss whose own id is empty.
  const isBoss = targetId !== '' && [battle.resourceState.p2.id, 'right'].includes(targetId);
  return hint === 'boss' || isBoss ? 'boss' : '';
}

/** Not the staged bosses' lists: here a pursuit or a barrier is control, and healing is support. */
const CATEGORIES: readonly { category: string; words: string[]; shownBy?: 'damage' | 'block' | 'healing' }[] =
  [
    { category: 'attack', shownBy: 'damage', words: 'attack 攻击 攻擊 伤害 傷害'.split(' ') },
    {
      category: 'defense',
      shownBy: 'block',
      words: 'defense guard 防御 防禦 格挡 格擋 护盾 護盾 护卫 護衛'.split(' '),
    },
    {
      category: 'support',
      shownBy: 'healing',
      words: 'support heal 支援 辅助 輔助 治疗 治療 掩护 掩護 反转外放'.split(' '),
    },
    {
      category: 'control',
      words:
        'control counter movement 束缚 束縛 压制 壓制 缴械 繳械 定身 反制 移动 移動 追击 追擊 封锁 封鎖 拦截 攔截 结界 結界'.split(
          ' ',
        ),
    },
  ];
