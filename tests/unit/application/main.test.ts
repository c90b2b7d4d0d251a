// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { registerDuelModuleBoundaries } from '../../../client/application/duel-wiring.ts';
import { startApplication } from '../../../client/application/main.ts';
import { registerSiteModuleBoundaries } from '../../../client/application/site-wiring.ts';
import { callSiteModuleImplementation } from '../../../game/registry/call-bridges.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

test('the full application starts, and its registries can be wired again and again', async () => {
  const site = await startApplication();
  expect(lookUp('VeskMain')).toBe(site);
  expect(document.documentElement.dataset.veskTabBridge).toBe('installed');

  registerSiteModuleBoundaries();
  registerSiteModuleBoundaries();
  registerDuelModuleBoundaries();

  const bound = { ...lookUp('VeskCharacter')?.listBindings(), ...lookUp('VeskLifeWheel')?.listBindings() };
  expect(Object.values(bound)).toEqual(Array(28).fill(true));
});

test.each([
  ['VeskCharacter', 'characterRankValue', ['S'], 6.2],
  ['VeskLifeWheelRandom', 'parseWeight', ['2'], 2],
  ['VeskExportUtils', 'formatPercent', [0.5], '50%'],
  ['VESKUIRenderHelpers', 'escapeHtml', ['<'], '&lt;'],
])('%s answers %s by name', (namespace, name, args, answer) => {
  expect(callSiteModuleImplementation(namespace, name, args)).toBe(answer);
});
