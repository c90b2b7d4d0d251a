// The stocks of single techniques as a card spends and gains them. Their names and limits are those of the counters.

import { ownEntry } from '../../../base/json.ts';
import { COUNTER_DEFINITIONS } from '../../counters/definitions.ts';
import { type CounterAddress, DISASTER_COUNTERS, TACTICAL_COUNTERS } from '../../counters/stock-kinds.ts';
import type { DuelAction } from '../../types.ts';
import type { PreviewLine } from './preview-lines.ts';
import { formatPlainNumber } from './preview-text.ts';

/** The prefix of the fields on the action, and the counter behind each kind. */
const FAMILIES = ['disasterResource', 'tacticalResource'] as const;
const resourceFamilies: Record<(typeof FAMILIES)[number], Readonly<Record<string, CounterAddress>>> = {
  disasterResource: DISASTER_COUNTERS,
  tacticalResource: TACTICAL_COUNTERS,
};

export function describeTechniqueResources(action: DuelAction): PreviewLine[] {
  return FAMILIES.flatMap((family) => {
    const counters = resourceFamilies[family];
    const kind = action[`${family}Kind`] ?? '';
    const definition = COUNTER_DEFINITIONS[ownEntry(counters, kind)?.join(':') ?? ''];
    if (!definition) return [];
    const amount = (suffix: 'Cost' | 'Gain'): number => Math.max(0, action[`${family}${suffix}`] ?? 0);
    const cost = amount('Cost');
    const gain = amount('Gain');
    const timing = action.resourceGainTiming === 'onHit' ? '命中后获得' : '发动时获得';
    const { label } = definition;
    return [
      ['resource', cost > 0 ? `消耗：${label} ${formatPlainNumber(cost)}。` : ''],
      ['resource', gain > 0 ? `${timing}：${label} +${formatPlainNumber(gain)}。` : ''],
      ['resource', `${label}上限：${formatPlainNumber(definition.max)}。`],
    ] satisfies PreviewLine[];
  });
}
