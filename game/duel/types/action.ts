// A card as it is played.
import type { JsonRecord } from '../../base/json.ts';


/**
 * A card as it is played. Cards are data with an open vocabulary: the fields that many rules read are typed,
 * the others pass through and are read with care. Whoever changes an action changes a copy.
 */
export interface DuelAction extends JsonRecord {
  id?: string;
  actionId?: string;
  cardId?: string;
  label?: string;
  name?: string;
  type?: string;
  cardType?: string;
  tags?: string[];
  specialHandTags?: string[];
  effects?: JsonRecord;
  effect?: JsonRecord;
  cost?: JsonRecord;
  damage?: number;
  block?: number;
  ceCost?: number;
  domainLoadDelta?: number;
  blockIgnoreRatio?: number;
  hitRateModifier?: number;
}
