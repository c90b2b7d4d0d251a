// When the cards of single techniques are worth playing.
import { isAngelTechniqueAction, isComedianAction, isWexmoorAction } from '../../actions/family-kinds.ts';
import { readCounter } from '../../counters/state.ts';
import { getDuelBattlefieldUnitsForSide } from '../../field/units.ts';
import { getStock } from '../../stocks/stocks.ts';
import { getStockCost } from '../../stocks/terms.ts';
import {
  BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID,
  hasActiveMythicalBeastAmber,
  isMythicalBeastAmberTagged,
} from '../../techniques/amber-cards.ts';
import { isActorUnderHardClosePressure, isAngelVulnerableTarget } from '../../techniques/extinguishment.ts';
import { isContractTicketAction } from '../../techniques/tickets.ts';
import { about, given, type Row, type ScoredCard, when } from './situation.ts';

/**
 * Whether the target is vulnerable is worked out once per card and then shared by the rows. For
 * `angel_tormiden_ladder`, a threatened holder facing units on the other side gets 2.8 + 3.4 + 1.6
 * = 7.8 against a vulnerable target, and -1.4 + 3.4 + 1.6 = 3.6 against another.
 */
const EXTINGUISHMENT = given(
  ({ action, opponent, battle }) =>
    isAngelTechniqueAction(action) && { isVulnerable: isAngelVulnerableTarget(opponent, battle) },
  [
    when(({ isVulnerable }) => isVulnerable, 2.8),
    when(({ isVulnerable }) => !isVulnerable, about('angel_tormiden_ladder', -1.4)),
    when(
      ({ isThreatened }) => isThreatened,
      about(['angel_barrier_break', 'angel_technique_extinguishment', 'angel_tormiden_ladder'], 3.4),
    ),
    when(
      ({ opponent, battle }) => getDuelBattlefieldUnitsForSide(battle, opponent.side).length > 0,
      about(['angel_tormiden_ladder', 'angel_purifying_ray'], 1.6),
    ),
    when(({ hp }) => hp < 0.44, about('angel_wing_retreat', 2.2)),
  ],
);

/**
 * Collecting tickets pays less as they pile up: 5.2 at 2 tickets, 2.1 from 3 to 5, and -1.8 from
 * 6. `recontract_detached_house` is a finisher, so at an opponent health of 0.5 it gets -2.4,
 * which the shadows row lifts to 0.2. Under hard closing pressure the resort week loses 5.2, which
 * more than cancels its best value of 3.4.
 */
const TICKETS = given(
  ({ action, actor, battle }) =>
    isContractTicketAction(action) && {
      tickets: getStock(battle, actor.side, 'tickets'),
      cost: getStockCost(action, 'tickets'),
    },
  [
    when(({ cost, tickets }) => cost > tickets, -7),
    about('recontract_receipt_stock', ({ tickets }) => (tickets < 3 ? 5.2 : tickets < 6 ? 2.1 : -1.8)),
    when(
      ({ cost, tickets }) => tickets >= cost,
      about(['recontract_santana_sedan', 'recontract_kitchen_knife'], 1.9),
    ),
    about('recontract_excavator', ({ hp, actor }) => (hp < 0.62 || actor.stability < 0.48 ? 2.8 : 1.4)),
    about('recontract_detached_house', ({ opponentHp }) => (opponentHp < 0.34 ? 5.1 : -2.4)),
    about('recontract_detached_house', when(facesUnfinishedShadows, 2.6)),
    about('recontract_five_star_resort_week', ({ hp, ce }) => (hp < 0.58 || ce < 0.35 ? 3.4 : -1.2)),
    about('recontract_five_star_resort_week', ({ actor }) =>
      isActorUnderHardClosePressure(actor) ? -5.2 : 0,
    ),
  ],
);

/** Whoever holds that domain has to carry all that is dropped into it. */
function facesUnfinishedShadows({
  opponent: { domain, characterCardProfile: fighter },
}: ScoredCard): boolean {
  // Any one of the three texts may carry the words, so a domain with another name is still
  // recognised by its profile or technique text.
  const words = [domain.name, fighter.domainProfile, fighter.techniqueText];
  // The words alone aren't enough; the domain must be open at this moment.
  return domain.active && /维斯特哈|未完成|ten[_\s-]?shadows/i.test(words.join(' '));
}

/**
 * `humor` is what the bits build up and the roar needs, while `cold` is a burden. From 3 `cold`
 * on, comedian cards other than the setup bit and the recovery lose 2.8. The roar at 4 `humor` and
 * 3 `cold` therefore gets 5.2 - 2.8 = 2.4, and at 3 `humor` it gets -3.4 - 2.8 = -6.2.
 */
const COMEDIAN = given(
  ({ action, actor: { side }, battle }) =>
    isComedianAction(action) && {
      humor: getStock(battle, side, 'humor'),
      cold: getStock(battle, side, 'cold'),
    },
  [
    about('comedian_setup_bit', ({ humor }) => (humor < 3 ? 4.6 : 0.8)),
    about('comedian_absurd_recovery', ({ hp, actor }) => (hp < 0.62 || actor.stability < 0.5 ? 3.8 : 0.5)),
    about('feature_comedian_083', ({ hp, cold }) => (hp < 0.58 || cold >= 2 ? 3.2 : 0.9)),
    about('feature_comedian_082', ({ humor }) => (humor >= 2 ? 2.8 : 1.1)),
    about('feature_comedian_084', ({ actor, opponent }) =>
      opponent.domain.active || actor.stability < 0.55 ? 2.6 : 1.2,
    ),
    about('comedian_audience_roar', ({ humor }) => (humor >= 4 ? 5.2 : -3.4)),
    when(
      ({ cold, action }) =>
        cold >= 3 && !['comedian_setup_bit', 'comedian_absurd_recovery'].includes(action.id),
      -2.8,
    ),
  ],
);

/**
 * Resetting is favoured below 3 `stance`, yet the counter slash is already worth 3.4 at 2, so at
 * exactly 2 both are attractive. For the simple domain guard a threat is tested first, and health
 * matters only without one.
 */
const STANCE = given(
  ({ action, actor, battle }) =>
    isWexmoorAction(action) && { stance: getStock(battle, actor.side, 'stance') },
  [
    about('wexmoor_stance_reset', ({ stance }) => (stance < 3 ? 4.2 : 0.6)),
    about('wexmoor_simple_domain_guard', ({ isThreatened, hp }) =>
      isThreatened ? 6.2 : hp < 0.58 ? 2.4 : 0.8,
    ),
    about('wexmoor_draw_defense', ({ hp, stance }) => (hp < 0.66 || stance >= 2 ? 3.6 : 1.2)),
    about('wexmoor_ally_guard', ({ hp }) => (hp > 0.42 ? 2.7 : -1.6)),
    about('wexmoor_counter_slash', ({ stance }) => (stance >= 2 ? 3.4 : -2.5)),
  ],
);

/**
 * Kept as a constant because two separate rows below have to mean the same card.
 */
const OVERLOAD = 'brezzic_lightning_body_overload';
const ANNIHILATION = 'brezzic_electromagnetic_annihilation';

/**
 * The release is weighed as a gamble. With hp 0.3 and opponent health 0.4 it gets 5.2 - 4.2 = 1,
 * and in round 1 another 2.8 is taken off. At an opponent health of 0.25 the -4.2 no longer
 * applies, because the finish is near. The fracture row stands outside the check for active amber,
 * so it counts without it too.
 */
const AMBER: readonly Row[] = [
  when(
    ({ action }) =>
      action.id === BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID && isMythicalBeastAmberTagged(action),
    ({ opponentHp }) => (opponentHp < 0.45 ? 5.2 : -3.8),
    when(({ hp, opponentHp }) => hp < 0.35 && opponentHp > 0.28, -4.2),
    when(({ isThreatened }) => isThreatened, 2.2),
    when(({ battle }) => battle.round <= 1, -2.8),
  ),
  when(
    ({ actor }) => hasActiveMythicalBeastAmber(actor),
    about('brezzic_emp_released', 3.4),
    about(OVERLOAD, ({ hp, opponentHp }) => (opponentHp < 0.38 || hp < 0.42 ? 2.6 : -1.4)),
    about(ANNIHILATION, ({ opponentHp }) => (opponentHp < 0.32 ? 4.8 : -2.2)),
  ),
  about([OVERLOAD, ANNIHILATION], ({ actor, battle }) => {
    const fracture = readCounter(battle, actor.side, 'mythical_beast_amber', 'fracture');
    // The penalty starts with a jump: nothing at 2, then 1.8 + 1.35 = 3.15 at 3 and 3.6 at 4. It
    // has no floor here and keeps growing with the counter.
    return fracture >= 3 ? -(1.8 + 0.45 * fracture) : 0;
  }),
];

/**
 * `AMBER` is spread because it is a list of rows with differing conditions, while the other four
 * are single rows with a shared reader.
 */
export const TECHNIQUE_ROWS: readonly Row[] = [EXTINGUISHMENT, TICKETS, COMEDIAN, STANCE, ...AMBER];
