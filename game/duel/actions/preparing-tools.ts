// Four tools of the workbench act while a card is prepared, which asks neither their moment nor their condition, and
// hardly their target. Here is what such an effect may still do without turning against its author's words.
import type { AtomicToolId } from '../atomic-effects/tools.ts';
import type { AtomicEffect } from '../types.ts';

const PREPARING_TOOLS: ReadonlySet<string> = new Set<AtomicToolId>([
  'modify_scale',
  'modify_weight',
  'adjust_action_resource',
  'unlock_card_pool',
]);

/** Nothing for all other tools, and where it would hit the wrong one. */
export function aimPreparingEffect(effect: AtomicEffect): AtomicEffect | undefined {
  const { tool, trigger, target, params } = effect;
  if (!PREPARING_TOOLS.has(tool) || trigger === 'on-miss') return undefined;
  if (target === 'self') return effect;
  const canAim = tool === 'modify_scale' ? params.stage === 'ceRegen' : tool !== 'unlock_card_pool';
  return canAim ? { ...effect, target: 'opponent' } : undefined;
}
