// The black flash of a fighter grown old with it: the blow is a share of his own HP, each one that lands makes the
// next stronger, and it gives him back what he is made of.
import { roundStored } from '../../base/numbers.ts';
import { readCounter, setCounter } from '../counters/state.ts';
import { getDuelStandardPanelMitigation } from '../damage/standard-packet.ts';
import { file, getBlockIgnoreRatio } from '../play.ts';
import { changeStability } from '../resources/resource.ts';
import type {
  DuelBattle,
  DuelResource,
  RavokaiBlackFlashEffects,
  RavokaiBlackFlashResult,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { getDamageCap } from './finisher.ts';

/** How many of them a side has landed. */
const GROWTH = ['tahlix_after68_black_flash', 'black_flash_growth'] as const;

export const agedFlash = {
  /** It meets the opponent's body here, before the scales, as a battle card does. */
  shapeBlow(play) {
    const { action, actor, opponent, battle, effects, blow } = play;
    if (!effects.ravokaiBlackFlash) return;
    const figures = previewRavokaiBlackFlash(effects, actor, opponent, battle);
    file(play, 'ravokaiBlackFlash', figures);
    const body = getDuelStandardPanelMitigation(figures.directDamage, opponent, getBlockIgnoreRatio(action));
    blow.damage = Math.max(0, body.damage);
    blow.panelPrevented ||= body.mitigation.panelPrevented;
    blow.flashLabel = '黑闪！';
    blow.landsWhole = true;
  },

  meetTarget(play, target) {
    const { actor, opponent, battle, effects, blow } = play;
    if (!effects.ravokaiBlackFlash || blow.killsOutright) return;
    const skipOpponentStatus = target.type === 'unit';
    const figures = applyRavokaiBlackFlashEffect(effects, actor, opponent, battle, { skipOpponentStatus });
    file(play, 'ravokaiBlackFlash', {
      ...figures,
      directDamageBeforeDefense: figures.directDamage,
      directDamage: roundStored(blow.damage, 1),
    });
  },

  weighBlow({ evasion, records }) {
    if (evasion.evaded && records.ravokaiBlackFlash) records.ravokaiBlackFlash.evaded = true;
  },
} satisfies TechniqueFamily;

/** Its figures, with nothing changed. */
export function previewRavokaiBlackFlash(
  effects: RavokaiBlackFlashEffects,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): RavokaiBlackFlashResult {
  const stacks = Math.floor(readCounter(battle, actor.side, ...GROWTH));
  const ceiling = effects.ravokaiBlackFlashMaxHpRatio || 0.08;
  const grown =
    (effects.ravokaiBlackFlashBaseHpRatio || 0.03) +
    stacks * (effects.ravokaiBlackFlashGrowthPerHit || 0.005);
  const share = ceiling < 0 ? grown : Math.min(grown, ceiling);
  const source = Math.max(0, actor.hp * share);
  const multiplier = effects.ravokaiBlackFlashDamageMultiplier || 2.5;
  const uncappedDamage = Math.max(0, Math.round(source * multiplier));
  const capShare = effects.ravokaiBlackFlashTargetMaxHpDamageRatio || 0.45;
  const damageCap = getDamageCap(opponent, capShare);
  return {
    directDamage: Math.min(uncappedDamage, damageCap ?? uncappedDamage),
    sourceDamage: roundStored(source, 4),
    baseRatio: roundStored(share, 4),
    damageMultiplier: roundStored(multiplier, 4),
    maxHpRatio: roundStored(ceiling, 4),
    targetMaxHpDamageRatio: roundStored(capShare, 4),
    uncappedDamage,
    ...(damageCap !== undefined && { damageCap }),
    stacksBefore: stacks,
    stacksAfter: stacks + 1,
    hpHeal: 0,
    ceHeal: 0,
    previewOnly: true,
  };
}

/** What a black flash that has hit does beside its damage. The gains may pass the maxima until somebody clamps. */
export function applyRavokaiBlackFlashEffect(
  effects: RavokaiBlackFlashEffects,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  { skipOpponentStatus = false } = {},
): RavokaiBlackFlashResult {
  const { previewOnly: _, ...figures } = previewRavokaiBlackFlash(effects, actor, opponent, battle);
  const hpHeal = roundStored(actor.hp * (effects.ravokaiBlackFlashHpHealCurrentRatio || 0.08), 1);
  const ceHeal = roundStored(actor.ce * (effects.ravokaiBlackFlashCeHealCurrentRatio || 0.04), 1);
  actor.hp += hpHeal;
  actor.ce += ceHeal;
  changeStability(actor, effects.ravokaiBlackFlashStabilityDelta || 0.01);
  setCounter(battle, actor.side, ...GROWTH, figures.stacksAfter);
  if (!skipOpponentStatus)
    opponent.statusEffects.push({ id: 'ravokaiBlackFlashShock', label: '黑闪！', rounds: 1, value: 1 });
  return { ...figures, hpHeal, ceHeal };
}
