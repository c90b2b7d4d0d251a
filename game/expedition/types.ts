// The records of the night, one file a subject.
export type * from './types/config.ts';
export type * from './types/dialog.ts';
export type * from './types/expedition.ts';
export type * from './types/history.ts';
export type * from './types/records.ts';
export type * from './types/run.ts';
