// The controls of the card's form, by the names of its fields.
import type {
  HandCardField,
  HandCardFields,
  HandCardForm,
} from '../../../game/authoring/hand-card/card-form.ts';
import { keysOf, readKey, recordFor } from '../../../game/base/json.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup } from '../../page/markup.ts';

/**
 * Ties the field names of a hand card to the inputs on the page, through one table that reading,
 * writing and finding a control all share. Reading gives raw strings, with an empty one for a
 * control that is absent, and adds the pending effect chain from the state, which has no input of
 * its own. Checking the values is left to the caller.
 */
export function readHandCardControls(): HandCardForm {
  return {
    fields: recordFor(keysOf(CONTROLS), (field) => els[CONTROLS[field]]?.value ?? ''),
    effects: state.pendingCustomDuelEffectTools ?? [],
  };
}

/**
 * Fields left out keep what the control holds, while an empty string does clear it. The effect
 * chain is not written here.
 */
export function writeHandCardControls(fields: Partial<HandCardFields>): void {
  for (const field of keysOf(CONTROLS)) {
    const control = els[CONTROLS[field]];
    if (control) control.value = fields[field] ?? control.value;
  }
}

/** Nothing for a refusal that concerns the card as a whole. */
export function findHandCardControl(path: string) {
  const field = readKey(CONTROLS, path);
  return field && els[CONTROLS[field]];
}

export function options(choices: readonly (readonly [value: string, label: string])[]): Markup {
  return html`${choices.map(([value, label]) => html`<option value="${value}">${label}</option>`)}`;
}

/**
 * The satisfies clause makes the compiler demand an entry for each field of the card and an
 * element name that els knows.
 */
const CONTROLS = {
  name: 'duelCustomHandName',
  type: 'duelCustomHandType',
  risk: 'duelCustomHandRisk',
  apCost: 'duelCustomHandApCost',
  ceCost: 'duelCustomHandCeCost',
  damage: 'duelCustomHandDamage',
  block: 'duelCustomHandBlock',
  stability: 'duelCustomHandStability',
  domainLoad: 'duelCustomHandDomainLoad',
  summary: 'duelCustomHandSummary',
  effectText: 'duelCustomEffectNaturalText',
  tags: 'duelCustomHandTags',
  scope: 'duelCustomHandScope',
  damageType: 'duelCustomHandDamageType',
  penetration: 'duelCustomHandPenetration',
  cePool: 'duelCustomHandScaleCePool',
  ceControl: 'duelCustomHandScaleControl',
  physicalPower: 'duelCustomHandScalePhysical',
  techniquePower: 'duelCustomHandScaleTechnique',
} as const satisfies Record<HandCardField, keyof typeof els>;
