// Whom the scripted player sends into the night: three characters as the workbench builds them, each within the
// budget of its grade. The cards keep to the bands that the workbench advises, and use none of its tools but one heal.
import { validateCardV3 } from '../../game/authoring/character/validation.ts';
import { admitCustomDuelCard, buildCustomDuelCard } from '../../game/authoring/pool-card/build.ts';
import { readCustomDuelForm, readRanks } from '../../game/authoring/pool-card/form.ts';
import { toPlayedHandCard } from '../../game/authoring/pool-card/hand-forms.ts';
import type { Outcome } from '../../game/authoring/pool-card/types.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';

/** How well a blow is made: its coefficients, and the share of defence that it ignores. */
const BLUNT = { scale: 0.25, piercing: 0 };
const KEEN = { scale: 0.5, piercing: 0.3 };
const HONED = { scale: 0.8, piercing: 0.6 };

/** They spend about a half, three fifths and two thirds of their budgets. */
export const CHARACTERS = {
  weak: {
    visibleGrade: 'grade3',
    rank: 'C',
    cards: [blow('劈风', 34, 12, BLUNT), blow('回风', 44, 22, BLUNT), guard('避风', 36, 10)],
  },
  middling: {
    visibleGrade: 'grade1',
    rank: 'A',
    cards: [
      blow('劈风', 44, 10, KEEN),
      blow('回风', 60, 20, KEEN),
      blow('穿堂风', 80, 36, KEEN),
      guard('避风', 60, 12),
      guard('风眼', 40, 20, 20),
    ],
  },
  strong: {
    visibleGrade: 'specialGrade',
    rank: 'SS',
    cards: [
      blow('劈风', 44, 8, HONED),
      blow('回风', 70, 16, HONED),
      blow('穿堂风', 70, 18, HONED),
      blow('山岚', 105, 34, HONED),
      guard('避风', 75, 10),
      guard('风眼', 60, 20, 30),
    ],
  },
} as const;

export type CharacterName = keyof typeof CHARACTERS;

/** Throws where the workbench would refuse to save it. */
export function characterOf({ character }: { character: CharacterName }): DuelCharacterCard {
  const { visibleGrade, rank, cards } = CHARACTERS[character];
  const form = readCustomDuelForm({
    name: '岚',
    visibleGrade,
    technique: '风行',
    techniquePower: rank,
    stats: readRanks(() => rank),
    customHandCards: cards.map((card, place) =>
      toPlayedHandCard(validateCardV3({ ...card, id: `own-${place}` })),
    ),
  });
  const built = buildCustomDuelCard(accepted(form), `own_${character}`);
  return readDuelCharacterCard({ ...accepted(admitCustomDuelCard(built)) });
}

function blow(name: string, attack: number, ce: number, { scale, piercing }: typeof BLUNT): JsonRecord {
  return {
    name,
    cardType: 'attack',
    risk: attack >= 70 ? 'high' : 'medium',
    cost: { ap: 2, ce },
    power: { attack },
    damage: { scope: 'solo', type: piercing > 0 ? 'penetrate' : 'common', penetrationRatio: piercing },
    scaleWith: { cePool: 0, ceControl: scale, physicalPower: scale, techniquePower: scale },
  };
}

function guard(name: string, defense: number, ce: number, healing = 0): JsonRecord {
  const heal = {
    id: 'heal',
    tool: 'adjust_resource',
    target: 'self',
    params: { resource: 'hp', amount: healing },
  };
  return {
    name,
    cardType: 'defense',
    cost: { ap: 1, ce },
    power: { defense },
    effects: healing ? [heal] : [],
  };
}

function accepted<Value>(outcome: Outcome<Value>): Value {
  if (!outcome.ok) throw new Error(outcome.issue.message);
  return outcome.value;
}
