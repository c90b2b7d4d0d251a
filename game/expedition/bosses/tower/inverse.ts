// 珂洛温 turns the strength of a blow upside down. A light and a heavy one in the same turn put him out of step, and
// after two such turns the curtain's nails can be taken from him.
import { roundTo } from '../../../base/numbers.ts';
import { getDuelSelectedHandActions } from '../../../duel/field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { DuelAction, DuelBattle, DuelResource, SelectedHandEntry } from '../../../duel/types.ts';
import { setSpecialBattleEnd } from '../../battle/scene.ts';
import { entryOfTurn, isSceneOver, TURNS_EACH } from '../contract/battle.ts';
import { getTacticId, isTacticCard } from '../contract/tactics.ts';
import { getShownAttack, getTowerActionDamage, TOWER_DECK } from './cards.ts';
import type { PuzzleStage } from './mechanic.ts';
import { lookAtTower, type PuzzleScene, type TowerRules } from './scene.ts';
import type { Intensity, InverseSelection, SampledHit } from './state.ts';

/**
 * Weighs a turn's cards, rescales each blow that lands on the boss, and moves the puzzle's meters
 * afterwards. The thread between these steps is state.inverseSelection, as sampleHits builds it:
 * the damage adjustment finds its blow there by action id, and deduce reads the pair from it. The
 * selection must therefore be in the state before damage is adjusted, or the blow passes unscaled.
 * The battle ends here in one of two ways: the nails are seized, or the boss leaves after the last
 * turn.
 */
export function puzzleRules(scene: PuzzleScene): TowerRules {
  const { stage, state, turn } = scene;
  return {
    intents: () => [entryOfTurn(stage.intents, turn)],
    // Until deduce sets techniqueRevealed, analysing is the one tactic on offer.
    tactics: () =>
      stage.tacticalCards.filter(({ effect }) => state.techniqueRevealed || effect === 'analyze_inverse'),
    status: () => ({
      label: `术式线索 ${state.deductionClues}/${stage.deduction.requiredClues}｜夺钉机会 ${state.anchorOpenings}/${stage.curtainAnchor.requiredOpenings}`,
      value: state.deductionClues,
    }),
    // The order matters. An opening won by deduce already counts for seizeNails in the same turn,
    // and leave comes last so that seizing the nails in the final turn goes before the withdrawal.
    count: () => [...deduce(scene), ...seizeNails(scene), ...leave(scene)],
  };
}

/**
 * The caller may choose how a card is weighed: by its action's damage as a rule, by its shown
 * attack in the preview. The rest of the sorting is the same for both.
 */
export function sampleHits(
  { intensity: { lightMax, heavyMin } }: PuzzleStage,
  cards: readonly SelectedHandEntry[],
  weigh = (card: SelectedHandEntry) => getTowerActionDamage(getDuelActionEntry(card)),
): InverseSelection {
  const tactics = cards.filter((card) => isTacticCard(TOWER_DECK, card));
  const isPlayed = (id: string) => tactics.some((card) => getTacticId(TOWER_DECK, card) === id);
  // Cards without damage are dropped at the end of this chain. A 0 would otherwise pass as light
  // and could complete a pair with a heavy blow.
  const attacks = cards
    .filter((card) => !tactics.includes(card))
    .map((card): SampledHit => {
      const damage = weigh(card);
      // Both bounds are inclusive. With the defaults 18 and 36, a blow of 18 is light, 19 is
      // medium and 36 is heavy.
      const intensity = damage <= lightMax ? 'light' : damage >= heavyMin ? 'heavy' : 'medium';
      return { id: getActionId(card), damage, intensity };
    })
    .filter(({ damage }) => damage > 0);

  // Takes the first match in the order of the cards, so with two heavy blows only the earlier one
  // is pulled.
  const first = (wanted: Intensity) => attacks.find(({ intensity }) => intensity === wanted);
  const heavy = first('heavy');
  const toadWeakPincer = isPlayed('toad_weak_pincer');
  const lastMomentPull = isPlayed('last_moment_pull');
  // The id stays empty when the pull is played without a heavy blow. Blows of 40 and 10 make a
  // pair, and so does 40 alone with the pull; 40 and 25 do not. With the toad, one attack of any
  // weight is enough.
  return {
    attacks,
    toadWeakPincer,
    lastMomentPull,
    pullbackActionId: (lastMomentPull && heavy?.id) || '',
    // The toad gives the weight that is missing: whoever takes over may have no heavy blow at all.
    strongWeakPair: toadWeakPincer
      ? attacks.length > 0
      : Boolean(heavy && (first('light') || lastMomentPull)),
  };
}

/** The cards that are picked so far, by the numbers on their faces. */
export function getTowerInverseSelectionPreview({ battle, stage }: PuzzleScene) {
  const picks = getDuelSelectedHandActions(battle, 'left');
  const sample = sampleHits(stage, picks, (card) => getShownAttack(battle, card));
  const count = (wanted: Intensity) => sample.attacks.filter(({ intensity }) => intensity === wanted).length;
  return {
    light: count('light'),
    medium: count('medium'),
    heavy: count('heavy'),
    hasToad: sample.toadWeakPincer,
    hasPullback: sample.lastMomentPull,
    paired: sample.strongWeakPair,
  };
}

/** The scales hold from the first blow on; only the telling waits until the technique is known. */
export function getTowerInverseDamageAdjustment(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  damage: number,
) {
  // A negative amount counts as 0, and a blow of 0 then falls under the unscaled case below.
  const damageBefore = Math.max(0, damage);
  const scene = lookAtTower(battle);
  const selection = scene?.state.inverseSelection;
  const hit = selection?.attacks.find(({ id }) => id === getActionId(action));
  const isOnBoss = damageBefore > 0 && actor.side === 'left' && opponent.side === 'right';
  // Another scene, a blow missing from the selection, or one not going from left to right keeps
  // its damage and gets scale 1.
  if (scene?.kind !== 'klothwin' || !selection || !hit || !isOnBoss)
    return { applied: false, scale: 1, multiplier: 1, damageBefore, damageAfter: damageBefore };

  const paired = selection.strongWeakPair;
  const pulled = selection.pullbackActionId === hit.id;
  const {
    scale,
    reason: why,
    ...pullback
  } = pulled ? pull(scene.stage, hit) : invert(scene.stage, hit, paired);
  const [label, reason] = scene.state.techniqueRevealed
    ? ['强弱颠倒', why]
    : ['承伤异常', '这一击落下时，珂洛温承受的力道与预想不符。继续比较不同力道的结果'];
  return {
    applied: true,
    scale,
    multiplier: scale,
    damageBefore,
    damageAfter: roundTo(damageBefore * scale, 1),
    intensity: hit.intensity,
    paired,
    pulled,
    ...pullback,
    label,
    reason,
    detail: reason,
  };
}

/**
 * The scale brings the blow down to the light bound and then magnifies it. With the defaults, a
 * visible 40 has a baseline of 18 and a scale of 18 / 40 * 1.9 = 0.855, so 40 becomes 34.2. The
 * division needs a visible damage above 0, which sampleHits ensures by its filter.
 */
function pull({ intensity, inverseScale }: PuzzleStage, { damage: visible }: SampledHit) {
  const baseline = Math.min(visible, intensity.lightMax);
  return {
    scale: (baseline / visible) * inverseScale.lastMomentPull,
    reason: `布伦沃在命中前把${visible.toFixed(1)}点可见重击收至${baseline.toFixed(1)}点轻击，再被强弱颠倒放大`,
    pullbackVisibleBefore: visible,
    pullbackWeakBaseline: baseline,
    pullbackInverseMultiplier: inverseScale.lastMomentPull,
  };
}

const INVERSION_REASONS = {
  pairedWeak: '同一手的强弱错拍让弱侧攻击被颠倒放大',
  pairedHeavy: '重击仍被软化，但珂洛温无法同时正确处理弱侧节拍',
  heavyAlone: '单独重击被强弱颠倒大幅软化',
  lightAlone: '弱击被强弱颠倒放大，但单一节拍还不足以夺回帐钉',
  mediumAlone: '单一中等力度仍落在珂洛温可调整的区间',
};

/**
 * Each name must exist both in the document's inverseScale and in INVERSION_REASONS. A medium blow
 * gains nothing from a pair. By the defaults a light 10 gives 13.5 alone and 18.5 in a pair.
 */
const INVERSIONS = {
  light: { alone: 'lightAlone', paired: 'pairedWeak' },
  medium: { alone: 'mediumAlone', paired: 'mediumAlone' },
  heavy: { alone: 'heavyAlone', paired: 'pairedHeavy' },
} as const;

/**
 * Returns the same fields as pull, with neutral pullback numbers, so that the caller can spread
 * either result.
 */
function invert({ inverseScale }: PuzzleStage, { intensity }: SampledHit, paired: boolean) {
  const inversion = INVERSIONS[intensity][paired ? 'paired' : 'alone'];
  return {
    scale: inverseScale[inversion],
    reason: INVERSION_REASONS[inversion],
    pullbackVisibleBefore: 0,
    pullbackWeakBaseline: 0,
    pullbackInverseMultiplier: 1,
  };
}

/** At most one clue a turn. */
function deduce({ stage: { deduction, curtainAnchor }, state, turn }: PuzzleScene): string[] {
  // lastOpeningTurn keeps a pair from opening twice in one turn. Analysing yields a clue without
  // an opening; if both happen, the opening decides the message.
  const isOpening = state.inverseSelection?.strongWeakPair && state.lastOpeningTurn !== turn;
  if (!isOpening && !state.responses.analyze_inverse) return [];
  state.deductionClues = Math.min(state.deductionClues + 1, deduction.requiredClues);
  state.techniqueRevealed = state.deductionClues >= deduction.revealTechniqueAt;
  if (!isOpening) return ['达弗雷盯住前后两次承伤差异，确认了一处规律'];
  // Capped at the required number, so the status line cannot run past its goal.
  state.anchorOpenings = Math.min(state.anchorOpenings + 1, curtainAnchor.requiredOpenings);
  state.lastOpeningTurn = turn;
  return ['轻与重在同一瞬间落下。珂洛温第一次错了拍，护住帐钉的位置露出缝隙'];
}

function seizeNails({ battle, stage, state }: PuzzleScene): string[] {
  if (!state.responses.break_curtain_anchor) return [];
  // With 2 openings required and 1 won, the attempt only reports that 1 is missing, and the battle
  // goes on.
  const missing = stage.curtainAnchor.requiredOpenings - state.anchorOpenings;
  if (missing > 0) return [`珂洛温仍护着帐钉。还要再逼他失位${missing}次`];
  const detail = '珂洛温连续两次判断错轻重。你们越过他，夺回并破坏了剩余两枚帐钉。';
  setSpecialBattleEnd(battle, 'left', 'velin_curtain_nails_destroyed', detail);
  const seizer = battle.activityContext.fateHandoffUsed ? '你' : '布伦沃';
  return [`珂洛温来不及回身。${seizer}与达弗雷夺回并破坏了剩余两枚帐钉`];
}

/**
 * A negative roundOffset counts as 0. With an offset of 5 the last turn is 5 + TURNS_EACH.
 */
export function getLastPuzzleTurn({ battle }: PuzzleScene): number {
  return Math.max(0, battle.activityContext.roundOffset) + TURNS_EACH;
}

/** Who has fallen in the last turn may hand the fight over, and then he stays. */
function leave(scene: PuzzleScene): string[] {
  const { battle, turn } = scene;
  // Holds from the last turn onwards, not just on it, so a turn that was passed over still ends
  // the fight.
  if (turn < getLastPuzzleTurn(scene) || isSceneOver(battle) || battle.resourceState.p1.hp <= 0) return [];
  const detail = '拖得太久了。珂洛温按着衣襟退进夜里，带走了最后两枚帐钉。';
  setSpecialBattleEnd(battle, 'right', 'velin_klothwin_withdrew', detail);
  return ['珂洛温转过身，不再理会落在背上的拳头'];
}
