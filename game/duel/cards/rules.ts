// The templates behind the card faces.
import { listOf } from '../../base/json.ts';
import { getDuelCardTemplateRules } from '../rule-documents.ts';

/** As the document holds them, in its order. */
export function getDuelCardTemplates(): readonly unknown[] {
  return listOf(getDuelCardTemplateRules().cards);
}
