// What can be set when the server starts. Without any setting everything works on this machine.

function numberFrom(name: string, fallback: number): number {
  const value = Number(process.env[name]);
  return process.env[name] && Number.isFinite(value) ? value : fallback;
}

export const settings = {
  /** 0 picks a free port; without PORT it is 8080, or a free one when that is taken. */
  port: process.env.PORT === undefined || process.env.PORT === '' ? undefined : numberFrom('PORT', 0),
  /** Where accounts, boards and everything else that lasts are kept. */
  dataFolder: process.env.DATA_DIR || 'server-data',
  /** How many players may start up at the same time; the others wait in line. */
  admitAtOnce: numberFrom('ADMIT_AT_ONCE', 32),
  /** With a name, the server offers an administrator session at an address that it prints. */
  adminName: process.env.ADMIN_NAME ?? '',
};
