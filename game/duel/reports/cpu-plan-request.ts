// What the game server is told when it is to choose for the CPU: both fighters in a few numbers, and each card that
// the CPU could play in a few more.
import { clamp, roundTo } from '../../base/numbers.ts';
import { getActionLabel } from '../actions/words.ts';
import type { Standing } from '../cpu/strategy.ts';
import { normalizeRate } from '../damage/hit-rates.ts';
import { hasDuelTrueDomainAccess } from '../domain-access.ts';
import { getDuelActionAvailability } from '../gates/availability.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { getCpuActionType, opensDomain } from '../hand/worth/roles.ts';
import { getActionId, getDuelActionEntry } from '../hand-card.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { CpuDifficulty, DuelAction, DuelBattle, DuelResource, DuelSide, HandCard } from '../types.ts';

/**
 * The answer comes back as a list of action ids, which selectRepliedCards matches against the same
 * cards, so candidate ids must be formed as they are there.
 */
export interface CpuPlanRequest {
  difficulty: CpuDifficulty;
  maxSelections: number;
  actor: FighterSummary & { side: DuelSide };
  opponent: FighterSummary;
  /** A turn. */
  round: number;
  /**
   * Cards that cannot be played now are listed as well, marked as unavailable and with the reason.
   */
  candidates: CandidateSummary[];
}

/**
 * Standing brings HP, cursed energy and the state of the domain; only the combat power is added,
 * as a number and not as its label.
 */
export interface FighterSummary extends Standing {
  combatPower: number;
}

export interface CandidateSummary extends CandidateNumbers, CandidateRoles {
  id: string;
  label: string;
  type: string;
  text: string;
  ceCost: number;
  apCost: number;
  available: boolean;
  reason: string;
  risk: string;
}

/** As printed, with the lesser effects counted in. */
type CandidateNumbers = Record<'damage' | 'block' | 'healing' | 'hitRate', number>;
/**
 * The roles do not exclude one another. A card whose text says 领域展开 counts as domain, domainExpand
 * and functional at once.
 */
type CandidateRoles = Record<
  'domain' | 'domainExpand' | 'tenShadows' | 'karveltBlimmerath' | 'functional' | 'summon' | 'resource',
  boolean
>;

/**
 * None of these patterns has the global flag, so test keeps no position between cards. Whatever
 * matches the expansion words below also matches these; keep it so when adding a name to either.
 */
const DOMAIN_WORDS = /domain|领域|展开|瑟拉顿|凯维斯坦|维斯特哈/i;
const EXPANSION_WORDS = /domain_expand|领域展开|瑟拉顿|凯维斯坦|维斯特哈/i;
const SHADOW_WORDS = /ten_shadows|zud|十影|布丽默拉|式神|维斯特哈/i;
/**
 * The bracket accepts both written forms of the first character. The phrase ends in 召唤, so it
 * marks the card as a summon too.
 */
const TAMED_GENERAL_WORDS = /karvelt_subdued_blimmerath|已调伏布丽默拉|[协協]同召唤/i;
const SUPPORT_WORDS = /support|resource|defense|counter|summon|领域|防御|护卫|回复|治疗|反转|适应|调伏|式神/i;
const SUMMON_WORDS = /summon|召唤|式神|布丽默拉/i;
const RESOURCE_WORDS = /resource|咒力|补充|恢复|蓄力/i;

/**
 * A difficulty that is left out is taken from the battle. The candidates keep their given order,
 * and none is dropped.
 */
export function buildCpuPlanRequest(
  candidates: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  difficulty = battle.cpuDifficulty,
): CpuPlanRequest {
  return {
    difficulty,
    maxSelections: currentHandRules().maxSelections,
    actor: { ...summarizeFighter(actor), side: actor.side },
    opponent: summarizeFighter(opponent),
    round: getDuelActionTurnNumber(battle),
    candidates: candidates.map((card) => summarizeRemoteDuelCpuCandidate(card, actor, opponent, battle)),
  };
}

/**
 * Active means that the domain stands now; access means that the character's profile allows a true
 * one, whether or not it is open.
 */
function summarizeFighter({
  hp,
  maxHp,
  ce,
  maxCe,
  domain,
  characterCardProfile,
}: DuelResource): FighterSummary {
  return {
    hp,
    maxHp,
    ce,
    maxCe,
    domainActive: domain.active,
    domainAccess: hasDuelTrueDomainAccess(characterCardProfile),
    combatPower: characterCardProfile.combatPowerUnit.value,
  };
}

function summarizeRemoteDuelCpuCandidate(
  card: HandCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): CandidateSummary {
  const action = getDuelActionEntry(card);
  // The cost sent is the one the availability check worked out for this actor, not the one printed
  // on the card.
  const { available, reason, costCe } = getDuelActionAvailability(action, actor, opponent, battle);
  const type = getCpuActionType(card);
  const text = getRemoteDuelCpuCandidateText(card);
  // Only the text that is sent is cut; the roles are judged on the whole of it, so a word beyond
  // the 520th character still counts. An AP cost of 0 stands, and 1 is assumed only where none is
  // given.
  return {
    id: getActionId(card),
    label: (card.label || getActionLabel(action)).slice(0, 80),
    type,
    text: text.slice(0, 520),
    ceCost: Math.max(0, costCe),
    apCost: Math.max(0, action.cost?.ap ?? action.apCost ?? 1),
    available,
    reason: reason.slice(0, 120),
    ...summarizeNumbers(action),
    risk: action.risk ?? 'medium',
    ...summarizeRoles(action, type, text),
  };
}

function getRemoteDuelCpuCandidateText(card: HandCard): string {
  const action = getDuelActionEntry(card);
  const names = [card.label, card.name, action.label, action.name, action.description];
  const kind = [
    action.cardType,
    action.type,
    action.sourceTechniqueFamily,
    action.techniqueName,
    action.mechanicId,
  ];
  // Each of these may be a list or absent: flat opens the lists, and the filter below drops the
  // gaps. Repeated words do no harm, since the patterns only ask whether a word occurs.
  const tags = [card.tags, action.tags, action.specialHandTags, action.特殊手札].flat();
  return [...names, ...kind, ...tags].filter(Boolean).join(' ');
}

function summarizeNumbers(action: DuelAction): CandidateNumbers {
  const { effect = {}, effects = {} } = action;
  // The first source that is given wins, even if it is 0. Damage 40 with 10 to stability, 20 to
  // cursed energy and 4 of domain pressure makes 40 + 8.5 + 7 + 2 = 57.5.
  const damage =
    (effect.damage ?? action.damage ?? effects.damage ?? 0) +
    0.85 * (effect.stabilityDamage ?? action.baseStabilityDamage ?? 0) +
    0.35 * (effect.ceDamage ?? action.baseCeDamage ?? 0) +
    0.5 * (effect.domainPressure ?? action.baseDomainPressure ?? 0);
  const block = (effect.block ?? action.block ?? effects.block ?? 0) + 0.7 * (action.baseShield ?? 0);
  // Unlike above, a base of 0 falls through to the effects. Restoring 30 HP and 50 cursed energy
  // counts as 30 + 9 = 39.
  const healing = (action.baseHpRestore || effects.healing || 0) + 0.18 * (action.baseCeRestore ?? 0);
  // The floor applies to the finished sum, so a negative part first lowers the others.
  const amount = (value: number) => roundTo(Math.max(0, value), 3);
  return {
    damage: amount(damage),
    block: amount(block),
    healing: amount(healing),
    hitRate: clamp(normalizeRate(action.baseHitRate, 0.75), 0.05, 1),
  };
}

/**
 * A role is given by the action's own data or by a word, so a card without the structured fields
 * can still be recognised by its text.
 */
function summarizeRoles(action: DuelAction, type: string, text: string): CandidateRoles {
  const { id, cardId, effects, summonSpec, resourceSpec, maintenanceSpec } = action;
  const typed = `${type} ${text}`;
  return {
    domain: Boolean(effects?.activateDomain) || DOMAIN_WORDS.test(typed),
    domainExpand: opensDomain(action) || EXPANSION_WORDS.test(typed),
    tenShadows: SHADOW_WORDS.test(text),
    karveltBlimmerath:
      id === 'karvelt_subdued_blimmerath_summon' ||
      cardId === 'card_karvelt_subdued_blimmerath_summon' ||
      TAMED_GENERAL_WORDS.test(text),
    functional: Boolean(summonSpec || resourceSpec || maintenanceSpec) || SUPPORT_WORDS.test(typed),
    summon: Boolean(summonSpec) || SUMMON_WORDS.test(typed),
    resource: Boolean(resourceSpec) || RESOURCE_WORDS.test(typed),
  };
}
