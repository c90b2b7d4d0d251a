// Tags and a designed domain stand in no field of the form: they go with the words that stood for them.
import type { JsonRecord } from '../../base/json.ts';
import { nameOfDomain, splitCustomDuelList } from '../../character/custom-texts.ts';
import { isAntiDomainOnlyText, leavesDomainOut } from '../../duel/domain-declaration.ts';
import { inferFieldTags } from './build.ts';
import type { CustomDuelFields } from './types.ts';

/** What the form said when it was last filled. */
export interface FilledWords {
  domain: string;
  tags: readonly string[];
}

export function readFilledWords(fields: CustomDuelFields): FilledWords {
  return { domain: fields.domain, tags: inferFieldTags(fields) };
}

export function dropPartsWithoutWords(fields: CustomDuelFields, filled: FilledWords): CustomDuelFields {
  const tags = inferFieldTags(fields);
  return {
    ...fields,
    specialHandTags: fields.specialHandTags.filter((tag) => tags.includes(tag) || !filled.tags.includes(tag)),
    domainScript: fields.domainScript && renameDomain(fields.domainScript, fields.domain, filled.domain),
  };
}

/** It stays as it is while the field has its name. Under another it keeps its effects; without any it goes. */
export function renameDomain(script: JsonRecord, domain: string, filled: string): JsonRecord | null {
  const names = splitCustomDuelList(domain)
    .filter((text) => !isAntiDomainOnlyText(text))
    .map(nameOfDomain);
  if (domain === filled || names.some((name) => name === script.domainName)) return script;
  const [domainName] = names;
  return !domainName || leavesDomainOut(domain) ? null : { ...script, domainName };
}
