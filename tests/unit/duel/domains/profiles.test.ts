/*
 * Checks how a domain is described and who has one, before any opening takes place. Written
 * fields, names and tags are normalised into a barrier profile; from that come the scales for hit,
 * pressure, attack and load, and the share that an answer leaves of a domain. The same reading of
 * a fighter's words decides whether it has a domain and which answers it may give. The last test
 * holds these separate readings against each other for the whole roster.
 */
import { beforeEach, expect, test } from 'vitest';
import { hasDuelTrueDomainAccess } from '../../../../game/duel/domain-access.ts';
import { normalizeDuelDomainBarrierProfile } from '../../../../game/duel/domains/barrier.ts';
import {
  getDuelDomainBarrierModifiers,
  getDuelDomainBarrierSummary,
} from '../../../../game/duel/domains/barrier-modifiers.ts';
import { getDuelDomainProfiles } from '../../../../game/duel/domains/documents.ts';
import {
  applyDuelDomainBarrierModifiers,
  getDuelDomainProfileForCharacter,
} from '../../../../game/duel/domains/profiles.ts';
import {
  describeResponses,
  getDuelDomainProfileResponseImpact,
  getDuelDomainResponseProfile,
} from '../../../../game/duel/domains/responses.ts';
import { buildDuelCharacterCardProfile } from '../../../../game/duel/fighters/card-profile.ts';
import { inferDuelTrialSubjectType } from '../../../../game/duel/sub-phases/accused.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle } from '../battle.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { HUMAN } from './opening.ts';

beforeEach(loadShippedDuel);

function shippedDomain(name: string) {
  const domain = getDuelDomainProfiles().profiles.find(({ domainName }) => domainName === name);
  // Throws on a wrong name, since the barrier modifiers also accept a missing domain and would
  // return neutral numbers.
  if (!domain) throw new Error(`no shipped domain is called ${name}`);
  return domain;
}

// A barrier type that is not known, such as dome, gives way to hints in the name, class or tags. A
// written completion is kept even where it disagrees with the type. The last row is a name that
// every plain object inherits, which a careless table lookup would find.
test.each([
  [{ barrierType: 'open' }, 'open_barrier', 'complete'],
  [{ barrierType: 'dome', domainName: '封闭庭院' }, 'closed_barrier', 'complete'],
  [{ domainClass: 'hybrid', effectTags: ['rule_trial'] }, 'rule_barrier', 'conditional'],
  [{ barrierType: 'incomplete', domainCompletion: 'complete' }, 'incomplete_barrier', 'complete'],
  [{ domainName: '不稳定的类领域' }, 'pseudo_domain', 'unstable'],
  [{ barrierType: 'constructor' }, 'unknown', 'unknown'],
])('the barrier of %o is %s and %s', (written, barrierType, domainCompletion) => {
  expect(normalizeDuelDomainBarrierProfile(written)).toMatchObject({ barrierType, domainCompletion });
});

test.each([
  ['佩利索', [0.25, 0.55, 0.65, 0.55]],
  ['赞德洛', [0.205, 0.55, 0.65, 0.55]],
  ['瑟拉顿', [1.12, 1, 1, 1]],
  ['凯维斯坦', [1, 1.18, 1.08, 1.16]],
  ['维斯特哈', [0.231, 0.9, 1, 1.382]],
  ['奥什维', [1, 1, 1, 1.02]],
  ['陶梅洛', [1, 1, 1, 1]],
  ['布拉索', [0.82, 1, 1, 1]],
  ['杰索梅', [0.82, 1, 1, 1]],
  ['坦布雷', [0.82, 1, 1, 1]],
])('%s scales sure hit, pressure, manual attack and load by %j', (name, scales) => {
  const of = getDuelDomainBarrierModifiers(shippedDomain(name));
  // Compared exactly, so a change in rounding or in the order of multiplication can already show
  // here.
  expect([of.sureHitScale, of.pressureScale, of.manualAttackScale, of.domainLoadScale]).toEqual(scales);
});

test('what a barrier leaves unsaid is the usual of its kind', () => {
  expect(shippedDomain('奥什维').barrierBehavior.counterplayModifier).toMatchObject({
    simpleDomain: 0.96,
    zeroCeBypass: 0.85,
  });
  // A written 0 must be kept apart from a missing value: it survives normalising. The load scale
  // still comes out as 1.12 and not 0, so a domain cannot be made free of load this way.
  const weightless = normalizeDuelDomainBarrierProfile({
    domainCompletion: 'unstable',
    barrierBehavior: { domainLoadModifier: 0 },
  });
  expect(weightless.barrierBehavior.domainLoadModifier).toBe(0);
  expect(getDuelDomainBarrierModifiers(weightless).domainLoadScale).toBe(1.12);
  expect(getDuelDomainBarrierSummary(weightless)).toMatchObject({
    shape: '未知形态',
    risk: 'medium escape / medium break',
  });
});

test('a side has the barrier of its own domain before it opens it, and a neutral one without', () => {
  const battle = shippedBattle('morvane_velin', HUMAN);
  const { p1, p2 } = battle.resourceState;
  // Neither side has opened anything; the first gets its scales from the domain it could open.
  expect(applyDuelDomainBarrierModifiers(p1, battle).pressureScale).toBe(1.18);
  expect(applyDuelDomainBarrierModifiers(p2, battle)).toMatchObject({
    barrierType: 'unknown',
    sureHitScale: 0.82,
  });
});

test("a player's own character gets a domain from its words, never a shipped one", () => {
  const own = (domainProfile: string) =>
    getDuelDomainProfileForCharacter({ id: 'oc_角色1', customDuel: true, domainProfile });
  // The name is what stands between the opening words and the comma, and the word after it sets
  // the class. In the id, the two characters that do not fit are replaced by a single underscore.
  expect(own('领域展开：X之庭，必中')).toMatchObject({
    id: 'oc__1',
    domainName: 'X之庭',
    domainClass: 'sure_hit',
    barrierType: 'unknown',
    resourceRules: { domainLoadBase: 14, stabilityPressure: 0.04 },
    source: 'domain-text-fallback',
  });
  // Even the exact name of a shipped domain gives a custom character only a domain made from text,
  // without the shipped numbers.
  expect(own('瑟拉顿')).toMatchObject({ domainName: '瑟拉顿', source: 'domain-text-fallback' });
  // A denial wins, also where the same text mentions opening a domain.
  expect([own('无领域'), own('想学领域展开，但没有领域')]).toEqual([null, null]);
});

test('a shipped domain goes to whoever names it, and keeps its numbers beside a script', () => {
  const domainScript = { effectTags: ['control', 'soul_touch'], resourceRules: { domainLoadBase: 1 } };
  const domain = getDuelDomainProfileForCharacter({
    id: 'burrask_velin',
    domainProfile: '借来的瑟拉顿',
    domainScript,
  });
  // The name inside the longer text is enough to find the profile. The script's load base of 1
  // loses to the shipped 18, while its tags are merged: control is not repeated and soul_touch
  // goes to the end.
  expect(domain).toMatchObject({
    id: 'ketrow_serathune',
    resourceRules: { domainLoadBase: 18 },
    effectTags: ['sure_hit', 'information_overload', 'control', 'closed_barrier', 'soul_touch'],
  });
  state.duelDomainProfiles = null;
  expect(getDuelDomainProfileForCharacter({ id: 'burrask_velin' })).toBeNull();
});

// A simple domain alone is no true domain, but a listed technique beside it makes one. A written
// denial outweighs the customDomain flag. The last rows find answers in notes, loadout and traits,
// which a fighter may have without any domain. The list has to match in full, so each row allows
// exactly one answer.
test.each([
  [{ domainProfile: '简易领域' }, false, 'simple_domain_guard'],
  [{ domainProfile: '简易领域', advancedTechniques: ['领域展开'] }, true, 'domain_clash'],
  [{ domainProfile: '一座小领域' }, true, 'domain_clash'],
  [{ domainProfile: '无明确领域' }, false, 'domain_survival_guard'],
  [{ domainProfile: '不具备领域', flags: ['customDomain'] }, false, 'domain_survival_guard'],
  [{ notes: '会领域展延' }, false, 'domain_clash'],
  [{ notes: '领域干涉、萦霜匣', flags: ['noDomain'] }, false, 'hollow_wicker_basket_guard'],
  [{ loadout: ['霁萤誓'], flags: ['zeroCE'] }, false, 'falling_blossom_emotion'],
  [{ innateTraits: ['天与咒缚（肉体强化型）'] }, false, 'zero_ce_domain_bypass'],
])('%o: domain %s, answer %s', (described, canExpandDomain, answer) => {
  expect(describeResponses(described, true)).toMatchObject({
    canExpandDomain,
    allowedDomainResponseActions: [answer],
  });
});

test('a domain threatens once it stands or is announced by its own side', () => {
  const battle = newBattle();
  const { p1, p2 } = battle.resourceState;
  // Asks once with each side as the opponent, so the first entry speaks of threats from p1 and the
  // second of threats from p2.
  const tiers = () =>
    [p1, p2].map((opponent) => getDuelDomainResponseProfile({}, opponent, battle).responseTier);
  expect(tiers()).toEqual(['none', 'none']);
  // pendingAction belongs to the left side and cpuAction to the right. The first is recognised by
  // its effect, the second by its id, and neither may make the other side a threat.
  battle.pendingAction = { id: 'own_domain', effects: { activateDomain: true } };
  expect(tiers()).toEqual(['domain_survival_guard', 'none']);
  Object.assign(battle, { pendingAction: null, cpuAction: { id: 'domain_expand' } });
  expect(tiers()).toEqual(['none', 'domain_survival_guard']);
});

// The number is the share of the domain that remains, so a smaller one means a stronger answer. At
// 0.256 about a quarter is left; at 0.95 the answer hardly helps.
test.each([
  ['domain_clash', '维斯特哈', 0.256, '未完成领域结构不稳'],
  ['domain_clash', '凯维斯坦', 0.3556, '领域应对削弱'],
  ['simple_domain_guard', '凯维斯坦', 0.7073, '未完全消除'],
  ['falling_blossom_emotion', '凯维斯坦', 0.8049, '领域应对削弱'],
  ['zero_ce_domain_bypass', '佩利索', 0.95, '规则子阶段'],
])('%s leaves of %s %f', (id, name, scale, words) => {
  const impact = getDuelDomainProfileResponseImpact({ id }, shippedDomain(name));
  expect(impact.scale).toBeCloseTo(scale, 4);
  expect(impact.detail).toContain(words);
});

test('about every fighter of the roster, rules, hand and battle data agree', () => {
  // Collects the ids that disagree instead of stopping at the first, so a failure lists every
  // fighter concerned.
  const differing = fighterIds().filter((id) => {
    const profile = fighter(id);
    const { p1 } = shippedBattle(profile, HUMAN).resourceState;
    const flags = state.battleCharacters?.characters.find((character) => character.id === id)?.flags;
    // Four independent sources: the access rule, the card profile, the domain lookup and the
    // threshold in battle. Each must equal the flag in the data, where a missing flag counts as no
    // access.
    const answers = [
      hasDuelTrueDomainAccess(profile),
      buildDuelCharacterCardProfile(p1).hasDomainAccess,
      getDuelDomainProfileForCharacter(profile) !== null,
      p1.domain.threshold > 0,
    ];
    const subject = inferDuelTrialSubjectType(profile);
    const isMisjudged =
      (flags?.isCurse && !subject.endsWith('_curse')) || (flags?.isIncarnated && subject !== 'incarnated');
    return isMisjudged || answers.some((answer) => answer !== (flags?.hasDomainAccess === true));
  });
  expect(differing).toEqual([]);
});
