// The angel's technique puts out other techniques. Its light strikes curses, incarnations and cursed objects
// harder, and suppresses whoever relies on a technique; its wings carry badly once an opponent has closed in.
import { roundStored } from '../../base/numbers.ts';
import { isAngelTechniqueAction } from '../actions/family-kinds.ts';
import { scaleRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { hasNoDomainDeclarationText } from '../domain-declaration.ts';
import { isDuelCurseTarget } from '../field/curses.ts';
import { getDuelBattlefieldUnitsForSide } from '../field/units.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import type { DuelBattle, DuelCharacterProfile, DuelResource, DuelStatusEffect } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import {
  addHitRate,
  addOpponentStatus,
  addRemark,
  addToNumber,
  copyForPatch,
  isNamed,
  type PatchedCard,
} from './patching.ts';
import { about, given, when } from './situation.ts';

/**
 * Tested against a card's id, actionId and label. A match alone changes nothing yet; the patch
 * also asks what kind of opponent stands there.
 */
const EXTINGUISHING =
  /jacobs_ladder|tormiden_ladder|angel_purifying|angel_barrier|雅各布天梯|托米登天梯|术式剥离|術式剥離|净化照射|结界破坏|結界破壞/i;
const WING_RETREAT = /angel_wing_retreat|天使之翼撤离/;
/**
 * Serves both the target's own name and tags and the texts of his profile. The optional parts let
 * "cursed object", "curse_object" and "cursedobject" all match.
 */
const IMPURE = /受肉|incarnat|咒物|呪物|cursed?[ _-]?object|咒灵|呪霊|摩沃恩|morvane/i;
const OF_A_TECHNIQUE = /technique|術式|术式|domain|領域|领域/i;

/**
 * One shared object that is laid on each suppressed opponent, hence Readonly. It lasts one round,
 * with factors of 0.78 for technique weight and 1.12 for domain load.
 */
const SUPPRESSED: Readonly<DuelStatusEffect> = {
  id: 'angelTargetSuppressed',
  label: '术式消灭压制',
  rounds: 1,
  value: 1,
  techniqueWeightScale: 0.78,
  domainLoadScale: 1.12,
};

/**
 * One of these with a value above 0 is enough to count as hard pressed; the values are not added
 * up.
 */
const CLOSE_QUARTERS_STATUS_IDS = [
  'closeQuartersLocked',
  'trackedByZeroCe',
  'chainBound',
  'delayedByGrapple',
  'hardClosePressure',
  'meleePressure',
  'forcedCloseRange',
  'zeroCePursuit',
];

/**
 * Patches only the angel's cards and weighs them for the CPU. What the patch does depends on three
 * separate questions: whether the card extinguishes, whether the opponent is vulnerable, and
 * whether he relies on a technique. Both halves ask isAngelVulnerableTarget, so the CPU judges a
 * target by the same rule that strengthens the card.
 */
export const extinguishment = {
  patch(action, actor, opponent, battle) {
    if (!isAngelTechniqueAction(action)) return action;
    const { id, actionId, label } = action;
    const extinguishes = isNamed(EXTINGUISHING, id, actionId, label);
    const vulnerable = isAngelVulnerableTarget(opponent, battle);
    const techniqueTarget = isAngelTechniqueTarget(opponent);
    const card = copyForPatch(action);
    // Written on every angel card, also when nothing is enhanced, so the findings can be read from
    // the card later. An extinguishing card against an opponent who is not vulnerable has enhanced
    // false.
    card.angelRuntime = { active: true, vulnerable, techniqueTarget, enhanced: extinguishes && vulnerable };
    if (card.angelRuntime.enhanced) purify(card);
    // Independent of the line above: an opponent with a technique is suppressed even when he is
    // not vulnerable and the card's numbers stay as they are.
    if (extinguishes && techniqueTarget) addOpponentStatus(card, SUPPRESSED);
    if (isNamed(WING_RETREAT, id, label) && isActorUnderHardClosePressure(actor)) clipWings(card);
    return card;
  },

  merit: given(
    ({ action, opponent, battle }) =>
      isAngelTechniqueAction(action) && { isVulnerable: isAngelVulnerableTarget(opponent, battle) },
    [
      when(({ isVulnerable }) => isVulnerable, 2.8),
      when(({ isVulnerable }) => !isVulnerable, about('angel_tormiden_ladder', -1.4)),
      when(
        ({ isThreatened }) => isThreatened,
        about(['angel_barrier_break', 'angel_technique_extinguishment', 'angel_tormiden_ladder'], 3.4),
      ),
      when(
        ({ opponent, battle }) => getDuelBattlefieldUnitsForSide(battle, opponent.side).length > 0,
        about(['angel_tormiden_ladder', 'angel_purifying_ray'], 1.6),
      ),
      when(({ hp }) => hp < 0.44, about('angel_wing_retreat', 2.2)),
    ],
  ),
} satisfies TechniqueFamily;

export function isActorUnderHardClosePressure(actor: DuelResource): boolean {
  // A status that is present with a value of 0 does not count.
  return CLOSE_QUARTERS_STATUS_IDS.some((id) => getDuelStatusEffectValue(actor, id) > 0);
}

/** Whoever has called a unit is vulnerable through it. */
export function isAngelVulnerableTarget(target: DuelResource, battle: DuelBattle): boolean {
  // Any one of the four is enough. A fighter with no impure trait at all becomes vulnerable as
  // soon as a unit of his side is on the battlefield, and stops being so when the last one is
  // gone.
  return (
    isDuelCurseTarget(target) ||
    isImpure(target.characterCardProfile) ||
    isNamed(IMPURE, target.name, ...target.specialHandTags, ...target.特殊手札) ||
    getDuelBattlefieldUnitsForSide(battle, target.side).length > 0
  );
}

function isAngelTechniqueTarget({ characterCardProfile, statusEffects }: DuelResource): boolean {
  // The profile is asked first, then the statuses. A status whose id or label speaks of a
  // technique or a domain is enough, even for a fighter whose profile has neither.
  return (
    hasTechnique(characterCardProfile) ||
    statusEffects.some(({ id, label }) => isNamed(OF_A_TECHNIQUE, id, label))
  );
}

function purify(card: PatchedCard): void {
  // Two of the three changes are of different kinds: damage is multiplied, so 100 becomes 116,
  // while the domain pressure below gets a flat 12 even if the card had none.
  scaleRuntimeActionEffectNumber(card, 'damage', 1.16);
  addHitRate(card, 0.08);
  addToNumber(card, 'domainPressure', 12);
}

function clipWings(card: PatchedCard): void {
  scaleRuntimeActionEffectNumber(card, 'block', 0.58);
  // Changed only when there is a bonus, so a card without one does not get a computed value: 0.2
  // becomes 0.11.
  if (card.effects.evasionBonus) card.effects.evasionBonus = roundStored(card.effects.evasionBonus * 0.55, 4);
  addRemark(card, '（被强近身压制时撤离收益下降。）');
}

/**
 * Wrapped by oncePerFighter, so the answer should rest on the fighter's profile alone. Whatever
 * changes during a battle, such as units or current tags, is asked in isAngelVulnerableTarget
 * instead.
 */
const isImpure = oncePerFighter((fighter: DuelCharacterProfile) => {
  const { id, name, displayName, officialGrade, powerTier, techniqueText, externalResource, notes } = fighter;
  const { domainProfile, specialHandTags, innateTraits, traits, loadout, battleFlags } = fighter;
  const { isCurse, isIncarnated, isCursedObject, isCurseSpirit } = battleFlags;
  // The flags may stand on the fighter himself or among his battleFlags. Any of them settles the
  // matter before a text is searched.
  if (fighter.isCurse || fighter.isIncarnated || isCurse || isIncarnated || isCursedObject || isCurseSpirit)
    return true;
  const texts = [id, name, displayName, officialGrade, powerTier, techniqueText, externalResource, notes];
  return isNamed(IMPURE, ...texts, domainProfile, ...specialHandTags, ...innateTraits, ...traits, ...loadout);
});

/** Where a fighter has no technique or no domain, his texts say so instead of being empty. */
const hasTechnique = oncePerFighter(
  ({ hasInnateTechnique, battleFlags, techniqueText, domainProfile }: DuelCharacterProfile) =>
    Boolean(hasInnateTechnique || battleFlags.hasInnateTechnique) ||
    !['', '无', '未记录'].includes(techniqueText.trim()) ||
    (domainProfile !== '' && !hasNoDomainDeclarationText(domainProfile)),
);
