// The four kinds of field in which a tool takes its parameters, and the words in which the tables write them.
import type { AtomicTrigger } from '../../../duel/atomic-effects/tools.ts';

interface Field {
  /** Its name in an effect's `params`. */
  key: string;
  label: string;
}

export interface SelectField extends Field {
  type: 'select';
  options: readonly (readonly [value: string, label: string])[];
  /** Without one, the author must choose. */
  default?: string;
}

export interface NumberField extends Field {
  type: 'number';
  default: number;
  min: number;
  max: number;
  step: number;
}

export interface TextField extends Field {
  type: 'text';
  default: string;
}

export interface CheckboxField extends Field {
  type: 'checkbox';
  default: boolean;
}

export type EffectToolField = SelectField | NumberField | TextField | CheckboxField;

/** A tool as the tables write it; its name is the duel's. */
export interface ToolRow {
  help: string;
  /** The only timing that the editor offers for it. */
  timing?: AtomicTrigger;
  fields: readonly EffectToolField[];
}

export function select(
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  preset?: string,
): SelectField {
  return { key, label, type: 'select', options: Object.entries(labels), ...(preset && { default: preset }) };
}

export function number(
  key: string,
  label: string,
  preset: number,
  [min, max]: readonly [min: number, max: number],
  step = 1,
): NumberField {
  return { key, label, type: 'number', default: preset, min, max, step };
}

export function line(key: string, label: string, preset = ''): TextField {
  return { key, label, type: 'text', default: preset };
}

export function checkbox(key: string, label: string, preset = false): CheckboxField {
  return { key, label, type: 'checkbox', default: preset };
}
