// The shipped documents. A critical one that cannot be loaded stops the start-up; an optional one is replaced
// by an empty document of its kind, so that the core of the site stays usable.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { describeError } from '../../../game/base/errors.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import type { MechanismsDocument } from '../../../game/character/mechanism-cards.ts';
import { type DocumentKind, DUEL_DOCUMENTS, plainDocument } from '../../../game/duel/documents/catalogue.ts';
import type { OptionEffectsDocument } from '../../../game/life-wheel/story/option-effect-types.ts';
import type { StrengthDocument } from '../../../game/life-wheel/strength/strength-document.ts';
import type { WheelFlowConfig, WheelsDocument } from '../../../game/life-wheel/types.ts';
import { warn } from '../../platform/console.ts';
import { announce } from '../../platform/page-events.ts';
import { insist, LostOnTheWay } from '../code/insist.ts';
import { once } from '../once.ts';
import { loadDirectBattleCards, requestAfresh } from './battle-documents.ts';
import { loadCharacterCards } from './character-cards.ts';
import { documentAddress, fetchRuntimeJson, fetchRuntimeRecord } from './load-queue.ts';

export interface RuntimeFoundation extends JsonRecord {
  mechanisms?: MechanismsDocument;
  calibrationBattles?: JsonRecord;
  optionEffects?: OptionEffectsDocument;
}

export interface CriticalRuntimeData {
  wheels: WheelsDocument;
  flow: WheelFlowConfig;
  strength: StrengthDocument;
  runtimeFoundation: RuntimeFoundation;
  characterCards: JsonRecord;
}

/** All five or none; loaded once, and again after a failure. */
export const loadCriticalRuntimeData = once(async (): Promise<CriticalRuntimeData> => {
  const [wheels, flow, strength, runtimeFoundation, characterCards] = await Promise.all([
    fetchRuntimeRecord<WheelsDocument>('data/wheels.json'),
    fetchRuntimeRecord<WheelFlowConfig>('data/flow-v1-candidate.json'),
    fetchRuntimeRecord<StrengthDocument>('data/strength-v0.2-candidate.json'),
    loadRuntimeFoundation(),
    loadCharacterCards(),
  ]);
  // Refused here, it is fetched again at the next try; once this promise is kept, it never is.
  if (!Array.isArray(wheels.wheels)) throw new Error('data/wheels.json 没有转盘列表');
  return { wheels, flow, strength, runtimeFoundation, characterCards };
});

export async function loadRuntimeFoundation(): Promise<RuntimeFoundation> {
  const foundation = await fetchRuntimeRecord<RuntimeFoundation>('data/runtime-foundation.json', {
    cache: 'no-store',
  });
  if (foundation.schema !== 'vesk-runtime-foundation-v1')
    throw new Error('data/runtime-foundation.json schema mismatch');
  return foundation;
}

const OPTIONAL_DOCUMENTS = {
  ...DUEL_DOCUMENTS,
  aiProviderRules: plainDocument('data/ai-provider-rules-v0.1-candidate.json'),
  aiPromptTemplates: plainDocument('data/ai-prompt-templates-v0.1-candidate.json'),
  cardPrompt: plainDocument('data/card_prompt.json'),
};

export type OptionalRuntimeData = {
  [Key in keyof typeof OPTIONAL_DOCUMENTS]: ReturnType<(typeof OPTIONAL_DOCUMENTS)[Key]['check']>;
};

/** Whatever else is lacking shows as a gap; without these a duel would be counted wrongly. */
const lostBattleDocuments = new Set<keyof typeof DUEL_DOCUMENTS>();

export const isBattleDataComplete = (): boolean => lostBattleDocuments.size === 0;

/** Asks for the lost ones until all are there, and puts them in their places. */
export function recoverBattleDocuments(data: OptionalRuntimeData): Promise<void> {
  return insist(async () => {
    for (const key of lostBattleDocuments) {
      const document = await loadDocument(DUEL_DOCUMENTS[key]).catch((cause: unknown) => {
        throw new LostOnTheWay(DUEL_DOCUMENTS[key].path, { cause });
      });
      Object.assign(data, { [key]: document });
      lostBattleDocuments.delete(key);
    }
  });
}

/** Never fails; what could not be loaded is announced and replaced. */
export async function loadOptionalRuntimeData(): Promise<OptionalRuntimeData> {
  const entries = await Promise.all(
    Object.entries(OPTIONAL_DOCUMENTS).map(async ([key, kind]) => {
      try {
        return { key, document: await loadDocument(kind) };
      } catch (error) {
        return { key, document: kind.empty(), error: describeError(error) };
      }
    }),
  );
  const failures = entries.flatMap(({ key, error }) => (error === undefined ? [] : [{ key, error }]));
  lostBattleDocuments.clear();
  for (const { key } of failures) if (isBattleDocument(key)) lostBattleDocuments.add(key);
  if (failures.length > 0) {
    warn('Optional runtime resources degraded; the core site remains available.', failures);
    announce('vesk-runtime-optional-degraded', { buildVersion: APP_BUILD_VERSION, failures });
  }
  return Object.fromEntries(entries.map(({ key, document }) => [key, document])) as OptionalRuntimeData;
}

const isBattleDocument = (key: string): key is keyof typeof DUEL_DOCUMENTS =>
  Object.hasOwn(DUEL_DOCUMENTS, key);

/** The documents of direct battle are never taken from a cache. */
async function loadDocument(kind: DocumentKind<unknown>): Promise<unknown> {
  if (kind === DUEL_DOCUMENTS.duelSpecialCards) return loadDirectBattleCards();
  const { path, check, schema } = kind;
  return check(await (schema ? requestAfresh(path) : fetchRuntimeJson(documentAddress(path))));
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-runtime-optional-degraded': {
      buildVersion: string;
      failures: { key: string; error: string }[];
    };
  }
}
