// The common cards of `card-templates.json` as actions: the plain strikes, guards and supports of every hand.
import { keysOf, pickFields } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { buildCardTemplateRuntimeEffects, getStoredCardTemplates } from '../actions/card-templates.ts';
import type { ActionFields, DuelAction, FeatureCard, StoredCard, SummonSpec } from '../types.ts';

/** Built once a document, and shared. Of several templates of one action the first stands. */
export function buildDuelCardTemplateHandActions(): readonly DuelAction[] {
  // `buildAll` is a constant declared further down, so this function may be called only after the
  // module has loaded.
  return buildAll(getStoredCardTemplates());
}

/** Nothing for a template that is not to be dealt. */
export function buildDuelCardTemplateHandAction(card: StoredCard): DuelAction | undefined {
  const { actionId } = card;
  // Only an explicit `false` keeps a card out of the hand; a template that doesn't mention the
  // flag is dealt.
  if (!actionId || card.playableInHandBeta === false || card.futureTemplate || isForcedOutput(card))
    return undefined;
  const name = card.name || actionId;
  // Later spreads win, so the order is a ranking: defaults first, then what the template says,
  // then the computed numbers and rules. A template with an `apCost` of 2 thus replaces the
  // default 1.
  return {
    id: actionId,
    actionId,
    cardId: card.cardId || `card_${actionId}`,
    label: name,
    name,
    description: card.effectSummary || card.summary || '',
    type: 'card_template_runtime',
    ...PLAIN_CARD,
    ...pickSaid(card),
    ...pickFields(card, TAKEN_AS_WRITTEN),
    ...readNumbers(card),
    ...readRules(card),
  };
}

/**
 * Duplicates are removed after building, so a template that is not dealt can't take the id away
 * from a later one that is.
 */
const buildAll = oncePerRecord((cards: readonly StoredCard[]) =>
  cards
    .flatMap((card) => buildDuelCardTemplateHandAction(card) ?? [])
    .filter(({ id }, place, all) => all.findIndex((other) => other.id === id) === place),
);

function isForcedOutput({ actionId, cardId, name }: StoredCard): boolean {
  // Any one of the three marks is enough, so a template with another id but this name is still
  // held back.
  return actionId === 'forced_output' || cardId === 'card_forced_output' || name === '强制输出';
}

/** What holds where a template is silent. An empty text and a 0 say nothing. */
const PLAIN_CARD = {
  cardType: 'technique',
  status: 'CANDIDATE',
  rarity: 'common',
  risk: 'medium',
  contexts: ['normal'],
  tags: [],
  specialHandTags: [],
  effectSummary: '',

  requirements: {},
  requiredTraits: [],
  forbiddenTraits: [],
  exclusiveToCharacters: [],
  exclusiveToVariants: [],
  exclusiveToArchetypes: [],
  forbiddenArchetypes: [],
  requiresCe: false,
  requiresInnateTechnique: false,
  requiresDomainAccess: false,

  apCost: 1,
  baseCePoolScale: 0,
  baseCeControlScale: 0,
  basePhysicalScale: 0,
  baseDomainLoadDelta: 0,
  durationRounds: 0,
  hitRateModifier: 0,
  disableCeControlDamageCorrection: false,
  blockToIncomingScale: false,
  damageType: 'none',
  scalingProfile: 'card_template_runtime',
  accuracyProfile: 'none',

  weight: 1,
  guaranteedPerTurn: false,
  exclusiveHandSelection: false,
  handSource: '',
  selectionLockReason: '',
  karveltCounterFor: '',
} satisfies ActionFields;

function pickSaid(card: StoredCard): ActionFields {
  // The test is for truthiness. An `apCost` of 0 leaves the default 1 in place, but an empty list
  // counts as said and replaces `['normal']` in `contexts`.
  return pickFields(
    card,
    keysOf(PLAIN_CARD).filter((field) => card[field]),
  );
}

/**
 * These fields have no default in `PLAIN_CARD`. The action is put together from named fields, so a
 * new template field must be listed here, given a default there or handled by a reader; otherwise
 * it doesn't reach the action.
 */
const TAKEN_AS_WRITTEN = [
  ...[
    'evasionAllowed',
    'consumeOutgoingScaleOnDamage',
    'specialHandCeControlDamageScale',
    'retainedPermanent',
  ],
  ...['mechanismSpec', 'resourceSpec', 'specialMechanism', 'specialMechanismSpec'],
  ...['drisquaneCost', 'contractTicketCost', 'contractTicketGain', 'blackBirdSpec', 'projectionSorcery'],
  ...['bloodResource', 'bloodCeCostRatio', 'bloodHpCostRatio', 'bloodCeCostReduction'],
  ...['bloodCeToBaseDamageScale', 'bloodHpToBaseDamageScale', 'bloodOriginalBaseDamageScale'],
  ...['bloodHpCostContributesDamage', 'starRagePelldryxUnit'],
  ...['starRageEffect', 'starRageMassCost', 'starRageMassGain', 'starRageConsumeAllMass'],
  ...['starRageSummonMassCost', 'starRageRecallMassCost', 'starRageRecallMassGain'],
  ...['starRageOutgoingScale', 'starRageIncomingScale', 'starRageIncomingReductionCap'],
  ...['starRageDamageReductionCap', 'starRageBlackHoleBaseDamagePerMass'],
  ...['starRageBlackHoleBlockIgnorePerMass', 'starRageBlackHoleBlockIgnoreOffset'],
  ...['starRageBlackHoleSelfHpCostBaseRatio', 'starRageBlackHoleSelfHpCostPerMassRatio'],
  ...['starRageBlackHoleSelfHpCostOffsetRatio', 'starRageCePoolDamageScale', 'starRageCePoolMaxMultiplier'],
  ...['starRageMartialDamageScale', 'starRageMartialMaxMultiplier'],
] as const;

/** What it prints and what it does are one record. */
function readNumbers(card: StoredCard): ActionFields & Pick<DuelAction, 'effect'> {
  const { effect } = card;
  // `??` lets a written 0 stand: a `cost.ce` of 0 beats a `ceCost` of 5. The same holds below,
  // where an `effect.damage` of 0 beats a `damage` of 12.
  const ce = card.cost?.ce ?? card.ceCost ?? 0;
  const damage = effect?.damage ?? card.damage ?? 0;
  const block = effect?.block ?? card.block ?? 0;
  const domainLoadDelta = effect?.domainLoadDelta ?? card.domainLoadDelta ?? card.baseDomainLoadDelta ?? 0;
  // The three resolved numbers come last, so the effect record carries them even when the template
  // wrote them only at its top level.
  const effects = { ...buildCardTemplateRuntimeEffects(card), ...effect, damage, block, domainLoadDelta };
  // `effect` and `effects` are the same object, so a change through one shows in the other, and in
  // every hand that shares the card. The ignored share of block is held between 0 and 0.9, so 1.2
  // becomes 0.9.
  return {
    cost: { ...card.cost, ce },
    ceCost: ce,
    damage,
    block,
    blockIgnoreRatio: clamp(card.blockIgnoreRatio ?? 0, 0, 0.9),
    effect: effects,
    effects,
  };
}

/**
 * Counted in string units from the start: of a script of 3000 the last 600 are dropped, wherever
 * that cut falls.
 */
const SCRIPT_LIMIT = 2400;

function readRules(card: StoredCard): ActionFields {
  const { requirements, mechanismScript, specialMechanismScript } = card;
  const summonSpec = readSummon(card.summon);
  // A requirement holds if it is set on the card or inside `requirements`. An empty `特殊手札` list is
  // kept, and only a missing one falls back to `specialHandTags`. Summon and scripts are left out
  // entirely when there are none, so no key with an undefined value appears.
  return {
    特殊手札: card.特殊手札 ?? card.specialHandTags ?? [],
    requiresCursedTool: Boolean(card.requiresCursedTool || requirements?.requiresCursedTool),
    requiresZeroCe: Boolean(card.requiresZeroCe || requirements?.requiresZeroCe),
    ...readFreePick(card),
    ...(summonSpec && { summonSpec }),
    ...(mechanismScript && { mechanismScript: mechanismScript.slice(0, SCRIPT_LIMIT) }),
    ...(specialMechanismScript && { specialMechanismScript: specialMechanismScript.slice(0, SCRIPT_LIMIT) }),
  };
}

/** Each of three flags says that the card uses up no pick. */
export function readFreePick(card: FeatureCard): ActionFields {
  const isFree = Boolean(
    card.ignoreHandSelectionLimit || card.ignoreSelectionLimit || card.doesNotCountTowardSelectionLimit,
  );
  // Both names get the same answer, so code that reads either agrees. They are written as `false`
  // too, not left out.
  return { ignoreHandSelectionLimit: isFree, doesNotCountTowardSelectionLimit: isFree };
}

/** Of a card that only names its unit; a battle card brings the unit's numbers too. */
export function readSummon(summon: StoredCard['summon']): SummonSpec | undefined {
  // Without a unit id there is nothing to call, and the undefined result makes `readRules` leave
  // out `summonSpec`.
  if (!summon?.unitId) return undefined;
  const { unitId, name, lane, maintenance } = summon;
  // Name and lane each fill two fields, or neither when empty. Upkeep is reduced to a yes or no: 1
  // if the template makes it mandatory while a tagged unit stands, otherwise 0.
  return {
    unitCardId: unitId,
    ...(name && { unitName: name, zoneLabel: name }),
    ...(lane && { placement: lane, summonLane: lane }),
    control: 'player_controlled',
    maintenanceCeCost: maintenance?.mandatoryWhileAnyUnitTag ? 1 : 0,
  };
}
