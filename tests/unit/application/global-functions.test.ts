// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { publishGlobalFunctions } from '../../../client/application/global-functions.ts';

it('lends its functions to scripts that know nothing but their names, and is quiet where they ask for it', async () => {
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  publishGlobalFunctions();
  // Looks the function up on globalThis at each call, as a classic script would that knows only
  // its name.
  const call = (name: string, ...given: unknown[]) => Reflect.get(globalThis, name)(...given);
  expect(call('buildStrengthSnapshot')).toBeNull();
  const [first, third] = [900, 400].map((value, place) => ({
    value,
    visibleGrade: ['grade1', 'grade3'][place],
  }));
  // The plain share would be 900 / 1300, about 0.69, so the estimate is not a mere ratio of the
  // two values.
  expect(call('estimateWinRateByCombatUnit', first, third)).toBeCloseTo(0.9);
  expect(call('isPointsCompetitionDrawCycleActive')).toBe(false);
  expect(await call('ensureCompetitionDraftCycleStarted')).toMatchObject({ ok: true, skipped: true });
  expect(await call('preparePointsCompetitionDraw', { drawId: 'a' })).toMatchObject({
    reason: 'not-points-competition',
  });
  const refusal = { ok: false, message: '请先使用比赛卡登录。' };
  // The refusal is returned either way; the option only silences the dialog. The quiet call comes
  // first, so that the count of one at the end belongs to the second.
  expect(await call('storeCurrentWheelResultToCompetitionCard', { alert: false })).toEqual(refusal);
  expect(alert).not.toHaveBeenCalled();
  expect(await call('storeCurrentWheelResultToCompetitionCard')).toEqual(refusal);
  expect(alert).toHaveBeenCalledOnce();
});
