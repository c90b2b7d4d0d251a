// A life takes an evening. It begins at 20:14, and every visible result is a stop one minute after the last: with the
// colour of the slice that came up, and as memorable as it was unlikely.
import type { WheelRecord } from '../../../../game/life-wheel/result-types.ts';
import { state } from '../../../../game/state/state.ts';
import { colorForIndex, isDeepColor } from '../line-colors.ts';

const START = 20 * 60 + 14;
const DAY = 24 * 60;

export interface Stop {
  record: WheelRecord;
  /** Minutes since midnight. */
  time: number;
  color: string;
  isDeep: boolean;
  /** How likely the result was before it was drawn, from 0 to 1. */
  chance: number;
}

export const getVisibleRecords = (): WheelRecord[] => state.records.filter(({ skipped }) => !skipped);

/** In the debug mode the log also asks for records that were passed over; they take no time. */
export function toStops(records: readonly WheelRecord[]): Stop[] {
  let time = START;
  return records.map((record) => {
    if (!record.skipped) time += 1;
    const color = colorForIndex(record.optionsSnapshot?.selectedIndexes[0] ?? 0);
    return { record, time, color, isDeep: isDeepColor(color), chance: getChance(record) };
  });
}

/** The minute in which the next result will come. */
export const getTimeOfNextStop = (): number => START + getVisibleRecords().length + 1;

export const START_TIME = formatTime(START);

export function formatTime(minutes: number): string {
  const [hour, minute] = [Math.floor((minutes % DAY) / 60), minutes % 60];
  return `${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}`;
}

/** Of several picks, the least likely one. Choices and grades are no matter of chance. */
function getChance({ optionsSnapshot, selectionMode }: WheelRecord): number {
  if (selectionMode === 'halfCustom') return 1;
  const picked = optionsSnapshot?.options.filter(({ selected }) => selected) ?? [];
  return Math.min(1, ...picked.map(({ probability }) => probability ?? 1));
}

/** Such a stop fills its row in the log. */
export const isRare = ({ chance }: Stop): boolean => chance < 0.08;
