/*
 * Compares the text of orders.ts with what the technique modules export, and collects each family
 * that has a step but is missing from that step's list.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { isRecord } from '../../../../game/base/json.ts';

const FOLDER = 'game/duel/techniques';

it('every step of a technique has its place in orders.ts, without which nobody asks for it', async () => {
  const orders = readFileSync(`${FOLDER}/orders.ts`, 'utf8').matchAll(/Order<'(\w+)'>>? = ([^;]+);/g);
  const asked = new Map(Array.from(orders, ([, step = '', families = '']) => [step, families.split(/\W+/)]));
  const forgotten: string[] = [];
  for (const file of readdirSync(FOLDER)) {
    const exported: object = await import(`../../../../game/duel/techniques/${file.replace('.ts', '')}.ts`);
    // Records in capitals are cards.
    for (const [name, family] of Object.entries(exported))
      if (isRecord(family) && name !== name.toUpperCase())
        for (const step of Object.keys(family))
          if (asked.get(step)?.includes(name) === false) forgotten.push(`${name}.${step}`);
  }
  expect(forgotten).toEqual([]);
});
