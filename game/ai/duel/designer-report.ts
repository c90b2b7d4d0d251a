// What the designer says of a character that has come through, or of one that has not.
import { redactAiSecrets } from '../replies/redaction.ts';
import { formatDuelGeneratedTermLine } from './generated-terms.ts';
import { type DesignedCharacter, listIssues } from './strict-draft.ts';

/**
 * The hint about uncovered text appears only above zero: three cards and two unresolved passages
 * give both numbers, three cards and none give just the first.
 */
export function describeDesignStatus({ suggestion, standardization }: DesignedCharacter): string {
  const { unresolvedCount } = standardization;
  const hints = unresolvedCount > 0 ? `，另有 ${unresolvedCount} 条文案覆盖提示` : '';
  return `AI 设计完成：${suggestion.specialHands.length} 张卡牌已通过原子效果编译${hints}。确认后才会写入工作台。`;
}

/**
 * `aiDraft` may be absent, and then the paragraphs drawn from it fall away while terms and battle
 * text can still appear.
 */
export function describeDesign({ suggestion }: DesignedCharacter, battleText: string): string {
  const { aiDraft, generatedTerms } = suggestion;
  const { analysis, repairReport, validation, semanticValidation: traced } = aiDraft ?? {};
  // Six repairs at most are spelled out, but the sentence below gives the report's own
  // `repairCount`, so it can speak of nine and list six.
  const repairs = repairReport?.repairs.slice(0, 6).map(({ path, reason }) => `${path}（${reason}）`) ?? [];
  const warnings = listIssues(validation?.warnings ?? [], 4);
  const terms = generatedTerms.map(formatDuelGeneratedTermLine).join('；');
  const paragraphs = [
    analysis && `解析：${analysis}`,
    repairs.length > 0 && `接收器已完成 ${repairReport?.repairCount} 项安全格式修复：${repairs.join('；')}`,
    warnings && `本地复核提示：${warnings}`,
    traced &&
      `原文覆盖：${traced.clauseReports.length} 条语义子句，安全可执行 ${traced.compiledEffects.length} 项。`,
    terms && `生成词条：${terms}`,
    battleText && `战斗短文：${battleText}`,
  ];
  // Parts without content are false, undefined or empty and drop out here. If nothing is left, the
  // fixed sentence stands in.
  return paragraphs.filter(Boolean).join('\n\n') || '角色与卡牌候选已生成。请检查候选预览后再应用到工作台。';
}

/**
 * An empty request ID counts as a missing one, so the player is never shown a label with nothing
 * behind it.
 */
export function describeFailedDesign(message: string, requestId: string | undefined): string {
  const help = requestId
    ? `本次请求 ID：${redactAiSecrets(requestId)}\n已写入“AI总结 > 本机 AI 诊断”，可点击“复制诊断”发给管理员。`
    : '已写入“AI总结 > 本机 AI 诊断”，可复制最近诊断给管理员。';
  return [message, help, '角色表单没有被覆盖，仍可继续手动填写。'].join('\n\n');
}
