// Whether a fighter is a cursed spirit, who heals with cursed energy and never with the reverse technique.
import type { ActorFeatureSnapshot, DuelBattle, DuelResource } from '../types.ts';
import { getActorFeatureSnapshot } from './snapshot.ts';

/** A bare "咒灵" in running text is not enough: sorcerers talk of them too. */
const SPIRIT_WORDS =
  /特级咒灵|低级咒灵|咒灵之躯|咒灵[，)）]|[（(]咒灵|cursed_?spirit|disaster_?curse|low_grade_curse|lowgradecurse/i;

/** A snapshot lasts for as long as its fighter stays the same. */
const answers = new WeakMap<ActorFeatureSnapshot, boolean>();

export function isCursedSpiritActor(actor: DuelResource, battle: DuelBattle): boolean {
  const snapshot = getActorFeatureSnapshot(actor, battle);
  const answer = answers.get(snapshot) ?? SPIRIT_WORDS.test(`${snapshot.text} ${describe(actor, battle)}`);
  answers.set(snapshot, answer);
  return answer;
}

function describe(actor: DuelResource, battle: DuelBattle): string {
  const profiles = [actor.characterCardProfile, battle[actor.side]];
  return [
    actor.name,
    ...profiles.flatMap(({ officialGrade, powerTier, notes }) => [officialGrade, powerTier, notes]),
    ...[actor, ...profiles].flatMap(({ specialHandTags, 特殊手札 }) => [...specialHandTags, ...特殊手札]),
  ].join(' ');
}
