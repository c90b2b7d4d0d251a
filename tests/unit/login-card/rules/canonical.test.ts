/*
 * Checks how saving a character in the editor's form rebuilds its canonical state, at a fixed time
 * of 0. One sample character with a hand card of two effects and a domain script is saved, partly
 * more than once, because the output of one save is the input of the next. The cases then change
 * single fields and look at which effects, techniques and domain data survive.
 */
import { expect, test } from 'vitest';
import '../../../../game/authoring/index.ts';
import { syncLoginCardCharacterCanonicalState } from '../../../../game/login-card/canonical.ts';

const save = (card: Record<string, unknown>) => syncLoginCardCharacterCanonicalState(card, { now: 0 });
const steady = (id: string, amount: number) => ({
  id,
  tool: 'adjust_resource',
  target: 'self',
  params: { resource: 'stability', amount },
});
const hand = {
  id: 'stand',
  name: '站稳',
  cost: { ce: 2.6 },
  effectTools: [steady('a', 0.1), steady('b', 0.2)],
};
const domainScript = { domainName: '终点站', scriptType: 'placeholder_damage', sureHit: '末班' };
const character = {
  characterId: 'c1',
  techniqueText: '换乘、折返',
  domainProfile: '终点站',
  domainScript,
  customHandCards: [hand],
};

test('saved untouched, a character keeps its effects, its techniques and its domain script', () => {
  // Saved twice, so the revision is 2, and the cost of 2.6 becomes 3. Both effects keep their ids
  // because no summary numbers were edited.
  expect(save(save(character))).toMatchObject({
    domainScript,
    techniqueText: '换乘、折返',
    customHandCards: [{ ceCost: 3, effectTools: [{ id: 'a' }, { id: 'b' }] }],
    canonicalV3: { editor: { revision: 2 } },
    canonicalSnapshot: { characterRevision: 2 },
  });
});

// An edited total replaces the separate effects: 0 removes both, and 0.3 leaves one effect that
// keeps the first id and carries exactly 0.3, not the floating-point sum of 0.1 and 0.2.
test.each([
  [{ stability: 0 }, []],
  [{ stability: 0.3 }, [{ id: 'a', params: { amount: 0.3 } }]],
  [{ stability: 0, domainLoad: -2 }, [{ params: { resource: 'domainLoad', amount: -2 } }]],
])('the numbers %j become effects', (effect, effectTools) => {
  expect(save({ ...character, customHandCards: [{ ...hand, effect }] }).customHandCards).toMatchObject([
    { effectTools },
  ]);
});

test('无 and 未填写 take technique and domain away; another domain has no old script', () => {
  const saved = save(character);
  expect(save({ ...saved, techniqueText: '无', domainProfile: '未填写' })).toMatchObject({
    canonicalV3: { techniques: [], domain: null },
    domainScript: null,
  });
  const renamed = save({ ...saved, domainProfile: '始发站' });
  expect(renamed.domainScript).toMatchObject({ domainName: '始发站', scriptType: 'placeholder_damage' });
  // `sureHit` belonged to the script of 终点站, so it must not move to the renamed domain.
  expect(renamed.domainScript).not.toHaveProperty('sureHit');
});
