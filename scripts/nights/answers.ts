// How the scripted player reads a boss: with its best answer, with the one that only holds, or with none at all.
// Whatever it picks goes through the duel's own selection, and the planner fills the rest of the turn.
import { ownEntry } from '../../game/base/json.ts';
import { pickAmongDealtCards } from '../../game/duel/cpu/pick.ts';
import { getActionId, getDuelActionEntry } from '../../game/duel/hand-card.ts';
import type { SelectedHandEntry } from '../../game/duel/types.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { abrevothScene } from '../../game/expedition/bosses/abrevoth/scene.ts';
import { gradeSelections } from '../../game/expedition/bosses/contract/grading.ts';
import {
  getTacticId,
  listTacticCards,
  type TacticDeck,
} from '../../game/expedition/bosses/contract/tactics.ts';
import type { Scene } from '../../game/expedition/bosses/contract/types.ts';
import { pholbriScene } from '../../game/expedition/bosses/pholbri/scene.ts';
import { pursuitScene } from '../../game/expedition/bosses/pursuit/scene.ts';
import { selviqueScene } from '../../game/expedition/bosses/selvique/scene.ts';
import { makeMove } from '../duels/replay.ts';
import { discardOverflow, listGuards, takeStance, wishThriftily } from './care.ts';
import { wishAtHunt } from './dravmire-answers.ts';
import type { CardPlayer } from './duel.ts';
import { wishAsBurrask, wishAsMorvane } from './guest-answers.ts';
import { wishAtTower } from './tower-answers.ts';

export const WAYS = ['best', 'safe', 'none'] as const;
export type Way = (typeof WAYS)[number];

export type BossPlayer = (battle: VelinBattle, way: Way) => void;

/** By encounter. */
export const BOSS_PLAYERS: Readonly<Record<string, BossPlayer>> = {
  manager_hunter: answerHunt,
  fenstrow_dravmire: answerHunt,
  abrevoth_station: answerIntents(abrevothScene),
  tail_granny_gorvash: answerTower,
  klothwin: answerTower,
  pholbri_rotation: answerAtSea,
  ysquell_gorvash: answerIntents(pursuitScene),
  fenstrow_selvique_last_stand: answerIntents(selviqueScene),
  selvique_pursuit: answerIntents(selviqueScene),
  morvane_burrask_challenge: (battle, way) =>
    pickInOrder(battle, wishAsBurrask(battle, way, planOrdinaryCards(battle))),
  morvane_death_battle: (battle, way) =>
    pickInOrder(battle, wishAsMorvane(battle, way, planOrdinaryCards(battle))),
};

/** The answers alone, for the trial of one boss. */
export function playerOf(way: Way): CardPlayer {
  return (battle) => {
    const answer = ownEntry(BOSS_PLAYERS, battle.activityContext.encounterId);
    if (answer) answer(battle, way);
    else pickInOrder(battle, wishThriftily(battle));
  };
}

/** One who has a whole night to last: he also takes his stance, and guards where no blow of his decides. */
export function carefulPlayerOf(way: Way): CardPlayer {
  return (battle) => {
    takeStance(battle);
    playerOf(way)(battle);
    if (way === 'best' && OUTLASTED.includes(battle.activityContext.encounterId)) guardBehindAnswers(battle);
  };
}

/** The fights whose own players do not guard already. */
const OUTLASTED = [
  'abrevoth_station',
  'tail_granny_gorvash',
  'ysquell_gorvash',
  'fenstrow_selvique_last_stand',
  'selvique_pursuit',
];

/** Discards, and answers what the planner would play without the boss's cards. Nothing stays picked. */
export function planOrdinaryCards(battle: VelinBattle): SelectedHandEntry[] {
  const { p1, p2 } = battle.resourceState;
  discardOverflow(battle);
  const dealt = [...battle.domainHandCandidates, ...battle.actionChoices];
  const ordinary = dealt.filter(({ cardType }) => cardType !== 'activity_tactic');
  const planned = [...pickAmongDealtCards(ordinary, p1, p2, battle, { difficulty: 'hard' })];
  makeMove(battle, { kind: 'clear' });
  return planned;
}

/** In this order, as far as the turn has room for them. */
export function pickInOrder(battle: VelinBattle, actionIds: readonly string[]): void {
  for (const actionId of actionIds) makeMove(battle, { kind: 'select', actionId });
}

/** Nothing but blocks, however long it takes. */
export function onlyGuard(battle: VelinBattle): void {
  discardOverflow(battle);
  pickInOrder(battle, listGuards(battle));
}

/** For every boss of the scene machine. An ordinary card can answer by chance, so the two lesser ways hold it back. */
function answerIntents({
  deck,
  look,
}: {
  deck: TacticDeck;
  look(battle: VelinBattle): Scene | null;
}): BossPlayer {
  return (battle, way) => {
    const intent = look(battle)?.state.publicIntents[0];
    const wanted = { best: intent?.counterId, safe: intent?.safeCounterIds[0], none: undefined }[way];
    const planned = planOrdinaryCards(battle).filter(
      (card) => way === 'best' || !gradeSelections(deck, intent, [card]).answered,
    );
    const answers = listTacticCards(battle, deck).filter((card) => getTacticId(deck, card) === wanted);
    pickInOrder(battle, [...answers, ...planned].map(getActionId));
  };
}

/** Under its domain a blow hardly lands, and only lasting counts: whoever plays well guards. */
function answerAtSea(battle: VelinBattle, way: Way): void {
  answerIntents(pholbriScene)(battle, way);
  if (way === 'best') guardBehindAnswers(battle);
}

/** Of the picked cards the answers stay, and the others give way to guards. */
function guardBehindAnswers(battle: VelinBattle): void {
  const picked = [...battle.selectedHandActions.left];
  const answers = picked.filter((card) => getDuelActionEntry(card).cardType === 'activity_tactic');
  const others = picked.filter((card) => !answers.includes(card));
  makeMove(battle, { kind: 'clear' });
  pickInOrder(battle, [...answers.map(getActionId), ...listGuards(battle), ...others.map(getActionId)]);
}

function answerTower(battle: VelinBattle, way: Way): void {
  pickInOrder(battle, wishAtTower(battle, way, planOrdinaryCards(battle)));
}

function answerHunt(battle: VelinBattle, way: Way): void {
  pickInOrder(battle, wishAtHunt(battle, way, planOrdinaryCards(battle)));
}
