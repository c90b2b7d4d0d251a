// The document's people, branches, scenes and endings.
import { isRecord, type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { oneOf } from '../../base/shape.ts';
import { MILESTONE_KINDS } from '../types/history.ts';
import type {
  Branch,
  FixedRouteEntry,
  MilestoneDefinition,
  PartyCatalogEntry,
  RandomRouteSlot,
  StoryEvent,
  VelinIncidentConfig,
} from '../types.ts';
import { numbersIn, readEach, withDefaults } from './fields.ts';
import { nodeTypeShape } from './shapes.ts';

/**
 * Reads the cast, branches, routes, story events and history rules, each from a raw block into a
 * record with its defaults filled in. Fields for which a default would change the meaning, such as
 * a crisis value or a milestone's gate, stay absent when they are not written. This catalog reader
 * also drops people without an id, since nothing could refer to them.
 */
export function readCatalog(written: unknown): PartyCatalogEntry[] {
  return recordsOf(written)
    .map(readCatalogEntry)
    .filter(({ id }) => id);
}

/**
 * Does not check the id itself. readEncounter calls it directly for a guest, who is therefore kept
 * even with an empty id.
 */
export function readCatalogEntry(written: unknown): PartyCatalogEntry {
  return withDefaults(written, { id: '', name: '', characterId: '', aliases: [], excludeAliases: [] });
}

export function readBranch(written: JsonRecord): Branch {
  return withDefaults(written, {
    code: '',
    title: '',
    subtitle: '',
    objective: '',
    tone: 'gold',
    risk: 0,
    ending: '',
  });
}

/**
 * Entries stay in the order of the document, and a route keeps its key even if it has no entries.
 */
export function readRouteSequences(written: unknown): VelinIncidentConfig['routeSequences'] {
  const routes = Object.entries(recordOf(written));
  return Object.fromEntries(routes.map(([id, entries]) => [id, recordsOf(entries).map(readRouteEntry)]));
}

/**
 * Only the exact kind 'random' makes a slot to be filled later; an entry with another kind, or
 * none, is read as a fixed one. A fixed entry of unknown type becomes an event.
 */
export function readRouteEntry(written: JsonRecord): FixedRouteEntry | RandomRouteSlot {
  if (written.kind === 'random')
    return {
      kind: 'random',
      ...withDefaults(written, { countFrom: '', lane: 'main', location: '' }),
      ...numbersIn(written, ['count', 'randomIndex', 'randomTotal']),
    };
  return {
    type: nodeTypeShape(written.type) ? written.type : 'event',
    ...withDefaults(written, {
      label: '事件',
      action: 'route_story',
      encounterId: '',
      lane: 'main',
      timeLabel: '',
      location: '',
      detail: '',
    }),
    ...numbersIn(written, ['timeMinutes']),
  };
}

/**
 * crisisSet and crisisDelta are added only where written, so that setting the crisis to 0 differs
 * from not setting it.
 */
export function readStoryEvent(written: JsonRecord): StoryEvent {
  return {
    ...withDefaults(written, { title: '', body: '', ending: false }),
    effects: {
      ...withDefaults(written.effects, {
        addParty: [],
        leaveParty: [],
        incapacitateParty: [],
        recoverAllRatio: 0,
      }),
      ...numbersIn(written.effects, ['crisisSet', 'crisisDelta']),
    },
  };
}

/**
 * Milestones and boss objectives are looked up by id, whereas endings remain a list in document
 * order, including those without an id.
 */
export function readHistoryRules(written: Readonly<JsonRecord>): VelinIncidentConfig['historyRewrite'] {
  return {
    milestones: readEach(written.milestones, readMilestone),
    bossObjectives: readEach(written.bossObjectives, (mission) =>
      withDefaults(mission, { originalOutcome: '', objective: '', failure: '', historyChange: '' }),
    ),
    endings: recordsOf(written.endings).map((ending) =>
      withDefaults(ending, { id: '', title: '', priority: 0, default: false, conditions: [], result: '' }),
    ),
  };
}

function readMilestone(written: JsonRecord, id: string): MilestoneDefinition {
  const { kind, rewriteGate } = written;
  const milestone: MilestoneDefinition = withDefaults(written, { label: id, effect: '' });
  // An unknown kind is left off and the milestone itself is kept.
  if (oneOf(...MILESTONE_KINDS)(kind)) milestone.kind = kind;
  // An empty gate is still a gate, with minimums of 0 and no required keys or stages; without a
  // record there is none.
  if (isRecord(rewriteGate))
    milestone.rewriteGate = withDefaults(rewriteGate, {
      minimumCausalKeys: 0,
      requiredKeyKinds: [],
      minimumCompletedStages: 0,
      requiredStageIds: [],
    });
  return milestone;
}
