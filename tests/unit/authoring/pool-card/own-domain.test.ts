// A domain that a player has given his character is dealt, may be opened, and does what it was designed to do.
import { expect, it } from 'vitest';
import { readPastedCharacter } from '../../../../game/ai/duel/strict-draft.ts';
import { splitDomainEffects } from '../../../../game/authoring/character/domain-effects.ts';
import type { CustomDuelFields } from '../../../../game/authoring/pool-card/types.ts';
import { buildDuelCharacterCardProfile } from '../../../../game/duel/fighters/card-profile.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { snapshotDuelMemoState } from '../../../../game/duel/round/memo.ts';
import { finishRound, playCards } from '../../../../game/duel/round/round.ts';
import { orStandBy } from '../../../../game/duel/round/stand-by.ts';
import { seat } from '../../duel/gates/seat.ts';
import { plan, startDuel } from '../../duel/round/duel.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';
import { effectOf } from '../character/written.ts';
import { soundDraft } from '../drafts/sound-draft.ts';
import { build } from './workbench.ts';

loadShippedDuel();

/**
 * Plays one round in which the left fighter opens his domain. If he has no access to one, or the
 * expansion is not among his available cards, it returns those two answers separately and plays
 * nothing. Otherwise it returns the name of the opened domain and what its script did.
 */
function openDomain(fields: Partial<CustomDuelFields>) {
  const battle = startDuel({ left: evaluateDuelCharacterCard(build(fields)) });
  const { actor, pool } = seat(battle);
  const expansion = pool().find(({ label }) => label === '领域展开');
  const isDealt = buildDuelCharacterCardProfile(actor).hasDomainAccess;
  if (!isDealt || !expansion?.available) return { isDealt, isOffered: expansion?.available === true };
  // Taken before the cards are played, because `finishRound` is given the state from the start of
  // the round beside the result of playing.
  const before = snapshotDuelMemoState(battle);
  const right = orStandBy([], 'right', battle);
  finishRound(battle, before, playCards(battle, { left: plan(battle, 'left', expansion), right }));
  const { domainName: name = '' } = battle.domainProfileStates.left ?? {};
  // The log entry is found by a title made of the domain's name, so `done` is undefined if the
  // script settled nothing under that name.
  return { name, done: battle.resourceLog.find(({ title }) => title === `${name}脚本结算`)?.delta };
}

// A limit on the opponent, on everyone or on repeated use does not deny the owner his domain.
// After 领域展开： the name ends at the first comma or semicolon, so the clauses behind it are cut off;
// without that opening the whole text is the name, its commas turned into 、. If a trait alone
// gives the domain, it is called 自定义领域.
it.each<[Partial<CustomDuelFields>, string]>([
  [{ domain: '领域展开：永夜当铺' }, '永夜当铺'],
  [{ domain: '领域展开：封印之地，对手无法展开领域' }, '封印之地'],
  [{ domain: '领域展开：封印之地，任何人都不能使用领域' }, '封印之地'],
  [{ domain: '领域展开：封印之地，使对手3回合内无法展开领域' }, '封印之地'],
  [{ domain: '领域展开：封印之地，里面的人暂时无法展开领域' }, '封印之地'],
  [{ domain: '领域展开：雾海，每天只能用一次，之后无法展开领域' }, '雾海'],
  [{ domain: '领域展开：雾海，若对手还不会领域则必中' }, '雾海'],
  [{ domain: '领域展开：雾海，用完后，自身无法展开领域' }, '雾海'],
  [{ domain: '生得领域：雾海，展开后，自身无法使用领域' }, '生得领域：雾海、展开后、自身无法使用领域'],
  [{ domain: '领域展开：雾海；简易领域：暂时没有' }, '雾海'],
  [{ domain: '会领域展开，但没有“必中”' }, '会领域展开、但没有“必中”'],
  [{ domain: '会领域展开，但不能2回合内连用' }, '会领域展开、但不能2回合内连用'],
  [{ domain: '雾海领域，双方都无法展开领域' }, '雾海领域、双方都无法展开领域'],
  [{ domain: '暗夜领域' }, '暗夜领域'],
  [{ domain: 'My Domain' }, 'My Domain'],
  [{ domain: '试验场', traits: '领域展开' }, '试验场'],
  [{ traits: '领域展开' }, '自定义领域'],
  [{ domain: '暂无', traits: '领域展开' }, '自定义领域'],
  [{ traits: '奎德斯比' }, '自定义领域'],
])('%o opens', (fields, name) => {
  expect(openDomain(fields)).toMatchObject({ name });
});

// Here the text says that the owner himself has no domain, or speaks of something else, such as
// 简易领域. The plain name 永夜当铺 is not enough either, though the same name after 领域展开： opens in the
// table above.
it.each([
  '',
  '无',
  '没有',
  '还没学会',
  'N/A',
  '未掌握领域',
  '不会领域展开',
  '不懂领域展开',
  '没有掌握领域展开',
  '领域展开还不会',
  '领域展开：无',
  '领域展开：目前没有',
  '领域展开（未习得）',
  '领域展开：雾海（目前无法展开领域）',
  '领域展开：雾海，暂时还没学会领域展开',
  '领域展开：雾海，但是他无法展开领域',
  '领域展开：雾海，没有领域的人必中',
  '简易领域',
  '会简易领域，不会领域展开',
  '只会领域展延，不会领域展开',
  '能破解领域，不会领域展开',
  '免疫领域必中，自身无法展开领域',
  '领域：该角色不会领域展开',
  '领域展开/简易领域：无',
  '梅洛瓦',
  '永夜当铺',
])('"%s" gives no domain, also on a login card that made it the name of an empty script', (domain) => {
  const none = { isDealt: false, isOffered: false };
  expect(openDomain({ domain })).toEqual(none);
  // A script that merely repeats the text as its name must not count as proof of a domain, so the
  // answer has to be the same with it and without it.
  expect(
    openDomain({ domain, domainScript: { id: 'custom-domain', name: domain, domainName: domain } }),
  ).toEqual(none);
});

// The drain of -20 ce on the opponent is taken over and shows in the log as 20 ce of damage. The
// status cannot be done by a domain, so `splitDomainEffects` names it among what is left. The
// words 领域展开： are removed from the designed name on the way.
it('takes over of a designed domain what a domain can do, and names the rest', () => {
  const effects = [
    effectOf('adjust_resource', { resource: 'ce', amount: -20 }, { id: 'drain', target: 'opponent' }),
    effectOf('add_status', {}, { id: 'mark' }),
  ];
  const domain = { id: 'pawn', name: '领域展开：永夜当铺', types: ['sure_hit'], parameters: {}, effects };
  const draft = JSON.stringify(soundDraft({ domain }));
  const { suggestion } = readPastedCharacter(draft, '2026-01-01T00:00:00.000Z');
  expect(suggestion.domain).toBe('永夜当铺');
  expect(splitDomainEffects(suggestion.canonicalV3?.domain?.effects ?? []).left).toEqual(['添加状态']);
  const domainScript = { ...suggestion.domainScript };
  expect(openDomain({ domain: suggestion.domain, domainScript })).toMatchObject({
    name: '永夜当铺',
    done: { targetCeDamage: 20 },
  });
});
