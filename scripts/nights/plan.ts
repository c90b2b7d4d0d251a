// The scripted player is a plan: who goes in, which way at the forks, which lane, and what to take when asked.
import { keysOf, ownEntry } from '../../game/base/json.ts';
import { randomPick, seededRandom } from '../../game/base/random.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import { nightConfig } from '../../game/expedition/night.ts';
import { standingParty } from '../../game/expedition/road/rewards.ts';
import type { VelinDialog, VelinRun } from '../../game/expedition/types.ts';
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
    member: run ? rankMembers(run, title.includes('休整')) : [],
  };
  return ownEntry(wishes, kind) ?? [];
}

/** The most hurt rests. The player's own character fights while it has half its 体势, then whoever has the most. */
function rankMembers(run: VelinRun, isRest: boolean): string[] {
  const members = standingParty(run).map(({ id, currentHp, maxHp }) => ({
    id,
    currentHp,
    share: currentHp / maxHp,
  }));
  const order = isRest
    ? members.toSorted((one, other) => one.share - other.share)
    : [
        ...members.filter(({ id, share }) => id === 'player' && share >= 0.5),
        ...members.toSorted((one, other) => other.currentHp - one.currentHp),
      ];
  return order.map(({ id }) => id);
}
