// Whether a fighter's own words declare a domain. Nothing else gives him one, whatever his archetype says.
import type { DomainScript, DuelCharacterCard, DuelCharacterProfile } from './types.ts';

const DOMAIN =
  /领域展开|生得领域|开放领域|顶级领域|顶尖领域|顶格领域|最高级领域|未完成领域|瑟拉顿|凯维斯坦|赞德洛|西维琳|陶梅洛|布拉索|奥什维|柯瑞奈|佩利索|萨伦蒂|德拉文|维斯特哈|domain expansion/i;
const NO_DOMAIN = /无明确领域|无领域|没有领域|不具备领域|未掌握领域|no\s+domain|^无$/i;
const UNKNOWN = /未知|未公开/;
const ANSWER_TO_DOMAINS = /简易领域|simple domain|梅洛瓦|dudi|ruro|zize|zoze|vize|反领域|领域对策/i;

export function hasPositiveDomainDeclarationText(text: string): boolean {
  return DOMAIN.test(text);
}

export function hasNoDomainDeclarationText(text: string): boolean {
  return NO_DOMAIN.test(text.trim()) || (UNKNOWN.test(text) && !DOMAIN.test(text));
}

/** The text knows an answer to domains, and names none of its own. */
export function isAntiDomainOnlyText(text: string): boolean {
  return ANSWER_TO_DOMAINS.test(text) && !DOMAIN.test(text);
}

export function declaresDomain(profile: DuelCharacterProfile, own: DuelCharacterCard | undefined): boolean {
  const written = declaresOwnDomain(profile);
  if (written !== undefined) return written;
  const script = profile.domainScript ?? own?.domainScript;
  const text = [profile.domainProfile, own?.domainProfile, script?.domainName].join(' ');
  if (isAntiDomainOnlyText(text) || hasNoDomainDeclarationText(text)) return false;
  return Boolean(script) || (profile.hasDomainAccess ?? hasPositiveDomainDeclarationText(text));
}

/**
 * A player's own fighter has the domain that somebody designed for him, that his field speaks of or that a trait
 * names. The gate and the dealing of cards both ask here. Nothing for everybody else.
 */
export function declaresOwnDomain(fighter: Readonly<Partial<DuelCharacterProfile>>): boolean | undefined {
  const { customDuel, domainScript, domainProfile = '', innateTraits = [], flags = [] } = fighter;
  if (!customDuel) return undefined;
  if (flags.includes('noDomain')) return false;
  const isSpokenOf = /领域|[Dd]omain/.test(domainProfile) && !isAntiDomainOnlyText(domainProfile);
  return (
    isDesigned(domainScript) ||
    (isSpokenOf && !leavesDomainOut(domainProfile)) ||
    [domainProfile, ...innateTraits].some(namesOwnDomain)
  );
}

/** 奎德斯比 is the domain that only lives learn. */
function namesOwnDomain(text: string): boolean {
  return (DOMAIN.test(text) || text.includes('奎德斯比')) && !leavesDomainOut(text);
}

/** How players say that there is none: before the word, behind it or alone. */
const NONE = '(?:暂?无|无法|没有|没学[会过]|不[会能懂]|未(?:掌握|学会|习得|觉醒)|none|n/a)';
const NO_DOMAIN_OPENED = `${NONE}(?:展开|使用|学会|掌握|开)?(?:生得)?领域`;
/** So begins what he says of himself. "使对手暂时无法展开领域" tells what his domain does. */
const HIMSELF =
  '(?:但是?|可[是惜]?|不过|然而|只是|其实|却|[我他她]|自己|本人|目前|现在|暂时?|还|尚|仍然?|依然)';
/** 展开后，自身无法使用领域 only says when. */
const THE_CHARACTER = '(?<![后时间]\\P{L}+)(?:自身|本身|该角色)';
const LEFT_OUT = new RegExp(
  [
    // The first mention of a domain decides. Before the word 领域展开 it may be another's: 能破解领域，不会领域展开
    `^(?:(?!(?<!简易)领域).)*${NO_DOMAIN_OPENED}`,
    `^(?:(?!领域展开).)*(?<!\\p{L})(?:${HIMSELF}|${THE_CHARACTER})*${NO_DOMAIN_OPENED}(?:展开)?(?!\\p{L})`,
    `(?=${NO_DOMAIN_OPENED})(?<=领域展开[:：]|(?<!\\p{L})${HIMSELF}+)`,
    // 会领域展开，但没有“必中” lacks only a part
    `(?<!(?<!展开[、/和与或（])简易)领域(?:展开)?\\P{L}*${HIMSELF}*${NONE}(?![\\p{L}\\p{N}“‘「『])`,
    `^\\P{L}*(?:${NONE}\\P{L}*)?$`,
  ].join('|'),
  'isu',
);

export function leavesDomainOut(text: string): boolean {
  return hasNoDomainDeclarationText(text) || LEFT_OUT.test(text);
}

/** A saved character has a script for whatever stood in its field. One that holds only the name was never designed. */
function isDesigned(script: DomainScript | null | undefined): boolean {
  const { id: _id, domainName: _name, ...design } = script ?? {};
  return Object.values(design).some((part) =>
    typeof part === 'object' ? Object.keys(part).length > 0 : Boolean(part),
  );
}
