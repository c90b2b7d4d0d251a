// Who lays layers of a counter, and so decides on whom they lie.
import { readNumber } from '../../base/numbers.ts';
import type { ToolCall } from './graph.ts';

export const laysLayers = ({ tool, params }: Pick<ToolCall, 'tool' | 'params'>): boolean =>
  (tool === 'adjust_counter' && readNumber(params.amount ?? 1) > 0) ||
  (tool === 'set_counter' && readNumber(params.value ?? 1) > 0);
