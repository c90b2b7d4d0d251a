// The scripted player is a plan: who goes in, which way at the forks, which lane, and what to take when asked.
import { keysOf, ownEntry } from '../../game/base/json.ts';
import { randomPick, seededRandom } from '../../game/base/random.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import { nightConfig } from '../../game/expedition/night.ts';
import { standingParty } from '../../game/expedition/road/rewards.ts';
import { getStageDangerSnapshot, normalizeActivityResources } from '../../game/expedition/run/stages.ts';
import type { ReadyMember, VelinDialog, VelinRun } from '../../game/expedition/types.ts';
import { WAYS, type Way } from './answers.ts';

export interface Plan {
  seed: number;
  character: keyof typeof CHARACTERS;
  road: keyof typeof ROADS;
  /** One for each stage; the last holds for the stages after it. */
  lanes: readonly string[];
  /** The most wanted first. */
  boons: readonly string[];
  buff: string;
  stageRest: string;
  /** How it answers a boss. */
  way: Way;
  /** Whether the one change of lanes is used, at the first node that allows it. */
  shifts: boolean;
  /** How often the page is closed, at each dialog and before each round. */
  reloadChance: number;
}

/** What is empty is left to the seed. */
export const ANY_PLAN = {
  character: '',
  road: '',
  lanes: '',
  buff: '',
  way: 'best',
  shift: false,
  reload: '0.02',
};
export type PlanOptions = typeof ANY_PLAN;

const CHARACTERS = {
  weak: { visibleGrade: 'grade3', rank: 'C', specialHandTags: [] },
  middling: { visibleGrade: 'grade1', rank: 'A', specialHandTags: ['ratio_technique'] },
  strong: { visibleGrade: 'specialGrade', rank: 'SS', specialHandTags: ['blood_manipulation'] },
};

/** The answers at the forks, the last fork first: two forks offer `tahlix`. */
const ROADS = {
  'N-A': ['stay'],
  'N-C': ['fenstrow', 'enter'],
  'N-D': ['ysquell', 'tahlix', 'enter'],
  'N-E': ['tahlix', 'enter'],
};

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
  return {
    seed,
    character: choose(keysOf(CHARACTERS), wished.character),
    road: choose(keysOf(ROADS), wished.road),
    boons: [choose(idsOf(expeditionDesign.boonPool))],
    buff: choose(idsOf(bossPreparationBuffs), wished.buff),
    stageRest: choose(['sharpen', 'recover']),
    lanes: wished.lanes.split(',').map((lane) => choose(idsOf(expeditionDesign.routeArchetypes), lane)),
    way: choose(WAYS, wished.way),
    shifts: wished.shift,
    reloadChance: Number(wished.reload),
  };
}

export function characterOf({ character }: Pick<Plan, 'character'>): DuelCharacterCard {
  const { rank, ...rest } = CHARACTERS[character];
  const stats = ['cursedEnergy', 'control', 'efficiency', 'body', 'martial', 'talent'];
  const baseStats = Object.fromEntries(stats.map((stat) => [stat, rank]));
  return readDuelCharacterCard({ characterId: `own_${character}`, displayName: '岚', baseStats, ...rest });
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
    branch: ROADS[plan.road],
    lane: plan.lanes.slice(0, stagesBehind + 1).toReversed(),
    boon: plan.boons,
    buff: [plan.buff],
    stageRest: [plan.stageRest],
    reaction: plan.way === 'best' ? ['secure_the_passage'] : [],
    member: run ? rankMembers(run, title.includes('休整')) : [],
  };
  return ownEntry(wishes, kind) ?? [];
}

/** The most hurt rests. Whoever has the most left fights: CE comes back slowly, so a party that takes turns lasts. */
function rankMembers(run: VelinRun, isRest: boolean): string[] {
  const hurt = ({ currentHp, maxHp }: ReadyMember) => 1 - currentHp / maxHp;
  const danger = getStageDangerSnapshot(nightConfig(), run.expedition.currentStageId);
  const fit = (member: ReadyMember) => {
    const { hpScale, ceScale } = normalizeActivityResources({ ...member, danger });
    return member.currentHp * hpScale + (member.currentCe * ceScale) / 2;
  };
  const claim = isRest ? hurt : fit;
  return standingParty(run)
    .toSorted((one, other) => claim(other) - claim(one))
    .map(({ id }) => id);
}
