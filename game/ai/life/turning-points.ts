// A life has a hundred records and a story has room for twelve. Which they are, and how much of each is told.
import { buildAiFreeAssistTraceFromRecord } from '../../life-wheel/free-action/free-action.ts';
import type { WheelRecord } from '../../life-wheel/result-types.ts';

/**
 * This is the shortened form that both the turning points and the story facts work on, not the
 * stored record.
 */
export type AiNarrativeRecord = ReturnType<typeof compactAiNarrativeRecord>;

/**
 * An intent or consequence that the record lacks is an empty string, so the model gets the same
 * fields for each point.
 */
export interface AiStoryTurningPoint {
  title: string;
  stage: string;
  fact: string;
  playerIntent: string;
  consequence: string;
  tags: readonly string[];
}

/**
 * Caps each long text and replaces missing values with defaults, so later steps need no checks for
 * undefined. A missing selectionMode counts as 'random', which keeps such a record out of the
 * player's intents.
 */
export function compactAiNarrativeRecord(record: WheelRecord) {
  const { aiFreeInteraction: interaction } = record;
  // A trace stored with the record comes first; one is rebuilt from the record when none was
  // stored.
  const trace = record.aiFreeAssistTrace ?? buildAiFreeAssistTraceFromRecord(record);
  // When no model read the action, its summary says nothing about what the player wanted. It is
  // emptied below, so that getPlayerIntent falls back to the player's own text.
  const isUnread = trace?.remoteAnalysis.source === 'local_fallback';
  return {
    id: record.id,
    nodeId: record.nodeId ?? '',
    title: limitPayloadText(record.title, 90),
    stage: record.stage ?? '',
    result: limitPayloadText(record.result, 360),
    selectionMode: record.selectionMode ?? 'random',
    aiFreeInteraction: interaction
      ? {
          text: limitPayloadText(interaction.text, 260),
          summary: isUnread ? '' : limitPayloadText(interaction.summary, 220),
        }
      : null,
    aiFreeInfluence: limitPayloadText(record.aiFreeInfluence?.summary ?? '', 220),
    aiFreeAssistTrace: trace && limitPayloadText(trace.boundary, 240),
    aiFreeBridge: Boolean(record.aiFreeBridge),
    resultTags: record.optionEffects?.resultTags.slice(0, 10) ?? [],
  };
}

/** Where there are too many, the latest count; where too few, others are taken at even distances. */
export function selectAiStoryTurningPoints(
  records: readonly AiNarrativeRecord[],
  limit = 12,
): AiStoryTurningPoint[] {
  // For an empty list this is -1, which does no harm: the loop does not run, slots is 0, and the
  // result is empty.
  const last = records.length - 1;
  const places = new Set<number>();
  let stage = '';
  records.forEach((record, place) => {
    // Compared with the last stage that had a name. For the stages A, blank, A only the first
    // opens a stage, since a blank one neither counts nor resets the comparison.
    const opensStage = record.stage !== '' && record.stage !== stage;
    if (place === 0 || place === last || opensStage || standsOut(record)) places.add(place);
    stage = record.stage || stage;
  });
  // With no more records than the limit, the even steps are exactly 1 and each record is taken: 5
  // records give places 0 to 4.
  const slots = Math.min(limit, records.length);
  // With 30 records and 12 slots the step is 29 / 11, so the places are 0, 3, 5, 8 and so on up to
  // 29. Places already in the set are absorbed, but new ones can bring the total above the limit,
  // which is why the cut below is still needed.
  if (places.size < slots)
    for (let slot = 0; slot < slots; slot++) places.add(Math.round((slot * last) / Math.max(1, slots - 1)));
  // Filtering the records, not walking the set, restores the order of the life, because places
  // were added to the set out of order.
  return records
    .filter((_, place) => places.has(place))
    .slice(-limit)
    .map(toTurningPoint);
}

/**
 * The summary comes first and the player's own words second. Both are tested with ||, since an
 * emptied summary must fall through too.
 */
export function getPlayerIntent({ aiFreeInteraction: interaction }: AiNarrativeRecord): string {
  return interaction?.summary || interaction?.text || '';
}

/**
 * The dots come on top of the limit, so a title limited to 90 can be 93 characters long.
 */
function limitPayloadText(text: string, maxLength: number): string {
  return text.length > maxLength ? `${text.slice(0, maxLength)}...` : text;
}

/**
 * A free action, a result that carries tags, or a bridge earns a place even in the middle of a
 * stage.
 */
function standsOut({ selectionMode, resultTags, aiFreeBridge }: AiNarrativeRecord): boolean {
  return selectionMode === 'aiFree' || resultTags.length > 0 || aiFreeBridge;
}

/**
 * Title and fact get a placeholder when they are empty, so that no point reaches the model without
 * a name or an outcome.
 */
function toTurningPoint(record: AiNarrativeRecord): AiStoryTurningPoint {
  return {
    title: record.title || record.nodeId || '未命名节点',
    stage: record.stage,
    fact: record.result || '已记录',
    playerIntent: getPlayerIntent(record),
    consequence: record.aiFreeInfluence,
    tags: record.resultTags,
  };
}
