// What a fighter's archetypes and his own entry deny, force and favour, in one record.
import { recordFor } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import {
  type ArchetypeRules,
  type CardPolicyLists,
  type CharacterCardRules,
  POLICY_LISTS,
  readCharacterCardRules,
} from '../../fighters/character-rules.ts';
import type { CharacterCardProfile } from '../../types.ts';
import type { CardRuleSnapshot } from './snapshot.ts';

export interface CharacterRulePolicy extends CardPolicyLists {
  /** Those of his archetypes of which the rules know. */
  readonly archetypes: readonly ArchetypeRules[];
}

/**
 * The rules are read on each call and the policies are kept per rules record, so another record
 * gets policies of its own.
 */
export function getCharacterRuleAllowDeny(profile: CharacterCardProfile): CharacterRulePolicy {
  return getPoliciesOf(readCharacterCardRules())(profile);
}

/** What follows from a fighter and a card alone is worked out once for the two. */
export function oncePerHolding<Answer>(
  ask: (card: CardRuleSnapshot, profile: CharacterCardProfile) => Answer,
): (card: CardRuleSnapshot, profile: CharacterCardProfile) => Answer {
  // The answers are kept in two levels, first by profile and then by card, so `ask` must depend on
  // these two alone.
  const getAnswersOf = oncePerRecord((profile: CharacterCardProfile) =>
    oncePerRecord((card: CardRuleSnapshot) => ask(card, profile)),
  );
  return (card, profile) => getAnswersOf(profile)(card);
}

export function sharesAny(one: readonly string[], other: readonly string[]): boolean {
  return one.some((entry) => other.includes(entry));
}

const getPoliciesOf = oncePerRecord((rules: CharacterCardRules) =>
  oncePerRecord((profile: CharacterCardProfile): CharacterRulePolicy => {
    // A team's policy joins the lists of all its members, denials included. Judging a member by
    // his own profile leaves his partner's out.
    const fighters = [profile, ...profile.teamMembers];
    // An archetype id that the rules do not know adds an empty list and so vanishes.
    const archetypes = fighters.flatMap((fighter) =>
      fighter.archetypes.flatMap((id) => rules.archetypes.get(id) ?? []),
    );
    const entries = fighters.flatMap(({ ruleId }) => rules.characters.get(ruleId) ?? []);
    const levels = [...archetypes, ...entries];
    // Each list is the union over archetypes and own entries, without repeats. No level overrides
    // another, so an entry cannot take back what an archetype denies.
    const lists = recordFor(POLICY_LISTS, (name) => distinct(levels.flatMap((level) => level[name])));
    // Tags forced by the fighters' own entries also count as favoured: boosts a and b with b and c
    // forced give a, b, c.
    const forced = entries.flatMap((entry) => entry.forceAllowTags);
    const weightBoostTags = distinct([...lists.weightBoostTags, ...forced]);
    return { ...lists, weightBoostTags, archetypes };
  }),
);
