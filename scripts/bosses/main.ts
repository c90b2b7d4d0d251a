// Fights every boss of the night in each of the ways below, and says how the fights end.
import { keysOf, recordOf, recordsOf } from '../../game/base/json.ts';
import { distinct } from '../../game/base/lists.ts';
import { sum } from '../../game/base/numbers.ts';
import { toPercent } from '../../game/expedition/battle/scene.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { getVelinBossRound } from '../../game/expedition/bosses/contract/battle.ts';
import { simulate } from '../harness.ts';
import { BOSS_PLAYERS, carefulPlayerOf, onlyGuard } from '../nights/answers.ts';
import { openBossFight } from '../nights/boss-fight.ts';
import type { CardPlayer } from '../nights/duel.ts';
import { loadShippedNight } from '../nights/night.ts';
import { loadShippedDuel } from '../shipped-duel.ts';

const usage = `npm run bosses -- --count 40
  Fights every boss forty times in each way. The party is fresh, and has the danger of the boss's branch against it.
npm run bosses -- --read 1 --seed 7 --boss abrevoth_station --way best
  Tells one fight.

--boss        an encounter's id, also of one without a boss
--way         best, safe or none; late begins with the best answers in the fourth turn, and guard does nothing but
              block
--fall        the turn in which the ally whom the story sends falls; the player's character takes over
--character   who takes over: weak, middling or strong
--buff        body (unless said), damage, martial or ceControl
--milestones  what the night has changed before, with commas between`;

/**
 * These defaults also set which options there are, since the type is taken from them. Every value
 * is a text, so numbers are converted where they are used.
 */
const options = { boss: '', way: '', fall: '', character: 'middling', buff: 'body', milestones: '' };
type Options = typeof options;

const LATE_TURN = 4;

/**
 * The keys are what --way accepts and also what the table shows. A player is called once in each
 * turn and chooses the cards for it.
 */
const WAYS: Readonly<Record<string, CardPlayer>> = {
  best: carefulPlayerOf('best'),
  safe: carefulPlayerOf('safe'),
  none: carefulPlayerOf('none'),
  // The choice is made anew in every turn: in rounds 1 to 3 the battle gets no answers, and from
  // round 4 on the best ones.
  late: (battle) => carefulPlayerOf(getVelinBossRound(battle) < LATE_TURN ? 'none' : 'best')(battle),
  guard: onlyGuard,
};

interface Fought {
  seed: number;
  boss: string;
  way: string;
  isWon: boolean;
  isHandedOver: boolean;
  endReason: string;
  /**
   * Turns are counted over the whole fight, also when it runs through more than one battle.
   */
  turns: number;
  /** The fighter's share before the last round, since many scenes end with a wound of their own. */
  hpLeft: number;
  story: string[];
}

/**
 * Plays one boss to the end and keeps notes in every turn. The callback updates hpLeft, turns and
 * the story, and the battles that come back afterwards tell who won.
 */
async function fight(
  seed: number,
  boss: string,
  way: string,
  { character, buff, milestones, fall }: Options,
): Promise<Fought> {
  // Milestones are passed on only when some were named, so otherwise openBossFight uses its own. A
  // wish of a,b becomes a list of two.
  const opened = await openBossFight(boss, {
    seed,
    character,
    buff,
    ...(milestones && { milestones: milestones.split(',') }),
  });
  const story: string[] = [];
  let hpLeft = 1;
  let turns = 0;
  const battles = await opened.play((battle) => {
    const { p1, p2 } = battle.resourceState;
    // The value is overwritten in every turn, so what remains is the share at the start of the
    // last one.
    hpLeft = p1.hp / p1.maxHp;
    // These are the cards that the boss played in the round before. In round 0 there is none to
    // tell of.
    if (battle.round > 0) story.push(`    ${battle.cpuActions.map(({ label }) => label).join('、')}`);
    turns += 1;
    // The fighter is set to 1 HP after his share was noted, so this wound does not count in that
    // turn. With --fall 3 it happens in turn 3 and again in each later turn, until the handoff has
    // taken place.
    if (fall && !battle.activityContext.fateHandoffUsed && turns >= Number(fall)) p1.hp = 1;
    // The player chooses after the wound and so can react to it. The picks can be told only after
    // this call, since it makes them.
    WAYS[way]?.(battle);
    story.push(...intentsShownIn(battle).map((label) => `» ${label}`));
    const picks = battle.selectedHandActions.left.map(({ label }) => label).join('、');
    story.push(
      `${battle.left.name} ${p1.hp}/${p1.maxHp} · ${battle.right.name} ${p2.hp}/${p2.maxHp} · ${picks}`,
    );
  });
  // The last battle decides the result, but a handoff in any of them counts.
  const last = battles.at(-1);
  if (!last) throw new Error(`${boss} began no battle with seed ${seed}.`);
  return {
    seed,
    boss,
    way,
    isWon: last.winnerSide === 'left',
    isHandedOver: battles.some(({ activityContext }) => activityContext.fateHandoffUsed),
    endReason: last.endReason ?? '',
    turns,
    hpLeft,
    story: [
      ...story,
      `${last.endReason}: ${last.endDetail}`,
      opened
        .dialogs()
        .map(({ title }) => title)
        .join(' → '),
    ],
  };
}

/** Each staged boss keeps its state under a name of its own. */
function intentsShownIn({ activityContext }: VelinBattle): unknown[] {
  // All values of the context are searched, so no boss has to be named here and a new one is found
  // if it keeps its intents under publicIntents.
  return Object.values(activityContext)
    .flatMap((state) => recordsOf(recordOf(state).publicIntents))
    .map(({ label }) => label);
}

async function fightAll(seeds: readonly number[], wished: Options): Promise<Fought[]> {
  const fights: Fought[] = [];
  // The order is boss, way, seed, and each fight is finished before the next begins. A way that is
  // not among the keys leaves nothing to fight.
  for (const boss of wished.boss ? [wished.boss] : keysOf(BOSS_PLAYERS))
    for (const way of keysOf(WAYS).filter((each) => !wished.way || each === wished.way))
      for (const seed of seeds)
        fights.push(
          await fight(seed, boss, way, wished).catch((cause) => {
            // The message names boss, way and seed, which is all it takes to tell the same fight
            // with --read. The first failure ends the whole series.
            throw new Error(`${boss}, way ${way}, failed with seed ${seed}: ${cause}`, { cause });
          }),
        );
  return fights;
}

function describe(all: Fought[]): string {
  // The widths belong to the first seven columns. The eighth, the list of ends, gets 0 and stays
  // as long as it is.
  const line = (cells: string[]) =>
    cells.map((cell, place) => cell.padEnd([30, 7, 6, 9, 7, 9, 9][place] ?? 0)).join('');
  // Boss and way are joined by a space and split at it again further down, so neither name may
  // contain one.
  const rows = groupFights(all, ({ boss, way }) => `${boss} ${way}`).map(([name, fights]) => {
    // Yes and no count as 1 and 0, which turns the mean into a share: three wins in four fights
    // give 0.75. A group has at least one fight, so nothing is divided by zero.
    const mean = (of: (fought: Fought) => number | boolean) =>
      sum(fights.map(of).map(Number)) / fights.length;
    // Each way of ending is listed with the number of its fights and the seed of the first, which
    // can then be read with --read.
    const ends = groupFights(fights, ({ endReason }) => endReason.replace(/^velin_/, '')).map(
      ([reason, same]) => `${reason} ${same.length} (seed ${same[0]?.seed})`,
    );
    return line([
      ...name.split(' '),
      `${toPercent(mean(({ isWon }) => isWon))}%`,
      `${toPercent(mean(({ isHandedOver }) => isHandedOver))}%`,
      mean(({ turns }) => turns).toFixed(1),
      String(Math.max(...fights.map(({ turns }) => turns))),
      `${toPercent(mean(({ hpLeft }) => hpLeft))}%`,
      ends.join(', '),
    ]);
  });
  return [line(['boss', 'way', 'won', 'handoff', 'turns', 'longest', 'HP left', 'ends']), ...rows].join('\n');
}

function groupFights(fights: Fought[], nameOf: (fought: Fought) => string): [string, Fought[]][] {
  // Each name is taken from a fight in the list, so every group has at least one member, and the
  // fights keep their order within it.
  return distinct(fights.map(nameOf)).map((name) => [
    name,
    fights.filter((fought) => nameOf(fought) === name),
  ]);
}

// Telling and counting go through the same fightAll, so a story that is read is the fight that was
// counted under that seed.
await simulate<Fought[], Options>(
  {
    usage,
    options,
    // Without --count each boss is fought forty times in each way.
    size: () => 40,
    // The shipped data has to be loaded before the first fight.
    open() {
      loadShippedDuel();
      loadShippedNight();
    },
    // A single seed still goes through every boss and way that the options leave, with an empty
    // line after each story.
    tell: async (seed, wished) =>
      (await fightAll([seed], wished))
        .flatMap(({ boss, way, story }) => [`${boss}, ${way}`, ...story, ''])
        .join('\n'),
    count: fightAll,
    // The part is appended to the total in place, and the return value of push is of no use.
    merge: (total, part) => total.push(...part),
    describe,
  },
  import.meta.url,
);
