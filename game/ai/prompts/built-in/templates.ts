// The six templates that the game can ask with when the shipped ones have not arrived.
import type { AiPromptTemplate, AiPromptTemplateSet } from '../types.ts';
import { BRIEF_CHARACTER_LIMITS, CHARACTER_LINES } from './character-lines.ts';
import { INTERPRETATION_LINES, RESOLUTION_LINES } from './effect-lines.ts';
import { BATTLE_LINES, FREE_ACTION_LINES, STORY_LINES } from './telling-lines.ts';

/** The rules that a designed character is held to. */
export const CONTRACT_SECTIONS = [
  'allowedRanks',
  'allowedGrades',
  'allowedStages',
  'generatedTermTemplates',
  'customSpecialTerms',
  'mechanismHints',
  'allowedEffectTools',
  'effectCapabilityContract',
  'handPipelineContract',
  'numericBudget',
];

/** What the card prompt speaks of, and so adds to whichever template it lengthens. */
export const CARD_PROMPT_SECTIONS: readonly string[] = ['description', 'draft', ...CONTRACT_SECTIONS];

/**
 * Each key is a template id. The lines of staticPrefix are joined in their written order into the
 * system message, so the order of the properties in the line records is the order the model reads.
 * dynamicSections names the context fields that buildAiPromptPayload picks, and a field that is
 * not listed is left out of the request. `satisfies` checks the entries yet keeps the literal
 * keys, so getPromptTemplate can name battle_narration as its last resort.
 */
export const BUILT_IN_TEMPLATES = {
  battle_narration: {
    label: '战斗叙事',
    staticPrefix: Object.values(BATTLE_LINES),
    dynamicSections: [
      'battleSummary',
      'roundEvents',
      'resources',
      'domainState',
      'handActions',
      'trialOrJackpotState',
    ],
    maxOutputChars: 900,
  },
  article_summary: {
    label: 'AI人生故事',
    staticPrefix: Object.values(STORY_LINES),
    dynamicSections: ['kind', 'kindLabel', 'storyFacts'],
    maxOutputChars: 5200,
  },
  duel_character_assist: {
    label: '自定义角色卡',
    staticPrefix: [...CHARACTER_LINES, ...BRIEF_CHARACTER_LIMITS],
    dynamicSections: ['mode', 'description', 'draft', 'language', ...CONTRACT_SECTIONS, 'sourceDocument'],
    maxOutputChars: 10_000,
  },
  duel_atomic_effect_resolution: {
    label: '原子效果歧义补丁',
    staticPrefix: [...RESOLUTION_LINES],
    dynamicSections: ['context', 'allowedTools', 'allowedToolDefinitions', 'fragments'],
    maxOutputChars: 5000,
  },
  duel_oc_effect_interpretation: {
    label: '真实 OC 特殊效果整理',
    staticPrefix: [...INTERPRETATION_LINES],
    dynamicSections: ['sourceDocument', 'dslContract'],
    maxOutputChars: 10_000,
  },
  ai_assist: {
    label: 'AI辅助',
    staticPrefix: [
      ...Object.values(FREE_ACTION_LINES),
      '解析只能给出今后的权重倾向、风险和叙事线索，永远不改变 selectedLegalResult。',
    ],
    dynamicSections: [
      'task',
      'actionText',
      'anchorText',
      'selectedLegalResult',
      'legalCandidates',
      'recentRecords',
    ],
    maxOutputChars: 900,
  },
} satisfies Record<string, AiPromptTemplate>;

/**
 * The registry starts out with this set. When a document is read, its templates are spread over
 * these by id, so an id that the document leaves out keeps its built-in entry, and a missing
 * version or status is taken from here.
 */
export const defaultPromptTemplates: AiPromptTemplateSet = {
  version: '0.1.0',
  status: 'CANDIDATE',
  templates: BUILT_IN_TEMPLATES,
};
