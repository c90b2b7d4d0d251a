// How far apart the grades stand when two fighters are set against each other.
import type { VisibleGradeKey } from '../base/visible-grades.ts';

/** `value` measures how far two fighters are apart, `category` whether they stand in one class. 准一级 has neither. */
const GRADES: Readonly<Partial<Record<VisibleGradeKey, { value: number; category: number }>>> = {
  support: { value: 0, category: 0 },
  grade4: { value: 1, category: 1 },
  grade3: { value: 2, category: 2 },
  grade2: { value: 3, category: 3 },
  grade1: { value: 4, category: 4 },
  semiSpecialGrade1: { value: 4.5, category: 4 },
  specialGradeLow: { value: 5.25, category: 4.75 },
  specialGrade: { value: 6, category: 5 },
  specialGradeHigh: { value: 6.75, category: 5.5 },
};

export function getWinRateGradeValue(grade: string | undefined): number {
  return gradeOf(grade)?.value ?? Number.NaN;
}

export function getWinRateGradeCategory(grade: string | undefined): number {
  return gradeOf(grade)?.category ?? Number.NaN;
}

function gradeOf(grade: string | undefined): { value: number; category: number } | undefined {
  return Object.entries(GRADES).find(([key]) => key === grade)?.[1];
}
