// 投射咒法 fights at a frame rate. Its cards may ask for one, and care about what is played with them.
// How the rate moves stands in `projection-frames.ts`.
import { clamp } from '../../base/numbers.ts';
import { isYsmeerArsenalCopiedSpecialResourceAction } from '../actions/copy-kinds.ts';
import { isProjectionAttackAction, isProjectionSorceryAction } from '../actions/family-kinds.ts';
import type { JudgedCard } from '../cpu/situation.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { getShownDamage, type Play } from '../play.ts';
import { getFrameCounter } from '../stocks/frames.ts';
import { hasProjectionSorceryAccess } from '../stocks/owners.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelSide,
  OPEN,
  type PlayedCard,
  type ProjectionResult,
  refused,
  type Verdict,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { addToNumber, copyForPatch } from './patching.ts';
import { isPressed, pointsIf, says } from './planning.ts';
import {
  applyProjectionDamageTakenFrameGain,
  applyProjectionFrameShieldReflect,
  applyProjectionImmediateEffects,
  recordProjectionTurnDamage,
  settleProjectionTurnFrameGain,
  TOP_FRAME,
} from './projection-frames.ts';

/**
 * The hooks hand one card along: gate checks it against the turn's picks, patch writes
 * `projectionRuntime` on a copy, and shapeBlow settles its damage only where that runtime stands.
 * shapeBlow, weighBlow and endTurn each leave their part in the play's record through `tell`.
 */
export const projection = {
  // Cards of other families are tested against the bind alone. A projection card must pass, in
  // this order, access, the bind, the frame rate and the company it needs. A copied card skips
  // access and the frame rate, but not the other two.
  gate(action, actor, battle) {
    // The bind refuses any attack that is picked behind it, or the whole plan would fail when it is played.
    if (!isProjectionSorceryAction(action)) return gateByBind(action, battle, actor.side);
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasProjectionSorceryAccess(actor, battle)) return refused('需要投射术式特殊手札');
    const picked = getDuelSelectedHandActions(battle, actor.side).map((pick) => pick.action);
    // The bind has to hold whichever card is picked first. This refuses the bind behind an attack,
    // and `gateByBind` refuses an attack behind the bind.
    if (isSelfBind(action) && picked.some(breaksTheBind)) return refused('自缚帧本回合不能与攻击牌并用');
    const bind = gateByBind(action, battle, actor.side);
    if (!bind.available) return bind;
    const spec = action.projectionSorcery;
    // The card's own `minFrame` wins over the general requirement, even when it is 0: with 0 here
    // and 12 in the requirements, the floor is 0.
    const minFrame = spec?.minFrame ?? action.requirements?.minFrame ?? 0;
    if (!isCopy && getFrameCounter(battle, actor.side, 'frame') < minFrame) return refused('帧率不足');
    // The CPU takes 需要…一起 for a refusal that another card lifts: `cpu/sequence.ts`.
    return spec?.requiresAnotherCard && picked.length === 0
      ? refused('过帧驱动需要本回合一起打出另一张牌')
      : OPEN;
  },

  patch(action: PlayedCard, actor, _opponent, battle) {
    // A card that already has its runtime goes back untouched, or the damage bonus below would be
    // added a second time.
    if (action.projectionRuntime || !isProjectionSorceryAction(action)) return action;
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasProjectionSorceryAccess(actor, battle)) return action;
    const spec = action.projectionSorcery ?? {};
    // A missing count and a count of 0 both fall through to counting the picks, so the result is
    // at least 1.
    const selectedCount = action.selectedCount || countPlanWith(action, battle, actor.side);
    const card = copyForPatch(action);
    card.projectionRuntime = {
      active: true,
      frameBefore: getFrameCounter(battle, actor.side, 'frame'),
      selectedCount,
      effect: spec.effect ?? '',
      ysmeerArsenalCopiedSpecialResourceBypass: isCopy,
    };
    // Exactly one of the two bonuses can apply. A card played alone gets
    // `uniqueOnlyBaseDamageBonus`, one with company gets the other, and a missing bonus adds
    // nothing.
    const bonus = selectedCount === 1 ? spec.uniqueOnlyBaseDamageBonus : spec.nonUniqueBaseDamageBonus;
    if (bonus) addToNumber(card, 'damage', bonus);
    if (typeof spec.blockIgnoreRatio === 'number')
      card.blockIgnoreRatio = clamp(spec.blockIgnoreRatio, 0, 0.9);
    return card;
  },

  shapeBlow(play) {
    const { action, actor, battle, actorContext, packet, blow } = play;
    if (action.projectionRuntime && !packet && action.type !== 'card_template_runtime') {
      const share = action.projectionDamageSettlementRatio || USUAL_SHARE;
      // The damage is worked out anew from what the card shows, not from what the blow held
      // before: 50 shown gives 50 × 0.72 = 36. A settlement ratio of 0 counts as none and also
      // gives 0.72.
      blow.damage = Math.max(0, Math.round(getShownDamage(play) * share));
    }
    // This stands outside the test above, so it also runs for cards without a runtime and for
    // blows that come in a packet.
    tell(play, 'immediate', applyProjectionImmediateEffects(action, actor, battle, actorContext));
  },

  weighBlow(play, { byAll, byOpponent }) {
    const { actor, opponent, battle, evasion } = play;
    // The whole damage is credited to the striker, and only if the blow was not evaded and he has
    // access to the technique.
    if (byAll > 0 && !evasion.evaded && hasProjectionSorceryAccess(actor, battle))
      recordProjectionTurnDamage(battle, actor.side, byAll);
    // From here on it is about the fighter who was hit. He comes first in both calls, and the
    // striker is the one a reflection is aimed at.
    if (byOpponent <= 0) return;
    applyProjectionDamageTakenFrameGain(opponent, battle, byOpponent);
    tell(play, 'reflect', applyProjectionFrameShieldReflect(opponent, actor, battle, byOpponent));
  },

  endTurn(actor, battle, play) {
    tell(play, 'settlement', settleProjectionTurnFrameGain(actor, battle));
  },

  synergy: {
    has: (card) => card.action.projectionSorcery !== undefined || saysProjection(card),
    points({ action, block, expectedDamage }, now) {
      const { effect, frameGain = 0, frameCost = 0 } = action.projectionSorcery ?? {};
      const frames = getFrameCounter(now.battle, now.actor.side, 'frame');
      // The points grow with the gain and with the distance to the top rate. A gain of 3 at ten
      // frames below the top gives 15 + 7 = 22, and 26 is the most. A cost counts against a card
      // when it would leave fewer than 8 frames, unless the strategy is KILL.
      return [
        pointsIf(frameGain > 0, Math.min(26, frameGain * 5 + (TOP_FRAME - frames) * 0.7)),
        pointsIf(effect === 'frame_shield' && isPressed(now, 0.58), 24 + block * 0.35),
        pointsIf(effect === 'self_bind', isPressed(now, 0.5) ? 18 : -18),
        pointsIf(frameCost > 0 && frames - frameCost < 8 && now.strategy !== 'KILL', -18),
        pointsIf(frames >= TOP_FRAME - 1 && expectedDamage > 0, 34),
      ];
    },
    // Both parts can count for one card, which makes 40. An overdrive is worth more behind any
    // card, and it also counts as gathering speed for the attacks that follow it.
    behind: (before, card) =>
      pointsIf(isOverdrive(card) && before.length > 0, 22) +
      pointsIf(card.isProjectionAttack && before.some(gathersSpeed), 18),
  },
} satisfies TechniqueFamily;

const saysProjection = says(/projection_sorcery|投射|帧/);

function isOverdrive({ action }: JudgedCard): boolean {
  return action.projectionSorcery?.effect === 'overdrive';
}

function gathersSpeed(card: JudgedCard): boolean {
  return (card.action.projectionSorcery?.frameGain ?? 0) > 0 || isOverdrive(card);
}

/** Of the damage that a card shows, where nothing else settles it. */
const USUAL_SHARE = 0.72;

/** Frames are counted at three moments of a play, and told of in one record. */
function tell<Part extends keyof ProjectionResult>(
  { action: { projectionRuntime: runtime }, records }: Play,
  part: Part,
  record: ProjectionResult[Part],
): void {
  if (!record) return;
  // The first part told creates the record, with the runtime if the card has one. Later parts are
  // merged in, so an earlier moment of the play is kept.
  const report = records.projectionSorcery ?? (runtime ? { runtime } : {});
  records.projectionSorcery = { ...report, [part]: record };
}

function gateByBind(action: DuelAction, battle: DuelBattle, side: DuelSide): Verdict {
  const isBound = getDuelSelectedHandActions(battle, side).some((pick) => isSelfBind(pick.action));
  return isBound && breaksTheBind(action) ? refused('自缚帧已限制本回合攻击牌') : OPEN;
}

function isSelfBind(action: DuelAction): boolean {
  return action.projectionSorcery?.effect === 'self_bind';
}

/** The bind is among the picks when it is played, and must not forbid itself for being a "technique". */
function breaksTheBind(action: DuelAction): boolean {
  return isProjectionAttackAction(action) && !isSelfBind(action);
}

function countPlanWith(action: DuelAction, battle: DuelBattle, side: DuelSide): number {
  const picks = getDuelSelectedHandActions(battle, side);
  // The card counts once, whether it has been picked yet or not. With two picks the answer is 2 if
  // its id is among them and 3 if it is not.
  return picks.length + (picks.some((pick) => pick.action.id === action.id) ? 0 : 1);
}
