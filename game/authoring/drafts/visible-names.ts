// The names that an effect shows in a duel. A card's summary has to speak of each of them.
import { recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { NAMING_TOOLS } from '../character/effect-check.ts';
import type { EffectToolId } from '../character/tools.ts';
import { text } from '../character/values.ts';

const LABELLED_TOOLS: readonly EffectToolId[] = [
  ...NAMING_TOOLS,
  'add_status',
  'emit_battle_event',
  'schedule_effect',
];

/** Empty for an effect that shows none. */
export function visibleNameOf(effect: unknown): string {
  const { tool, params } = recordOf(effect);
  if (tool === 'summon_unit') return text(recordOf(params).name, 80);
  return memberOf(LABELLED_TOOLS, tool) ? text(recordOf(params).label, 80) : '';
}
