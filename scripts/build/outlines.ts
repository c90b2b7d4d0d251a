// The duel and the rules for writing characters publish namespaces that stand in the page from the beginning, while
// their code arrives behind the first wheel. `virtual:outlines` says what those namespaces look like: the build loads
// the code once and writes down what it publishes.
import { resolve } from 'node:path';
import { createContext, runInContext } from 'node:vm';
import type { Plugin } from 'vite';
import type { Outline } from '../../client/registries/stand-ins.ts';
import { compileAlone } from './stand-alone.ts';

const SOURCES = ['game/duel/index.ts', 'game/authoring/index.ts'];
/** The character registry is there from the beginning. */
const AT_HAND = /^VeskCharacter$|^VeskSpecialHandTagRegistry$/;
/** Longer values are tables, which come with the code. */
const LONGEST_VALUE = 1200;

const ID = 'virtual:outlines';

export const outlines: Plugin = {
  name: 'outlines',
  resolveId: (id) => (id === ID ? `\0${ID}` : undefined),
  async load(id) {
    if (id !== `\0${ID}`) return undefined;
    const published: Record<string, unknown> = {};
    for (const source of SOURCES) {
      const place = createContext({ structuredClone });
      runInContext(await compileAlone(resolve(import.meta.dirname, '../..', source), 'iife'), place);
      Object.assign(published, place);
    }
    const outline = Object.entries(published).flatMap(([name, namespace]) =>
      /^Vesk/.test(name) && !AT_HAND.test(name) ? [[name, outlineOf(Object(namespace))]] : [],
    );
    return `export default ${JSON.stringify(Object.fromEntries(outline))}`;
  },
};

function outlineOf(namespace: Record<string, unknown>): Outline {
  const members = Object.entries(namespace);
  const isShort = (value: unknown): boolean => (JSON.stringify(value)?.length ?? 0) <= LONGEST_VALUE;
  return {
    operations: members.flatMap(([name, value]) => (typeof value === 'function' ? [name] : [])),
    values: Object.fromEntries(members.filter(([, value]) => typeof value !== 'function' && isShort(value))),
  };
}
