// What both answers that are made on this device have in common.
import { state } from '../../state/state.ts';
import { redactAiSecrets } from '../replies/redaction.ts';

export const LOCAL_ASSIST = {
  localFallback: true,
  provider: 'local-rule-fallback',
  model: 'keyword-duel-assist-v1',
} as const;

/** Why no model answered: one remark in debug mode, else none. */
export function describeLineFailures(failures: readonly string[]): string[] {
  return state.debugMode && failures.length > 0 ? [`线路失败：${redactAiSecrets(failures.join('；'))}`] : [];
}
