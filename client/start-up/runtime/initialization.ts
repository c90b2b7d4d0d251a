// The order in which the page comes alive. Each step runs when the one before it is done; a failure stops the
// sequence, and a new run tries again.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import type { DuelDocuments } from '../../../game/duel/documents/catalogue.ts';
import { buildOptionEffectIndex } from '../../../game/life-wheel/story/option-effects.ts';
import type { SettingsSlice } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../../login-card/port.ts';
import { tellArrived, tellMissing } from '../../page/missing-notice.ts';
import { announce } from '../../platform/page-events.ts';
import { breathe } from '../../platform/pause.ts';
import {
  type CriticalRuntimeData,
  isBattleDataComplete,
  loadCriticalRuntimeData,
  loadOptionalRuntimeData,
  type OptionalRuntimeData,
  recoverBattleDocuments,
} from '../documents/runtime-documents.ts';
import { keepEarlyTaps } from './early-taps.ts';

/** Everything that the sequence asks of the page's subjects, in the order in which it asks. */
export interface RuntimeServices {
  openUpdateNotice(): void;

  readUsageStats(): SettingsSlice['usageStats'];
  readWheelSettings(): SettingsSlice['wheelSettings'];
  readDuelVisualSettings(): SettingsSlice['duelVisualSettings'];
  readDuelCpuDifficulty(): SettingsSlice['duelCpuDifficulty'];
  readDuelCpuComputeMode(): SettingsSlice['duelCpuComputeMode'];
  applyDuelVisualSettings(): void;
  incrementUsageStat(counter: 'pageLoads', options: { global: true }): unknown;

  bindEvents(): void;
  syncWheelSettingsControls(): void;
  syncDuelVisualSettingsControls(): void;
  syncDuelCpuDifficultyControls(): void;
  syncDebugMode(): void;
  restoreLifeWheelRunDraft(): boolean;
  renderAll(): void;
  restart(): void;

  loadFullApplication(): Promise<unknown>;
  registerSiteModuleBoundaries(): void;
  bindDuel(): void;
  registerDuelModuleBoundaries(): void;
  keepDuelDocuments(documents: DuelDocuments): void;
  registerAiPromptAssets(rules: JsonRecord, templates: JsonRecord, cardPrompt: JsonRecord): JsonRecord;

  holdDuels(isHeld: boolean): void;
  initializeDuelCustomPanel(): void;
  initializeBattlePage(): void;
  syncDuelModeIsolation(): void;
  renderDuelMode(): void;
  initializeAiNarrativePanel(): void;
}

const readiness = { buildVersion: APP_BUILD_VERSION, updateNoticeReady: true } as const;

/** Nothing can unbind the page's events, so a repeated run leaves them as they are. */
let arePageEventsBound = false;
/** From then on the player may be in the middle of a life: a repeated run goes on behind this point. */
let isWheelPageOpen = false;

export async function init(services: RuntimeServices): Promise<void> {
  if (!isWheelPageOpen) await openWheelPage(services);
  const answerEarlyTaps = keepEarlyTaps();
  try {
    await nextFrame();
    await openOtherPages(services);
  } finally {
    answerEarlyTaps();
  }
}

async function openOtherPages(services: RuntimeServices): Promise<void> {
  await services.loadFullApplication();
  await breathe();
  services.registerSiteModuleBoundaries();
  services.bindDuel();
  services.registerDuelModuleBoundaries();
  const documents = await loadOptionalRuntimeData();
  keepOptionalDocuments(documents, services);

  for (const open of [
    services.initializeDuelCustomPanel,
    services.initializeBattlePage,
    services.syncDuelModeIsolation,
    services.renderDuelMode,
    services.initializeAiNarrativePanel,
  ]) {
    await breathe();
    open();
  }

  loginCard().syncRuntimeReady?.();
  announce('vesk-runtime-ready', readiness);
  announceCharacterPool();
  if (!isBattleDataComplete()) void completeBattleData(documents, services);
}

/** No duel starts meanwhile: without its rules it would be counted wrongly. */
async function completeBattleData(documents: OptionalRuntimeData, services: RuntimeServices): Promise<void> {
  services.holdDuels(true);
  tellMissing('battle-data');
  await recoverBattleDocuments(documents);
  keepOptionalDocuments(documents, services);
  services.holdDuels(false);
  tellArrived('battle-data');
  services.renderDuelMode();
  announceCharacterPool();
}

function announceCharacterPool(): void {
  const officialCards = state.characterCards?.cards;
  announce('vesk-duel-character-pool-changed', {
    source: 'runtime-ready',
    officialCount: Array.isArray(officialCards) ? officialCards.length : 0,
    customCount: state.customDuelCards.length,
  });
}

/** Ends with the wheel ready to be spun; the rest arrives while the player is already playing. */
async function openWheelPage(services: RuntimeServices): Promise<void> {
  services.openUpdateNotice();
  keepCriticalDocuments(await loadCriticalRuntimeData());

  state.usageStats = services.readUsageStats();
  state.wheelSettings = services.readWheelSettings();
  state.duelVisualSettings = services.readDuelVisualSettings();
  state.duelCpuDifficulty = services.readDuelCpuDifficulty();
  state.duelCpuComputeMode = services.readDuelCpuComputeMode();
  services.applyDuelVisualSettings();
  services.incrementUsageStat('pageLoads', { global: true });

  if (!arePageEventsBound) services.bindEvents();
  arePageEventsBound = true;
  services.syncWheelSettingsControls();
  services.syncDuelVisualSettingsControls();
  services.syncDuelCpuDifficultyControls();
  services.syncDebugMode();
  if (services.restoreLifeWheelRunDraft()) services.renderAll();
  else services.restart();

  isWheelPageOpen = true;
  loginCard().syncEntryReady?.();
  announce('vesk-runtime-entry-ready', readiness);
}

function keepCriticalDocuments(data: CriticalRuntimeData): void {
  const { mechanisms, calibrationBattles, optionEffects } = data.runtimeFoundation;
  Object.assign(state, data, { mechanisms, calibrationBattles, optionEffects });
  state.optionEffectIndex = buildOptionEffectIndex(optionEffects);
  state.wheelMap = new Map(data.wheels.wheels.map((wheel) => [String(wheel.dbId), wheel]));
}

function keepOptionalDocuments(data: OptionalRuntimeData, services: RuntimeServices): void {
  const { aiProviderRules, aiPromptTemplates, cardPrompt, ...duelDocuments } = data;
  services.keepDuelDocuments(duelDocuments);
  Object.assign(state, { aiProviderRules, aiPromptTemplates, cardPrompt });
  state.aiPromptAssets = services.registerAiPromptAssets(aiProviderRules, aiPromptTemplates, cardPrompt);
}

const nextFrame = (): Promise<unknown> => new Promise((resolve) => requestAnimationFrame(resolve));

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** The wheel page works; the login gate may let the player in. */
    'vesk-runtime-entry-ready': typeof readiness;
    /** Everything works. */
    'vesk-runtime-ready': typeof readiness;
  }
}
