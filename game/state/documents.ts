// The shipped documents as start-up loaded them; afterwards they are only read.
import type { JsonRecord } from '../base/json.ts';
import type { MechanismsDocument } from '../character/mechanism-cards.ts';
import type { BattleDomainProfiles } from '../duel/battle-cards/domain-profiles.ts';
import type {
  BattleCardsDocument,
  BattleCharactersDocument,
  BattleDomainsDocument,
} from '../duel/battle-cards/types.ts';
import type { SpecialAbilitiesDocument } from '../duel/special-abilities/types.ts';
import type { OptionEffectIndex, OptionEffectsDocument } from '../life-wheel/story/option-effect-types.ts';
import type { StrengthDocument } from '../life-wheel/strength/strength-document.ts';
import type { WheelDefinition, WheelFlowConfig, WheelsDocument } from '../life-wheel/types.ts';

/** Documents of the duel and of the AI service, by the field that holds each. */
interface OptionalDocuments {
  /**
   * A field typed with null is present from the start and holds null; a field marked `?` is
   * missing until it is assigned. A truthiness test or `?.` covers both, while a comparison with
   * null alone does not.
   */
  duelResourceRules: JsonRecord | null;
  duelActionRules: JsonRecord | null;
  techniqueHandRules: JsonRecord | null;
  duelHandInjectionsV2: JsonRecord | null;
  /** `battleCards` and `duelSpecialCards` are one object. */
  battleCards: BattleCardsDocument | null;
  /**
   * Whoever replaces one of the two names has to replace the other as well, or readers of the two
   * names would see different cards.
   */
  duelSpecialCards: BattleCardsDocument | null;
  duelCharacterCardRules: JsonRecord | null;
  /** `duelCharacterV2` and `battleCharacters` are one object. */
  duelCharacterV2: BattleCharactersDocument | null;
  /**
   * Before loading the pair differs: `duelCharacterV2` is null, while this one is undefined.
   */
  battleCharacters?: BattleCharactersDocument;
  duelCardTemplateRules: JsonRecord | null;
  duelCardCopyRules: JsonRecord | null;
  duelMechanicRules: JsonRecord | null;
  duelEndRules?: JsonRecord;
  duelBetaCopy: JsonRecord | null;
  battleDomains?: BattleDomainsDocument;
  /**
   * `Readonly` guards only the top level at compile time; it freezes nothing at run time.
   */
  duelDomainProfiles: Readonly<BattleDomainProfiles> | null;
  battleRules?: JsonRecord;
  /** `battleSpecialAbilities` and `specialAbilities` are one object. */
  battleSpecialAbilities?: SpecialAbilitiesDocument;
  /**
   * Neither name of this pair is in the initial slice, so both read as undefined before loading.
   */
  specialAbilities?: SpecialAbilitiesDocument;
  duelTrialTargetRules: JsonRecord | null;
  aiProviderRules: JsonRecord | null;
  aiPromptTemplates: JsonRecord | null;
  cardPrompt?: JsonRecord;
  aiPromptAssets: JsonRecord | null;
}

export interface DocumentsSlice extends OptionalDocuments {
  wheels: WheelsDocument | null;
  /**
   * Readers must allow for null. `buildMainFlowReviewRefs`, for one, falls back to an empty flow
   * and then returns no references.
   */
  flow: WheelFlowConfig | null;
  strength: StrengthDocument | null;
  runtimeFoundation?: JsonRecord;
  mechanisms: MechanismsDocument | null;
  calibrationBattles: JsonRecord | null;
  optionEffects: OptionEffectsDocument | null;
  /**
   * Never null, so a lookup before loading finds nothing instead of throwing. An empty index
   * doesn't show whether the document has arrived; `optionEffects` being null does.
   */
  optionEffectIndex: OptionEffectIndex;
  /** Every wheel by the text of its number. */
  wheelMap: Map<string, WheelDefinition>;
  characterCards: JsonRecord | null;
}

/**
 * Every required field has to be listed here, while the optional ones are left out. The two maps
 * are made anew on each call, so separate slices can't fill each other's index. `wheelMap` has
 * string keys: `get('5')` can find a wheel where `get(5)` can't.
 */
export function documentsSlice(): DocumentsSlice {
  return {
    wheels: null,
    flow: null,
    strength: null,
    mechanisms: null,
    calibrationBattles: null,
    optionEffects: null,
    optionEffectIndex: new Map(),
    wheelMap: new Map(),
    characterCards: null,
    duelResourceRules: null,
    duelActionRules: null,
    techniqueHandRules: null,
    duelHandInjectionsV2: null,
    battleCards: null,
    duelSpecialCards: null,
    duelCharacterCardRules: null,
    duelCharacterV2: null,
    duelCardTemplateRules: null,
    duelCardCopyRules: null,
    duelMechanicRules: null,
    duelBetaCopy: null,
    duelDomainProfiles: null,
    duelTrialTargetRules: null,
    aiProviderRules: null,
    aiPromptTemplates: null,
    aiPromptAssets: null,
  };
}
