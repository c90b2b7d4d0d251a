// A stored record is worth more than one of its fields, so a field that does not fit is replaced where it can be.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { type FieldShapes, record, type Shape } from '../../base/shape.ts';

/**
 * The record with a spare in place of each field that does not fit; an optional one is simply left out. Nothing
 * where a field without a spare is damaged. Fields that the shapes do not name travel along.
 */
export function mend<Fields>(
  written: unknown,
  shapes: FieldShapes<Fields>,
  spares: Partial<Fields> = {},
): Fields | undefined {
  if (!isRecord(written)) return undefined;
  const mended: JsonRecord = { ...written };
  for (const [name, fits] of Object.entries<Shape<unknown>>(shapes))
    if (!fits(mended[name])) delete mended[name];
  const whole = { ...spares, ...mended };
  return record<Fields>(shapes)(whole) ? whole : undefined;
}
