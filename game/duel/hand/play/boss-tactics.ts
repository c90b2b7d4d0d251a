// The bosses of the expedition hand the player cards of their own. No fighter's rules know them, so each is let
// through only in its own encounter, with all its marks, and while it really lies in the player's hand.
import { actionOf, getActionId } from '../../hand-card.ts';
import type { BossTacticMarks, DuelBattle, DuelSide, HandCard } from '../../types.ts';
import { isMarked } from '../state/card-kinds.ts';

/**
 * A card must meet every part of its contract at once. Encounters and mechanics are tested
 * separately, so where a contract lists two of each, any listed encounter passes with any listed
 * mechanic.
 */
interface TacticContract {
  encounters: readonly string[];
  mechanics: readonly string[];
  /**
   * An id passes by this prefix or by standing whole among the extra ids.
   * 'activity_dravmire_fenstrow_ratio_intercept' does not begin with 'card_dravmire_tactic_', so
   * only its entry in `extraIds` lets it in.
   */
  idPrefix: string;
  extraIds?: readonly string[];
  identity: keyof BossTacticMarks;
}

/** By the card's hand source. */
const VELIN_ACTIVITY_TACTIC_CONTRACTS: ReadonlyMap<string, TacticContract> = new Map(
  Object.entries({
    'dravmire-boss-tactic': {
      encounters: ['manager_hunter', 'fenstrow_dravmire'],
      mechanics: ['dravmire_miracle_hunt'],
      idPrefix: 'card_dravmire_tactic_',
      extraIds: ['activity_dravmire_fenstrow_ratio_intercept'],
      identity: 'dravmireTacticId',
    },
    'tower-boss-tactic': {
      encounters: ['tail_granny_gorvash', 'klothwin'],
      mechanics: ['tower_seance_gorvash', 'tower_inverse_puzzle'],
      idPrefix: 'card_tower_tactic_',
      identity: 'towerTacticId',
    },
    'pholbri-boss-tactic': {
      encounters: ['pholbri_rotation'],
      mechanics: ['pholbri_domain_lifeline'],
      idPrefix: 'card_pholbri_tactic_',
      identity: 'pholbriTacticId',
    },
    'abrevoth-boss-tactic': {
      encounters: ['abrevoth_station'],
      mechanics: ['abrevoth_station_canon_defeat'],
      idPrefix: 'card_abrevoth_tactic_',
      identity: 'abrevothTacticId',
    },
    'ysquell-gorvash-boss-tactic': {
      encounters: ['ysquell_gorvash'],
      mechanics: ['ysquell_gorvash_canon_pursuit'],
      idPrefix: 'card_gorvash_tactic_',
      identity: 'ysquellGorvashTacticId',
    },
    'selvique-boss-tactic': {
      encounters: ['fenstrow_selvique_last_stand', 'selvique_pursuit'],
      mechanics: ['fenstrow_selvique_last_stand', 'selvique_final_canon'],
      idPrefix: 'card_selvique_scene_',
      identity: 'selviqueSceneTacticId',
    },
  } satisfies Record<string, TacticContract>),
);

export function isScopedVelinActivityTactic(card: HandCard, battle: DuelBattle, side: DuelSide): boolean {
  const context = battle.activityContext;
  const source = sourceOf(card);
  const contract = VELIN_ACTIVITY_TACTIC_CONTRACTS.get(source);
  // The player's side is the left one, and the last test below reads the left hand outright. A
  // source without a contract ends here too.
  if (side !== 'left' || context?.type !== 'velin' || !contract) return false;

  const id = getActionId(card);
  const action = actionOf(card);
  // Asked twice: of the card given, where id and source match by themselves and only the two marks
  // decide, and of the cards in the hand, where all four must hold on one and the same card.
  const isThatTactic = (other: HandCard): boolean =>
    getActionId(other) === id &&
    sourceOf(other) === source &&
    isMarked(other, 'fixedHandInjection') &&
    isMarked(other, contract.identity);
  // The action's own type goes before the card's, and case does not matter. With no type at all
  // the comparison fails, as it does for a missing encounter or mechanic, which become an empty
  // text that no contract lists.
  return (
    (action.cardType || action.type || card.cardType || card.type)?.toLowerCase() === 'activity_tactic' &&
    contract.encounters.includes(context.encounterId ?? '') &&
    contract.mechanics.includes(context.bossMechanicId || context.bossMechanic?.id || '') &&
    (id.startsWith(contract.idPrefix) || (contract.extraIds ?? []).includes(id)) &&
    isThatTactic(card) &&
    battle.handState.left.cards.some(isThatTactic)
  );
}

/**
 * The card's own source wins over its action's, since a deal writes it on the card.
 */
function sourceOf(card: HandCard): string {
  return card.handSource || card.action?.handSource || '';
}
