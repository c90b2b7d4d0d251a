// No card is a black flash. A card can only open a window, and the next close strike of its holder spends it.
import { includesAny } from '../../base/text.ts';
import { getBattleRuntimeActionDamage } from '../actions/numbers.ts';
import { inferDuelAccuracyProfile } from '../damage/accuracy.ts';
import type { DuelAction, DuelResource, DuelStatusEffect } from '../types.ts';

/**
 * The refusals come first and hold even against blackFlashEligible: true. That flag only spares a
 * card the tests of damage, range and bodily force that follow.
 */
export function isStrikeLikeAction(action: DuelAction): boolean {
  const { effects, blackFlashEligible, scalingProfile = '', damageType = '' } = action;
  // Only an outspoken false refuses; a card that leaves either field out goes on.
  if (blackFlashEligible === false || action.evasionAllowed === false) return false;
  if (action.domainSpecific || effects?.activateDomain || effects?.releaseDomain) return false;
  if (effects?.ravokaiBlackFlash || createsBlackFlashWindow(action)) return false;
  if (NO_ATTACK.test(`${action.cardType || action.type} ${scalingProfile}`)) return false;
  const text = getDuelActionText(action);
  // The text includes the description and the tags, so a single word there, such as 范围, is enough
  // to refuse a punch.
  if (SPATIAL_ATTACK.test(text) || FROM_AFAR.test(text)) return false;
  if (blackFlashEligible) return true;

  const hurts =
    getBattleRuntimeActionDamage(action) > 0 || action.instantKillOnHit || effects?.instantKillOnHit;
  if (!hurts || !CLOSE_PROFILES.includes(action.accuracyProfile || inferDuelAccuracyProfile(action)))
    return false;
  // One of the three is enough. The first two must match the whole field; a zero_ce scaling, for
  // example, passes by the second alone, since CLOSE_BLOW does not know that word.
  return BODILY_DAMAGE.test(damageType) || BODILY_SCALING.test(scalingProfile) || CLOSE_BLOW.test(text);
}

/** The first window in the list, whether or not its turn has come. */
export function takeBlackFlashWindow({ statusEffects }: DuelResource): DuelStatusEffect | undefined {
  // Ids must match exactly here. The window is removed from the holder's own list, so a second
  // call finds the next one or nothing. Without the check for -1, splice would take away his last
  // status instead.
  const place = statusEffects.findIndex(({ id }) => WINDOW_IDS.includes(id));
  return place < 0 ? undefined : statusEffects.splice(place, 1)[0];
}

const WINDOW_IDS = [
  'impactWindowCandidate',
  'burstTimingWindowCandidate',
  'blackFlashWindow',
  'black_flash_window',
];
/**
 * Lowered because the status text is lowered before the search; "impactWindowCandidate" as written
 * above could not be found in it.
 */
const WINDOW_WORDS = [...WINDOW_IDS, '爆发窗口候选', '爆发时机窗口候选'].map((word) => word.toLowerCase());

const NO_ATTACK = /domain|领域|healing|rct|反转术式|治疗|resource|support|defense|guard|防御/i;
const SPATIAL_ATTACK = /[苍赫茈解捌]|blue|red|purple|dismantle|cleave/i;
const FROM_AFAR =
  /slash|斩击|远程|远距|投射|射出|projectile|beam|光束|吸引|反转爆发|范围|area|aoe|必中|sure_hit|式神|shikigami/i;
const CLOSE_PROFILES = ['melee', 'weapon', 'execution_sword'];
const BODILY_DAMAGE = /^(?:melee|physical|cursed_tool)$/i;
const BODILY_SCALING = /^(?:physical|zero_ce|cursed_tool|melee|strike)$/i;
const CLOSE_BLOW = /strike|melee|physical|打击|体术|近身|拳|踢|肉搏|贴身|cursed_tool|咒具|刀|剑/i;

/** By its own effects: what its mechanics add is not seen. */
function createsBlackFlashWindow({ effects }: DuelAction): boolean {
  // The single status and the list are read as one. Words are sought anywhere in id or label,
  // unlike the exact ids by which a window is taken.
  return [effects?.selfStatus, ...(effects?.selfStatuses ?? [])].some(
    (status) => status && includesAny(`${status.id} ${status.label}`.toLowerCase(), WINDOW_WORDS),
  );
}

function getDuelActionText(action: DuelAction): string {
  const { id, label, name, description, effectSummary, damageType, scalingProfile, cardType, type } = action;
  const { tags = [], specialHandTags = [] } = action;
  const kind = [damageType, scalingProfile, cardType, type];
  // join writes an absent field as an empty string, so the word "undefined" does not get into the
  // text.
  return [id, label, name, description, effectSummary, ...kind, ...tags, ...specialHandTags].join(' ');
}
