/*
 * Plays whole expedition nights through the scene flow and checks what they leave in the card
 * record, the party, the dialogs and the status lines. Each test starts a night with a list of
 * dialog answers, walks to the node that has a wanted action, may edit the stored run there, and
 * then taps the node to resolve it. The active run is fetched anew for each check, so values
 * needed for a comparison are taken before the tap. Ports swapped with connectNight take effect
 * from that moment, so a swap has to precede the step that it should influence.
 */
import { describe, expect, it } from 'vitest';
import { copyJson } from '../../../../game/base/json.ts';
import { night, nightConfig } from '../../../../game/expedition/night.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import { getCardRecord } from '../../../../game/expedition/records/card-record.ts';
import { applyBoonChoice } from '../../../../game/expedition/run/boons.ts';
import { initializeMemberResources } from '../../../../game/expedition/run/members.ts';
import { partyMemberById, presentParty } from '../../../../game/expedition/run/party.ts';
import { abandonCurrentRun, completeIntro, startRunFlow } from '../../../../game/expedition/scenes/start.ts';
import { resolveStoryEvent } from '../../../../game/expedition/scenes/story.ts';
import type { VelinRun } from '../../../../game/expedition/types.ts';
import { beginWalk, given } from './walk.ts';

type Walk = Awaited<ReturnType<typeof beginWalk>>;
/**
 * Tests also write currentHp on what this returns and then save the run, so it must be the member
 * inside that run. A run without the player throws at once.
 */
const playerOf = (run: VelinRun) => initializeMemberResources(given(partyMemberById(run, 'player')));

describe('going in', () => {
  it('plays the opening until it has been seen, and refuses guests and empty cards', async () => {
    let played = 0;
    // Counts the showings. The flow is started twice below, with completeIntro in between, and the
    // count must still end at one.
    connectNight({ page: { playCinematic: async () => void played++ } });
    const { world, identity, run } = await beginWalk('settle');
    await completeIntro(identity);
    await abandonCurrentRun();
    await startRunFlow(true);
    expect([played, run().flags.introCompleted]).toEqual([1, true]);
    await abandonCurrentRun();
    // The first card has no characters and the second no holder; the last two status lines come in
    // the same order.
    for (const loginCard of [{ characterCards: () => [] }, { holder: () => null }]) {
      connectNight({ loginCard });
      await startRunFlow();
    }
    // The whole list is compared, so the two successful starts together may leave only one joining
    // line.
    expect(world.statuses).toEqual([
      '已由 岚 加入芬斯卓班行动。',
      '当前登录卡内没有可用成员，无法进入维林事变。',
      '维林事变仅允许比赛卡或普通登录卡进入，请先读取登录卡。',
    ]);
  });
});

describe('forks', () => {
  // The order of the answers is a ranking: a dialog that offers both ysquell and tahlix gets
  // ysquell in the third row, and tahlix is taken only where ysquell is not on offer.
  it.each([
    [['stay'], 'outside_distress', ['player', 'pimbrace']],
    [['enter', 'fenstrow'], 'fenstrow_find_pimbrace', ['player', 'fenstrow']],
    [['ysquell', 'tahlix', 'enter'], 'dravmire_ambush', ['player', 'ysquell']],
    [['tahlix', 'enter'], 'abrevoth_station', ['player', 'tahlix']],
  ])('%j leads to %s with %j', async (answers, action, party) => {
    const { run, walkTo } = await beginWalk(...answers);
    await walkTo(action);
    expect(presentParty(run()).map(({ id }) => id)).toEqual(party);
  });

  it('keeps nothing of a fork that was left unanswered', async () => {
    const { world, run, tap, walkTo } = await beginWalk('enter');
    await walkTo('ketrow_sealed');
    const before = run();
    // Makes the walk's ask return null for dialogs of kind branch. The run as a whole must then
    // equal the one read before the tap, not just stand at the same node.
    world.answers = ['close branch'];
    await tap();
    expect(run()).toEqual(before);
  });
});

describe('two tabs', () => {
  it.each([
    ['played on', 'curtain_order', ({ walkTo }: Walk) => walkTo('outside_distress')],
    ['given up', 'curtain_order', () => abandonCurrentRun()],
    ['ended the night', 'outside_ending', ({ tap }: Walk) => tap()],
  ])('while a question stood, the other has %s: its answer undoes nothing', async (_, action, playOn) => {
    const walk = await beginWalk('stay', 'settle');
    await walk.walkTo(action);
    // The walk's own ask is kept, because the port is about to be replaced and the question still
    // needs its ordinary answer afterwards.
    const { ask } = nightPorts;
    let elsewhere: unknown;
    connectNight({
      async ask(dialog) {
        // The ordinary ask goes back first. Otherwise the dialogs that playOn opens would land in
        // this function again and start another round of playing on.
        connectNight({ ask });
        await playOn(walk);
        // Taken after the other tab has acted and before the first question is answered, so any
        // write made by the late answer shows up as a difference.
        elsewhere = getCardRecord(walk.identity);
        return ask(dialog);
      },
    });
    await walk.tap();
    expect(getCardRecord(walk.identity)).toEqual(elsewhere);
    expect(walk.world.statuses.at(-1)).toContain('另一个标签页');
  });
});

describe('pauses', () => {
  it('puts the rest before the last stage in the way of the tapped node, and sharpens at every stage', async () => {
    const { run, node, tap, walkTo } = await beginWalk('ysquell', 'tahlix', 'enter', 'sharpen');
    await walkTo('morvane_death_battle');
    // Three stacks at 0.12 each make 0.36. The rest before the last stage adds the fourth, which
    // gives the 0.48 expected at the end.
    expect(run().sharedDamageBoost).toEqual({ ratio: 0.36, stacks: 3 });
    const { id } = node();
    // This tap does not resolve the battle node. It puts a rest in front of it that remembers the
    // node in resumeNodeId, and the next tap resolves the rest and comes back to the same id.
    await tap();
    expect(node()).toMatchObject({ label: '第5层 · 层间休整', resumeNodeId: id });
    await tap();
    expect([node().id, run().crisis, playerOf(run()).damageBoostRatio]).toEqual([id, 5, 0.48]);
  });

  it('gets one who is down up again by a rest, but not by the rest between stages', async () => {
    const { world, run, tap, change, walkTo } = await beginWalk('recover', 'player');
    await walkTo('stage_rest');
    // Sets up both rests at once: the player is down, the stage rest is the current node, and the
    // first entry still queued becomes a random rest. The boon is applied twice, and the dialog
    // checked at the end then speaks of 100% of the maximum, which lifts the player from 0 to
    // exactly maxHp.
    change((hurt) => {
      playerOf(hurt).currentHp = 0;
      hurt.routeQueue[0] = Object.assign(given(hurt.routeQueue[0]), { action: 'random_rest' });
      const boon = given(nightConfig().expeditionDesign.boonPool.find(({ id }) => id === 'rear_line'));
      applyBoonChoice(hurt.expedition, boon);
      applyBoonChoice(hurt.expedition, boon);
    });
    // The first tap resolves the rest between stages and must leave him at 0; only the second
    // reaches the random rest.
    await tap();
    expect(playerOf(run()).currentHp).toBe(0);
    await tap();
    expect(playerOf(run()).currentHp).toBe(playerOf(run()).maxHp);
    expect(world.dialogs.at(-1)?.paragraphs).toEqual(['岚恢复相当于上限 100% 的体势与 CE，恢复不会溢出。']);
  });

  it('lets an accident swing further in a more dangerous stage', async () => {
    const { world, run, tap, change, walkTo } = await beginWalk('stay', 'recover');
    await walkTo('outside_distress');
    change((stored) => {
      // Tap resolves the current node, so this works because the walk stands on the last node of
      // the list.
      given(stored.nodes.at(-1)).action = 'random_accident';
      playerOf(stored).currentHp = 100;
    });
    // Fixed only after the walk, so the road up to here is not drawn with zeros. A draw of 0 gives
    // the loss of 14%.
    connectNight({ random: () => 0 });
    await tap();
    // The loss is a share of maxHp, not of the HP left: with a maxHp of 200, 100 would become 72.
    expect(playerOf(run()).currentHp).toBe(Math.round(100 - playerOf(run()).maxHp * 0.14));
    expect(world.dialogs.at(-1)?.paragraphs[0]).toMatch(/^岚的体势发生 -14\.0% 改变。/);
    expect(run().ledger.at(-1)).toMatchObject({ type: 'accident', points: 1860 });
  });
});

describe('story events', () => {
  it.each([
    [false, '最后的托付', true],
    [true, '加班之后', undefined],
  ])('with the rescue %s ends as %s', async (isRescued, title, incapacitated) => {
    const { world, identity, run, node, change, walkTo } = await beginWalk('enter', 'fenstrow');
    await walkTo('fenstrow_ending');
    const id = 'fenstrow_survived';
    const milestone = {
      id,
      label: '',
      effect: '',
      nodeId: '',
      encounterId: '',
      routeId: '',
      at: '',
      evidence: {},
    };
    // This entry is the sole difference between the two rows, so its presence under that id
    // decides which ending is told.
    if (isRescued)
      change(({ historyRewrite }) => Object.assign(historyRewrite.rewrites, { [id]: milestone }));
    // Held on to because the ending clears activeRun, after which run() would throw. The party is
    // therefore read from this object, which the event changes in place.
    const ending = run();
    await resolveStoryEvent(identity, ending, node());
    // The ending is the last dialog but one; another follows it.
    expect(world.dialogs.at(-2)?.title).toBe(title);
    expect(getCardRecord(identity)).toMatchObject({ activeRun: null, runs: [{ outcome: 'clear' }] });
    expect(partyMemberById(ending, 'fenstrow')?.incapacitated).toBe(incapacitated);
  });

  it('lets the player grow only where the document allows it', async () => {
    const { run, tap, walkTo } = await beginWalk('stay', 'recover', 'martial');
    await walkTo('outside_distress');
    expect(run().eventGrowthHistory).toEqual([]);
    const { maxHp, maxCe } = playerOf(run());
    // The switch is set on a copy, so the configuration read before stays as it was. Until here
    // growth was off, which is why the history above is empty despite the martial answer.
    night.config = { ...copyJson(nightConfig()), eventGrowthEnabled: true };
    await tap();
    expect(playerOf(run())).toMatchObject({
      maxHp: Math.round(maxHp * 1.1),
      maxCe,
      eventGrowth: { martial: 1 },
    });
    expect(run().sharedDamageBoost).toEqual({ ratio: 0.12, stacks: 1 });
  });
});
