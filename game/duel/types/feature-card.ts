// A technique's card in its looser form: its numbers stand in a record of stats, and it names its own family.
import type { CardRisk } from '../battle-cards/types.ts';
import type { ActionCost, CardEffect, DuelEffects, StoredCard } from '../types.ts';

export interface FeatureCard extends Omit<StoredCard, 'domainName'>, FeatureNumbers {
  cardName?: string;
  shortEffect?: string;
  effectDraft?: string;
  longEffect?: string;
  unitName?: string;
  techniqueFamily?: string;
  techniqueId?: string;
  /** The domain inside which it is played. */
  domainName?: string | string[];

  /** What it is for: "resource", "support", "finisher" ... */
  cardIntent?: string;
  mechanicSubtype?: string;
  futureCardType?: string;
  mechanicTags?: string[];
  soulRelated?: boolean;
  summonRelated?: boolean;
  antiDomainRelated?: boolean;

  /** The first of the two holds, and its numbers hold over the card's own. */
  balancedRuntimeStats?: FeatureStats;
  originalCandidateRuntimeStats?: FeatureStats;

  riskTags?: CardRisk[];
  powerHint?: string;
  suggestedRarity?: string;
}

interface FeatureNumbers {
  /** What it takes of the target's stability, and of its cursed energy. */
  controlValue?: number;
  soulDamage?: number;
}

export interface FeatureStats
  extends FeatureNumbers,
    Pick<
      StoredCard,
      | 'damage'
      | 'block'
      | 'healing'
      | 'baseHealing'
      | 'domainLoadDelta'
      | 'domainPressure'
      | 'baseDomainPressure'
      | 'ceCost'
      | 'apCost'
      | 'durationRounds'
      | 'hitRateModifier'
      | 'accuracyProfile'
      | 'evasionAllowed'
      | 'baseCePoolScale'
      | 'baseCeControlScale'
      | 'basePhysicalScale'
    > {
  cost?: ActionCost;
  effect?: CardEffect;
  proposedEffectFields?: DuelEffects;
}
