// The disaster curses build up an environment and then spend it: heat, seeds, the layers of a tide, and the
// countdown that runs only inside the smallpox curse's own domain.
import {
  DISASTER_TAGS,
  isDisasterEnvironmentAction,
  isSmallpoxCountdownAction,
} from '../actions/family-kinds.ts';
import { scaleRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { getStock, normalizeDisasterResourceKind } from '../stocks/stocks.ts';
import { gateByStock, reserveStock, settleDeferredGain, spendStock } from '../stocks/terms.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  OPEN,
  refused,
  type Verdict,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { readHolding } from './holding.ts';
import { copyForPatch, isNamed, type PatchedCard } from './patching.ts';
import { about, given, type ScoredCard, when } from './situation.ts';

/**
 * Ties the disaster cards to stocks kept for each side. The patch reads a stock as it stands and
 * scales the card by it, and the gate asks whether the card may be played. Spending files its
 * outcome as disasterResource, and deferredGain later settles that same record, so the two steps
 * must agree on the key. Reserving does the payment on the shadow battle instead of the real one.
 */
export const disasters = {
  patch(action, actor, _opponent, battle) {
    // Cards of other families go back as the same object; a copy is made only for a card that will
    // be changed.
    if (!isDisasterEnvironmentAction(action)) return action;
    const card = copyForPatch(action);
    if (actor.domain.active && action.specialHandTags?.some((tag) => DISASTER_TAGS.includes(tag)))
      boostByOwnDomain(card);
    // Each point of heat adds 2.5 percent: with 10 heat the factor is 1.25, with none it is 1 and
    // the damage stays as it was.
    if (action.disasterResourceKind === 'flameHeat')
      scaleRuntimeActionEffectNumber(card, 'damage', 1 + 0.025 * getStock(battle, actor.side, 'flameHeat'));
    if (action.disasterResourceKind === 'curseSeeds') {
      const seeds = getStock(battle, actor.side, 'curseSeeds');
      // Healing grows faster than block: 10 seeds give a factor of 1.25 here and 1.35 for the
      // healing below.
      scaleRuntimeActionEffectNumber(card, 'block', 1 + 0.025 * seeds);
      scaleRuntimeActionEffectNumber(card, 'healing', 1 + 0.035 * seeds);
    }
    return card;
  },

  gate(action, actor, battle) {
    // The domain is asked before the stock, so a countdown card outside its domain is refused for
    // that reason, however full the stock is.
    const domain = isSmallpoxCountdownAction(action) ? getSmallpoxDomainAvailability(actor, battle) : OPEN;
    // A card without a resource kind ends here with the domain's verdict, which is OPEN for
    // everything but a countdown card.
    if (!domain.available || !action.disasterResourceKind) return domain;
    const kind = kindOf(action);
    // The card names a kind, but normalizing it gave nothing. The gate refuses it, because there
    // is no stock to ask.
    return kind ? gateByStock(battle, actor.side, kind, action) : refused('灾害资源类型无效');
  },

  merit: given(readDisaster, [
    when(({ canPay }) => !canPay, -7),
    when(({ gain, hasRoom }) => gain > 0 && hasRoom, 2.4),
    about(
      [
        'burrask_heat_accumulation',
        'pholbri_sea_spread',
        'smallpox_coffin_lock',
        'smallpox_countdown_advance',
      ],
      ({ amount }) => (amount < 2 ? 3.8 : 0.8),
    ),
    about('ondreth_life_drain', ({ hp, amount }) => (hp < 0.7 && amount >= 2 ? 4.2 : -1.5)),
    about(
      ['feature_disaster_flames_059', 'smallpox_three_count_settle', 'pholbri_domain_fish_surehit'],
      ({ opponentHp }) => (opponentHp > 0 && opponentHp < 0.45 ? 3.6 : 0.8),
    ),
    when(
      ({ isThreatened, action: { label, name, damageType } }) =>
        isThreatened && isNamed(/domain|领域|压制|维持/, label, name, damageType),
      2.1,
    ),
    when(({ actor, action }) => actor.domain.active && action.requirements?.domainActive, 4.4),
  ]),

  reserve(action, { side }, shadow) {
    const kind = kindOf(action);
    // True means that nothing stands in the way. A card without a kind has no cost here and must
    // not make the plan fail.
    return !kind || reserveStock(shadow, side, kind, action);
  },

  spend(action, { side }, battle) {
    const kind = kindOf(action);
    // Without a kind nothing is paid and no record is filed.
    return kind ? { disasterResource: spendStock(battle, side, kind, action) } : undefined;
  },

  deferredGain: (results, { side }, battle) => settleDeferredGain(battle, side, results.disasterResource),
} satisfies TechniqueFamily;

const kindOf = (action: DuelAction) => normalizeDisasterResourceKind(action.disasterResourceKind);

function readDisaster(card: ScoredCard) {
  const { action } = card;
  // Answers false for a card that is no disaster card; otherwise the holding is read with the
  // card's own cost and gain.
  return (
    isDisasterEnvironmentAction(action) &&
    readHolding(card, kindOf(action), action.disasterResourceCost, action.disasterResourceGain)
  );
}

function boostByOwnDomain(card: PatchedCard): void {
  scaleRuntimeActionEffectNumber(card, 'domainPressure', 1.14);
  // The pressure above rises for each card that comes here, the damage only where its type or
  // accuracy profile speaks of a domain or a sure hit.
  if (isNamed(/domain|sure/i, card.damageType, card.accuracyProfile))
    scaleRuntimeActionEffectNumber(card, 'damage', 1.08);
}

function getSmallpoxDomainAvailability({ side, domain }: DuelResource, battle: DuelBattle): Verdict {
  // The checks go from the general to the particular, so the refusal names the first thing that is
  // lacking: an open domain, then the right domain, then its effect.
  if (!domain.active) return refused('沃朗珂领域尚未展开');
  const state = battle.domainProfileStates[side];
  // A side without a stored state is refused here too, since undefined never equals the side. Only
  // after this line may state be read without a check.
  if (state?.ownerSide !== side || state.domainClass !== 'countdown_execution')
    return refused('当前领域不是沃朗珂的三刻处刑领域');
  return state.specialEffectEffective ? OPEN : refused('沃朗珂领域效果已被反制');
}
