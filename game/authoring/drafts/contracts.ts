// What a request tells the model about cards: the tools that it may call, and how the duel plays what it writes.
// The texts are part of the request's format. Each call gives a document of its own.
import { ATOMIC_EFFECT_SCHEMA } from '../../duel/atomic-effects/protocol.ts';
import { AI_EFFECT_CONDITION_OPERATORS, AI_EFFECT_FIELDS } from '../character/effect-check.ts';
import { type EffectToolField, listEffectTools } from '../character/tools.ts';
import { CARD_SCHEMA, CARD_TYPES } from '../character/types.ts';
import { DRAFT_CARD_LIMITS } from './limits.ts';

/**
 * Builds two plain documents for the request: one lists the effect tools with their parameters,
 * the other explains how a card is resolved and which habits lead to a refusal. Schemas,
 * operators, effect fields and the number of effects come from shared constants, and the tools
 * from `listEffectTools`, so these parts follow the code. The prose, timings and example patterns
 * are written out by hand and have to be kept in step with the duel and the draft checks. Small
 * helpers build the parameter descriptions, the patterns and the sample card anew on each call.
 */
export function getAiEffectCapabilityContract() {
  // The constant lists are spread into new arrays, so changing the document leaves the shared
  // constants alone. The maximum is the same number at which `repairAiCard` cuts a card's effects.
  return {
    schema: 'vesk.ai-effect-capabilities.v2',
    atomicEffectSchema: ATOMIC_EFFECT_SCHEMA,
    execution: 'declarative-local-only',
    unknownToolPolicy: 'reject',
    unknownParameterPolicy: 'reject',
    executableCodePolicy: 'reject',
    maximumInvocationsPerCard: DRAFT_CARD_LIMITS.effects,
    invocationShape: { required: [...AI_EFFECT_FIELDS], optional: [] },
    condition: {
      sources: [
        'self.hpRatio',
        'self.ceRatio',
        'opponent.hpRatio',
        'opponent.ceRatio',
        'selection.count',
        'round',
        'counter',
        'self.counter',
        'counter:<counterId>',
      ],
      operators: [...AI_EFFECT_CONDITION_OPERATORS],
      fields: ['source', 'operator', 'threshold'],
    },
    tools: listEffectTools().map((tool) => ({
      id: tool.id,
      label: tool.label,
      help: tool.help,
      triggers: tool.allowedTriggers,
      targets: tool.allowedTargets,
      strictParameters: true,
      params: tool.fields.map(describeParameter),
    })),
  };
}

/**
 * Several of these rules have a counterpart in the check of the hand: the summary must name
 * visible effects, a counter keeps one label, sibling cards cannot be referenced, and one card
 * must be playable at the start. If such a check changes, its wording here has to change too, or
 * the model is told one thing and judged by another.
 */
export function getAiHandPipelineContract() {
  // Tool names such as `pay_hp_cost` and `consume_counter` are plain strings in this document.
  // Renaming a tool elsewhere does not update them.
  return {
    schema: 'vesk.ai-hand-pipeline.v1',
    cardSchema: CARD_SCHEMA,
    runtimeProjection: 'suggestion.cards -> canonical vesk.card.v3 -> customHandCards -> duel action',
    authoritativeFields: {
      baseDamage: 'power.attack',
      baseDefense: 'power.defense',
      resourceCost: 'cost.ap + cost.ce',
      damageShape: 'damage.scope + damage.type + damage.penetrationRatio',
      panelScaling: 'scaleWith',
      executableSpecialEffects: 'effects',
      playerFacingDescription: 'text.summary',
    },
    executionOrder: [
      'availability-precheck',
      'pre-damage',
      'base-damage-and-defense',
      'post-damage',
      'turn-end',
    ],
    forcedTimings: {
      pay_hp_cost: 'pre-damage',
      modify_damage: 'pre-damage',
      consume_counter:
        'post-damage; availability-precheck blocks the whole card before cost or damage when insufficient',
      summon_unit: 'post-damage',
    },
    missPolicy: {
      opponentPostEffects: 'skip-on-miss',
      selfPostEffects: 'apply-on-miss',
      preDamageEffects: 'already-applied-before-hit-resolution',
    },
    descriptionParity: {
      required: true,
      rule: 'text.summary must describe base damage/defense, cost-relevant sacrifice, target/scope, conditions, counters and every player-visible effect; prose alone never executes',
      rejectPatterns: [
        'effect-only-in-prose',
        'effect-not-mentioned-in-summary',
        'code-or-legacy-special-field',
      ],
    },
    counterPolicy: {
      id: 'stable ASCII identifier shared by every producer and consumer',
      label: 'Chinese player-facing name shared by every producer and consumer',
      availability:
        'each consume_counter is checked before the card resolves; any missing counter blocks the whole card',
      multiPrerequisite: 'use one distinct counterId and one consume_counter per prerequisite',
    },
    referencePolicy: {
      generatedSiblingCardIdsResolvable: false,
      grantCardTemplateScope:
        'grant_card and transform_card can only resolve an ID already present in the global canonical card template pool',
      generatedSiblingAlternative:
        'keep the generated finisher in the hand and gate it with one or more consume_counter effects',
      forbiddenAssumption:
        'do not use grant_card or transform_card to reference another card created in the same AI response',
    },
    specialMechanismPatterns: mechanismPatterns(),
    cardShape: exampleCard(),
    selfCheck: [
      'all card ids and effect ids are unique',
      'all effects use exact tool parameters from effectCapabilityContract',
      'all counter/timer/summon references have matching producers and consumers',
      'at least one card is playable at battle start',
      'no effect exists only in prose and no executable effect is omitted from text.summary',
      'special named cards do not inherit native mechanics; generated cards must encode their own atomic prerequisites',
    ],
  };
}

/**
 * Spreading `false` adds no key, so limits appear for numbers alone and choices for selects alone.
 * The default is compared with `undefined` because 0, false and an empty string are real defaults:
 * a number from 0 to 5 that starts at 0 gives `min: 0, max: 5, default: 0`.
 */
function describeParameter(field: EffectToolField) {
  return {
    key: field.key,
    type: field.type,
    ...(field.type === 'number' && { min: field.min, max: field.max }),
    ...(field.default !== undefined && { default: field.default }),
    ...(field.type === 'select' && { enum: field.options.map(([option]) => option) }),
  };
}

/**
 * These are sketches: an example effect shows its tool and parameters, while `exampleCard` shows
 * an effect in full. The tool names are not compared with the list of real tools here.
 */
function mechanismPatterns() {
  // The setups and the finisher share these objects, so ids and labels agree between producer and
  // consumer. The setups add `max: 1` to a copy. One play of a setup fills its counter to 1, which
  // is just what the finisher consumes.
  const first = { counterId: 'custom_setup_a', label: '准备A', amount: 1 };
  // It needs an id of its own. With the same id, playing one setup twice could stand in for the
  // second preparation.
  const second = { counterId: 'custom_setup_b', label: '准备B', amount: 1 };
  return [
    {
      id: 'builder-spender',
      purpose: 'a setup card builds a visible resource and a stronger card spends it',
      setupTools: ['adjust_counter'],
      payoffTools: ['consume_counter', 'modify_damage'],
    },
    {
      id: 'multi-counter-unlock',
      purpose: 'an ultimate requires several different preparations',
      rule: 'each setup card builds its own counter; the ultimate contains one consume_counter for every required counter',
      example: {
        setupA: { tool: 'adjust_counter', params: { ...first, max: 1 } },
        setupB: { tool: 'adjust_counter', params: { ...second, max: 1 } },
        finisher: [first, second].map((params) => ({ tool: 'consume_counter', params })),
      },
    },
    {
      id: 'temporary-buff-or-debuff',
      purpose: 'apply an observable timed modifier',
      tools: ['add_status', 'modify_status', 'remove_status'],
    },
    {
      id: 'delayed-effect',
      purpose: 'execute a resource, status or event effect after a delay',
      tools: ['schedule_effect', 'advance_timer', 'cancel_timer'],
    },
    {
      id: 'summon-lifecycle',
      purpose: 'create and later update, recall or destroy a real battlefield summon',
      tools: ['summon_unit', 'update_summon', 'recall_summon', 'destroy_summon'],
    },
  ];
}

/**
 * The summary and the numbers belong together: 30 damage is `power.attack`, two layers of “烟尘” are
 * `amount: 2`, and the cap of five is `max: 5`. Change them together, or the sample breaks the
 * very rule of matching descriptions that it illustrates.
 */
function exampleCard() {
  // `cardType` is not a usable value here but the permitted types joined by a bar, from which the
  // model shall choose one.
  return {
    schema: CARD_SCHEMA,
    id: 'stable_ascii_id',
    name: '中文牌名',
    family: 'custom-ai',
    locked: true,
    cardType: CARD_TYPES.join('|'),
    cost: { ap: 1, ce: { mode: 'flat', value: 12 } },
    tags: ['术式'],
    text: { summary: '造成30点单体普通伤害；命中后获得2层烟尘（上限5）。' },
    power: { attack: 30, defense: 0 },
    damage: { scope: 'solo', type: 'common', penetrationRatio: 0 },
    scaleWith: { cePool: 0, ceControl: 0.4, physicalPower: 0, techniquePower: 0.5 },
    effects: [
      {
        schema: ATOMIC_EFFECT_SCHEMA,
        id: 'gain_smoke',
        tool: 'adjust_counter',
        trigger: 'post-damage',
        target: 'self',
        when: [],
        params: { namespace: 'custom', counterId: 'smoke', label: '烟尘', amount: 2, max: 5 },
      },
    ],
    risk: 'medium',
  };
}
