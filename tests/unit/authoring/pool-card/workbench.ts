// The workbench without its page: what a player's taps come to.
import { readPastedCharacter } from '../../../../game/ai/duel/strict-draft.ts';
import { validateCardV3 } from '../../../../game/authoring/character/validation.ts';
import { buildCustomDuelCard } from '../../../../game/authoring/pool-card/build.ts';
import { readCustomDuelForm } from '../../../../game/authoring/pool-card/form.ts';
import { toPlayedHandCard } from '../../../../game/authoring/pool-card/hand-forms.ts';
import { parseWheelExportForCustomDuel } from '../../../../game/authoring/pool-card/imports/detect.ts';
import { readImportAsFields } from '../../../../game/authoring/pool-card/imports/fields.ts';
import type { CustomDuelFields, Outcome } from '../../../../game/authoring/pool-card/types.ts';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { soundCard, soundDraft } from '../drafts/sound-draft.ts';

/**
 * Unwraps a result that a test expects to succeed. A refusal is thrown with its own message, so
 * the failing test shows why the input was refused.
 */
export function accepted<Value>(outcome: Outcome<Value>): Value {
  if (!outcome.ok) throw new Error(outcome.issue.message);
  return outcome.value;
}

/**
 * Makes the played form out of the validation result, not out of the raw card, so an invalid card
 * cannot get through. `HERO` calls this while the module loads: a mistake in a sample card fails
 * each test file that imports it.
 */
export function handCard(canonical: JsonRecord): JsonRecord {
  const validation = validateCardV3(canonical);
  if (!validation.ok) throw new Error(validation.errors[0]?.message);
  return toPlayedHandCard(validation);
}

/** As the AI designer writes it into the workbench. */
export function designedCard(changes: JsonRecord): JsonRecord {
  // The card goes through the reader for pasted drafts inside a complete draft, so it gets what
  // that reader does to a designed card. If the reader returns no card, the result is an empty
  // record.
  const draft = JSON.stringify(soundDraft({ cards: [soundCard(changes)] }));
  const [card = {}] = readPastedCharacter(draft, '2026-01-01T00:00:00.000Z').suggestion.specialHands;
  return card;
}

/**
 * The name stands before the spread, so a test may replace it. The id is the same unless a test
 * gives another, which makes two builds comparable as a whole.
 */
export function build(fields: Partial<CustomDuelFields>, characterId = 'custom_duel_a_1') {
  return buildCustomDuelCard(accepted(readCustomDuelForm({ name: '岚', ...fields })), characterId);
}

/**
 * Each of the two import steps may refuse, and either refusal is thrown. The combat-power table is
 * not required here, so a bare card can be pasted too.
 */
export function paste(text: string): CustomDuelFields {
  return accepted(
    readImportAsFields(accepted(parseWheelExportForCustomDuel(text)), { requireCombatProfile: false }),
  );
}

/**
 * The resource is also the id of the effect, so two adjustments of one resource on the same card
 * would share an id.
 */
const adjust = (resource: string, amount: number) => ({
  id: resource,
  tool: 'adjust_resource',
  params: { resource, amount },
});

/** Its budget is 106.6: area, penetration and coefficients make half of it. */
export const SWEEP = {
  id: 'sweep',
  name: '裂空横扫',
  cardType: 'attack',
  cost: { ap: 2, ce: 30 },
  power: { attack: 60, defense: 10 },
  damage: { scope: 'aoe', type: 'penetrate', penetrationRatio: 0.3 },
  scaleWith: { cePool: 0.3, ceControl: 0, physicalPower: 1, techniquePower: 0 },
  effects: [adjust('stability', 0.05), adjust('domainLoad', 7)],
};

/** It costs nothing. Its budget is 16.4. */
export const GUARD = {
  id: 'guard',
  name: '静息',
  cardType: 'defense',
  cost: { ap: 0, ce: 0 },
  power: { defense: 20 },
};

/**
 * Has no name, technique or domain. `build` adds the name, and tests that need a technique or a
 * domain spread their own over it.
 */
export const HERO: Partial<CustomDuelFields> = {
  visibleGrade: 'grade1',
  techniquePower: 'A',
  stats: { cursedEnergy: 'S', control: 'A', efficiency: 'B', body: 'A', martial: 'SS', talent: 'C' },
  customHandCards: [handCard(SWEEP), handCard(GUARD)],
};
