/*
 * Opens domains on whole battles and checks what they leave behind: hit points, energy, stability,
 * load, statuses, log entries and sub-phases. Battles come either from shipped fighters or from a
 * bare script handed to the left side. Each test then goes through openDomain, or through the
 * round code that leads to the same activation, and reads the result from the battle, which is
 * changed in place. The log runs newest first and the opening is written after its effect, so
 * right after an opening entry 0 is the opening and entry 1 is the effect.
 */
import { beforeEach, expect, test } from 'vitest';
import { readCounter } from '../../../../game/duel/counters/state.ts';
import { getDuelDomainProfileForCharacter } from '../../../../game/duel/domains/profiles.ts';
import { isDomainScriptNoCardLocked } from '../../../../game/duel/field/hands.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../../../../game/duel/resources/log.ts';
import { updateDuelDomainLoad } from '../../../../game/duel/round/domain-load.ts';
import { applyDuelRoundResourceRegen } from '../../../../game/duel/round/upkeep.ts';
import { findStatus } from '../../../../game/duel/statuses.ts';
import type { DomainScript, DuelBattle } from '../../../../game/duel/types.ts';
import { idsOf, newBattle, newFighter } from '../battle.ts';
import { withScenario } from '../scenario.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { GAMBLER, HUMAN, handOf, JUDGE, marksOf, movesOf, openDomain, play, titlesOf } from './opening.ts';

const KETROW = 'ketrow_ambrel_corlandis';
const PHOLBRI = 'pholbri_velin_domain';

// Needed in addition to the hook: `owners` and the test.each table built from it are worked out
// while the tests are being collected, before any beforeEach has run.
loadShippedDuel();
beforeEach(loadShippedDuel);

const owners = fighterIds().filter((id) => getDuelDomainProfileForCharacter(fighter(id)));

/**
 * Only the left side carries the script, so whatever it does to an opponent is read from p2.
 */
function withScript(domainScript: DomainScript): DuelBattle {
  return newBattle({ left: newFighter('left', { customDuel: true, domainScript }) });
}

test.each(owners)('the domain of %s lands on who only endures, and on nobody who answers it', (id) => {
  // Builds a fresh battle for every answer, so the outcomes can be compared without one opening
  // influencing the next.
  const meet = (answer: string) => {
    const battle = shippedBattle(id, HUMAN);
    const { p1, p2 } = battle.resourceState;
    const before = [p2.hp, p2.ce, p2.stability];
    // Here the opponent's standing domain does the blocking, so it is set directly on the
    // resources; the text is still passed on as the answer's id.
    if (answer === 'own domain') p2.domain.active = true;
    const opened = openDomain(battle, { id: answer });
    // The result has to survive a JSON round trip: a NaN would come back as null and a Set as an
    // empty object. If nothing had opened, JSON.parse would throw on undefined.
    expect(JSON.parse(JSON.stringify(opened))).toEqual(opened);
    expect(battle.resourceLog.map(({ detail }) => detail).join()).not.toMatch(/undefined|NaN/);
    // This one mark is not counted as harm, so a trial that was answered can leave it and still
    // pass as unharmed.
    const marks = marksOf(p2).filter((mark) => mark !== 'trialRulePressure');
    const isUnharmed = marks.length === 0 && [p2.hp, p2.ce, p2.stability].join() === before.join();
    return {
      opened,
      load: p1.domain.load,
      isUnharmed,
      subPhase: battle.domainSubPhase?.trialStatus ?? battle.domainSubPhase?.type,
    };
  };

  // The baseline for the comparisons below: this answer does not weaken the domain, so its load is
  // the full one.
  const endured = meet('domain_survival_guard');
  expect(endured.opened?.weakened).toBe(false);
  // The lookup gives undefined for every other owner, which demands that their domains start no
  // sub-phase.
  expect(endured.subPhase).toBe({ [JUDGE]: 'full', [GAMBLER]: 'jackpot' }[id]);
  // An opposing domain cancels the effect but not the price: the load equals that of the
  // undisturbed opening.
  expect(meet('own domain')).toMatchObject({
    opened: { specialEffectBlockType: 'opponent_domain_active' },
    load: endured.load,
    isUnharmed: true,
    subPhase: undefined,
  });
  // The slice relies on the order of the set. domain_survival_guard must stay outside the first
  // five, because its load could never be less than the baseline it provides itself.
  for (const answer of [...DUEL_DOMAIN_RESPONSE_ACTION_IDS].slice(0, 5)) {
    const met = meet(answer);
    // An answered trial still begins, but as a weakened one; an answered jackpot does not begin at
    // all.
    expect(met).toMatchObject({
      opened: { specialEffectBlockType: 'domain_response', responseActionId: answer },
      isUnharmed: true,
      subPhase: id === JUDGE ? 'weakened' : undefined,
    });
    expect(met.load).toBeLessThan(endured.load);
  }
});

// Columns are owner, answer, load gained, stability lost and marks on the owner. The first two
// rows show the share a clash leaves: 0.32 of 18 is 5.76, expected as 5.8, and 0.32 of 0.04 is
// 0.0128.
test.each([
  [KETROW, 'strike', 18, 0.04, []],
  [KETROW, 'domain_clash', 5.8, 0.0128, []],
  ['ysquell_dalvreth_frostrend', 'strike', 16.6, 0.066, ['incompleteDomainInstability']],
  ['ysquell_dalvreth_frostrend', 'domain_clash', 4.2, 0.0169, ['incompleteDomainInstability']],
  [GAMBLER, 'simple_domain_guard', 2.9, 0.0119, ['jackpotCycleCandidate']],
])('%s, met by %s, pays load %f and stability %f', (id, answer, load, stability, marks) => {
  const battle = shippedBattle(id, HUMAN);
  const { p1 } = battle.resourceState;
  // Taken from the owner, not the opponent: this is the stability that opening costs the one who
  // opens.
  const before = p1.stability;
  openDomain(battle, { id: answer });
  expect([p1.domain.load, marksOf(p1)]).toEqual([load, marks]);
  expect(before - p1.stability).toBeCloseTo(stability, 4);
});

test('a domain opens once a turn, and does nothing when it is overloaded already', () => {
  const battle = shippedBattle(KETROW, HUMAN);
  const { domain } = battle.resourceState.p1;
  // A load equal to the threshold already counts as overloaded; it need not be above it.
  domain.load = domain.threshold;
  // openDomain has just set the domain active, yet the result reports it as inactive, and its
  // effect is blocked.
  expect(openDomain(battle)?.specialEffectBlockType).toBe('actor_domain_inactive');
  expect(openDomain(battle)).toBeUndefined();
  // Only the first of the two openings added its 18; the refused one in the same round added
  // nothing.
  expect(domain.load).toBe(domain.threshold + 18);
  battle.round += 1;
  expect(openDomain(battle)).toBeDefined();
  // The keys are made of side, round and profile id. Raising the round makes a new key, which is
  // why the third call opens again.
  expect(battle.domainProfileActivations).toEqual(['left:1:ketrow_serathune', 'left:2:ketrow_serathune']);
});

test("a round's domain event opens the domain with all that it does", () => {
  const battle = shippedBattle(JUDGE, HUMAN);
  const { p1, p2 } = battle.resourceState;
  // No openDomain here: the event flag alone has to lead from the load update to the activation
  // and its trial.
  updateDuelDomainLoad(p1, p2, { battle, domainEvent: true });
  expect(battle.domainSubPhase).toMatchObject({ type: 'trial', owner: 'left' });
});

test('瑟拉顿 takes the hand of the next turn, and tells only the player whom it locks', () => {
  const battle = shippedBattle(HUMAN, KETROW, { round: 3 });
  // A card is dealt by hand so that the empty hand below proves that something was taken.
  battle.handState.left.cards = [{ id: 'strike', label: '打击' }];
  openDomain(battle, undefined, 'right');
  expect(handOf(battle, 'left')).toEqual([]);
  expect(battle.actionUiMessage).toBe('由于本回合被瑟拉顿效果命中，无法行动，请直接点击锁定。');
  expect(marksOf(battle.resourceState.p1)).toEqual(['domainScriptNoCard', 'domainActionSuppression']);
  // Copies with another round are asked, and the battle itself stays in round 3. Opened in round
  // 3, the lock holds for round 4 and is over in round 5, although the hand is emptied at once.
  expect([3, 4, 5].map((round) => isDomainScriptNoCardLocked({ ...battle, round }, 'left'))).toEqual([
    false,
    true,
    false,
  ]);

  // The same domain the other way round: the left side opens it, the right side is locked, and no
  // message appears.
  const other = shippedBattle(KETROW, HUMAN);
  openDomain(other);
  expect(other.actionUiMessage).toBe('');
});

test('奥什维 strikes now, and again at the end of the next round', () => {
  const battle = shippedBattle(PHOLBRI, HUMAN, { round: 5 });
  const { p2 } = battle.resourceState;
  const { stability } = p2;
  openDomain(battle);
  const afterOpening = p2.hp;
  // The base of 24 is the amount before the target's own reductions; targetHpDamage is what was
  // really lost, so only that one is compared with the hit points.
  expect(battle.resourceLog[1]?.delta).toMatchObject({ targetHpDamageBase: 24, pendingTargetHpDamage: 14 });
  expect(battle.resourceLog[1]?.delta.targetHpDamage).toBeCloseTo(p2.maxHp - afterOpening, 1);
  expect(afterOpening).toBeLessThan(p2.maxHp);
  expect(stability - p2.stability).toBeCloseTo(0.1, 4);

  // The round goes up first and upkeep follows, so upkeep settles the round just finished. Opened
  // in round 5, the first call runs at 6 and changes nothing; the second runs at 7 and the waiting
  // damage lands.
  const endRound = () => {
    battle.round += 1;
    applyDuelRoundResourceRegen(p2, battle);
    return p2.hp;
  };
  expect(endRound()).toBe(afterOpening);
  expect(endRound()).toBeLessThan(afterOpening);
  // The waiting damage must be removed once it has landed, or later upkeeps could apply it again.
  expect(marksOf(p2)).toEqual([]);
});

test('damage that is waiting keeps its round and takes the larger amount', () => {
  const battle = withScript({ effects: { nextRoundDamage: 5 } });
  openDomain(battle);
  battle.round = 1;
  // The script is swapped on the fighter between the openings, and the second opening has to read
  // the new one. The amounts 5 and 9 do not add up to 14: one status remains, with 9.
  battle.left.domainScript = { effects: { nextRoundDamage: 9 } };
  openDomain(battle);
  expect(findStatus(battle.resourceState.p2, 'domainScriptPendingDamage')).toMatchObject({
    value: 9,
    triggerRound: 2,
  });
});

test('坦布雷 starts its count and nails the coffin; what nobody knows does nothing', () => {
  const pox = shippedBattle('smallpox_deity_velin', HUMAN);
  openDomain(pox);
  const { p2 } = pox.resourceState;
  // The opening only starts the count at 1 and sets the lock; no hit points are lost yet.
  expect([readCounter(pox, 'left', 'disaster', 'poxCountdown'), marksOf(p2), p2.hp]).toEqual([
    1,
    ['smallpoxCoffinLocked'],
    p2.maxHp,
  ]);

  // A domain whose effect is not known still opens at full strength, and the log says so in a
  // separate entry.
  const unknown = shippedBattle('zethrin_tessavine', HUMAN);
  expect(openDomain(unknown)).toMatchObject({
    weakened: false,
    specialEffectEffective: false,
    specialEffectBlockType: 'unrevealed',
  });
  expect(titlesOf(unknown)).toEqual(['无名光庭展开', '无名光庭效果未公开']);
});

test('a closed domain sometimes does not find a body without cursed energy', () => {
  // The seeds are fixed texts, so as long as the draws come from the seed the count is the same on
  // every run. The bounds below allow 9 to 44 escapes in 200.
  const escapes = Array.from({ length: 200 }, (_, seed) => {
    const battle = shippedBattle(PHOLBRI, 'gorvash_dalvreth_tresholt', { seed: `seed ${seed}` });
    openDomain(battle);
    const { hp, maxHp } = battle.resourceState.p2;
    // Checked for each seed: the target is untouched exactly when the log names the escape, so
    // neither can happen without the other.
    expect(hp === maxHp).toBe(titlesOf(battle).includes('零咒力之躯'));
    return hp === maxHp;
  }).filter(Boolean);
  expect(escapes.length).toBeGreaterThan(8);
  expect(escapes.length).toBeLessThan(45);
});

test('a boss that has adapted takes less, and its scenario hears of the hit', () => {
  const hits: [string, number][] = [];
  withScenario({
    // The scale applies to the immediate and the waiting damage alike: 40 becomes 18 and 10
    // becomes 4.5.
    scaleDamage: () => ({ scale: 0.45, reason: 'adapted', phenomenonLabel: '斩击' }),
    noteDomainHit: (_battle, action, damage) => void hits.push([action.id, damage]),
  });
  const battle = withScript({
    id: 'garden',
    effectSummary: '落叶。',
    effects: { damage: 40, nextRoundDamage: 10 },
  });
  openDomain(battle);
  // The empty object lets a missing entry fail in the expectations below instead of throwing here.
  const { detail, delta } = battle.resourceLog[1] ?? {};
  expect(detail).toBe('落叶。 布丽默拉已经适应斩击，本轮与后续伤害降至原本的45%。');
  expect(delta).toMatchObject({ targetHpDamageBase: 18, pendingTargetHpDamage: 4.5 });
  // The scenario is told the damage really dealt, not the base of 18, and gets the script's id as
  // the action.
  expect(hits).toEqual([['garden', delta?.targetHpDamage]]);
});

// The scripts are JSON text because a literal could not say the same: 1e999 parses to Infinity,
// and "__proto__" becomes an ordinary own key. Without usable damage the base is 10, a fallback of
// 7 replaces that, and a written 0 stays 0. The text "12.6" is read as a number and rounded to 13,
// words count as 0, and amounts stop at 999 in either direction, while damage does not go below 0.
test.each([
  ['{}', { targetHpDamageBase: 10 }],
  [
    '{"effects":{"initializePoxCountdown":true,"poxCountdownValue":1e9},"fallback":{"damage":7}}',
    { targetHpDamageBase: 7 },
  ],
  ['{"effects":{"placeholderDamage":0}}', { targetHpDamageBase: 0 }],
  ['{"effects":{"forceTrialHands":true,"placeholderDamage":50}}', { targetHpDamageBase: 0 }],
  ['{"effects":{"damage":"12.6","opponentCeDamage":"很多"}}', { targetHpDamageBase: 13, targetCeDamage: 0 }],
  [
    '{"effects":{"damage":1e9,"nextRoundDamage":1e999,"blockIgnoreRatio":1e9}}',
    { targetHpDamageBase: 999, pendingTargetHpDamage: 999 },
  ],
  [
    '{"effects":{"damage":-50,"opponentCeDamage":1e9,"opponentStabilityDelta":-1500}}',
    { targetHpDamageBase: 0, targetStabilityDelta: -999 },
  ],
  [
    '{"resourceRules":{"domainLoadBase":"x","stabilityPressure":-1e9},"effects":{"win":true,"damage":{"valueOf":1}}}',
    { targetHpDamageBase: 10 },
  ],
  [
    '{"id":{"toString":1},"domainName":[],"effectTags":"rule_trial","effects":7,"fallback":[],"__proto__":{"x":1}}',
    { targetHpDamageBase: 10 },
  ],
  [
    '{"scriptType":"rule_trial_execution","resourceRules":{"domainLoadBase":1e999},"effectTags":[null,{}]}',
    { targetHpDamageBase: 10 },
  ],
])('the script %s stays within bounds', (written, delta) => {
  const battle = withScript(JSON.parse(written));
  openDomain(battle);
  expect(battle.resourceLog[1]?.delta).toMatchObject(delta);
  expect(readCounter(battle, 'left', 'disaster', 'poxCountdown')).toBeLessThanOrEqual(3);
  // Each value is divided by its upper limit, so one range check serves them all. Written this way
  // it also fails on NaN, for which both comparisons are false.
  for (const { hp, ce, stability, domain } of [battle.resourceState.p1, battle.resourceState.p2])
    for (const share of [hp / 100, ce / 100, stability / 0.5, domain.load / 999])
      expect(share >= 0 && share <= 1).toBe(true);
});

test('a domain without rules offers its moves to its owner while it stands', () => {
  const battle = shippedBattle(PHOLBRI, HUMAN);
  openDomain(battle);
  // Moves belong to the side whose domain stands; the opponent gets an empty list, not an error.
  expect([idsOf(movesOf(battle, 'left')), movesOf(battle, 'right')]).toEqual([['shikigami_surge'], []]);
  expect(play(battle, 'left', 'shikigami_surge')).toEqual({
    domainActionId: 'shikigami_surge',
    domainProfileId: 'pholbri_horizon_of_captivating_oshvelline',
  });
  expect(titlesOf(battle)[0]).toBe('奥什维手法');
  // The offer follows the domain's state at the moment of asking, so closing the domain is enough
  // to withdraw it.
  battle.resourceState.p1.domain.active = false;
  expect(movesOf(battle, 'left')).toEqual([]);
});
