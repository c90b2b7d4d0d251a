/*
 * Exercises the three facade objects that put the duel's domain functions behind one namespace
 * each. Their functions fall back on state.duelBattle when the caller passes no battle, so these
 * tests set and clear that shared field themselves. The rest covers loose arguments and the
 * replacing of an export through bind, which has to be undone afterwards.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { duelDomainProfile } from '../../../../game/duel/facades/domain-profile.ts';
import { duelDomainResponse } from '../../../../game/duel/facades/domain-response.ts';
import { duelRuleSubphase } from '../../../../game/duel/facades/rule-subphase.ts';
import { state } from '../../../../game/state/state.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { HUMAN, JUDGE } from './opening.ts';

beforeEach(() => {
  loadShippedDuel();
  // The running battle lives in module state and would otherwise carry over from one test to the
  // next.
  state.duelBattle = null;
});

test('the three namespaces have all that they ask for', () => {
  const facades = [duelDomainProfile, duelDomainResponse, duelRuleSubphase];
  // The counts are pinned, so adding or removing an export of a facade means changing them here
  // too.
  expect(facades.map((facade) => facade.expectedExports.length)).toEqual([9, 6, 31]);
  expect(facades.flatMap((facade) => facade.missingDependencies())).toEqual([]);
});

test('a caller who names no battle means the running one, and gets null while none runs', () => {
  const battle = shippedBattle(JUDGE, HUMAN);
  const { p1, p2 } = battle.resourceState;
  const evidence = { id: 'present_evidence', effects: { evidencePressureDelta: 3 } };
  p1.domain.active = true;
  // The battle exists but is not the running one yet, so both calls answer null instead of
  // throwing.
  expect(duelDomainProfile.applyDuelDomainProfileOnActivation(p1, p2)).toBeNull();
  expect(duelRuleSubphase.applyDuelTrialAction(evidence, p1, p2)).toBeNull();

  state.duelBattle = battle;
  expect(duelDomainProfile.applyDuelDomainProfileOnActivation(p1, p2)?.domainName).toBe('佩利索');
  // The activation above started a trial, so a jackpot action finds no jackpot to act on.
  expect(duelRuleSubphase.applyDuelJackpotAction(evidence, p1, p2)).toBeNull();
  duelRuleSubphase.applyDuelTrialAction(evidence, p1, p2);
  expect(duelRuleSubphase.resolveDuelTrialVerdict(evidence, p1, p2)?.trial.verdictKey).toBe('light');

  battle.cpuAction = { id: 'domain_expand' };
  const { isDuelOpponentDomainThreat } = duelDomainResponse;
  // Leaving the battle out means the running one, where the right side has announced its domain.
  // An explicit null means no battle, so the announcement goes unseen and the answer is false.
  expect([isDuelOpponentDomainThreat(p2, p1), isDuelOpponentDomainThreat(p2, p1, null)]).toEqual([
    true,
    false,
  ]);
});

test('what is missing or loosely written gets an answer', () => {
  expect(duelDomainProfile.getDuelDomainBarrierModifiers().sureHitScale).toBe(0.82);
  expect(duelDomainResponse.getDuelDomainResponseProfile().responseTier).toBe('none');
  // The side has no domain field at all, and no battle runs; the answer must be false rather than
  // an error.
  expect(duelDomainResponse.isDuelOpponentDomainThreat({ side: 'left' })).toBe(false);
  // Flags may be an object as well as a list. Only the entries that are true count, so noDomain:
  // false takes nothing away.
  expect(duelDomainResponse.hasDuelDomainCounterAccess({ flags: { topDomain: true, noDomain: false } })).toBe(
    true,
  );
  const { getDuelTrialEndReasonLabel: label } = duelRuleSubphase;
  // A known reason gets its label, while a key without one comes back as it was given.
  expect([label(''), label('domainMeltdown'), label('domainOwnerDefeated')]).toEqual([
    '未结束 / 持续中',
    '领域熔断',
    'domainOwnerDefeated',
  ]);
});

test('a bound list of answers keeps the known ones, and changes only what `get` says', () => {
  // Registered before anything is bound, so the own implementations return even when an
  // expectation fails.
  onTestFinished(() => void duelDomainResponse.useOwnedImplementations());
  const bound = (ids: unknown) =>
    duelDomainResponse.bind('DUEL_DOMAIN_RESPONSE_ACTION_IDS', ids).get('DUEL_DOMAIN_RESPONSE_ACTION_IDS');
  // A value that is no list is passed over in favour of the facade's own set; from a list, unknown
  // ids such as dance are dropped.
  expect(bound(7)).toEqual(duelDomainResponse.DUEL_DOMAIN_RESPONSE_ACTION_IDS);
  expect(bound(['dance', 'domain_clash'])).toEqual(new Set(['domain_clash']));
  // Binding does not touch the property itself, which still has its six ids.
  expect(duelDomainResponse.DUEL_DOMAIN_RESPONSE_ACTION_IDS.size).toBe(6);
});
