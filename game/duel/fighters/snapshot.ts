// Which special cards, families and abilities an actor may use is decided from evidence. The snapshot gathers it
// from every record that tells of him, and adds what he has borrowed.
import {
  hasStrictFeatureSpecialHandTagMatch,
  normalizeFeatureText,
  uniqueFeatureList,
} from '../feature-text.ts';
import { getActiveTemporaryTechniqueGrants, getTemporaryTechniqueGrantKey } from '../field/grants.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import type {
  ActorFeatureSnapshot,
  DuelBattle,
  DuelCharacterProfile,
  DuelResource,
  PerSide,
} from '../types.ts';
import { buildDuelCharacterCardProfile } from './card-profile.ts';
import {
  hasFeatureModernCalvenneYsmeerEvidence,
  hasFeatureRctOutputEvidence,
  hasFeatureVolume0TrueYsmeerEvidence,
  isRctOutputTag,
} from './feature-evidence.ts';
import {
  collectActorDomainEvidenceParts,
  collectFeatureYsmeerResourceEvidence,
  collectIdentityTexts,
  collectTechniqueEvidence,
  type FeatureSource,
  getExplicitFeatureHandTags,
  getFeatureHandTags,
} from './feature-sources.ts';
import { findOwnCard } from './own-card.ts';

/** The same record until a grant begins or ends or the fighter changes, so others may remember things under it. */
export function getActorFeatureSnapshot(actor: DuelResource, battle: DuelBattle): ActorFeatureSnapshot {
  // Worked out on every call, before the memory is asked, because a grant can begin or end while
  // the profile stays the same object.
  const grantKey = getTemporaryTechniqueGrantKey(actor, battle);
  const { id, profileId, name, side } = actor;
  const standing = battle[side];
  // The memory belongs to the profile and has one slot per side, so one profile standing on both
  // sides does not overwrite its own snapshot at every turn.
  const bySide = takenOf(actor.characterCardProfile);
  const last = bySide[side];
  // These are the things that takeSnapshot reads from outside the profile. If it comes to read
  // another field of the actor or the battle, that field must be compared here and kept in Taken,
  // or an old snapshot will be handed out. The standing profile is compared as an object: a
  // replaced one counts as new, one edited in place does not.
  if (
    last?.grantKey === grantKey &&
    last.standing === standing &&
    last.id === id &&
    last.profileId === profileId &&
    last.name === name
  )
    return last.snapshot;
  const snapshot = takeSnapshot(actor, battle);
  bySide[side] = { snapshot, grantKey, standing, id, profileId, name };
  return snapshot;
}

/**
 * Asks the adjusted list, so borrowed tags and those of the companion count as explicit here.
 * baseExplicitSpecialHandTags is the list without them.
 */
export function hasActorExplicitSpecialHandTag(snapshot: ActorFeatureSnapshot, tag: string): boolean {
  return hasStrictFeatureSpecialHandTagMatch(snapshot.explicitSpecialHandTags, tag);
}

/** A snapshot, with all that went into it besides the fighter's profile. */
interface Taken {
  snapshot: ActorFeatureSnapshot;
  grantKey: string;
  /** The profile that the battle holds for his side. */
  standing: DuelCharacterProfile;
  id: string | undefined;
  profileId: string;
  name: string;
}

const takenOf = oncePerFighter((): PerSide<Taken> => ({}));

function takeSnapshot(actor: DuelResource, battle: DuelBattle): ActorFeatureSnapshot {
  const profile = actor.characterCardProfile;
  const cardProfile = buildDuelCharacterCardProfile(actor);
  const own = findOwnCard(profile);
  const { teamMembers = [] } = profile;
  // His own records are kept apart from those of his team, because the domain text further down
  // may use only these.
  const alone = listSources(profile);
  const sources = [...alone, ...teamMembers.flatMap(listSources)];
  const gather = (collect: (source: FeatureSource) => string[]): string[] =>
    uniqueFeatureList(sources.flatMap(collect));

  // Repeats are left in here; they go when the text is put together below.
  const identity = sources.flatMap(collectIdentityTexts);
  const technique = gather(collectTechniqueEvidence);
  const hasRctOutputAccess = hasFeatureRctOutputEvidence(technique.join(' '));
  // The companion is looked for more widely than the RCT output, which only technique evidence can
  // prove: resources and identity texts count as well.
  const companion = findCompanionTags(
    [...technique, ...gather(collectFeatureYsmeerResourceEvidence), ...identity].join(' '),
  );
  const grants = getActiveTemporaryTechniqueGrants(actor, battle);
  // Only declared tags are filtered. Gained and granted ones are added afterwards, so a borrowed
  // tag stays even if the companion's list of lost tags names it. With volume 0 evidence and no
  // grants, "Ysmeer_Ring" and "shrine" become "shrine" and
  // "calvenne_ysmeer_manifestation_volume0".
  const adjust = (declared: readonly string[]): string[] =>
    uniqueFeatureList([
      ...declared.filter(
        (tag) => !(hasRctOutputAccess && isRctOutputTag(tag)) && !companion.lost.includes(tag.toLowerCase()),
      ),
      ...companion.gained,
      ...grants.map(({ tag }) => tag),
    ]);

  const baseExplicitSpecialHandTags = gather(getExplicitFeatureHandTags);
  const specialHandTags = adjust(gather(getFeatureHandTags));
  // Built from the adjusted tags, so a search of the text also finds what he has borrowed, and no
  // longer finds a tag that was taken away.
  const text = uniqueFeatureList([...identity, ...specialHandTags]).join(' ');
  const standing = battle[actor.side];
  return {
    ids: uniqueFeatureList([
      ...[actor.profileId, actor.id, actor.name],
      ...[standing.characterId, standing.id, standing.displayName],
      ...[cardProfile.characterId, cardProfile.ruleId, cardProfile.displayName],
      ...[own?.characterId, own?.displayName],
      ...teamMembers.flatMap((member) => [member.characterId, member.displayName]),
    ]),
    specialHandTags,
    explicitSpecialHandTags: adjust(baseExplicitSpecialHandTags),
    baseExplicitSpecialHandTags,
    temporaryTechniqueGrants: grants,
    hasRctOutputAccess,
    // A team has one domain, whatever its members say of theirs.
    domainText: uniqueFeatureList(alone.flatMap(collectActorDomainEvidenceParts)).join(' '),
    text,
    normalizedText: normalizeFeatureText(text),
  };
}

/**
 * Serves the fighter and each team member alike. A member has a profile but no resource of his
 * own, so the profile is wrapped in the one field that is needed. An official fighter gives two
 * sources, a player's own character three.
 */
function listSources(profile: DuelCharacterProfile): FeatureSource[] {
  const own = findOwnCard(profile);
  const cardProfile = buildDuelCharacterCardProfile({ characterCardProfile: profile });
  return [profile, cardProfile, ...(own ? [own] : [])];
}

/**
 * Keep these in lower case: declared tags are lowered before they are looked up here.
 */
const RING_TAGS = ['calvenne_ysmeer_manifestation_modern', 'ysmeer_ring'];

/** Whoever has the companion herself has no use for her ring. */
function findCompanionTags(evidence: string): Record<'gained' | 'lost', readonly string[]> {
  // Asked first, so evidence that fits both forms gives the volume 0 tag and no ring.
  if (hasFeatureVolume0TrueYsmeerEvidence(evidence))
    return { gained: ['calvenne_ysmeer_manifestation_volume0'], lost: RING_TAGS };
  // Nothing is lost on this path: a ring tag that a card declares stays, even where the evidence
  // does not speak of one.
  return { gained: hasFeatureModernCalvenneYsmeerEvidence(evidence) ? RING_TAGS : [], lost: [] };
}
