// The stocks of single techniques as a card spends and gains them. Their names and limits are those of the counters.

import { ownEntry } from '../../../base/json.ts';
import { COUNTER_DEFINITIONS } from '../../counters/definitions.ts';
import type { DuelAction } from '../../types.ts';
import type { PreviewLine } from './preview-lines.ts';
import { formatPlainNumber } from './preview-text.ts';

/** The prefix of the fields on the action, and the counter behind each kind. */
const FAMILIES = ['disasterResource', 'tacticalResource'] as const;
const resourceFamilies: Readonly<Record<(typeof FAMILIES)[number], Readonly<Record<string, string>>>> = {
  disasterResource: {
    flameHeat: 'disaster:flameHeat',
    curseSeeds: 'disaster:curseSeeds',
    seaLayers: 'disaster:seaLayers',
    poxCountdown: 'disaster:poxCountdown',
  },
  tacticalResource: {
    ratioWeakpoint: 'tactical_resource:ratioWeakpoint',
    throatStrain: 'tactical_resource:throatStrain',
    boogieTempo: 'tactical_resource:boogieTempo',
    constructionMaterial: 'tactical_resource:constructionMaterial',
    nailMarks: 'tactical_resource:nailMarks',
    iceLayers: 'tactical_resource:iceLayers',
    skyFold: 'tactical_resource:skyFold',
    graniteCharge: 'tactical_resource:graniteCharge',
    cursedObjectSediment: 'tactical_resource:cursedObjectSediment',
    bombrixCoreCharge: 'tactical_resource:bombrixCoreCharge',
    ysmeerManifestSustain: 'ysmeer_manifestation:sustain',
    miracleStockpile: 'miracles:stockpile',
  },
};

export function describeTechniqueResources(action: DuelAction): PreviewLine[] {
  return FAMILIES.flatMap((family) => {
    const counters = resourceFamilies[family];
    const kind = action[`${family}Kind`] ?? '';
    const definition = COUNTER_DEFINITIONS[ownEntry(counters, kind) ?? ''];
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
