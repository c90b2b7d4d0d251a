// The one changeable record of the runtime. It consists of slices: each stands in its own file, is about one
// subject, and is mostly written by it. The record itself is never replaced.
import { type AuthoringSlice, authoringSlice } from './authoring.ts';
import { type DocumentsSlice, documentsSlice } from './documents.ts';
import { type DuelSlice, duelSlice } from './duel.ts';
import { type LifeWheelRunSlice, lifeWheelRunSlice } from './life-wheel-run.ts';
import { type SettingsSlice, settingsSlice } from './settings.ts';
import { type WheelPageSlice, wheelPageSlice } from './wheel-page.ts';

export interface State
  extends DocumentsSlice,
    LifeWheelRunSlice,
    WheelPageSlice,
    SettingsSlice,
    DuelSlice,
    AuthoringSlice {}

export const state: State = {
  ...documentsSlice(),
  ...lifeWheelRunSlice(),
  ...wheelPageSlice(),
  ...settingsSlice(),
  ...duelSlice(),
  ...authoringSlice(),
};
