// What the start-up asks of the workbench. Its code comes with the full application, so that the first wheel does
// not wait for it.

export const workbench = {
  initializeDuelCustomPanel(): void {},
};

export function connectWorkbench(connected: typeof workbench): void {
  Object.assign(workbench, connected);
}
