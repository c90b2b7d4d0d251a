// A special mechanism written as a script text. The script never runs: what it returns must be one JSON object,
// and that object is read.
import { readLine, type SpecialMechanismSpec, sanitizeSpecialMechanismSpec } from './spec.ts';

const LENGTH_LIMIT = 2400;

/** An author who writes one of these expects code to run. Texts inside the object do without them too. */
const FORBIDDEN_WORDS =
  'function|eval|constructor|prototype|__proto__|window|document|globalThis|self|fetch|XMLHttpRequest|' +
  'localStorage|sessionStorage|indexedDB|import|require|while|for|class|this|process|WebSocket|Worker';
const FORBIDDEN = new RegExp(`\\b(?:${FORBIDDEN_WORDS})\\b|=>|<\\s*script`, 'i');

export function parseSafeSpecialMechanismScript(script: unknown): SpecialMechanismSpec {
  const source = extractObjectText(script);
  let parsed: unknown;
  try {
    parsed = JSON.parse(source);
  } catch {
    throw new Error('特殊机制脚本必须使用 JSON 兼容写法：键名和字符串都要加双引号，不能写函数或表达式。');
  }
  return sanitizeSpecialMechanismSpec(parsed);
}

/** A bare object, one that is returned or exported, in parentheses or not. */
function extractObjectText(script: unknown): string {
  const text = readLine(script);
  if (text === '') throw new Error('特殊机制脚本为空。');
  if (text.length > LENGTH_LIMIT) throw new Error('特殊机制脚本超过长度限制。');
  if (FORBIDDEN.test(text))
    throw new Error('特殊机制脚本只允许返回静态对象，不能读取页面、网络、存储或执行函数。');
  const object = text
    .replace(/^\s*export\s+default\s+/, '')
    .trim()
    .replace(/^return\b/, '')
    .trim()
    .replace(/;$/, '')
    .trim()
    .replace(/^\((.*)\)$/, '$1')
    .trim();
  if (!object.startsWith('{') || !object.endsWith('}'))
    throw new Error('特殊机制脚本必须是 JSON 对象、return JSON 对象，或 export default JSON 对象。');
  return object;
}
