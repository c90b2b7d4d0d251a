/*
 * Plays small star rage cards at the test table and checks what the virtual mass does to them:
 * when a card is refused, what it takes or brings, and which numbers reach the action and the
 * actor's context. The plays within a case share one battle, so each sees the mass and the units
 * that the one before it left. One case uses a shipped fighter, a real round and the hand's own
 * selection instead.
 */
import { describe, expect, it } from 'vitest';
import { selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { autoDiscardDuelHandOverflow } from '../../../../game/duel/hand/dealing/discards.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { changeVirtualMass, getVirtualMass } from '../../../../game/duel/stocks/virtual-mass.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { startDuel } from '../round/duel.ts';
import { fighterNamed, loadShippedDuel } from '../shipped.ts';
import { sitDown, sitDownAsOwner } from './table.ts';

const hole: DuelAction = {
  id: 'hole',
  starRageEffect: 'black_hole',
  starRageConsumeAllMass: true,
  damage: 200,
};
const blow: DuelAction = { id: 'blow', starRageEffect: 'mass_attack', starRageMassCost: 3 };
const bird: DuelAction = {
  id: 'bird',
  starRageEffect: 'pelldryx',
  starRageSummonMassCost: 2,
  starRageRecallMassGain: 1,
};

/**
 * The owner of the technique sits down with 1 mass already, so withMass(7) adds 6 and withMass(1)
 * adds nothing.
 */
function withMass(mass: number) {
  const table = sitDownAsOwner('star_rage');
  changeVirtualMass(table.battle, 'left', mass - 1);
  return table;
}

describe('star rage', () => {
  it('says why a card is closed', () => {
    expect(sitDown().refusal(blow)).toBe('需要星之怒特殊手札');
    expect(withMass(2).refusal(blow)).toBe('虚拟质量不足');
    expect(withMass(4).refusal(hole)).toBe('黑洞终局需要虚拟质量至少 5');
    const { pick, refusal } = withMass(6);
    pick(hole);
    expect(refusal(hole)).toBe('');
    // This replaces the plan rather than adding to it, so the refusal below comes from the blow
    // alone.
    pick(blow);
    expect(refusal(hole)).toBe('黑洞终局本回合不能与其他手札并用');
  });

  it('lets nothing join a black hole that is picked, not even the opening of a domain', () => {
    loadShippedDuel();
    const battle = startDuel({ left: fighterNamed('格沃特普雷') });
    changeVirtualMass(battle, 'left', 6);
    runDuelRound(battle);
    autoDiscardDuelHandOverflow(battle.resourceState.p1, battle, 'soloOverflowAutoAdvance');
    const pick = (actionId: string) => selectDuelCard(battle, { actionId }).message;
    expect([pick('star_rage_black_hole'), pick('domain_expand')]).toEqual([
      '',
      '黑洞终局本回合不能与其他手札并用',
    ]);
  });

  // The hole deals 7 for each mass, 35 for 5 and 49 for 7, whatever damage the card prints. It is
  // played alone, yet earns no bonus mass.
  it.each([
    [5, 35, 0.7, 0.6],
    [7, 49, 0.9, 0.8],
  ])('collapses %d mass into a black hole', (mass, damage, blockIgnoreRatio, selfHpCostRatio) => {
    expect(withMass(mass).play({ ...hole, selectedCount: 1 })).toMatchObject({
      action: { damage, blockIgnoreRatio, effects: { selfHpCostRatio, selfHpCostNonlethal: true } },
      starRage: { consumed: mass, massAfter: 0, singleCardBonus: 0, blackHoleN: mass },
    });
  });

  it('braces, and gives a card played alone one more mass, once a turn', () => {
    const { play } = withMass(1);
    const card = { id: 'brace', starRageEffect: 'mass_defense', starRageMassGain: 2, selectedCount: 1 };
    // From 1 mass, the card's own 2 and the lone card's 1 make 4; the second play adds just the 2.
    expect(play(card)).toMatchObject({
      starRage: { massAfter: 4 },
      actorContext: { cappedIncomingHpScale: 0.8, incomingHpReductionCap: 100 },
    });
    expect(play(card).starRage).toMatchObject({ massAfter: 6, singleCardBonus: 0 });
  });

  it('calls the bird, weighs its blow, calls it back, and calls another', () => {
    const { play, battle } = withMass(7);
    // The mass runs 7, 5, 2, 3: the call costs 2, the blow 3, and the recall brings back 1.
    expect(play(bird).starRage).toMatchObject({ massAfter: 5, pelldryx: { recalled: false } });
    expect(play(blow)).toMatchObject({
      actorContext: { outgoingScale: 1.25 },
      starRage: { pelldryxBuff: { damageScale: 1.25 } },
    });
    expect(play(bird)).toMatchObject({
      actorContext: { incomingHpScale: 0.8 },
      starRage: { massAfter: 3, pelldryx: { recalled: true } },
    });
    // With the first bird recalled, the same card calls a new one under a new id and leaves the
    // old one in the list as inactive.
    play(bird);
    expect(battle.battlefieldUnits).toMatchObject([
      { active: false, recalledRound: 1, starRageMassAttackBuffRound: 1 },
      {
        active: true,
        id: 'star_rage_pelldryx_unit_left_1_2',
        hp: 150,
        damage: 100,
        unitStats: { block: 50 },
      },
    ]);
  });

  it('keeps a locked plan within the mass', () => {
    const { show, reserve } = withMass(5);
    // The first reservation takes 3 of the 5, and the 2 left do not cover the second.
    expect([blow, blow].map(show).map(reserve)).toEqual([true, false]);
  });

  it('lets a copy do without technique and mass, and takes none from an owner', () => {
    const copy = { ...hole, copyBladeCopiedTechnique: true };
    expect(sitDown().refusal(copy)).toBe('');
    const { play, battle } = withMass(3);
    // 35 is what a hole of 5 mass deals, although this owner holds 3 and keeps them.
    expect(play(copy).action.damage).toBe(35);
    expect(getVirtualMass(battle, 'left')).toBe(3);
  });
});
