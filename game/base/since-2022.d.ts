// The one part of a newer JavaScript that the oldest browsers know. What else came after 2022 does not compile in the
// game and its page.

interface ReadonlyArray<T> {
  findLast<Found extends T>(test: (value: T, index: number) => value is Found): Found | undefined;
  findLast(test: (value: T, index: number) => unknown): T | undefined;
  findLastIndex(test: (value: T, index: number) => unknown): number;
}

interface Array<T> {
  findLast<Found extends T>(test: (value: T, index: number) => value is Found): Found | undefined;
  findLast(test: (value: T, index: number) => unknown): T | undefined;
  findLastIndex(test: (value: T, index: number) => unknown): number;
}
