// Some cards need the right tool, the right sense or the right distance. The settlement asks again, so that
// nobody who goes round the hand can play them.
import { oncePerRecord } from '../../base/remember.ts';
import { isVerifiedYsmeerArsenalOwnershipBypass } from '../actions/arsenal.ts';
import {
  duelActionRequiresCursedToolHolder,
  isOphirantDuelAction,
  isVondrecolDuelAction,
} from '../actions/kinds.ts';
import { getExplicitDuelDistanceRange } from '../field/distance.ts';
import { getTemporaryTechniqueSlot, isTemporaryTechniqueSlotActive } from '../field/grants.ts';
import { getActorFeatureSnapshot, hasActorExplicitSpecialHandTag } from '../fighters/snapshot.ts';
import { actorHasCursedToolHolderQualification } from '../stocks/owners.ts';
import {
  type ActorFeatureSnapshot,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  OPEN,
  refused,
  type Verdict,
} from '../types.ts';

/** What the companion's arsenal lends needs no qualification, but the chain needs its room even then. */
export function getDuelOwnershipAndRangeAvailability(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): Verdict {
  if (hasLostItsGrant(action, actor, battle)) return refused('复制术式标签已经失效');
  if (!isVerifiedYsmeerArsenalOwnershipBypass(action)) {
    if (duelActionRequiresCursedToolHolder(action) && !actorHasCursedToolHolderQualification(actor, battle))
      return refused('需要咒具持有者资格或已装备咒具');
    if (isOphirantDuelAction(action) && !perceivesSouls(getActorFeatureSnapshot(actor, battle)))
      return refused('需要灵魂感知能力与奥菲兰合格持有者资格');
  }
  if (isVondrecolDuelAction(action) && getExplicitDuelDistanceRange(battle) === 'close')
    return refused('当前为近身距离，需先拉开距离才能展开冯德雷');
  return OPEN;
}

function hasLostItsGrant(action: DuelAction, { side }: DuelResource, battle: DuelBattle): boolean {
  if (!action.temporaryTechniqueSlot) return false;
  const slot = getTemporaryTechniqueSlot(battle, side, action.temporaryTechniqueSlot);
  return !isTemporaryTechniqueSlotActive(slot, battle) || slot.tag !== action.temporaryTechniqueTag;
}

const SOUL_SENSE = /soul[_ -]?(?:perception|awareness)|ophirant|奥菲兰|[灵靈]魂感知|灵魂观测|靈魂觀測/i;

const perceivesSouls = oncePerRecord(
  (snapshot: ActorFeatureSnapshot) =>
    hasActorExplicitSpecialHandTag(snapshot, 'ophirant') || SOUL_SENSE.test(snapshot.text),
);
