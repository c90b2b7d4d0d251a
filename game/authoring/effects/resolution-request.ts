// What the AI is asked about the words that the local rules did not understand.
import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { type AtomicToolId, findAtomicTool } from '../../duel/atomic-effects/tools.ts';
import { authoredText } from '../../duel/authored.ts';
import type { EffectToolField } from '../character/tools.ts';
import { copyRecord } from '../character/values.ts';
import { type AtomicGraphToolOption, listAtomicGraphToolOptions } from './catalogue.ts';
import {
  ATOMIC_NORMALIZATION_SCHEMA,
  ATOMIC_RESOLUTION_REQUEST_SCHEMA,
  type ChineseEffectNormalization,
} from './types.ts';

/**
 * Builds the question that goes out for the fragments a normalization left unresolved.
 * createAtomicResolutionPrompt checks the schema, gathers the fragments' candidate tools into one
 * list, and uses that list to pick the tool definitions sent along. Card details come from the
 * optional context, with the normalization's own source as fallback for id and text. The check is
 * exported, so other callers can apply the same rule.
 */
export interface AtomicResolutionRequest {
  schema: typeof ATOMIC_RESOLUTION_REQUEST_SCHEMA;
  instruction: string;
  context: ResolutionContext;
  allowedTools: AtomicToolId[];
  allowedToolDefinitions: AllowedTool[];
  fragments: { unresolvedId: string; text: string; candidateTools: AtomicToolId[] }[];
}

interface ResolutionContext {
  cardId: string;
  cardName: string;
  cardText: string;
  /** An earlier contract of the card, whose numbers count before its wording. */
  legacySpecial: JsonRecord | null;
}

/**
 * Derived from describeTool, so the request's shape follows whatever that function returns.
 */
type AllowedTool = ReturnType<typeof describeTool>;

/**
 * The text names allowedTools and context.legacySpecial literally, so renaming those properties
 * means changing it too.
 */
const INSTRUCTION = [
  '只解析下列歧义片段。每个片段可展开为1到8个顺序 nodes；只能从 allowedTools 选择工具。',
  '只返回 vesk.atomic-effect-resolution-patch.v1 的 resolutions；每个 node 必须使用 type、tool、trigger、target、params 字段，不得返回 patches、toolId 或 fields。',
  'context.legacySpecial 是权威旧合同：其中的精确数值优先于文案且必须原样保持；不得发明文案和 legacySpecial 都未声明的公式、状态、倍率或数值。',
  '不得覆盖角色、卡牌基础伤害或其他非歧义字段；无法无损表达时不要猜测。',
].join('\n');

/**
 * Counted in string units: a text of 2000 loses its last 400. Fragments are not cut.
 */
const CARD_TEXT_LIMIT = 1600;

export function createAtomicResolutionPrompt(
  normalization: ChineseEffectNormalization,
  context?: Partial<ResolutionContext>,
): AtomicResolutionRequest {
  // Has to come first, since the lines below read unresolved as a list.
  requireNormalization(normalization);
  const { sourceId, sourceText, unresolved } = normalization;
  const { cardId, cardName, cardText, legacySpecial } = recordOf(context);
  // Fragments offering a, b and b, c yield a, b and c once each. Ids that findAtomicTool does not
  // know are dropped.
  const allowedTools = distinct(unresolved.flatMap(({ candidateTools }) => candidateTools)).filter(
    findAtomicTool,
  );
  return {
    schema: ATOMIC_RESOLUTION_REQUEST_SCHEMA,
    instruction: INSTRUCTION,
    context: {
      cardId: authoredText(cardId) || sourceId,
      cardName: authoredText(cardName),
      cardText: (authoredText(cardText) || sourceText).slice(0, CARD_TEXT_LIMIT),
      legacySpecial: isRecord(legacySpecial) ? copyRecord(legacySpecial) : null,
    },
    allowedTools,
    allowedToolDefinitions: listAtomicGraphToolOptions()
      .filter(({ id }) => allowedTools.includes(id))
      .map(describeTool),
    fragments: unresolved.map(({ id, text, candidateTools }) => ({
      unresolvedId: id,
      text,
      candidateTools: [...candidateTools],
    })),
  };
}

/** A normalization is the game's own record, but the published functions can be handed anything. */
export function requireNormalization(value: unknown): void {
  if (recordOf(value).schema !== ATOMIC_NORMALIZATION_SCHEMA)
    throw new Error('normalization schema is invalid');
}

/**
 * Properties are picked by name, so a new one in the catalogue stays out of the request until it
 * is added here.
 */
function describeTool({ id, label, defaultTrigger, triggers, targets, fields }: AtomicGraphToolOption) {
  return { id, label, defaultTrigger, triggers, targets, fields: fields.map(withoutStep) };
}

/** The step is only for the form's arrows. */
function withoutStep(field: EffectToolField) {
  // Other kinds pass through as the same object. A number field is copied without its step,
  // leaving the catalogue's own entry unchanged.
  if (field.type !== 'number') return field;
  const { step: _step, ...rest } = field;
  return rest;
}
