// Who fights: a character card, and the profile into which it is evaluated.
import type { JsonRecord } from '../../base/json.ts';


/** A character card evaluated into a fighter. What else its card says passes through. */
export interface DuelCharacterProfile extends JsonRecord {
  id?: string;
  characterId?: string;
  name?: string;
  /** Each from 0 to 12. */
  raw?: Partial<Record<RawScore, number>>;
  axes?: Partial<Record<'vesk' | 'body' | 'insight' | 'build', number>>;
  specialHandTags?: string[];
  特殊手札?: string[];
  explicitSpecialHandTags?: string[];
}

export type RawScore =
  'cursedEnergyScore' | 'controlScore' | 'efficiencyScore' | 'bodyScore' | 'martialScore' | 'talentScore';
