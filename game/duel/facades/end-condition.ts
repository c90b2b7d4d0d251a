// The end conditions as the rest of the game finds them. A caller brings his own rules, and as much of a battle as
// he has.
import { listOf, recordFor, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import {
  checkDuelHpEndCondition,
  checkDuelSafetyCap,
  checkDuelSpecialEndCondition,
  type EndTerms,
  getDuelEndReasonLabel,
  type JudgedBattle,
  judgeDuel,
} from '../battle/end-conditions.ts';
import { readDuelEndRules, readRounds } from '../battle/end-rules.ts';
import { buildDuelFinalSnapshot, type FinishedBattle } from '../battle/final-snapshot.ts';
import { DUEL_SIDES, type DuelBattle, type FinalPick } from '../types.ts';
import { type Absent, readCard, readResource } from './door.ts';
import { createDuelFacade } from './maker.ts';

/**
 * Even a battle that is there may lack any of its fields, so the readers below fill in what the
 * rules need.
 */
type GivenBattle = Partial<DuelBattle> | Absent;

/**
 * The checks that may find nothing answer with null instead of undefined. The battle is read into
 * a new record for all but the special condition, which looks at the caller's own battle.
 */
export const duelEndCondition = createDuelFacade({
  namespace: 'VeskDuelEndCondition',
  metadata: {
    version: '1.387H-combat-end-condition-hotfix',
    behavior: 'end-condition-audit',
    ownsBehavior: false,
  },
  manner: 'strict',
  exports: {
    getDuelEndRules: (rules?: unknown) => readDuelEndRules(rules),
    // Of the options just the survival floor matters here, so no rules are handed to `readTerms`.
    checkDuelHpEndCondition: (battle?: GivenBattle, options?: unknown) =>
      checkDuelHpEndCondition(readJudged(battle), readTerms(undefined, options).survivalFloor) ?? null,
    checkDuelSpecialEndCondition: (battle?: GivenBattle) =>
      checkDuelSpecialEndCondition(battle ?? {}) ?? null,
    checkDuelSafetyCap: (battle?: GivenBattle, rules?: unknown, options?: unknown) =>
      checkDuelSafetyCap(readJudged(battle), readTerms(rules, options)) ?? null,
    // Takes the same readings as the single checks, so its verdict rests on the same numbers; its
    // answer is passed on as it is.
    resolveDuelBattleEnd: (battle?: GivenBattle, rules?: unknown, options?: unknown) =>
      judgeDuel(readJudged(battle), readTerms(rules, options)),
    getDuelEndReasonLabel: (reason?: unknown) => getDuelEndReasonLabel(authoredText(reason)),
    buildDuelFinalSnapshot: (battle?: GivenBattle) => buildDuelFinalSnapshot(readFinished(battle)),
  },
  helpers: {},
  dependencies: [],
});

/**
 * Missing rules or options still give complete terms. The floor is read in the way of a number of
 * rounds, and `debugMode` goes by truthiness, so even the text 'false' turns it on.
 */
function readTerms(rules: unknown, options: unknown): EndTerms {
  const { survivalFloor, debugMode } = recordOf(options);
  return {
    rules: readDuelEndRules(rules),
    survivalFloor: readRounds(survivalFloor),
    debugMode: Boolean(debugMode),
  };
}

/** A battle that lacks a fighter's resource never ends by HP, and a unit is in play unless it says otherwise. */
function readJudged(battle: GivenBattle): JudgedBattle {
  const { resourceState, round, battlefieldUnits, ...rest } = battle ?? {};
  // Both fighters must be there, or `resourceState` is left out altogether; filling in 0 for a
  // missing one would look like a defeat. Of each fighter only the HP are kept, as a number.
  const { p1, p2 } = resourceState ?? {};
  return {
    ...rest,
    round: toNumber(round),
    battlefieldUnits: (battlefieldUnits ?? []).map((unit) => ({ ...unit, active: unit.active !== false })),
    ...(p1 && p2 && { resourceState: { p1: { hp: toNumber(p1.hp) }, p2: { hp: toNumber(p2.hp) } } }),
  };
}

/**
 * The defaults stand before the caller's fields, so what he wrote wins over them. The rounds,
 * picks and resources come after and replace his, because they have to be read first.
 */
function readFinished(battle: GivenBattle): FinishedBattle {
  const given = battle ?? {};
  // A fighter who is missing stays missing: `readResource` would otherwise make up a blank one
  // with 0 HP.
  const { p1, p2 } = given.resourceState ?? {};
  return {
    resolved: false,
    battleEnded: false,
    winnerSide: '',
    endReason: '',
    domainSubPhase: null,
    ...given,
    ...recordFor(['round', 'endingRound', 'actionRound'] as const, (field) => toNumber(given[field])),
    actionChoices: listOf(given.actionChoices).map(readCard),
    selectedHandActions: recordFor(DUEL_SIDES, (side) =>
      listOf(given.selectedHandActions?.[side]).map(readPick),
    ),
    resourceState: { p1: p1 && readResource(p1), p2: p2 && readResource(p2) },
  };
}

/**
 * Empty texts are passed over as well as missing ones. A pick written as { id: 'x', action: {
 * label: 'Y' } } gives the action id 'x', the label 'Y' and costs of 0. A cost that cannot be read
 * as a number is dropped by `readCard` and so also ends up as 0.
 */
function readPick(value: unknown): Omit<FinalPick, 'order'> {
  const { id, actionId, label, action, apCost = 0, ceCost = 0 } = readCard(value);
  return {
    actionId: actionId || id || action?.id || '',
    label: label || action?.label || id,
    apCost,
    ceCost,
  };
}
