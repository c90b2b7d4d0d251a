// With what a card grows, as a label. What an author declares is taken; otherwise the card's tags tell.

import { ownEntry } from '../../base/json.ts';
import { includesAny } from '../../base/text.ts';
import type { DuelAction } from '../types.ts';
import type { DuelCardTemplate } from './types.ts';

/** Every way of writing a profile that has a shorter name. */
const aliases: Readonly<Record<string, string>> = {
  burst: 'ce_burst',
  output_burst: 'ce_burst',
  domain_pressure: 'domain',
  domain_sustain: 'domain',
  domain_control: 'domain',
  trial: 'trial_rule',
  rule_trial: 'trial_rule',
  evidence: 'trial_rule',
  jackpot: 'jackpot_rule',
  probability: 'jackpot_rule',
  rct: 'healing',
  rct_healing: 'healing',
  reverse: 'healing',
  reverse_cursed_technique: 'healing',
  reverse_cursed_technique_heal: 'healing',
  heavenly_restriction: 'zero_ce',
  tool: 'cursed_tool',
  guard: 'defense',
  shield: 'defense',
  block: 'defense',
  melee: 'physical',
  strike: 'physical',
  innate_technique: 'technique',
};

/** An unknown profile keeps its own name. */
function normalizeScalingProfile(value: string): string {
  const written = value.toLowerCase();
  return ownEntry(aliases, written) ?? written;
}

interface ProfileRule {
  profile: string;
  words?: readonly string[];
  cardType?: string;
  /** A requirement of the action that says the same. */
  flag?: 'requiresZeroCe' | 'requiresCursedTool';
}

/** The first that fits decides. */
const tagRules: readonly ProfileRule[] = [
  { profile: 'zero_ce', flag: 'requiresZeroCe', words: ['zero_ce', '零咒力', 'heavenly'] },
  { profile: 'cursed_tool', flag: 'requiresCursedTool', words: ['cursed_tool', '咒具', 'tool'] },
  { profile: 'domain', words: ['domain', '领域', 'barrier'], cardType: 'domain' },
  {
    profile: 'trial_rule',
    words: ['trial', 'evidence', 'verdict', '审判', '证据', '判决'],
    cardType: 'rule_trial',
  },
  {
    profile: 'jackpot_rule',
    words: ['jackpot', 'reach', 'probability', '赞德洛', '中奖', '演出'],
    cardType: 'jackpot',
  },
  {
    profile: 'healing',
    words: ['反转术式', 'rct', 'reverse', 'healing', '治疗', '疗伤', '正能量'],
    cardType: 'healing',
  },
  { profile: 'defense', words: ['defense', 'guard', '防御', '守势'], cardType: 'defense' },
  { profile: 'physical', words: ['physical', 'melee', 'strike', '体术', '近身', '打击'] },
];

const burstWords = ['burst', '爆发'];
const techniqueWords = ['technique', '术式', 'blue', 'red', 'limitless', 'slash', 'shrine'];

/** `tags` are those of action and template in one lower-cased text. */
export function readScalingProfile(action: DuelAction, { cardType }: DuelCardTemplate, tags: string): string {
  if (action.scalingProfile) return normalizeScalingProfile(action.scalingProfile);
  const rule = tagRules.find(
    (candidate) =>
      (candidate.flag !== undefined && action[candidate.flag] === true) ||
      candidate.cardType === cardType ||
      includesAny(tags, candidate.words ?? []),
  );
  if (rule) return rule.profile;
  const { id } = action;
  if (includesAny(id, burstWords)) return 'ce_burst';
  return includesAny(tags, techniqueWords) || includesAny(id, techniqueWords) ? 'technique' : 'balanced';
}
