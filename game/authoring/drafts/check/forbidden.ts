// Nothing in a draft is ever run. One that holds code, a request or a secret is refused all the same: its model
// was not writing a character.
import type { ValidationIssue } from '../../character/types.ts';

const AI_FORBIDDEN_KEY =
  /^(?:mechanismscript|javascript|script|code|eval|function|html|apikey|api_key|defaultapikey|baseurl|endpoint|networkrequest)$/i;

const AI_FORBIDDEN_TEXT =
  /<script\b|javascript:|\beval\s*\(|new\s+Function\s*\(|\bfetch\s*\(|\bXMLHttpRequest\b|\bWebSocket\s*\(|\bprocess\.env\b|api[_ -]?key\b|=>/i;

/** Walks with a list of its own, since a reply may be nested deeper than the stack. */
export function scanAiDraftForExecutableContent(
  root: unknown,
  rootPath: string,
  errors: ValidationIssue[],
): void {
  const visited = new Set<object>();
  const waiting = [{ key: '', value: root, path: rootPath }];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { key, value, path } = next;
    if (AI_FORBIDDEN_KEY.test(key))
      errors.push({ path, code: 'forbidden-field', message: `AI 草稿不得包含字段：${key}` });
    if (typeof value === 'string' && AI_FORBIDDEN_TEXT.test(value))
      errors.push({ path, code: 'executable-content', message: 'AI 草稿不得包含代码、网络调用或秘密字段' });
    if (typeof value !== 'object' || value === null || visited.has(value)) continue;
    visited.add(value);
    for (const [name, member] of Object.entries(value).reverse())
      waiting.push({ key: name, value: member, path: `${path}.${name}` });
  }
}
