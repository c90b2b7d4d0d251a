import { expect, test } from 'vitest';
import { createStandIn, type Outline } from '../../../client/registries/stand-ins.ts';
import { duelTactics } from '../../../game/duel/facades/tactics.ts';
import { FACADES } from '../../../game/duel/facades/wiring.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { outlines } from '../../../scripts/build/outlines.ts';

async function readOutlines(): Promise<Record<string, Outline>> {
  const load = outlines.load as (id: string) => Promise<string>;
  // The virtual module is a single default export, so without its prefix the rest parses as JSON.
  return JSON.parse((await load('\0virtual:outlines')).replace('export default ', ''));
}

test('before it arrives the duel shows the names and lists that it will have, and then answers under them', async () => {
  const outlined = await readOutlines();
  // A namespace without an outline gets an empty one, so the missing names turn up in the
  // comparison below.
  const standInFor = (namespace: string) =>
    createStandIn(namespace, outlined[namespace] ?? { operations: [], values: {} });
  // The getter is called detached from its module, so it must not rely on this.
  const ask = (module: object, getter: string) => Reflect.get(module, getter)();
  for (const facade of FACADES) {
    const standIn = standInFor(facade.namespace);
    expect(Object.keys(facade).filter((name) => !(name in standIn))).toEqual([]);
    for (const getter of ['getExpectedExports', 'getExpectedDependencies'])
      expect(ask(standIn, getter)).toEqual(ask(facade, getter));
    expect(ask(standIn, 'getMetadata')).toMatchObject(facade.metadata);
  }

  const tactics = standInFor('VeskDuelTactics') as typeof duelTactics;
  const investment = () => tactics.normalizeInitiativeInvestment(5, 100);
  expect(investment).toThrow('VeskDuelTactics.normalizeInitiativeInvestment 还在载入');
  publish('VeskDuelTactics', duelTactics);
  expect(investment()).toBe(5);
});
