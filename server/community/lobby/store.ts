// The published characters, and what others see of them.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { oncePerRecord } from '../../../game/base/remember.ts';
import { number, record, text } from '../../../game/base/shape.ts';
import { gradeLabel } from '../../../game/base/visible-grades.ts';
import {
  normalizeOCCharacterForDuel,
  type OcMetrics,
  type OcTargetType,
} from '../../../game/community/lobby.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { requireBearable } from '../../accounts/assessment.ts';
import type { Account } from '../../accounts/store.ts';
import { openTable } from '../../disk.ts';
import { ensureDuelDocuments } from '../../duel-documents.ts';
import type { Call } from '../../http.ts';
import { keepListing } from '../../listing.ts';
import { countCardsThatEverLiked, countLikes, isLikedBy } from '../likes.ts';
import { found, isOwn, newestFirst, signatureOf, WRITTEN, type Written } from '../writing.ts';

export interface PublishedCharacter extends Written {
  ocId: string;
  characterId: string;
  /** It has passed the reader once, and leaves the server only in a challenge. */
  character: JsonRecord;
  characterName: string;
  gradeLabel: string;
  powerScore: number;
  challengeMessage: string;
  story: string;
  revision: number;
  challenges: number;
  defenseWins: number;
}

export const published = openTable(
  'oc-characters',
  record<PublishedCharacter>({
    ocId: text,
    ...WRITTEN,
    characterId: text,
    character: isRecord,
    characterName: text,
    gradeLabel: text,
    powerScore: number,
    challengeMessage: text,
    story: text,
    revision: number,
    challenges: number,
    defenseWins: number,
  }),
);

export const latestCharacters = keepListing(published, { compare: newestFirst });
const charactersByCard = keepListing(published, { groupOf: ({ cardId }) => cardId });

export const TARGET_PREFIX = 'oc:';

/** The name under which its likes and comments are kept. */
export const targetOf = ({ ocId }: PublishedCharacter, type: OcTargetType): string =>
  `${TARGET_PREFIX}${type}:${ocId}`;

export const askedCharacter = ({ params }: Call): PublishedCharacter =>
  found(published.get(params.ocId ?? ''), '该 OC ');

export const findPublishedBy = (card: Account, characterId: string): PublishedCharacter | undefined =>
  charactersByCard(card.cardId).find((oc) => oc.characterId === characterId);

/** As a duel plays him; nothing for one without an id. */
export function readFighter(written: Readonly<JsonRecord>): DuelCharacterCard | undefined {
  ensureDuelDocuments();
  requireBearable(written);
  return normalizeOCCharacterForDuel(written);
}

/** His grade and his 战力, as his designer reads them on every other page. */
export function assess(character: DuelCharacterCard) {
  const { visibleGrade, combatPowerUnit } = evaluateDuelCharacterCard(character);
  return { gradeLabel: gradeLabel(visibleGrade), powerScore: combatPowerUnit.value };
}

/** Earlier servers kept the score from which the 战力 is worked out. Nobody's 战力 is as low. */
const HIGHEST_SCORE = 12;

const powerOf = ({ character, powerScore }: PublishedCharacter): number =>
  powerScore > HIGHEST_SCORE ? powerScore : (workOutPower(character) ?? powerScore);

const workOutPower = oncePerRecord((character: JsonRecord) => {
  ensureDuelDocuments();
  const fighter = normalizeOCCharacterForDuel(character);
  return fighter && assess(fighter).powerScore;
});

export const describeSummary = (oc: PublishedCharacter) => ({
  ocId: oc.ocId,
  characterName: oc.characterName,
  gradeLabel: oc.gradeLabel,
  powerScore: powerOf(oc),
  designerNickname: signatureOf(oc).authorNickname,
  challengeMessage: oc.challengeMessage,
  metrics: metricsOf(oc),
});

export const describeDetail = (oc: PublishedCharacter, viewer: Account | undefined) => ({
  ...describeSummary(oc),
  revision: oc.revision,
  story: oc.story,
  viewer: {
    canEdit: isOwn(oc, viewer),
    characterLiked: isLikedBy(targetOf(oc, 'character'), viewer),
    storyLiked: isLikedBy(targetOf(oc, 'story'), viewer),
  },
});

/** A like scores once and for good, so taking it back and giving it again earns nothing. */
export function metricsOf(oc: PublishedCharacter): OcMetrics {
  const [character, story] = [targetOf(oc, 'character'), targetOf(oc, 'story')];
  return {
    ocScore: oc.defenseWins + countCardsThatEverLiked(character) + countCardsThatEverLiked(story),
    defenseWins: oc.defenseWins,
    challenges: oc.challenges,
    characterLikes: countLikes(character),
    storyLikes: countLikes(story),
  };
}
