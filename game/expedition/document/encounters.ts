// The document's enemies.
import { copyJson, isRecord, type JsonRecord, listOf } from '../../base/json.ts';
import { optional, partial, record, text, truth } from '../../base/shape.ts';
import type { EncounterMechanic, VelinEncounter } from '../types.ts';
import { numbersIn, withDefaults } from './fields.ts';
import { readCatalogEntry } from './story.ts';

/**
 * Builds one enemy from its raw record, with a default for each plain field, so that even an empty
 * record gives a usable normal encounter. The regenerated energy ratio, the guest and the boss
 * mechanic have no default and are absent unless written in the right form.
 */
export function readEncounter(written: JsonRecord): VelinEncounter {
  const { guestActor, bossMechanic } = written;
  // A random technique may be written as a bare text: 'x' becomes the name 'x' with an empty tag.
  const encounter: VelinEncounter = {
    ...withDefaults(written, {
      label: '',
      rank: '',
      rankByCrisis: [],
      rankVariance: 0,
      fixedRank: false,
      technique: '无',
      specialHandTags: [],
      named: false,
      boss: false,
      hpMultiplier: 1,
      ceMultiplier: 1,
      stageHpScale: 1,
      stageCeScale: 1,
      forcedActor: '',
      actors: [],
      rule: 'normal',
      surviveRounds: 0,
      roundsPerActor: 0,
      roundLimit: 0,
      minHpRatio: 0,
      requiredDamageRatio: 0.5,
      phaseAtHpRatio: 0.5,
      surviveRoundsAfterPhase: 3,
      firstName: '',
      secondName: '',
      firstRank: '',
      secondRank: '',
    }),
    ...numbersIn(written, ['ceRegenRatio']),
    randomTechniques: listOf(written.randomTechniques).map((entry) =>
      withDefaults(entry, { name: text(entry) ? entry : '', tag: '' }),
    ),
  };
  if (isRecord(guestActor)) encounter.guestActor = readCatalogEntry(guestActor);
  // The block is kept whole: its boss reads the rest.
  if (isMechanic(bossMechanic)) encounter.bossMechanic = copyJson(bossMechanic);
  return encounter;
}

/**
 * A block that fails this check is left out whole, and the encounter then has no mechanic. The id
 * is required; the other parts may be missing, but must be of the right kind when present.
 */
const isMechanic = record<EncounterMechanic>({
  id: text,
  schema: optional(text),
  briefing: optional(partial({ eyebrow: text, title: text, intro: text, aim: text })),
  fixedOutcome: optional(partial({ allowFateHandoff: truth })),
});
