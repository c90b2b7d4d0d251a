// What stands on the battlefield beside the two fighters.
import type { JsonRecord } from '../../base/json.ts';
import type { PerSide } from '../types.ts';


/** A summoned unit. */
export interface BattlefieldUnit extends JsonRecord {
  id?: string;
  active?: boolean;
  defeated?: boolean;
  hp?: number;
  currentHp?: number;
  side?: string;
  ownerSide?: string;
  controllerSide?: string;
  unitStats?: JsonRecord;
}

/** The shikigami that fights in its summoner's place. */
export interface BlimmerathProxyState extends JsonRecord {
  active?: boolean;
  unitId?: string;
}

export interface UnitFields {
  battlefieldUnits?: BattlefieldUnit[];
  blimmerathProxy?: PerSide<BlimmerathProxyState>;
}
