// Every card of every hand asks who its holder is. What follows from a fighter's profile and the character card
// rules is worked out once, and goes when the profile goes.
import { oncePerRecord } from '../base/remember.ts';
import { getDuelCharacterCardRules } from './rule-documents.ts';
import type { DuelCharacterProfile } from './types.ts';

/** A fighter as he is now, under one document of rules. Answers are kept under this record. */
interface Standing {
  profile: DuelCharacterProfile;
  rules: object;
}

const standings = new WeakMap<DuelCharacterProfile, Standing>();

/** The answer is shared, so nobody may change it. */
export function oncePerFighter<Answer>(
  ask: (profile: DuelCharacterProfile) => Answer,
): (profile: DuelCharacterProfile) => Answer {
  const recall = oncePerRecord(({ profile }: Standing) => ask(profile));
  return (profile) => recall(standingOf(profile));
}

/** For whoever changes a profile in place. A replaced profile is a new fighter anyway. */
export function forgetFighter(profile: DuelCharacterProfile): void {
  standings.delete(profile);
}

function standingOf(profile: DuelCharacterProfile): Standing {
  const rules = getDuelCharacterCardRules();
  let standing = standings.get(profile);
  if (standing?.rules !== rules) {
    standing = { profile, rules };
    standings.set(profile, standing);
  }
  return standing;
}
