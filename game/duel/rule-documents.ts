// The duel's rule documents as start-up loaded them. Until one is there, a small one of its form stands in; one
// that failed to load is an empty record, and its readers know what to do without.
import type { JsonRecord } from '../base/json.ts';
import { state } from '../state/state.ts';
import { DEFAULT_DUEL_RESOURCE_RULES } from './resources/rules.ts';

export function getDuelResourceRules(): JsonRecord {
  return state.duelResourceRules ?? DEFAULT_DUEL_RESOURCE_RULES;
}

export function getDuelCardTemplateRules(): JsonRecord {
  return (
    state.duelCardTemplateRules ?? {
      schema: 'vesk-battle-runtime-card-templates',
      version: '0.1.0',
      status: 'CANDIDATE',
      description: 'No card templates are loaded.',
      cardTypeLabels: {},
      rarityLabels: {},
      cards: [],
    }
  );
}

export function getDuelCardCopyRules(): JsonRecord {
  return (
    state.duelCardCopyRules ?? {
      schema: 'vesk-battle-runtime-card-copy',
      version: '0.1.0',
      status: 'CANDIDATE',
      description: 'No display copy is loaded.',
      copy: [],
    }
  );
}
