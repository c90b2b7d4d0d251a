// The two fights at the tower, as the document sets them: the seance with its two phases, and the inverse puzzle.
import { type JsonRecord, recordOf, recordsOf } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { withDefaults } from '../../document/fields.ts';
import { mechanicReader, readIntent, readNumbers, readTacticDefinitions } from '../contract/mechanic.ts';
import type { TacticDefinition } from '../contract/types.ts';

/**
 * Reads the written description of a tower boss into typed stages, filling in default numbers and
 * holding many of them within bounds. The reader at the top checks schema and id, then gives each
 * section to the function for its stage; anything it does not know becomes null. The stage types
 * are derived from what these functions return, so a changed field shows up wherever a scene uses
 * its stage.
 */
export const SEANCE_ID = 'tower_seance_gorvash';
export const INVERSE_ID = 'tower_inverse_puzzle';

export const getTowerBossMechanic = mechanicReader(({ schema, id, phase1, phase2, interaction }) => {
  if (schema !== 'vesk.velin.tower-boss.v1') return null;
  if (id === SEANCE_ID)
    return {
      id: SEANCE_ID,
      phase1: readRitual(recordOf(phase1)),
      phase2: readHunt(recordOf(phase2)),
    } as const;
  // The literal ids tell the two results apart: lookAtTower and newTowerState compare the id to
  // learn which stages are there.
  return id === INVERSE_ID
    ? ({ id: INVERSE_ID, interaction: readPuzzle(recordOf(interaction)) } as const)
    : null;
});

export type TowerMechanic = NonNullable<ReturnType<typeof getTowerBossMechanic>>;
export type RitualStage = ReturnType<typeof readRitual>;
export type HuntStage = ReturnType<typeof readHunt>;
export type PuzzleStage = ReturnType<typeof readPuzzle>;

export interface TowerTactic extends TacticDefinition {
  requiresAnchorOpenings: number;
}

function readRitual(written: JsonRecord) {
  // maxVesselInstability is not handed on; it is only the fallback for maxGrandsonPressure.
  const { maxRitualInterference, maxVesselInstability } = readNumbers(written, {
    maxRitualInterference: 0,
    maxVesselInstability: 2,
  });
  // A maxRitualInterference of 0 counts as not written, hence a default of 2 delays. If 3 is
  // written there and no maxDelayRounds, the limit is 3.
  const ritual = readNumbers(written.ritual, {
    initialProgress: 0,
    maxProgress: 3,
    progressPerUnansweredRound: 1,
    maxDelayRounds: maxRitualInterference || 2,
  });
  // Capped at 1 below, so a right answer cannot make the incoming damage larger.
  const scales = readNumbers(written.responseIncomingScale, { guardVitals: 0.7, suppressGrandson: 0.78 });
  const { pivrenna, grandson } = recordOf(written.intents);
  // Goal and step are at least 1, since a step of 0 would leave the ritual without an end. By the
  // defaults three undisturbed rounds complete it.
  return {
    ritual: {
      ...ritual,
      maxProgress: Math.max(1, ritual.maxProgress),
      progressPerUnansweredRound: Math.max(1, ritual.progressPerUnansweredRound),
    },
    maxRitualInterference: Math.max(ritual.maxDelayRounds, maxRitualInterference),
    maxGrandsonPressure: readCount(written, 'maxGrandsonPressure', maxVesselInstability),
    responseIncomingScale: {
      guardVitals: Math.min(1, scales.guardVitals),
      suppressGrandson: Math.min(1, scales.suppressGrandson),
    },
    intents: { pivrenna: recordsOf(pivrenna).map(readIntent), grandson: recordsOf(grandson).map(readIntent) },
    tacticalCards: readTactics(written),
  };
}

function readHunt(written: JsonRecord) {
  // The two locks stand in for each other. If only initialHuntLock is written, as 5, both are 5;
  // if neither is, both are 3.
  const maxHuntLock = readCount(written, 'maxHuntLock', readCount(written, 'initialHuntLock', 3));
  const scales = readNumbers(written, { counterGuardIncomingScale: 0.82, missedIntentIncomingScale: 1.15 });
  return {
    surviveRounds: readCount(written, 'surviveRounds', 3),
    maxHuntLock,
    initialHuntLock: readCount(written, 'initialHuntLock', maxHuntLock),
    counterGuardIncomingScale: clamp(scales.counterGuardIncomingScale, 0, 1),
    missedIntentIncomingScale: Math.max(1, scales.missedIntentIncomingScale),
    intents: recordsOf(written.intents).map(readIntent),
    tacticalCards: readTactics(written),
  };
}

function readPuzzle(written: JsonRecord) {
  // Read first because it is also the default for revealTechniqueAt: with 4 required and nothing
  // else written, the technique is revealed at the fourth clue.
  const requiredClues = readCount(written.deduction, 'requiredClues', 2);
  return {
    intensity: readNumbers(written.intensity, { lightMax: 18, heavyMin: 36 }),
    inverseScale: readNumbers(written.inverseScale, {
      heavyAlone: 0.22,
      lightAlone: 1.35,
      mediumAlone: 0.58,
      pairedHeavy: 0.48,
      pairedWeak: 1.85,
      lastMomentPull: 1.9,
    }),
    deduction: {
      requiredClues,
      revealTechniqueAt: readCount(written.deduction, 'revealTechniqueAt', requiredClues),
    },
    curtainAnchor: { requiredOpenings: readCount(written.curtainAnchor, 'requiredOpenings', 2) },
    ...withDefaults(written, { publicRule: '' }),
    intents: recordsOf(written.intents).map(readIntent),
    tacticalCards: readTactics(written),
  };
}

function readTactics({ tacticalCards }: JsonRecord): TowerTactic[] {
  // Cards are read one by one, so that each definition keeps its own requiresAnchorOpenings even
  // if another card yields no definition.
  return recordsOf(tacticalCards).flatMap((written) =>
    readTacticDefinitions([written]).map((definition) => ({
      ...definition,
      ...readNumbers(written, { requiresAnchorOpenings: 0 }),
    })),
  );
}

/** At least 1. */
function readCount(written: unknown, name: string, usual: number): number {
  // A written 0 or negative number is raised to 1 as well.
  return Math.max(1, readNumbers(written, { [name]: usual })[name] ?? usual);
}
