// The shipped documents. A critical one that cannot be loaded stops the start-up; an optional one is replaced
// by an empty document of its kind, so that the core of the site stays usable.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { describeError } from '../../../game/base/errors.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import type { OptionEffectsDocument } from '../../../game/life-wheel/story/option-effect-types.ts';
import type { MechanismsDocument } from '../../../game/life-wheel/strength/mechanisms.ts';
import type { StrengthDocument } from '../../../game/life-wheel/strength/strength-document.ts';
import type { WheelFlowConfig, WheelsDocument } from '../../../game/life-wheel/types.ts';
import { warn } from '../../platform/console.ts';
import { announce } from '../../platform/page-events.ts';
import { once } from '../once.ts';
import {
  loadDirectBattleCards,
  loadDirectBattleCharacters,
  loadDirectBattleDomains,
  loadDirectBattleRules,
  loadDirectBattleSpecialAbilities,
} from './battle-documents.ts';
import { loadCharacterCards } from './character-cards.ts';
import { fetchRuntimeRecord } from './load-queue.ts';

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

const plain = (path: string) => ({
  load: () => fetchRuntimeRecord(path),
  fallback: (): JsonRecord => ({}),
});

const optionalDocuments = {
  duelResourceRules: plain('data/battle/runtime/resource-rules.json'),
  duelActionRules: plain('data/battle/runtime/action-templates.json'),
  handRulesCandidate: plain('data/battle/runtime/hand-rules.json'),
  duelHandInjectionsV2: plain('data/battle/runtime/hand-injections.json'),
  duelSpecialCards: {
    load: loadDirectBattleCards,
    fallback: () => ({ schema: 'vesk-battle-cards-direct-v1', cards: [] }),
  },
  duelCharacterCardRules: plain('data/battle/runtime/character-card-rules.json'),
  duelCharacterV2: {
    load: loadDirectBattleCharacters,
    fallback: () => ({ schema: 'vesk-battle-characters-direct-v1', characters: [] }),
  },
  duelCardTemplateRules: plain('data/battle/runtime/card-templates.json'),
  duelCardCopyRules: plain('data/battle/runtime/card-copy.json'),
  duelMechanicRules: plain('data/battle/runtime/mechanic-templates.json'),
  duelEndRules: plain('data/battle/runtime/end-rules.json'),
  duelBetaCopy: plain('data/battle/runtime/beta-copy.json'),
  duelDomainProfiles: {
    load: loadDirectBattleDomains,
    fallback: () => ({ schema: 'vesk-battle-domains-direct-v1', domains: [] }),
  },
  battleRules: {
    load: loadDirectBattleRules,
    fallback: () => ({ schema: 'vesk-battle-rules-direct-v1' }),
  },
  battleSpecialAbilities: {
    load: loadDirectBattleSpecialAbilities,
    fallback: () => ({ schema: 'vesk-battle-special-abilities-v1', abilities: [] }),
  },
  duelTrialTargetRules: plain('data/battle/runtime/trial-target-rules.json'),
  aiProviderRules: plain('data/ai-provider-rules-v0.1-candidate.json'),
  aiPromptTemplates: plain('data/ai-prompt-templates-v0.1-candidate.json'),
  cardPrompt: plain('data/card_prompt.json'),
} satisfies Record<string, { load: () => Promise<JsonRecord>; fallback: () => JsonRecord }>;

export type OptionalDocumentKey = keyof typeof optionalDocuments;
export type OptionalRuntimeData = {
  [Key in OptionalDocumentKey]: Awaited<ReturnType<(typeof optionalDocuments)[Key]['load']>>;
};

/** Never fails; what could not be loaded is announced and replaced. */
export async function loadOptionalRuntimeData(): Promise<OptionalRuntimeData> {
  const entries = await Promise.all(
    Object.entries(optionalDocuments).map(async ([key, { load, fallback }]) => {
      try {
        return { key, document: await load() };
      } catch (error) {
        return { key, document: fallback(), error: describeError(error) };
      }
    }),
  );
  const failures = entries.flatMap(({ key, error }) => (error === undefined ? [] : [{ key, error }]));
  if (failures.length > 0) {
    warn('Optional runtime resources degraded; the core site remains available.', failures);
    announce('vesk-runtime-optional-degraded', { buildVersion: APP_BUILD_VERSION, failures });
  }
  return Object.fromEntries(entries.map(({ key, document }) => [key, document])) as OptionalRuntimeData;
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-runtime-optional-degraded': {
      buildVersion: string;
      failures: { key: string; error: string }[];
    };
  }
}
