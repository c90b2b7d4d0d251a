// The panel of the hunt: two intents side by side, and only the answers that these two ask for.
import { ownEntry } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { getDuelHandCardViewModel } from '../../../game/duel/hand/cards/offers.ts';
import type { DuelBattle, HandCard } from '../../../game/duel/types.ts';
import { isVelinBattle } from '../../../game/expedition/battle/scene.ts';
import type { VelinBattle } from '../../../game/expedition/battle/types.ts';
import { getTacticId, listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import { findLiveHandSword } from '../../../game/expedition/bosses/dravmire/hand-sword.ts';
import {
  isAnsweredByBlow,
  resolveDravmireOrdinaryCardCounter,
} from '../../../game/expedition/bosses/dravmire/responses.ts';
import { DRAVMIRE_DECK } from '../../../game/expedition/bosses/dravmire/tactics.ts';
import { listDravmireTargets } from '../../../game/expedition/bosses/dravmire/targets.ts';
import type {
  DravmireIntent,
  DravmireInteraction,
  ObjectiveId,
  ObjectiveProgress,
} from '../../../game/expedition/bosses/dravmire/types.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { renderBossPanel, type ShownIntent } from './frame.ts';
import { renderMeter, renderTile } from './meter.ts';

export function renderDravmireInteractionPanel(battle: DuelBattle): Markup | undefined {
  if (!isVelinBattle(battle)) return undefined;
  const { dravmireInteraction: state, bossMission } = battle.activityContext;
  if (!state) return undefined;
  // The tool's intent may still be in the state when the sword is gone, so the sword itself is
  // asked for.
  const hasSword = findLiveHandSword(battle) !== undefined;

  // While `roundPrepared` is 0 the heading counts the coming round: with `battle.round` at 0 it
  // reads "第1回合".
  return renderBossPanel(battle, {
    name: '菲利安德拉米战斗机制',
    classes: `duel-dravmire-interaction${hasSword ? '' : ' is-disarmed'}`,
    marker: ['dravmire-variant', state.variant],
    place: '战况已公开',
    heading: '菲利安德拉米 · 红线追猎',
    route: renderDravmireProtecteeHearts(state.protectee),
    round: `第${state.roundPrepared || battle.round + 1}回合`,
    meters: [
      renderDravmireMiracleEyes(state.miracleMarks),
      renderTile('德拉米精神状态', state.mentalState, '', 'mind'),
      renderMeter({
        label: '压制德拉米',
        value: state.pressure,
        maximum: state.maxPressure,
        tone: 'pressure',
      }),
      renderMeter({
        label: '德拉米脱逃',
        value: state.escapeProgress,
        maximum: state.maxEscapeProgress,
        tone: 'danger',
      }),
    ],
    intents: [showOwnIntent(state.dravmireIntent), showToolIntent(state.toolIntent, hasSword)],
    noIntent: '动作未判明',
    extra: renderDravmireObjectiveChecklist(state.objectiveProgress),
    answers: {
      heading: '本回合可用反制',
      note: '点选后仍按原手牌顺序、咒力与锁定规则结算。',
      buttons: collectDravmireCounterRequirements(state, battle).map(({ id, sources }) =>
        renderRequirement(battle, id, sources.join(' / ')),
      ),
      none: '本回合没有专属反制牌；请用单体攻击的目标选择决定拆解咒具或直取德拉米。',
    },
    goal: bossMission?.objective ?? '',
    sceneNote: '看清双方动作；单体攻击可在咒具与德拉米之间指定目标。',
    rule: '先拆咒具，它便不会再出手；直取德拉米，则要承担咒具的追击。',
  });
}

/** Of eyes or hearts. More than this are drawn to scale. */
const MOST_SIGNS = 12;

/**
 * Gives one entry per sign, true for those that are left, the true ones first.
 */
function listSigns(left: number, total: number): boolean[] {
  // Up to 12 there is one sign for each point; above that the row stays at 12. A total of 0 gives
  // an empty row, and the division below is then never reached.
  const length = Math.min(MOST_SIGNS, total);
  // 3 of 8 gives 8 signs with 3 lit. 5 of 20 gives 12 signs, and 5 / 20 * 12 = 3 of them are lit.
  return Array.from({ length }, (_, place) => place < Math.round((left / total) * length));
}

function renderDravmireMiracleEyes({ lit, total }: DravmireInteraction['miracleMarks']): Markup {
  // Used twice: as the picture's accessible name, and as the visible note, which is hidden from
  // screen readers so that it is not read out twice.
  const line = lit > 0 ? '亮起的印记仍可能改写致死结果' : '眼下印记已经全部褪色';
  const eyes = listSigns(lit, total).map((isLit) => html`<i class="${isLit ? 'is-lit' : 'is-dark'}"></i>`);
  return html`<div class="boss-meter">
    <dt>奇迹 · 眼下印记</dt>
    <dd class="hunt-marks"><span class="hunt-eyes" role="img" aria-label="奇迹眼下印记：${line}">${eyes.length > 0 ? eyes : '无印记'}</span></dd>
    <dd class="boss-meter-note" aria-hidden="true">${line}</dd>
  </div>`;
}

function renderDravmireProtecteeHearts({ label, hp, maxHp }: DravmireInteraction['protectee']): Markup {
  const hearts = listSigns(hp, maxHp).map((isFull) =>
    isFull ? html`<i class="is-full">♥</i>` : html`<i class="is-lost">♡</i>`,
  );
  // The numbers stand beside the hearts because above 12 points a heart is no longer one point.
  return html`<p class="hunt-protectee">护送对象 · ${label}<span role="img" aria-label="${label} 体势 ${hp}/${maxHp}">${hearts} ${hp} / ${maxHp}</span></p>`;
}

/**
 * Works without an intent too: the title, the target and the detail each have their own fallback,
 * and no counters are told.
 */
function showOwnIntent(intent: DravmireIntent | null): ShownIntent {
  return {
    eyebrow: '德拉米意图',
    title: intent?.label || '动作未判明',
    detail: intent?.detail ?? '',
    hints: [
      `目标：${intent?.targetLabel || '战场弱者'}`,
      tellOrdinaryCounters(intent?.ordinaryCounterCategories),
    ],
  };
}

/** A guard alone never holds the sword still, whatever it is about to do. */
const SWORD_COUNTERS = ['attack', 'control'];

function showToolIntent(intent: DravmireIntent | null, hasSword: boolean): ShownIntent {
  // Of the categories that the intent names, only attack and control are passed on. Without an
  // intent this is undefined, which `tellOrdinaryCounters` takes as an empty list.
  const counters = intent?.ordinaryCounterCategories.filter((category) =>
    SWORD_COUNTERS.includes(category.toLowerCase()),
  );
  // With the sword gone, title and detail are fixed texts, whatever the intent says. With it alive
  // but no intent known, the title is "追击未判明".
  return {
    eyebrow: '手形刀柄咒具意图',
    title: hasSword ? intent?.label || '追击未判明' : '咒具已破坏 · 守卫与追击停止',
    detail: hasSword ? (intent?.detail ?? '') : '现在可集中攻击菲利安德拉米',
    hints: [hasSword && '击破咒具即可永久停止该意图', tellOrdinaryCounters(counters)],
  };
}

/**
 * The keys must be lower case, since the lookup lowers a category before it searches.
 */
const CATEGORY_LABELS: Readonly<Record<string, string>> = {
  attack: '攻击牌',
  defense: '防御牌',
  support: '支援牌',
  control: '控制牌',
  healing: '治疗牌',
  movement: '移动牌',
};

/**
 * False when there is nothing to tell, so that the frame leaves the hint out. "Attack" and
 * "healing" give "普通牌也可反制：攻击牌 / 治疗牌".
 */
function tellOrdinaryCounters(categories: readonly string[] = []): string | false {
  // An unknown category is still told, as "其他应对".
  const labels = categories.map(
    (category) => ownEntry(CATEGORY_LABELS, category.toLowerCase()) ?? '其他应对',
  );
  return labels.length > 0 && `普通牌也可反制：${labels.join(' / ')}`;
}

function renderDravmireObjectiveChecklist(progress: ObjectiveProgress): Markup {
  // Each id is also the key under which `progress` keeps that goal's `done`, so a new goal needs
  // an entry there as well. Only the second list takes its number of rounds from the state.
  const goals: [ObjectiveId, string][] =
    progress.variant === 'fenstrow'
      ? [
          ['protectedRounds', '护住博斯特与斯佩罗1回合'],
          ['toolOrFeint', '压制咒具或识破佯退'],
          ['escapeInterruptions', '截住1次真正逃离'],
          ['fullPressure', '压迫满格'],
        ]
      : [
          ['rounds', `撑过${progress.rounds.target}回合`],
          ['dravmireResponses', '至少回应1次德拉米意图'],
        ];
  // The dot goes before every goal but the first.
  const entries = goals.map(([id, goal], place) => {
    const { done } = progress[id];
    return html`${place > 0 && html`<i> · </i>`}<span class="${done ? 'is-done' : ''}">${done ? '✓' : '○'} ${goal}</span>`;
  });
  // The mark goes by `progress.complete`, not by counting the goals ticked here.
  return html`<p class="hunt-goals" data-dravmire-objective-progress="${progress.complete ? 'complete' : 'pending'}"><b>本场目标：</b>${entries}</p>`;
}

/**
 * Lists each requested answer once, together with the intents that ask for it.
 */
function collectDravmireCounterRequirements(
  { dravmireIntent, toolIntent }: DravmireInteraction,
  battle: VelinBattle,
) {
  // His own intent comes first, so its answers lead the buttons and its name leads the kicker. A
  // missing intent asks for nothing.
  const askers = [
    { source: '德拉米意图', ids: dravmireIntent?.counterIds ?? [] },
    { source: '咒具意图', ids: toolIntent?.counterIds ?? [] },
  ];
  // An id that both intents name becomes one entry with both sources, shown as "德拉米意图 / 咒具意图".
  // Closing in is kept only where a blow answers his own intent, even if it was the tool's intent
  // that asked for it.
  return distinct(askers.flatMap(({ ids }) => ids))
    .filter((id) => id !== 'close_distance' || isAnsweredByBlow(dravmireIntent?.id ?? '', battle))
    .map((id) => ({
      id,
      sources: askers.filter(({ ids }) => ids.includes(id)).map(({ source }) => source),
    }));
}

function renderRequirement(battle: VelinBattle, id: string, kicker: string): Markup {
  // This must come before the search for a card, or the advice would end as a missing answer.
  if (id === 'close_distance') return renderClosingIn(battle, kicker);
  const card = listTacticCards(battle, DRAVMIRE_DECK).find((held) => getTacticId(DRAVMIRE_DECK, held) === id);
  // An answer that is asked for but not held keeps its place as a disabled button, so the player
  // sees that it exists.
  return card
    ? renderCounter(battle, card, { family: 'dravmire', kicker })
    : html`<button type="button" class="boss-counter is-blocked is-missing" disabled><small>${kicker}</small><b>所需应对尚未载入</b><em class="boss-reason">未进入本回合手牌</em></button>`;
}

/** No card of its own: it tells whether the hand holds a blow that can be aimed at him, or needs no aim any more. */
function renderClosingIn(battle: VelinBattle, kicker: string): Markup {
  const { p1, p2 } = battle.resourceState;
  const hasSword = findLiveHandSword(battle) !== undefined;
  const intentId = battle.activityContext.dravmireInteraction?.dravmireIntent?.id ?? '';
  // While the sword lives a card must be able to name a target. Afterwards it is enough that one
  // of the card's counter rules is aimed at the boss.
  const reachesHim = (card: HandCard) =>
    hasSword
      ? listDravmireTargets(battle, card).length > 0
      : resolveDravmireOrdinaryCardCounter(card, intentId, battle).rules.some(
          ({ target }) => target === 'boss',
        );
  // One and the same card must both reach him and be playable now; a fitting card that is
  // unavailable does not open the advice.
  const isOpen = battle.actionChoices.some(
    (card) => reachesHim(card) && getDuelHandCardViewModel(card, p1, p2, battle).available,
  );
  const how = hasSword ? '可用 · 用单体攻击并把目标设为菲利安德拉米' : '可用 · 用攻击牌直取菲利安德拉米';
  // A plain box and not a button, since there is nothing to select here: the blow is picked from
  // the hand.
  return html`<div class="boss-counter is-strategy ${isOpen ? 'is-available' : 'is-blocked'}">
    <small>${kicker}</small><b>贴身追击</b>
    <em>${isOpen ? how : '本回合没有可直取德拉米的单体攻击'}</em>
  </div>`;
}
