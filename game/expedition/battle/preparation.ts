// The buff that a member takes into one boss battle. It raises the ranks of a copy of the card, and the resources of
// the battle; the run keeps nothing of it.
import { copyJson, keysOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp, roundTo } from '../../base/numbers.ts';
import { DUEL_DEFAULT_CUSTOM_STATS } from '../../character/ranks.ts';
import { removeStatus } from '../../duel/statuses.ts';
import type { DuelCharacterCard, DuelResource } from '../../duel/types.ts';
import { ask, nightConfig } from '../night.ts';
import { canUseBossPreparationBuff, getBossPreparationBuffById, stepVelinRank } from '../run/strength.ts';
import type { BossPreparationBuff, VelinEncounter, VelinPartyMember } from '../types.ts';
import { LASTING, toPercent } from './scene.ts';
import type { VelinBattle } from './types.ts';

/**
 * Lets the player pick one buff for a boss encounter and works it into that battle. The chosen
 * buff goes two ways: into a copied card, whose ranks it raises, and into the p1 pools of the
 * battle. The status put on p1 carries the damage factor and the rank steps, and its fixed id lets
 * an earlier one be taken off first. bossPreparationAppliedId in the activity context marks the
 * battle as done, so a repeated call changes nothing.
 */
const STATUS_ID = 'velinBossPreparation';

/** A buff that the fight already had is taken again without asking. */
export async function chooseBossPreparationBuff(
  member: VelinPartyMember,
  encounter: VelinEncounter,
  preset?: { id: string } | null,
): Promise<BossPreparationBuff | null> {
  const buffs = nightConfig().bossPreparationBuffs;
  if (!encounter.boss || buffs.length === 0) return null;
  // A preset whose id the lookup does not find falls through to the question below.
  const kept = preset && getBossPreparationBuffById(preset.id);
  if (kept) return kept;

  // Barred buffs stay in the list with a reason beside them; only their buttons are disabled.
  const barred = buffs.filter((buff) => !canUseBossPreparationBuff(member, buff));
  const answer = await ask({
    kind: 'buff',
    title: 'Boss战前强化',
    paragraphs: [
      [
        { strong: member.name || '当前角色' },
        `即将迎战「${encounter.label || 'Boss'}」。选择一个仅本场战斗生效的强化：`,
      ],
    ],
    choices: buffs.map((buff) => ({
      id: buff.id,
      label: buff.label,
      description: buff.description,
      ...(barred.includes(buff) && { facts: ['零咒力角色不可选择'] }),
    })),
    actions: buffs.map((buff, place) => ({
      id: buff.id,
      label: buff.label,
      primary: place === 0,
      ...(barred.includes(buff) && { disabled: true, hint: '当前角色没有可供强化的咒力' }),
    })),
    closable: false,
  });
  return getBossPreparationBuffById(answer ?? '');
}

export function applyBossPreparationToCharacterCard(
  card: DuelCharacterCard,
  buff: BossPreparationBuff | null,
): DuelCharacterCard {
  // Copied before the null check, so the caller gets a card of its own in either case.
  const prepared = copyJson(card);
  if (!buff) return prepared;
  const { baseStats = {}, cardTags = [] } = prepared;
  for (const stat of keysOf(DUEL_DEFAULT_CUSTOM_STATS)) {
    const steps = buff.rankDeltas[stat];
    // A stat that the card lacks stays absent: a delta raises ranks but never adds one.
    if (steps && stat in baseStats) baseStats[stat] = stepVelinRank(baseStats[stat], steps);
  }
  prepared.velinBossPreparationBuff = copyJson(buff);
  prepared.cardTags = distinct([...cardTags, 'velin_boss_preparation', `velin_boss_buff_${buff.id}`]);
  return prepared;
}

/** Once a battle: a second buff does not replace the first. */
export function applyBossPreparationToBattle(battle: VelinBattle, buff: BossPreparationBuff): void {
  const context = battle.activityContext;
  if (context.bossPreparationAppliedId) return;
  const fighter = battle.resourceState.p1;
  // The last argument is the least that may be held afterwards: 1 for HP, so that rounding cannot
  // fell a fighter with a sliver left, and 0 for CE, which may be empty.
  if (buff.maxHpRatio > 0) [fighter.hp, fighter.maxHp] = widen(fighter.hp, fighter.maxHp, buff.maxHpRatio, 1);
  if (hasCe(fighter) && buff.maxCeRatio > 0)
    [fighter.ce, fighter.maxCe] = widen(fighter.ce, fighter.maxCe, buff.maxCeRatio, 0);
  if (!fighter.isZeroCe && buff.ceRegenRatio > 0)
    fighter.ceRegen = roundTo(fighter.ceRegen * (1 + buff.ceRegenRatio), 2);

  removeStatus(fighter, STATUS_ID);
  // `value` is the damage share or, where that is 0, the largest rank step: deltas of 1 and 2 give
  // 2. The 0 in the list keeps Math.max from returning -Infinity for a buff without deltas.
  fighter.statusEffects.push({
    id: STATUS_ID,
    label: `Boss战前强化·${buff.label}（${getBossPreparationEffectText(buff, fighter)}）`,
    category: '增益状态',
    rounds: LASTING,
    value: buff.outgoingDamageRatio || Math.max(0, ...Object.values(buff.rankDeltas)),
    outgoingScale: 1 + buff.outgoingDamageRatio,
    rankDeltas: { ...buff.rankDeltas },
    temporaryForEncounter: true,
    stacks: 1,
  });
  // The context gets its own copy of the buff. The id that follows closes the guard at the top, so
  // it is set only after pools and status are done.
  context.bossBuff = copyJson(buff);
  context.bossPreparationAppliedId = buff.id;
}

function getBossPreparationEffectText(buff: BossPreparationBuff, fighter: DuelResource): string {
  // Both helpers return a list of one text or none, so spreading them leaves out what the buff
  // lacks. A damage share of 0.15 reads "最终伤害+15%".
  const share = (name: string, ratio: number) => (ratio > 0 ? [`${name}+${toPercent(ratio)}%`] : []);
  const ranks = (name: string, steps = 0) => (steps > 0 ? [`${name}+${steps}阶`] : []);
  const { body, martial, control } = buff.rankDeltas;
  const pieces = [
    ...share('最终伤害', buff.outgoingDamageRatio),
    ...ranks('体质', body),
    ...ranks('体术', martial),
    ...ranks('咒力操纵', control),
    ...share('体势上限', buff.maxHpRatio),
    ...(buff.requiresCe && !hasCe(fighter)
      ? ['无咒力：上限与回复不生效']
      : [...share('咒力上限', buff.maxCeRatio), ...share('咒力回复', buff.ceRegenRatio)]),
  ];
  return pieces.join('、') || '本场强化';
}

function hasCe({ isZeroCe, maxCe }: DuelResource): boolean {
  // A fighter who is not marked as without CE, but whose maximum is 0, counts as having none too.
  return !isZeroCe && maxCe > 0;
}

/** A greater pool, as full as it was. */
function widen(held: number, most: number, ratio: number, least: number): [held: number, most: number] {
  // With 60 held of 100 and a ratio of 0.2, the maximum becomes 120 and the held amount 72. The
  // clamp treats anything above the old maximum as full, and the inner Math.max avoids a division
  // by 0.
  const wider = Math.max(1, Math.round(most * (1 + ratio)));
  return [Math.max(least, Math.round(wider * clamp(held / Math.max(1, most), 0, 1))), wider];
}

declare module '../../duel/types/fighter.ts' {
  interface DuelCharacterCard {
    /**
     * Optional because only a card prepared with a buff is given it.
     */
    velinBossPreparationBuff?: BossPreparationBuff;
  }
}
