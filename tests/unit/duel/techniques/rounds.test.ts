// The techniques with a stock in whole rounds: dealt from the pool, locked, primed and settled.
import { beforeEach, describe, expect, it } from 'vitest';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { autoDiscardDuelHandOverflow } from '../../../../game/duel/hand/dealing/discards.ts';
import { snapshotDuelMemoState } from '../../../../game/duel/round/memo.ts';
import { finishRound, playCards } from '../../../../game/duel/round/round.ts';
import { orStandBy } from '../../../../game/duel/round/stand-by.ts';
import { getBlackBirdState } from '../../../../game/duel/stocks/feathers.ts';
import { getFrameCounter } from '../../../../game/duel/stocks/frames.ts';
import { getStock, type Stock, setStock } from '../../../../game/duel/stocks/stocks.ts';
import { changeVirtualMass, getVirtualMass } from '../../../../game/duel/stocks/virtual-mass.ts';
import type { DuelCharacterProfile, HandBatchResult } from '../../../../game/duel/types.ts';
import { newUnit } from '../battle.ts';
import { seat } from '../gates/seat.ts';
import { plan, startDuel } from '../round/duel.ts';
import { HIT, MISS } from '../settlement/bout.ts';
import { fighter, fighterIds, loadShippedDuel } from '../shipped.ts';
import { ownerOf, shelveFamilyCards } from './family-cards.ts';

// Loaded anew before each case, because duel goes on to shelve a different set of family cards.
beforeEach(loadShippedDuel);

/** The right side has a plain blow of 50, `drain`, and always acts first. Every blow lands. */
function duel(left: DuelCharacterProfile, only?: readonly string[]) {
  shelveFamilyCards(only);
  const battle = Object.assign(startDuel({ left, right: ownerOf(['disasters']) }), { rng: HIT });
  const [me, foe] = [seat(battle), seat(battle, 'right')];
  // HP and cursed energy are ample, so no case ends by exhaustion, and the 1000 missing HP leave
  // room for healing to show.
  for (const { actor } of [me, foe]) Object.assign(actor, { hp: 4000, maxHp: 5000, ce: 900, maxCe: 900 });
  const settledOf = ({ results }: HandBatchResult) =>
    results.map(({ result, reason }) => {
      // A refused or blocked card throws with its reason, so a case fails on the refusal itself
      // and not later on a missing number. It also means that a card played through round has
      // really been settled.
      if (!result || result.blocked) throw new Error(reason);
      return result;
    });
  return {
    ...me,
    stock: (stock: Stock) => getStock(battle, 'left', stock),
    refusal: (id: string) => me.offered(id).unavailableReason,
    /** Without cards of its own, the left side plays what it has picked, or stands by. */
    round(mine: string[], theirs: string[] = []) {
      // Cards picked beforehand go first, followed by those named in the call.
      const picked = getDuelSelectedHandActions(battle, 'left');
      const cards = {
        left: orStandBy([...picked, ...plan(battle, 'left', ...mine.map(me.offered))], 'left', battle),
        right: orStandBy(plan(battle, 'right', ...theirs.map(foe.offered)), 'right', battle),
      };
      // The snapshot has to be taken before any card is played, because finishRound needs the
      // state from the start of the round.
      const before = snapshotDuelMemoState(battle);
      // The higher number acts first. With 10 against 0 the right side's blow lands before the
      // left side's cards are played, so a guard can only meet it through its lock.
      const hands = playCards(battle, cards, { left: 0, right: 10 });
      finishRound(battle, before, hands);
      const played = settledOf(hands.results.left);
      return { first: played[0], last: played.at(-1), blow: settledOf(hands.results.right).at(-1) };
    },
  };
}

describe('a stock that strengthens its cards', () => {
  // Shown is the damage of the spending card once the stock is built, from a written 50.
  it.each([
    ['flameHeat', 'disasters', '灾害资源不足', 55],
    ['ratioWeakpoint', 'marks', '战术资源不足', 61],
    ['cursedObjectSediment', 'cores', '沉淀咒物不足（需要3层，当前0层）', 63],
  ] as const)('%s is refused, built by a hit only, and counts once', (kind, family, reason, shown) => {
    const { battle, round, refusal, stock, offered } = duel(ownerOf([family]));
    expect(refusal(`${kind}_spend`)).toBe(reason);
    // A blow that misses builds nothing. The same card is then played again with a hit.
    battle.rng = MISS;
    round([`${kind}_build`]);
    expect(stock(kind)).toBe(0);
    battle.rng = HIT;
    expect(round([`${kind}_build`]).first?.directDamageBeforeScale).toBe(50);
    // For flameHeat the hand shows 55 and the blow settles at 55. If the bonus of 5 were added
    // again at settlement, it would come to 60.
    expect(offered(`${kind}_spend`).effect?.damage).toBe(shown);
    expect(round([`${kind}_spend`]).first?.directDamageBeforeScale).toBe(shown);
    expect(stock(kind)).toBe(1);
  });

  it('counts what an earlier card of the same turn has left', () => {
    const { round } = duel(ownerOf(['marks']));
    round(['ratioWeakpoint_build']);
    // Spending leaves 1 in stock, as in the case above, and the building card behind it already
    // profits: 53 instead of its plain 50.
    expect(round(['ratioWeakpoint_spend', 'ratioWeakpoint_build']).last?.directDamageBeforeScale).toBe(53);
  });
});

it('the countdown runs only inside the smallpox curse’s own domain', () => {
  const curse = fighterIds().find((id) => fighter(id).name.includes('疱疮神'));
  const { round, refusal, stock } = duel(ownerOf(['smallpox_deity_countdown'], curse));
  // The missing domain is reported ahead of the empty stock. Once the domain is open, the refusal
  // changes to the one about resources.
  expect(refusal('poxCountdown_build')).toBe('沃朗珂领域尚未展开');
  round(['domain_expand']);
  expect(refusal('poxCountdown_spend')).toBe('灾害资源不足');
  round(['poxCountdown_build']);
  expect(stock('poxCountdown')).toBe(3);
  round(['poxCountdown_spend']);
  expect(stock('poxCountdown')).toBe(0);
});

it('a drain heals by what it really took', () => {
  const { round, actor } = duel(ownerOf(['disasters']));
  // Lowered from the maximum of 900, since a full reserve would leave no room for the 7 to be
  // restored.
  actor.ce = 100;
  expect(round(['drain']).first?.lifeDrain).toMatchObject({ hpRestored: 10, ceRestored: 7 });
});

it('miracles are stocked by a card, and one is spent on a deadly blow', () => {
  const { battle, actor, round, stock } = duel(ownerOf(['miracles']));
  round(['miracleStockpile_build']);
  // The drain strikes for 50, far more than the 5 HP left. One miracle of the 3 is spent, HP stops
  // at 1 and the duel goes on.
  actor.hp = 5;
  round([], ['drain']);
  expect(battle.miracleLog?.at(-1)).toMatchObject({ beforeStock: 3, hpAfter: 1 });
  expect(stock('miracleStockpile')).toBe(2);
  expect(battle.resolved).toBeFalsy();
});

describe('a locked guard', () => {
  it('of feathers meets the first blow, and is paid for once', () => {
    const { battle, round } = duel(ownerOf(['black_bird_manipulation']));
    // The same blow without a guard serves as the measure, so the check rests on the ratio and not
    // on the damage formula.
    const open = round([], ['drain']).blow?.directDamage ?? 0;
    expect((round(['flock'], ['drain']).blow?.directDamage ?? 0) / open).toBeCloseTo(0.5, 1);
    expect(getBlackBirdState(battle, 'left').feathers).toBe(15);
  });

  it('of blood meets the first blow, and takes its layers once', () => {
    const { battle, round, stock } = duel(ownerOf(['blood_manipulation']));
    const open = round([], ['drain']).blow?.directDamage ?? 0;
    setStock(battle, 'left', 'blood', 5);
    // The guard takes 3 of the 5 layers. It is locked before the blow and played after it, and
    // charging at both moments would leave fewer than 2.
    expect((round(['blood_manipulation_010'], ['drain']).blow?.directDamage ?? 0) / open).toBeCloseTo(0.4, 1);
    expect(stock('blood')).toBe(2);
  });
});

it('a boost doubles blow and price, and the feathers run out', () => {
  const { battle, round, refusal } = duel(ownerOf(['black_bird_manipulation']));
  // The boost works whether it stands before or behind the card, so it can't depend on what has
  // been played so far. Two boosted turns cost so many feathers that a plain peck is refused until
  // more are called.
  expect(round(['peck', 'boost']).first?.directDamageBeforeScale).toBe(100);
  expect(round(['boost', 'peck']).last?.directDamageBeforeScale).toBe(100);
  expect(refusal('peck')).toBe('乌羽数量不足');
  round(['call']);
  expect(round(['peck']).first?.directDamageBeforeScale).toBe(50);
  expect(getBlackBirdState(battle, 'left').feathers).toBe(4);
});

it('frames follow each turn’s damage, and a card’s bonus counts only when it is alone', () => {
  const { battle, round, refusal } = duel(ownerOf(['projection_sorcery']));
  expect(refusal('break')).toBe('帧率不足');
  expect(round(['dash']).first?.directDamageBeforeScale).toBe(26);
  // The turn before has raised the frame rate enough for break, which was refused at the start.
  // With two cards in the plan, dash falls back from 26 to 20.
  expect(round(['dash', 'break']).first?.directDamageBeforeScale).toBe(20);
  expect(getFrameCounter(battle, 'left', 'frame')).toBe(13);
  round(['shield']);
  // The shield was raised in the previous round and still holds. Of the two blows the last one is
  // looked at, and a quarter of the damage it applied comes back, rounded.
  const { blow } = round([], ['drain', 'flameHeat_build']);
  expect(blow?.projectionSorcery?.reflect?.reflected).toBe(Math.round((blow?.damageApplied ?? 0) / 4));
});

it('a self-bound frame closes every attack that would be picked behind it, not only the technique’s own', () => {
  const { battle, refusal, offered } = duel(ownerOf(['projection_sorcery', 'disasters']));
  // The pick is written straight into the battle, so that the refusals are read while the bind is
  // chosen but not yet played. Drain comes from another family and is closed all the same, while
  // sync is no attack and stays open.
  battle.selectedHandActions.left = plan(battle, 'left', offered('bind'));
  expect(['dash', 'drain', 'sync'].map(refusal)).toEqual([
    '自缚帧已限制本回合攻击牌',
    '自缚帧已限制本回合攻击牌',
    '',
  ]);
});

it('the bird strikes, guards, eats mass, and leaves when there is none', () => {
  const { battle, round, refusal } = duel(ownerOf(['star_rage']));
  expect(refusal('bird')).toBe('虚拟质量不足');
  round(['gather']);
  const plain = round(['bird']).last?.summonAssist?.attacks[0];
  expect(plain?.damageApplied).toBeGreaterThan(0);
  expect(getVirtualMass(battle, 'left')).toBe(4);

  const { last, blow } = round(['weigh'], ['drain']);
  // The bird takes the blow in place of its owner. In the same round it costs 1 mass to keep and
  // strikes at 1.25 times its earlier scale.
  expect(blow?.damageTarget).toMatchObject({ type: 'unit', name: '佩尔德' });
  expect(last?.summonUpkeep?.paid).toMatchObject([{ costVirtualMass: 1 }]);
  expect(last?.summonAssist?.attacks[0]?.damageScale).toBeCloseTo((plain?.damageScale ?? 0) * 1.25);

  // This empties the stock. The left side then only stands by, and upkeep, finding 0 mass, sends
  // the bird away.
  changeVirtualMass(battle, 'left', -7);
  expect(round([]).last?.summonUpkeep?.dismissed).toMatchObject([{ availableVirtualMass: 0 }]);
});

describe('a copy', () => {
  it.each([
    ['peck', 50],
    ['break', 60],
    ['hole', 35],
  ])('of %s comes from the arsenal for one turn: free, without its stock, at half strength', (id, damage) => {
    const { battle, actor, round } = duel(ownerOf(['copy']), ['ysmeer_arsenal', id]);
    // Looked up anew each time, because the loan must be there before the turn and gone after it.
    const findLoan = () => listCardsOnOffer(battle, 'left').find((held) => held.ysmeerArsenalFreeUse);
    round(['ysmeer_arsenal']);
    // The loaned card has to survive the discarding of surplus cards, or there would be nothing
    // left to pick.
    autoDiscardDuelHandOverflow(actor, battle, 'manualOverflowAutoDiscard');
    expect(selectDuelCard(battle, { actionId: findLoan()?.id ?? '' })).toEqual({
      outcome: 'done',
      message: '',
    });
    const { first } = round([]);
    expect(first).toMatchObject({ costCe: 0, directDamageBeforeScale: damage });
    // The blow before scaling is that of the original card, and the halving comes later as a
    // scale. A precision of -1 allows a difference of up to 5.
    expect(first?.directDamage).toBeCloseTo(damage / 2, -1);
    expect(findLoan()).toBeUndefined();
  });

  it('that the blade draws takes the blade’s place in the turn', () => {
    const { battle, round } = duel(ownerOf(['copy']), ['blade', 'dash']);
    battle.battlefieldUnits = [newUnit('left', { damage: 10 })];
    const { last } = round(['blade']);
    // Dash settles at 20 + 6 = 26, its bonus for standing alone, so the blade that drew it doesn't
    // count as a second card. The unit likewise attacks once for the turn, not once for each of
    // the two cards.
    expect(last?.directDamageBeforeScale).toBe(26);
    expect(last?.summonAssist?.attacks).toHaveLength(1);
  });
});
