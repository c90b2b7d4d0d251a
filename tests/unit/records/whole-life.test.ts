// One seeded life from its first wheel to its end, taken away in every form and read back.
import { beforeAll, expect, test } from 'vitest';
import { gradeLabel } from '../../../game/base/visible-grades.ts';
import { decodeCombatPowerEnvelope, encodeCombatPowerEnvelope } from '../../../game/character/power-code.ts';
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import {
  buildCombatPowerExportPayload,
  buildCombatPowerExportText,
} from '../../../game/records/combat-power-code.ts';
import { buildDebugExportPayload } from '../../../game/records/logic-chain.ts';
import { buildFullMarkdownExport, buildPublicMarkdownExport } from '../../../game/records/markdown-record.ts';
import type { UsageStats } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { type Life, liveLife, openDocuments } from '../../../scripts/lives/life.ts';

const NOON = new Date(2026, 1, 3, 12, 5, 7);
/**
 * Lived once and shared by the tests below, together with the global state that the builders read.
 * No test starts it anew, so one that changed either would affect those after it.
 */
let life: Life;

beforeAll(() => {
  openDocuments();
  life = liveLife(20);
});

test('the public record tells every result that was drawn', () => {
  // Turns a line such as '1. **地点**：日本' into '1/地点/日本', and lines of another shape into nothing. A
  // note between title and colon, such as （自选）, would keep a line from matching, and escapes are
  // not undone.
  const told = buildPublicMarkdownExport(NOON)
    .split('\n')
    .flatMap((line) => /^(\d+)\. \*\*(.+)\*\*：(.*)$/.exec(line)?.slice(1).join('/') ?? []);
  const drawn = life.records.filter((record) => !record.skipped);
  // Without this bound, a life that drew nothing would pass the comparison with two empty lists.
  expect(drawn.length).toBeGreaterThan(30);
  expect(told).toEqual(drawn.map(({ title, result }, index) => `${index + 1}/${title}/${result}`));
});

test('the full record shows every node with its whole pool', () => {
  // Drops the text before the first node. Skipped records have a block here as well, unlike in the
  // public record.
  const blocks = buildFullMarkdownExport(NOON).split(/^### /m).slice(1);
  expect(blocks).toHaveLength(life.records.length);
  for (const [index, record] of life.records.entries()) {
    // Counts option rows by their first cell, which is 是 for the chosen one and blank for the
    // others, so header and separator rows stay out. A record without a snapshot must have no such
    // row.
    const rows = blocks[index]?.match(/^\| (?:是)? \|.*$/gm) ?? [];
    expect(rows).toHaveLength(record.optionsSnapshot?.options.length ?? 0);
  }
});

test('the logic chain holds the run as it was, in plain JSON', () => {
  const usage = { schema: 'vesk-wheel-usage-stats' } as UsageStats;
  // The trip through JSON drops undefined fields and functions, so the records it is compared with
  // must make the same trip.
  const chain = JSON.parse(JSON.stringify(buildDebugExportPayload(NOON, usage)));
  expect(chain.records).toEqual(JSON.parse(JSON.stringify(life.records)));
  expect(chain.logicChain.map((link: { id: number; result: string }) => [link.id, link.result])).toEqual(
    life.records.map(({ id, result }) => [id, result]),
  );
  // In the chain the skipped periods are a plain list, so the life's own collection is spread
  // before comparing.
  expect(chain.flags.skipPeriods).toEqual([...life.flags.skipPeriods]);
  expect(chain.strength.raw).toEqual(buildStrengthSnapshot()?.raw);
});

test('the combat-power code brings back the character that was exported', () => {
  const payload = buildCombatPowerExportPayload(NOON);
  if (!payload) throw new Error('This life has no attributes.');
  const text = buildCombatPowerExportText(payload, encodeCombatPowerEnvelope(payload));
  // Decodes the whole export text rather than the code alone: the decoder has to find the code
  // among the lines around it.
  expect(decodeCombatPowerEnvelope(text)).toEqual(payload);
  expect(text.split('\n').slice(0, 7)).toEqual([
    '# VESKCP1 战力编码',
    '',
    '导出时间：2026-02-03 12:05:07',
    '转盘版本：新转盘',
    '游玩模式：随机模式',
    `角色：${payload.character.displayName}`,
    `显性评级：${gradeLabel(state.flags.sorcererGrade)}`,
  ]);
  // Skipped records are left out of the payload, as in the public record.
  expect(payload.runMeta.records).toHaveLength(life.records.filter((record) => !record.skipped).length);
});
