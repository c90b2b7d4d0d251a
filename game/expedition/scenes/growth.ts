// Where the document allows it, every event lets the player's character grow in one respect.
import { ask, nightConfig, nowIso } from '../night.ts';
import { grantSharedDamageBoost, restoreMember } from '../road/rewards.ts';
import { initializeMemberResources } from '../run/members.ts';
import { partyMemberById } from '../run/party.ts';
import { GROWTH_IDS } from '../types/run.ts';
import type { GrowthChoice, GrowthId, ReadyMember, VelinRun, VelinRunNode } from '../types.ts';

interface Offer extends GrowthChoice {
  id: GrowthId;
}

/** Once a node. Null where nothing grew. */
export async function chooseEventGrowth(run: VelinRun, node: VelinRunNode) {
  const { eventGrowthEnabled, eventGrowth } = nightConfig();
  // Where no member has the id `player`, the first on the list grows instead.
  const member = partyMemberById(run, 'player') ?? run.party[0];
  // The history is the memory of what was granted, so opening a node's scene again does not ask
  // twice.
  const hasGrown = run.eventGrowthHistory.some(({ nodeId }) => nodeId === node.id);
  if (!eventGrowthEnabled || node.type !== 'event' || hasGrown || !member) return null;
  // Offers follow the order of `GROWTH_IDS`, not the document's, and the first of them becomes the
  // primary button.
  const offers = GROWTH_IDS.flatMap((id): Offer[] => {
    const growth = eventGrowth[id];
    return growth ? [{ ...growth, id, label: growth.label || id }] : [];
  });
  if (offers.length === 0) return null;

  const answer = await ask({
    kind: 'growth',
    title: `${node.label || '事件'} · 选择成长`,
    paragraphs: [
      `本次事件可让 ${member.name} 选择一项个人属性成长；其中附带的伤害提升会作为全队共享 BUFF，使所有队员同时增加一层。`,
    ],
    choices: offers.map(({ id, label, description }) => ({ id, label, description })),
    actions: offers.map(({ id, label }, place) => ({ id, label: `增加${label}`, primary: place === 0 })),
    closable: false,
  });
  const growth = offers.find(({ id }) => id === answer);
  // An answer that matches no offer records nothing, so this node may still be asked about later.
  return growth ? applyEventGrowthChoice(run, node, initializeMemberResources(member), growth) : null;
}

function applyEventGrowthChoice(run: VelinRun, node: VelinRunNode, member: ReadyMember, growth: Offer) {
  const { id: choice, label, description, maxHpRatio, maxCeRatio, damageBoostRatio } = growth;
  // The old maxima are kept for the gains answered below: 200 with a ratio of 0.1 grows to 220, a
  // gain of 20. Because of rounding, the gain is measured and not computed from the ratio.
  const { maxHp, maxCe } = member;
  if (maxHpRatio > 0) member.maxHp = Math.max(1, Math.round(maxHp * (1 + maxHpRatio)));
  if (maxCeRatio > 0) member.maxCe = Math.max(1, Math.round(maxCe * (1 + maxCeRatio)));
  // Only what has grown is filled up.
  restoreMember(
    member,
    maxHpRatio > 0 ? growth.recoverHpRatio : 0,
    maxCeRatio > 0 ? growth.recoverCeRatio : 0,
  );
  // The boost goes to the run, not to this member. `damageBoostGain` below is what this choice
  // brings, while `damageBoostRatio` is the party's total after it.
  const boost = grantSharedDamageBoost(run, damageBoostRatio);
  member.eventGrowth[choice] += 1;
  const record = { nodeId: node.id, nodeLabel: node.label, choice, label, memberId: member.id, at: nowIso() };
  // Two readers depend on this record: the once-per-node test looks for `nodeId`, and
  // `ensureSharedDamageBoostState` looks up `choice` in the document to add up the boost.
  run.eventGrowthHistory.push(record);
  return {
    ...record,
    description,
    damageBoostGain: damageBoostRatio,
    maxHpGain: member.maxHp - maxHp,
    maxCeGain: member.maxCe - maxCe,
    damageBoostRatio: boost.ratio,
    damageBoostStacks: boost.stacks,
  };
}
