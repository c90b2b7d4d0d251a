// The form in which authors sketch a wheel game of their own, and the sketch as JSON.
import { clamp } from '../../../game/base/numbers.ts';
import {
  buildCreatorTemplatePreview,
  type CreatorTemplateParams,
} from '../../../game/review/creator-template.ts';
import { els } from '../../page/elements.ts';

export function renderCreatorTemplatePreview(): void {
  if (!els.templatePreview) return;
  const preview = buildCreatorTemplatePreview(getCreatorTemplateParams());
  els.templatePreview.textContent = JSON.stringify(preview, null, 2);
}

function getCreatorTemplateParams(): CreatorTemplateParams {
  const isOn = (field: { value: string } | undefined): boolean => field?.value !== 'no';
  return {
    templateName: els.templateName?.value.trim() || '未命名模板',
    baseAttributeCount: getClampedInputNumber(els.templateAttributeCount, 1, 12, 6),
    gradeCount: getClampedInputNumber(els.templateGradeCount, 2, 12, 7),
    majorEventCount: getClampedInputNumber(els.templateEventCount, 0, 12, 4),
    deathRate: getClampedInputNumber(els.templateDeathRate, 0, 95, 20),
    factionMode: isOn(els.templateFactionMode),
    hiddenWeight: isOn(els.templateHiddenWeightMode),
    finalEvaluation: isOn(els.templateFinalEvaluation),
  };
}

/** An empty field reads 0; the fallback is for a field that is missing or holds no number. */
function getClampedInputNumber(
  input: { value: string } | undefined,
  min: number,
  max: number,
  fallback: number,
): number {
  const value = Number(input?.value);
  return Number.isFinite(value) ? Math.round(clamp(value, min, max)) : fallback;
}
