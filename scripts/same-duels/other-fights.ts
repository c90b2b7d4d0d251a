// What is played beside the ordinary duels, each once.
import { keysOf } from '../../game/base/json.ts';
import { seededRandom } from '../../game/base/random.ts';
import { playOut } from '../duels/duel.ts';
import { inventCharacter } from '../duels/invented.ts';
import type { Match } from '../duels/match.ts';
import { entryOf, playOut as playGauntlet } from '../gauntlets/gauntlet.ts';
import { BOSS_PLAYERS } from '../nights/answers.ts';
import { openBossFight } from '../nights/boss-fight.ts';
import { playNight } from '../nights/night.ts';
import { drawPlan } from '../nights/plan.ts';
import { playRooms } from '../rooms/room.ts';

interface OtherFight {
  /**
   * Becomes part of the key in the kept file. Under a new name a fight finds no kept hash and is
   * left out of the comparison.
   */
  name: string;
  /** Answers what no battle remembers. */
  play(match: Match): unknown;
}

const WRITTEN = 10;
/**
 * The place of a kind is the seed given to `playRooms`, so '2v2' stands for seed 2. The text
 * itself is only a label.
 */
const ROOM_KINDS = ['1v1', '1v1 of own characters', '2v2', 'formal'];

/**
 * The place of an entry decides its seed: the first is played at seed 10, the second at 20.
 * Inserting one in the middle moves all behind it to other seeds and other names, so add at the
 * end.
 */
export const OTHER_FIGHTS: readonly OtherFight[] = [
  ...Array.from({ length: WRITTEN }, (_, place) => ({
    name: `written character ${place}`,
    play(match: Match) {
      // The random source is seeded by the place alone, so the match has no influence on who is
      // invented.
      const own = inventCharacter(`written-${place}`, seededRandom(`written ${place}`));
      // The spread comes first so that `own` and `left` replace those of the match, while all else
      // in it stays.
      return playOut({ ...match, own: [own], left: own.characterId }).replay.moves;
    },
  })),
  ...['wheel', 'raid'].map((mode) => ({
    name: `gauntlet as a ${mode}`,
    play: () => playGauntlet(entryOf(1, { mode })).counterRefusals,
  })),
  ...keysOf(BOSS_PLAYERS).map((boss) => ({
    name: boss,
    async play() {
      const fight = await openBossFight(boss);
      await fight.play('best');
      return fight.dialogs();
    },
  })),
  {
    name: 'a night',
    async play() {
      const { moments, result } = await playNight(drawPlan(1));
      return [moments.flatMap((moment) => (moment.kind === 'battle' ? [] : [moment])), result];
    },
  },
  ...ROOM_KINDS.map((kind, seed) => ({
    name: `a room, ${kind}`,
    play: () => [...playRooms([seed])].map(({ summary }) => summary),
  })),
];
