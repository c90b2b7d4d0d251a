// The options that a reviewed node offers, grouped by the wheel they stand on, and the codes by which people
// talk about them.
import { normalizeOptionText } from '../life-wheel/story/option-effects.ts';
import { getWheel } from '../life-wheel/wheel-data.ts';
import { state } from '../state/state.ts';
import type { FlowReviewRef, ReviewOption } from './references.ts';

export interface ReviewOptionGroup {
  label: string;
  /** The wheel the options come from, unless they are the node's own. */
  wheelId?: number | string | undefined;
  options: readonly ReviewOption[];
  why?: string | undefined;
}

export function getFlowReviewOptionGroups(ref: FlowReviewRef): ReviewOptionGroup[] {
  if (ref.wheelSelection?.length)
    return ref.wheelSelection.flatMap(({ when, wheelId, why }) => {
      const wheel = getWheel(wheelId);
      if (!wheel) return [];
      const label = `${when || 'candidate'} -> ${formatReviewWheelId(wheelId)} ${wheel.title}`;
      return [{ label, wheelId, options: wheel.items, why }];
    });
  if (ref.options?.length) return [{ label: '虚拟选择项', wheelId: ref.wheelId, options: ref.options }];

  const choice = state.flow?.customNodes?.find(({ id }) => id === ref.customNodeId);
  if (choice?.options?.length) return [{ label: choice.title || '自定义选择项', options: choice.options }];

  const wheel = getWheel(ref.contentWheelId ?? ref.wheelId);
  if (!wheel?.items?.length) return [];
  const label = `${formatReviewWheelId(wheel.dbId)} ${wheel.title}`;
  return [{ label, wheelId: wheel.dbId, options: wheel.items }];
}

/** What the wheel page calls the option. */
export function getReviewOptionText(ref: FlowReviewRef, option: ReviewOption): string {
  return normalizeOptionText(ref, option.text);
}

/** W005 for the wheel 5; nothing for what has no number above 0. */
export function formatReviewWheelId(wheelId: unknown): string {
  const number = Number(/\d+/.exec(String(wheelId ?? ''))?.[0] ?? 0);
  return number > 0 ? `W${String(number).padStart(3, '0')}` : '';
}

/** W011-O3 for the third option of the wheel 11. */
export function formatReviewOptionCode(wheelId: unknown, index: number): string {
  return `${formatReviewWheelId(wheelId) || '选项'}-O${index + 1}`;
}
