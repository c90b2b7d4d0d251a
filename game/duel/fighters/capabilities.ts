// What a fighter can do at all. Several records have a say in it, one after the other.
import { type JsonRecord, keysOf } from '../../base/json.ts';
import { ZERO_CE_CAPABILITIES } from '../../character/constitutions.ts';
import type { Capabilities } from '../types.ts';

const USUAL_CAPABILITIES: Readonly<Capabilities> = {
  hasCe: true,
  ceLimited: false,
  hasInnateTechnique: false,
  hasDomainAccess: false,
  isZeroCe: false,
  isCurse: false,
  isIncarnated: false,
  usesCursedTools: false,
};

export const CAPABILITIES = keysOf(USUAL_CAPABILITIES);

/** Only true and false count. */
export function readCapabilities(written: Readonly<JsonRecord>): Partial<Capabilities> {
  const capabilities: Partial<Capabilities> = {};
  for (const name of CAPABILITIES) if (typeof written[name] === 'boolean') capabilities[name] = written[name];
  return capabilities;
}

/** The later patch wins, and having no cursed energy wins over them all. */
export function settleCapabilities(...patches: (Partial<Capabilities> | undefined)[]): Capabilities {
  const capabilities = { ...USUAL_CAPABILITIES };
  for (const patch of patches)
    for (const name of CAPABILITIES) capabilities[name] = patch?.[name] ?? capabilities[name];
  return capabilities.isZeroCe ? { ...capabilities, ...ZERO_CE_CAPABILITIES } : capabilities;
}
