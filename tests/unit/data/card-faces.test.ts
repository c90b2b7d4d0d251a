// The shipped cards that everybody can hold, and the texts in which all cards are read.

import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import type { DuelCardCopy, DuelCardTemplate } from '../../../game/duel/cards/types.ts';
import { duelCardTemplate as cards } from '../../../game/duel/facades/card-template.ts';
import { state } from '../../../game/state/state.ts';

const read = (name: string) => JSON.parse(readFileSync(`site/public/data/battle/${name}.json`, 'utf8'));
/**
 * The whole document is kept, not just its cards, because it is put into the state as it stands.
 */
const templates: { cards: DuelCardTemplate[] } = read('runtime/card-templates');
const { copy }: { copy: DuelCardCopy[] } = read('runtime/card-copy');
const battleCards: { id: string; name: string }[] = read('cards').cards;

beforeEach(() => {
  // The facade's functions are called without rules, so these reach them through the shared state.
  // The object is changed in place; replacing it would leave other importers with the old one.
  Object.assign(state, { duelCardTemplateRules: templates, duelCardCopyRules: { copy } });
});

test('fourteen cards are complete; three bring effects of their own', () => {
  expect(cards.getDuelCardTemplateIndex()).toMatchObject({ stamp: '0.1.2|14' });
  const report = cards.validateDuelCardTemplateSchema();
  expect([report.missingFields, report.statusIssues]).toEqual([[], []]);
  // An exact list, order included. Another card with effects of its own fails until it is added
  // here.
  expect(report.forbiddenFieldHits.map(({ actionId, field }) => `${actionId} ${field}`)).toEqual([
    'karvelt_counter_cursed_energy_guard effects',
    'range_adjustment effects',
    'karvelt_counter_fly_head_interference effects',
  ]);
});

test('all cards with copy are dressed completely, and each entry is the only one of its action', () => {
  expect(new Set(copy.map(({ actionId }) => actionId)).size).toBe(76);
  // Whatever is neither `uiTags` nor `status` falls into `texts`, so a text field added to the
  // copy later is checked without a change here. A field that is no string would throw at `trim`.
  for (const { uiTags, status, ...texts } of copy) {
    expect(
      Object.values(texts).filter((text) => text.trim() === ''),
      texts.actionId,
    ).toEqual([]);
    expect(uiTags.length, texts.actionId).toBeGreaterThanOrEqual(3);
    expect(status).toMatch(/^CANDIDATE$|^CONFIRMED$/);
  }
});

test('a card has one name, in its rules and on its face', () => {
  // The copy knows actions while the rules know cards; the prefix `card_` turns one id into the
  // other.
  const names = new Map(copy.map(({ actionId, displayName }) => [`card_${actionId}`, displayName]));
  // A template without copy fails, since undefined is no name.
  for (const { cardId, name } of templates.cards) expect(names.get(cardId)).toBe(name);
  // Battle cards are treated more gently: one without copy falls back on its own name and passes,
  // so only a differing name is a fault.
  for (const { id, name } of battleCards) expect(names.get(id) ?? name, id).toBe(name);
});

// Rules look for these words in a card's name, summary and tags.
test('fighters without cursed energy can hold the cards that cost none', () => {
  const free = templates.cards.filter(({ ceCostMode }) => ceCostMode === 'none');
  // A fifth free card changes this count, and must keep clear of the words below as well.
  expect(free).toHaveLength(4);
  for (const { name, effectSummary, tags } of free)
    expect([name, effectSummary, ...tags].join(' ')).not.toMatch(/咒力|术式|生得|玄契|领域|咒具|刀|剑|治疗/);
});

test('no common card passes for a tool, a healer or a move in court', () => {
  // Covers every template, whatever it costs. The id is not searched, unlike the texts that a
  // player reads.
  for (const { name, effectSummary, tags } of templates.cards)
    expect([name, effectSummary, ...tags].join(' ')).not.toMatch(
      /咒具|刀|剑|疗|反转|正能量|审判|辩护|证据|指控|概率|中奖|特殊手札|特色手札|必中/,
    );
});
