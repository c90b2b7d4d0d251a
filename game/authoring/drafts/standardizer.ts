// The last look at a draft before the player sees it: its cards' effects are made canonical, and their summaries are
// read by the local rules. Only the effects are played, so prose that no effect carries out is a warning, never an error.

import { copyPlain, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { isList } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import type { ValidationIssue } from '../character/types.ts';
import { compileAtomicEffectGraph, createAtomicEffectGraph } from '../effects/graph.ts';
import { validateAtomicEffectGraph } from '../effects/graph-check.ts';
import { serializeAtomicEffectDsl } from '../effects/line-writer.ts';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
  splitFragments,
} from '../effects/normalizer.ts';
import type { PrintedFigures } from '../effects/sentences/compile.ts';
import type { AtomicEffectGraphDocument, ChineseEffectNormalization } from '../effects/types.ts';
import { copyDraft } from './copy.ts';
import { visibleNameOf } from './visible-names.ts';

export interface CardStandardizationReport {
  cardId: string;
  cardName: string;
  source: 'structured-effects';
  compiledEffects: AtomicEffect[];
  /** Null when the card failed; it then has no compiled effects and no lines either. */
  graph: AtomicEffectGraphDocument | null;
  dsl: string;
  /** Null for an empty summary. */
  normalization: ChineseEffectNormalization | null;
  unresolved: string[];
  diagnostics: { path?: string; code: string; message: string }[];
}

export interface CharacterStandardizationResult<Draft> {
  ok: boolean;
  canApply: boolean;
  cards: CardStandardizationReport[];
  unresolvedCount: number;
  errors: (ValidationIssue & { issues?: ValidationIssue[] })[];
  /** Absent when the draft has no list of cards. */
  warnings?: ValidationIssue[];
  /** A copy of the input, in which each card that compiled carries its compiled effects. */
  draft: Draft;
}

/** Takes a prepared draft, or an envelope as the model wrote it. */
export function standardizeCharacterDraft<Draft>(input: Draft): CharacterStandardizationResult<Draft> {
  const draft = copyDraft(input) as Draft;
  const { character, suggestion } = recordOf(draft);
  const { cards } = isRecord(character) ? character : recordOf(suggestion);
  if (!isList(cards)) {
    const errors = [{ path: 'character.cards', code: 'cards-required', message: 'AI 候选缺少卡牌数组' }];
    return { ok: false, canApply: false, cards: [], unresolvedCount: 0, errors, draft };
  }

  const outcomes = cards.map((card, index) => standardizeCard(isRecord(card) ? card : {}, index));
  const reports = outcomes.map(({ report }) => report);
  const errors = outcomes.flatMap(({ issues }, index) =>
    issues.length > 0 ? [failureOf(issues, index)] : [],
  );
  const warnings = reports.flatMap(proseWarnings);
  const ok = errors.length === 0;
  return { ok, canApply: ok, cards: reports, unresolvedCount: warnings.length, errors, warnings, draft };
}

export const aiEffectStandardizer = Object.freeze({ standardizeCharacterDraft });

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskAiEffectStandardizer: typeof aiEffectStandardizer;
  }
}

/** Gives the card its compiled effects. One that fails keeps them as they were written. */
function standardizeCard(
  card: JsonRecord,
  index: number,
): { report: CardStandardizationReport; issues: ValidationIssue[] } {
  const cardId = toSafeText(card.id);
  const summary = toSafeText(recordOf(card.text).summary);
  const printed = {
    damage: toNumber(recordOf(card.power).attack),
    ce: toNumber(recordOf(recordOf(card.cost).ce).value),
  };
  const normalization = summary ? normalizeChineseEffectText(summary, { sourceId: cardId, printed }) : null;
  const graph = createAtomicEffectGraph(card.effects, {
    graphId: `ai-candidate-${cardId || 'card'}`,
    metadata: { source: 'ai-character-designer', cardId },
  });
  const { ok, errors: issues } = validateAtomicEffectGraph(graph);
  const compiledEffects = ok ? compileAtomicEffectGraph(graph) : [];
  if (ok) card.effects = copyPlain(compiledEffects);

  const report: CardStandardizationReport = {
    cardId: cardId || `card-${index + 1}`,
    cardName: toSafeText(card.name) || `卡牌 ${index + 1}`,
    source: 'structured-effects',
    compiledEffects,
    graph: ok ? graph : null,
    dsl: ok ? serializeAtomicEffectDsl(graph) : '',
    normalization,
    unresolved: splitFragments(withoutNames(summary, compiledEffects))
      .map(({ text }) => text)
      .filter((text) => !isCovered(withoutKind(text, card, compiledEffects), compiledEffects, printed)),
    diagnostics: copyPlain([...issues, ...(normalization?.diagnostics ?? [])]),
  };
  return { report, issues };
}

/** The repair names the effects of which a summary is silent. Those that the card has do happen. */
function withoutNames(summary: string, effects: readonly AtomicEffect[]): string {
  const names = effects.map(visibleNameOf);
  return summary.replace(/可执行效果：((?:(?!可执行效果：)[^。])+)。/g, (words, told: string) =>
    told.split('、').every((name) => names.includes(name)) ? '\n' : words,
  );
}

/** 造成30点单体普通伤害 says no more than 造成30点伤害, but only some cards pierce, or strike everybody. */
function withoutKind(sentence: string, card: JsonRecord, effects: readonly AtomicEffect[]): string {
  const pierces = recordOf(card.damage).type === 'penetrate';
  const sweeps = effects.some(({ tool, params }) => tool === 'set_targeting' && params.scope !== 'single');
  const kinds = ['单体', '普通', ...(pierces ? ['穿透'] : []), ...(sweeps ? ['群体'] : [])];
  return sentence.replace(new RegExp(`(?<=点)(?:${kinds.join('|')})+(?=伤害)`, 'g'), '');
}

/** Only the effects are played: a sentence is true when the card prints it, or has an effect of its kind. */
function isCovered(sentence: string, effects: readonly AtomicEffect[], printed: PrintedFigures): boolean {
  const read = normalizeChineseEffectText(sentence, { printed, known: effects });
  const said = compileUnderstoodEffects(read);
  return (
    !read.aiRequired &&
    said.every(({ tool, target }) =>
      effects.some((effect) => effect.tool === tool && effect.target === target),
    )
  );
}

function failureOf(issues: ValidationIssue[], index: number) {
  return {
    path: `character.cards.${index}.effects`,
    code: 'atomic-compile-failed',
    message: '结构化效果未通过原子图校验',
    issues,
  };
}

function proseWarnings(report: CardStandardizationReport, index: number): ValidationIssue[] {
  return report.unresolved.map((text) => ({
    path: `character.cards.${index}.text.summary`,
    code: 'prose-coverage-warning',
    message: `文案片段未由本地规则覆盖：${text}`,
  }));
}
