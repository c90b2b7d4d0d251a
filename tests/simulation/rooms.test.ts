// Whole online rooms through the server's operations. `npm run rooms` plays the same by the hundred.
import { expect, it } from 'vitest';
import { playRooms } from '../../scripts/rooms/room.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();

it('brings every kind of room to a result, with each page in step and told no secret', () => {
  const played = [...playRooms([0, 1, 2, 3, 4, 5])];
  expect(new Set(played.map(({ kind }) => kind)).size).toBe(4);

  // Its neighbours in the hall have no say in a room.
  const [alone] = playRooms([1]);
  expect(alone?.battle.resourceLog).toEqual(played.find(({ seed }) => seed === 1)?.battle.resourceLog);
});
