// The form of a special term. What a term is good for is read from its words; what it gives a fighter is the
// evaluation's matter.
import { recordOf } from '../../base/json.ts';
import { toSafeText } from '../../base/text.ts';
import { normalizeCustomDuelLongText, parseOptionalDuelNumber } from '../../character/custom-texts.ts';
import type { DuelSpecialTermForAi } from '../../duel/types.ts';
import { DUEL_SPECIAL_TERM_MAX_ROUNDS } from '../../duel/vocabulary.ts';
import { accept, refuse } from './outcome.ts';
import type { Outcome } from './types.ts';
import { firstLine } from './written.ts';

/**
 * Reads the form of a special term and derives from its words what the player does not enter. The
 * name and definition are cut to length, searched for tag words, and the tags then decide the
 * category, which in turn decides the calculation template. The tags also decide whether a number
 * of rounds is required. TAG_WORDS says which tags a text earns, and KINDS says which of them
 * takes precedence.
 */
const NAME_LENGTH = 30;
const DEFINITION_LENGTH = 360;

/** Takes the fields `name`, `rounds` and `definition`. The term gets its id when it joins the list. */
export function readDuelSpecialTermForm(written: unknown): Outcome<DuelSpecialTermForAi> {
  const fields = recordOf(written);
  const name = firstLine(fields.name).slice(0, NAME_LENGTH);
  const definition = normalizeCustomDuelLongText(fields.definition, DEFINITION_LENGTH);
  const typedRounds = parseOptionalDuelNumber(fields.rounds, 1, DUEL_SPECIAL_TERM_MAX_ROUNDS);
  // Found before the checks because the one for rounds depends on them. The shortened texts are
  // searched, so words beyond the length limits earn no tag.
  const tags = inferDuelSpecialTermTags(name, definition);
  if (!name) return refuse('name', 'required', '请先填写特殊词条名。');
  if (!definition) return refuse('definition', 'required', '请先写清特殊词条定义。');
  // A survival term without rounds would have no stated end to its protection; other terms may
  // leave the number out.
  if (tags.includes('survivalRounds') && typedRounds === undefined)
    return refuse('rounds', 'required', '耐活/不死类词条需要填写保护回合数。');

  // Without a number the key is absent, not undefined. It is spread into the term and into params
  // separately, so params remains an object of its own.
  const lasting = typedRounds === undefined ? {} : { rounds: Math.round(typedRounds) };
  const category = inferDuelGeneratedCategoryFromTags(tags);
  return accept({
    name,
    ...lasting,
    definition,
    category,
    calculationTemplate: normalizeDuelCalculationTemplate('', category),
    params: { ...lasting },
    source: 'manual',
    tags,
  });
}

export function inferDuelSpecialTermTags(name: string, definition: string): string[] {
  // The joined text lets one pattern of a tag match in the name and the other in the definition.
  const text = `${name} ${definition}`;
  const found = TAG_WORDS.filter(([, ...patterns]) => patterns.every((words) => words.test(text)));
  // The leading tag is given to each term and has no row in KINDS, so a term with no other tag
  // falls into the category 'growth'.
  return ['debugSpecialTerm', ...found.map(([tag]) => tag)];
}

function inferDuelGeneratedCategoryFromTags(tags: readonly string[]): string {
  // The order of KINDS decides, not that of the tags. '千年咒灵' earns growthScaling and
  // curseAgeGrowth, and its category is curseAgeGrowth because that row comes first.
  return KINDS.find(({ tag }) => tags.includes(tag))?.category ?? 'growth';
}

/** A known template stays, whatever the category. */
export function normalizeDuelCalculationTemplate(value: unknown, category: unknown): string {
  const written = toSafeText(value).trim();
  // The template is looked up before the category: 'recovery' stays even with the category
  // 'growth'. An empty or unknown template leaves the choice to the category.
  const kind =
    KINDS.find(({ template }) => template === written) ?? KINDS.find((each) => each.category === category);
  return kind?.template ?? 'stableGrowthScaling';
}

/**
 * Shared by two tags, so a term with curseAgeGrowth has growthScaling as well. It carries no g
 * flag, so repeated tests do not depend on an earlier match.
 */
const GROWTH = /growth|成长|越活越强|长期存活|千年|百年|年限|沉淀|积累/i;

/** A tag needs one word of each of its patterns. */
const TAG_WORDS: readonly (readonly [tag: string, ...patterns: RegExp[]])[] = [
  ['survivalRounds', /survival|耐活|不会死|不死|不会被杀|不会被击杀|不结算死亡|不结算击杀|不会倒下|锁血/],
  ['growthScaling', GROWTH],
  ['curseAgeGrowth', GROWTH, /curseAgeGrowth|咒灵|咒物|受肉|半人半咒/],
  ['domainSpecialty', /domain|领域|必中|结界/],
  ['techniqueDisruption', /disruption|封锁|干扰|扰乱|压制|术式无效|破坏防御|关闭术式|限制行动/],
  ['bodyBoost', /bodyBoost|体质|肉体|力量|速度|耐久|暴君|强化/],
  ['resourceStock', /resourceStock|资源|库存|军团|尸体|僵尸|式神|召唤|傀儡/],
  ['burstWindow', /burst|爆发|一次性|超频|过载|全力|短时间/],
  ['recovery', /recovery|恢复|再生|反转术式|治疗|续航/],
  ['specialWeakness', /weakness|弱点|代价|限制|副作用|容易被/],
];

/** The first row whose tag a term holds decides. */
const KINDS = [
  { tag: 'survivalRounds', category: 'survival', template: 'survivalWindow' },
  { tag: 'curseAgeGrowth', category: 'curseAgeGrowth', template: 'curseAgeGrowthScaling' },
  { tag: 'growthScaling', category: 'growth', template: 'stableGrowthScaling' },
  ...[
    'domainSpecialty',
    'techniqueDisruption',
    'bodyBoost',
    'resourceStock',
    'burstWindow',
    'recovery',
    'specialWeakness',
  ].map((tag) => ({ tag, category: tag, template: tag })),
];
