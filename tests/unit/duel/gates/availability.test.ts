/*
 * Asks the gate whether a fighter may play a card and checks the exact reason for a refusal, where
 * an empty reason means yes. In the main table each case gets a fresh seat, an arranging function
 * changes its battle in place, and `ask` then judges a frozen card. Where several objections would
 * apply, the expected reason shows which one is raised first. The summoning tests and the trial
 * suite run real actions beforehand, since there the answer depends on what has already happened
 * in the battle.
 */
import { describe, expect, it } from 'vitest';
import { YSMEER_ARSENAL_HAND_SOURCE, YSMEER_ARSENAL_NAME } from '../../../../game/duel/actions/arsenal.ts';
import { getRunningTrial } from '../../../../game/duel/sub-phase.ts';
import { applyDuelSummonAction } from '../../../../game/duel/summons/summoning.ts';
import type { DuelCharacterProfile, PlayedCard, TrialSubPhase } from '../../../../game/duel/types.ts';
import { newBattle, newFighter, newProxy, newUnit } from '../battle.ts';
import { HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { priced, type Seat, seat } from './seat.ts';

// Runs while the module loads, ahead of the tests and of the shipped battle that the trial suite
// opens.
loadShippedDuel();

type Arrange = (seat: Seat) => void;
const asItIs: Arrange = () => {};
const hp =
  (amount: number): Arrange =>
  ({ actor }) => {
    actor.hp = amount;
  };
/**
 * With `rounds` at 0 the status is still in the list but has run out, which is how a case shows a
 * tool that was put down.
 */
const status =
  (id: string, rounds = 1): Arrange =>
  ({ actor }) => {
    actor.statusEffects.push({ id, value: 1, rounds });
  };
const ownDomain: Arrange = ({ actor }) => {
  actor.domain.active = true;
};
const threat: Arrange = ({ opponent }) => {
  opponent.domain.active = true;
};
/**
 * The capital and the trailing space are deliberate: the gate has to recognise the range in spite
 * of them.
 */
const close: Arrange = ({ battle }) => {
  battle.engagementRange = 'Near ';
};
/**
 * The fighter is at 0 HP, which alone would be refused as defeat; the unit on his side and the
 * proxy entry together are what keep him able to act.
 */
const underProxy: Arrange = ({ actor, battle }) => {
  actor.hp = 0;
  battle.battlefieldUnits = [newUnit('left')];
  battle.blimmerathProxy = { left: newProxy('left', 'unit') };
};

/**
 * The marks of a card lent by the arsenal belong together. With them the demand for a tool holder
 * is waived; blank out `generatedBy` alone and the card is refused like any other tool.
 */
const LOAN = {
  ysmeerArsenalFreeUse: true,
  handSource: YSMEER_ARSENAL_HAND_SOURCE,
  ysmeerArsenalSourcePendingId: 'draw',
  ysmeerArsenalExpiresAfterRound: 1,
  generatedBy: YSMEER_ARSENAL_NAME,
};
const NO_TOOL = '需要咒具持有者资格或已装备咒具';
const NO_DOMAIN = '当前未展开领域';
/**
 * The seat cannot pay nine tickets, so the same card tells apart sources whose stock is checked
 * and sources whose stock is not.
 */
const needsTickets = { tags: ['contract_recreation'], contractTicketCost: 9 };
const fromWorkbench = {
  source: 'custom-character-v3-projector',
  effectTools: [{ tool: 'set_action_order' }],
};

describe('the gate', () => {
  // A price is compared after the tactic's factor of 0.95: 100 / 0.95 comes to 100 and can just be
  // paid, 120 comes to 114 and cannot. The blood price leaves 1 HP, so a fighter at exactly 1 has
  // nothing to give, while one at 1.1 may still play. A lent card escapes the demand for a tool
  // holder, but neither the distance rule of the chain nor the loss of its technique slot. The
  // blade is recognised by the card's name and not by a mention in its description.
  it.each<[string, Partial<PlayedCard>, Arrange, string]>([
    [
      'the price before the domain',
      priced(120, { requirements: { domainActive: true } }),
      asItIs,
      '咒力不足',
    ],
    ['a price that is just met', priced(100 / 0.95), asItIs, ''],
    ['defeat before the price', priced(120), hp(0), '体势已归零，无法行动'],
    ['no defeat behind a proxy', {}, underProxy, ''],
    [
      'a constitution before defeat',
      { specialConstitutionEffect: 'super_vessel_morvane_appeal' },
      hp(0),
      '需要超级受肉体',
    ],
    ['blood at 1 HP', { selfHpCostFlat: 9 }, hp(1), '体势不足以支付代价'],
    ['blood at 1.1 HP', { selfHpCostFlat: 9 }, hp(1.1), ''],
    [
      'a borrowed technique that is gone',
      { temporaryTechniqueSlot: 'copy', ...LOAN },
      asItIs,
      '复制术式标签已经失效',
    ],
    ['a tool in bare hands', { requiresCursedTool: true }, asItIs, NO_TOOL],
    ['an equipped tool', { requiresCursedTool: true }, status('equipped_cursed_tool'), ''],
    ['a tool that was put down', { requiresCursedTool: true }, status('equipped_cursed_tool', 0), NO_TOOL],
    ['a lent tool', { requiresCursedTool: true, ...LOAN }, asItIs, ''],
    ['a loan without its source', { requiresCursedTool: true, ...LOAN, generatedBy: '' }, asItIs, NO_TOOL],
    ['the blade', { name: '奥菲兰' }, asItIs, '需要灵魂感知能力与奥菲兰合格持有者资格'],
    ['talk of the blade', { description: '奥菲兰' }, asItIs, ''],
    [
      'the chain up close, even lent',
      { name: '冯德雷', ...LOAN },
      close,
      '当前为近身距离，需先拉开距离才能展开冯德雷',
    ],
    [
      'the cannon alone',
      { id: 'calvenne_true_pure_love_cannon' },
      asItIs,
      '奎隆伊斯蜜尚未完全显现，无法使用真-纯爱大炮',
    ],
    [
      'the finisher without curses',
      { name: '极之番-潘柏', maximumPomberlySpec: { minUnits: 2 } },
      asItIs,
      '极之番-潘柏至少需要投入2只场上咒灵',
    ],
    ['output for nobody', { rctOutput: true }, asItIs, '当前没有可外放的咒灵目标或需要治疗的目标'],
    ['a workbench card, whatever its stock', { ...needsTickets, ...fromWorkbench }, asItIs, ''],
    [
      'a workbench card outside its domain',
      { requirements: { domainActive: true }, ...fromWorkbench },
      asItIs,
      NO_DOMAIN,
    ],
    [
      'healing a scratch',
      { requirements: { requiresMissingHp: true } },
      hp(99.5),
      '当前没有需要反转治疗的伤势',
    ],
    ['a card of the own domain', { contexts: [' Domain_Owner'] }, asItIs, NO_DOMAIN],
    ['the same inside it', { contexts: ['domain_owner'] }, ownDomain, ''],
    ['a domain’s card in any domain', { contexts: ['domain'], cardType: 'domain' }, asItIs, NO_DOMAIN],
    ['an attack in any domain', { contexts: ['domain'], cardType: 'attack' }, asItIs, ''],
    ['a card that is also normal', { contexts: ['domain_owner', 'normal'] }, asItIs, ''],
    ['a second opening', { requirements: { domainActive: false } }, ownDomain, '领域已展开'],
    [
      'an opening without a domain',
      { id: 'domain_expand', contexts: ['domain_owner'] },
      asItIs,
      '当前角色不具备领域条件',
    ],
    ['an answer to nothing', { requirements: { opponentDomainActive: true } }, asItIs, '对方未展开领域'],
    [
      'a simple domain without a threat',
      { id: 'simple_domain_guard', requirements: { opponentDomainActive: true, requiresSimpleDomain: true } },
      asItIs,
      '缺少简易领域防线',
    ],
    [
      'enduring, for one who can do no better',
      { requirements: { requiresNoDomainResponse: true } },
      threat,
      '',
    ],
    [
      'a clash, for the same',
      { requirements: { requiresDomainClash: true } },
      threat,
      '缺少真正领域对抗条件',
    ],
    [
      'a counter, for the same',
      { requirements: { requiresDomainCounter: true } },
      threat,
      '缺少领域对抗手段',
    ],
    [
      'the finisher while it rests',
      { name: '极之番-潘柏', maximumPomberlySpec: { cooldownRounds: 2 } },
      ({ battle }) => {
        battle.battlefieldUnits = [newUnit('left', { tags: ['咒灵'] })];
        // Used in round 1 with a cooldown of 2 and asked in round 1, so 1 + 2 - 1 = 2 rounds
        // remain.
        battle.maximumPomberlyState = { left: { lastUsedRound: 1 } };
        battle.round = 1;
      },
      '极之番-潘柏仍在冷却（剩余2回合）',
    ],
    [
      'a burnt-out technique',
      { requirements: { blocksOnTechniqueImbalance: true } },
      status('techniqueBurnout'),
      '术式烧断中',
    ],
  ])('judges %s', (_what, card, arrange, reason) => {
    const left = seat();
    arrange(left);
    // Both fields are checked together, so a card that is available and yet carries a reason
    // fails, and so does a silent refusal.
    expect(left.ask(card)).toMatchObject({ available: reason === '', reason });
  });

  it('asks the stock of any other card', () => {
    expect(seat().ask(needsTickets).available).toBe(false);
  });

  // A hand tag, a battle flag and a trait each qualify the holder, with nothing equipped and no
  // loan on the card.
  it.each<[Partial<DuelCharacterProfile>, Partial<PlayedCard>]>([
    [{ specialHandTags: ['cursed_tool_user'] }, { requiresCursedTool: true }],
    [{ battleFlags: { usesCursedTools: true } }, { requiresCursedTool: true }],
    [{ traits: ['灵魂感知'] }, { name: '奥菲兰' }],
  ])('lets a fighter with %o play %o', (fighter, card) => {
    expect(seat(newBattle({ left: newFighter('left', fighter) })).ask(card).reason).toBe('');
  });

  // The refusal does not cut the answer short: the price is still worked out, 20 × 0.95 = 19, and
  // the missing status is named.
  it('says what an authored effect missed, and the price all the same', () => {
    const effectTools = [{ tool: 'require_status', params: { statusId: 'charged' } }];
    expect(seat().ask(priced(20, { effectTools }))).toMatchObject({
      reason: '前置状态未满足',
      costCe: 19,
      customAtomic: { statusId: 'charged' },
    });
  });

  // The two reason columns differ because a fallen unit may count or not: the toad stays barred,
  // the rabbit may be called again and here even while it stands, and the full manifestation gets
  // another reason once it is gone.
  it.each([
    ['ten_shadows_toad', '该zud式神本场已经召唤过', '该zud式神本场已经召唤过'],
    ['ten_shadows_rabbit', '', ''],
    ['calvenne_ysmeer_full_manifestation', '奎隆伊斯蜜已经完全显现', '奎隆伊斯蜜本场已经显现过'],
  ])('answers a second call of %s, while it stands and when it has fallen', (id, standing, fallen) => {
    const { ask, actor, battle } = seat();
    const call: PlayedCard = { id, summonSpec: { unitCardId: id, unitStats: { maxHp: 20 } } };
    applyDuelSummonAction(call, actor, battle);
    expect(ask(call).reason).toBe(standing);
    // Setting the HP to 0 makes the unit fall without removing it from the list, so the gate has
    // to look at its HP and not just at its presence.
    Object.assign(battle.battlefieldUnits?.[0] ?? {}, { hp: 0 });
    // The second question is put by the right side in the same battle: a summon used up by one
    // side stays open to the other.
    expect([ask(call).reason, seat(battle, 'right').ask(call).reason]).toEqual([fallen, '']);
  });

  it('releases each stocked curse once, and keeps three at most', () => {
    const { ask, actor, battle } = seat();
    const curse = (name: string): PlayedCard => ({
      id: `curse_${name}`,
      specialHandTags: ['curse_spirit_manipulation'],
      tags: ['curse_spirit_manipulation', '咒灵'],
      summonSpec: { unitCardId: `unit_${name}`, unitName: `咒灵${name}`, unitStats: { maxHp: 20 } },
    });
    // Walks the letters a, b and c, which fills the three places. The fourth curse is refused for
    // want of room and not because of its own history.
    for (const name of 'abc') applyDuelSummonAction(curse(name), actor, battle);
    expect(ask(curse('d')).reason).toContain('咒灵式神区已满（最多同时维持3只）');

    Object.assign(battle.battlefieldUnits?.[0] ?? {}, { hp: 0 });
    // The fall of curse a frees a place, so d may come. Curse a itself stays barred, because its
    // one release was spent when it was summoned.
    expect([ask(curse('d')).reason, ask(curse('a')).reason]).toEqual(['', '该咒灵库存本场已经放出过']);
  });
});

describe('in a trial', () => {
  function inCourt(changes: Partial<TrialSubPhase>) {
    const battle = shippedBattle(JUDGE, HUMAN);
    openDomain(battle);
    // The changes go into the live trial that the opened domain started. Without a running trial
    // they would land in a throwaway object and be lost.
    Object.assign(getRunningTrial(battle) ?? {}, changes);
    return { judge: seat(battle), accused: seat(battle, 'right') };
  }

  it.each<[Partial<TrialSubPhase>, string]>([
    [{ trialEligibility: 'full' }, ''],
    [{ trialEligibility: 'partial' }, '判决尚未成熟'],
    [{ trialEligibility: 'partial', verdictReady: true }, ''],
    [{ selfIncriminationRisk: 0.5 }, '判决尚未成熟'],
    [{ selfIncriminationRisk: 0.5, hasSelfAwareness: false }, ''],
  ])('the verdict of %o', (changes, reason) => {
    // A ripe case to start from: evidence 5 against defence 2 and no risks. The changes are spread
    // after these values, so a row can override one of them. A self-incrimination risk of 0.5
    // holds the verdict back only while the accused is not marked as lacking self-awareness.
    const values = { evidencePressure: 5, defensePressure: 2, heavyVerdictRisk: 0, selfIncriminationRisk: 0 };
    expect(inCourt({ ...values, ...changes }).judge.ask({ id: 'request_verdict' }).reason).toBe(reason);
  });

  it('an accused who cannot defend himself may still keep silent', () => {
    const { accused, judge } = inCourt({ canDefend: false });
    expect(accused.ask({ id: 'deny_charge' }).reason).toBe('当前审判目标类型不能有效辩护');
    expect(accused.ask({ id: 'remain_silent' }).reason).toBe('');
    // `canDefend` binds the accused alone; the judge's side gets no such refusal for the same card
    // in the same trial.
    expect(judge.ask({ id: 'deny_charge' }).reason).toBe('');
    expect(inCourt({ canRemainSilent: false }).accused.ask({ id: 'remain_silent' }).reason).toBe(
      '当前审判目标类型不能主张沉默',
    );
  });
});
