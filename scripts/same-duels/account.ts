// All that a player could see of what was played: each turn's cards as the page draws them, the picks, what came of
// them, and the battle as it ended. How a record is built inside does not show.
import { isRecord, type JsonRecord, pickFields } from '../../game/base/json.ts';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { getDuelHandCardViewModel } from '../../game/duel/hand/cards/offers.ts';
import { getActionId } from '../../game/duel/hand-card.ts';
import { addDuelScenario } from '../../game/duel/scenario.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type HandCard } from '../../game/duel/types.ts';

/** A line for each thing that happened in any battle while `play` ran, and for what remained in the end. */
export async function accountOf(play: () => unknown): Promise<string> {
  const lines: string[] = [];
  const battles = new Set<DuelBattle>();
  const stopLooking = addDuelScenario({
    beforeHands(battle, picks) {
      battles.add(battle);
      for (const side of DUEL_SIDES) lines.push(...tellHeldCards(battle, side));
      lines.push(tell({ turn: battle.round + 1, picks }));
    },
    aroundHand(_battle, _hand, playHand) {
      const hand = playHand();
      lines.push(tell({ hand }));
      return hand;
    },
  });
  try {
    lines.push(tell({ answer: await play() }));
  } finally {
    stopLooking();
  }
  // The log stands in `resourceState` too.
  const ends = [...battles].flatMap((battle) => Object.entries(sort({ ...battle, resourceLog: undefined })));
  return [...lines, ...ends.map(([field, value]) => tell({ [field]: value }))].join('\n');
}

function tellHeldCards(battle: DuelBattle, side: DuelSide): string[] {
  const { actor, opponent } = getDuelSideResources(battle, side);
  return listHeldCards(battle, side).map((card) => {
    const view = getDuelHandCardViewModel(card, actor, opponent, battle);
    const face = { ...view, actor: undefined, characterCardProfile: undefined };
    return tell({ side, card: nameCard(card), face });
  });
}

/** Where a battle and its reports keep cards: those are named, since their faces have been told. */
const CARDS = new Set([
  ...['action', 'actions', 'cards', 'preTrialCards', 'pendingAction'],
  ...['actionChoices', 'handCandidates', 'domainHandCandidates'],
  ...['currentAction', 'currentActions', 'cpuAction', 'cpuActions'],
]);
const TOLD_ELSEWHERE = new Set(['effectPreview', 'numericPreview', 'residualLog']);

/** A field that holds nothing is no field, and the fields' order says nothing. */
function tell(record: JsonRecord): string {
  return JSON.stringify(record, (field, value) => {
    if (TOLD_ELSEWHERE.has(field)) return undefined;
    if (CARDS.has(field)) return Array.isArray(value) ? value.map(nameCard) : value && nameCard(value);
    return isRecord(value) ? sort(value) : value;
  });
}

function sort(record: object): JsonRecord {
  const fields: JsonRecord = { ...record };
  return pickFields(fields, Object.keys(fields).sort());
}

function nameCard(card: HandCard): string {
  const { label, costCe, available, unavailableReason } = card;
  return [getActionId(card), label, costCe, available, unavailableReason].join(' ');
}
