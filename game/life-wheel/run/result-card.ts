// What is said about a result while it is shown.
import { lifeWheelPorts } from '../ports.ts';

export interface ResultDetails {
  label?: string;
  note?: string;
  /** Of a multiple draw: what came up so far, and which draw this is. */
  accumulatedTexts?: readonly string[];
  currentStep?: number;
  totalSteps?: number;
}

/** Shows the result on the wheel and in words. */
export function showResult(
  text: string,
  selectedIndexes: readonly number[],
  details: ResultDetails = {},
): void {
  const { label, accumulatedTexts = [], currentStep = 0, totalSteps = 0 } = details;
  const drawsToCome = totalSteps - currentStep;
  lifeWheelPorts.page.showResultCard({
    heading: totalSteps ? `第 ${currentStep}/${totalSteps} 次结果` : label || '抽取结果',
    text,
    note: details.note || (drawsToCome > 0 ? '已记录本次结果，继续抽取下一次。' : '已记录，自动进入下一步。'),
    drawnTexts: accumulatedTexts,
    drawsToCome,
    selectedIndexes,
    speech: totalSteps && text.trim() ? `第${currentStep}次，${text}` : text,
  });
}
