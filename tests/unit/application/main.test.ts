// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { startApplication } from '../../../client/application/main.ts';
import { registerSiteModuleBoundaries } from '../../../client/start-up/runtime/site-wiring.ts';
import { registerDuelModuleBoundaries } from '../../../game/duel/facades/wiring.ts';
import {
  callSiteModuleImplementation,
  resolveDuelModuleImplementation,
  resolveSiteModuleImplementation,
} from '../../../game/registry/call-bridges.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

test('the full application starts, and its registries can be wired again and again', async () => {
  const site = await startApplication();
  expect(lookUp('VeskMain')).toBe(site);
  expect(document.documentElement.dataset.veskTabBridge).toBe('installed');

  // startApplication has wired these already, so each call here is a repetition and must neither
  // throw nor lose a binding.
  registerSiteModuleBoundaries();
  registerSiteModuleBoundaries();
  registerDuelModuleBoundaries();

  // A name that both lists had would be merged into one by the spread, and the count below would
  // fall short.
  const bound = { ...lookUp('VeskCharacter')?.listBindings(), ...lookUp('VeskLifeWheel')?.listBindings() };
  // Compares length and values at once: exactly 28 dependencies, each of them bound. A new
  // dependency changes this number.
  expect(Object.values(bound)).toEqual(Array(28).fill(true));
});

// One function from each of four namespaces is really called, with its arguments passed as an
// array; the longer list below only checks that the names resolve.
test.each([
  ['VeskCharacter', 'characterRankValue', ['S'], 6.2],
  ['VeskLifeWheelRandom', 'parseWeight', ['2'], 2],
  ['VeskExportUtils', 'formatPercent', [0.5], '50%'],
  ['VESKUIRenderHelpers', 'escapeHtml', ['<'], '&lt;'],
])('%s answers %s by name', (namespace, name, args, answer) => {
  expect(callSiteModuleImplementation(namespace, name, args)).toBe(answer);
});

/** What the rest of the game asks of these namespaces by name. */
test.each([
  [
    'VeskCharacter',
    'characterRankValue getVisibleGradeFromScore buildCombatPowerUnit formatCombatPowerUnit getCombatPowerUnitBand encodeCombatPowerPayload normalizeDuelRankForImport decodeCombatPowerImportCode extractCombatPowerCode mixCombatPowerEnvelopeBytes base64UrlEncodeBytes base64UrlDecodeToBytes',
  ],
  ['VeskLifeWheelData', 'getWheel getTaskWheel'],
  [
    'VeskLifeWheelFlow',
    'getTerminalDescriptor createFinalSequenceDescriptor createEasterEggFinalSequenceDescriptor shouldStartFinalSequence shouldCompleteFinalSequence shouldStartEasterEggFinalSequence shouldCompleteEasterEggFinalSequence',
  ],
  ['VeskLifeWheelRandom', 'buildWeightedOptions parseWeight drawOnce drawMultipleNoRepeat'],
  ['VeskLifeWheelResult', 'countSelectableOptions'],
  ['VeskLifeWheelState', 'createBacktrackSnapshotData serializeFlags'],
  [
    'VeskExportUtils',
    'formatNumber formatPercent formatDateTime formatDateForFilename markdownInline markdownTableCell',
  ],
  ['VESKUIRenderHelpers', 'escapeHtml formatRichText'],
])('%s offers what is called by name', (namespace, names) => {
  // The name is given as the message of the assertion, so a failure tells which function of the
  // row is missing. Renaming one of them breaks callers that the type checker cannot see, as they
  // hold it only as a string.
  for (const name of names.split(' '))
    expect(resolveSiteModuleImplementation(namespace, name), name).toBeTypeOf('function');
});

test('the resources of the duel are found by name', () => {
  const names =
    'initializeDuelResourceState deriveDuelResourcesFromProfile getDuelResourcePair clampDuelResource applyDuelRoundResourceRegen updateDuelDomainLoad triggerDuelDomainMeltdown getDuelTrialViolenceScale';
  // Duel functions go through a resolver of their own, apart from that of the site modules, so
  // they are checked separately.
  for (const name of names.split(' '))
    expect(resolveDuelModuleImplementation('VeskDuelResource', name), name).toBeTypeOf('function');
});
