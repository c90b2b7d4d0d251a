// Waiting. What only waits for something to move uses `wait` of motion.ts instead.

export function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
