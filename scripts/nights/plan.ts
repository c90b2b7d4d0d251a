// The scripted player is a plan: who goes in, which way at the forks, which lane, and what to take when asked.
import { keysOf, ownEntry } from '../../game/base/json.ts';
import { randomPick, seededRandom } from '../../game/base/random.ts';
import { nightConfig } from '../../game/expedition/night.ts';
import { standingParty } from '../../game/expedition/road/rewards.ts';
import { initializeMemberResources } from '../../game/expedition/run/members.ts';
import { presentParty } from '../../game/expedition/run/party.ts';
import type { ReadyMember, VelinDialog, VelinRun } from '../../game/expedition/types.ts';
import { WAYS, type Way } from './answers.ts';
import { CHARACTERS, type CharacterName } from './characters.ts';
import { ROADS, type RoadName } from './roads.ts';

export interface Plan {
  seed: number;
  character: CharacterName;
  /** Where branch and lanes are those of a road to an ending. */
  road: RoadName | null;
  branch: keyof typeof BRANCHES;
  /** One for each stage; the last holds for the stages after it. */
  lanes: readonly string[];
  buff: string;
  /** How it answers a boss. */
  way: Way;
  /** Whether the one change of lanes is used, at the first node that allows it. */
  shifts: boolean;
  /** How often the page is closed, at each dialog and before each round. */
  reloadChance: number;
}

/** What is empty is left to the road, or else to the seed. */
export const ANY_PLAN = {
  character: '',
  road: '',
  branch: '',
  lanes: '',
  buff: 'body',
  way: 'best',
  shift: false,
  reload: '0.02',
};
export type PlanOptions = typeof ANY_PLAN;

/** The answers at the forks, the last fork first: two forks offer `tahlix`. */
const BRANCHES = {
  'N-A': ['stay'],
  'N-C': ['fenstrow', 'enter'],
  'N-D': ['ysquell', 'tahlix', 'enter'],
  'N-E': ['tahlix', 'enter'],
};

/** The most wanted first: what lets him last, then what costs nothing. */
const BOONS = ['relay_guard', 'rear_line', 'weakness_notebook', 'cursed_tool_cache', 'ce_circuit'];

export function drawPlan(seed: number, options: Partial<PlanOptions> = {}): Plan {
  const wished = { ...ANY_PLAN, ...options };
  const random = seededRandom(`plan ${seed}`);
  const { expeditionDesign, bossPreparationBuffs } = nightConfig();
  const idsOf = (entries: readonly { id: string }[]) => entries.map(({ id }) => id);
  const choose = <Name extends string>(names: readonly Name[], wish = ''): Name => {
    const drawn = randomPick(random, names);
    const name = wish ? names.find((each) => each === wish) : drawn;
    if (!name) throw new Error(`${wish} is none of ${names.join(', ')}.`);
    return name;
  };
  const road = wished.road ? choose(keysOf(ROADS), wished.road) : null;
  const { branch, lanes } = road ? ROADS[road] : { branch: wished.branch, lanes: wished.lanes.split(',') };
  return {
    seed,
    character: choose(keysOf(CHARACTERS), wished.character),
    road,
    branch: choose(keysOf(BRANCHES), branch),
    lanes: lanes.map((lane) => choose(idsOf(expeditionDesign.routeArchetypes), lane)),
    buff: choose(idsOf(bossPreparationBuffs), wished.buff),
    way: choose(WAYS, wished.way),
    shifts: wished.shift,
    reloadChance: Number(wished.reload),
  };
}

/** `run` is the stored one, as the page behind the dialog shows it. */
export function answerDialog(plan: Plan, dialog: VelinDialog, run: VelinRun | null): string | null {
  const open = dialog.actions.filter(({ disabled }) => !disabled);
  const offered = (dialog.actions.length > 0 ? open : (dialog.choices ?? [])).map(({ id }) => id);
  const wanted = wishesOf(plan, dialog, run).find((id) => offered.includes(id));
  return wanted ?? open.find(({ primary }) => primary)?.id ?? offered[0] ?? null;
}

function wishesOf(plan: Plan, { kind, title }: VelinDialog, run: VelinRun | null): readonly string[] {
  const stagesBehind = run && run.ledger.length > 0 ? run.routeHistory.length : 0;
  const wishes: Record<string, readonly string[]> = {
    branch: BRANCHES[plan.branch],
    lane: plan.lanes.slice(0, stagesBehind + 1).toReversed(),
    boon: BOONS,
    buff: [plan.buff],
    stageRest: [run && standingParty(run).some(isWorn) ? 'recover' : 'sharpen'],
    reaction: plan.way === 'best' ? ['secure_the_passage'] : [],
    member: run ? rankMembers(run, title.includes('休整')) : [],
  };
  return ownEntry(wishes, kind) ?? [];
}

function isWorn({ currentHp, maxHp, currentCe, maxCe }: ReadyMember): boolean {
  return currentHp < maxHp * 0.75 || currentCe < maxCe * 0.5;
}

/** Whoever lacks the most rests, and whoever has the most left fights: a party that takes turns lasts. */
function rankMembers(run: VelinRun, isRest: boolean): string[] {
  const left = ({ currentHp, currentCe }: ReadyMember) => currentHp + currentCe / 2;
  const lacking = (member: ReadyMember) => member.maxHp + member.maxCe / 2 - left(member);
  const claim = isRest ? lacking : left;
  return (isRest ? presentParty(run).map(initializeMemberResources) : standingParty(run))
    .toSorted((one, other) => claim(other) - claim(one))
    .map(({ id }) => id);
}
