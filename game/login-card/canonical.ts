// A stored character is a loose record that the card's editor changes. After an edit, its canonical record is
// brought in step with it, and what the duel plays is made anew from that.
import type { customCharacterV3 } from '../authoring/drafts/namespace.ts';
import { copyJson, isRecord, type JsonRecord, listOf, recordOf, recordsOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { lookUp } from '../registry/namespaces.ts';
import { buildLoginCardCanonicalHand, getLoginCardEditableHands } from './canonical-hands.ts';
import { normalizeCharacterCard, UNNAMED_CHARACTER } from './characters.ts';
import { firstText, isoTime, trimmedText, wholeNumber } from './fields.ts';
import type { LoginCardCharacterCard } from './types.ts';

export type AuthoringRules = typeof customCharacterV3;
type Loose = Readonly<JsonRecord>;

export interface CanonicalOptions {
  now: number;
  characterId?: string;
  source?: string;
  incrementRevision?: boolean;
}

/** A character that fails its validation is kept all the same; `canonicalValidation` says what is wrong. */
export function syncLoginCardCharacterCanonicalState(
  card: Loose,
  options: CanonicalOptions,
): LoginCardCharacterCard {
  const characterId = trimmedText(card.characterId, card.id, options.characterId);
  // The rules are far heavier than the whole card module, and arrive long after it.
  const rules = lookUp('VeskCustomCharacterV3');
  if (!rules) return normalizeCharacterCard(card, characterId, options.now);

  const source = firstText(card.source, options.source, 'login-card');
  const before = readCanonicalRecord(card, source, rules);
  const id = characterId || firstText(before.characterId);
  const editor = recordOf(before.editor);
  const identity = recordOf(before.identity);
  const edited = {
    ...before,
    characterId: id,
    displayName: trimmedText(card.displayName, card.name, before.displayName) || UNNAMED_CHARACTER,
    identity: {
      grade: firstText(card.visibleGrade, identity.grade, 'grade2'),
      stage: firstText(card.stage, identity.stage, 'custom'),
      source: firstText(identity.source, source),
    },
    stats: { ...recordOf(before.stats), ...recordOf(card.baseStats) },
    techniques: overlayTechniques(card, listOf(before.techniques), id),
    domain: overlayDomain(card, before.domain),
    traits: listOf(Array.isArray(card.innateTraits) ? card.innateTraits : before.traits),
    loadout: listOf(Array.isArray(card.loadout) ? card.loadout : before.loadout),
    cards: getLoginCardEditableHands(card).map((hand, at) =>
      buildLoginCardCanonicalHand(hand, at, id, rules),
    ),
    ...overlayResources(card, before.resources),
    notes: firstText(card.notes, before.notes),
    editor: {
      ...editor,
      revision: wholeNumber(toNumber(editor.revision)) + (options.incrementRevision === false ? 0 : 1),
      updatedAt: isoTime(options.now),
    },
  };
  const projected = rules.projectCharacterToRuntime(edited, { requireCards: false });
  const canonicalSnapshot = rules.createCharacterSnapshot(projected.canonicalV3, { requireCards: false });
  const domainScript = keepsDomainScript(card, before.domain)
    ? card.domainScript
    : describeNewDomain(card, projected.domainScript);
  return normalizeCharacterCard({ ...card, ...projected, domainScript, canonicalSnapshot }, id, options.now);
}

function readCanonicalRecord(card: Loose, source: string, rules: AuthoringRules): Loose {
  const { canonicalV3, canonicalSnapshot, canonicalValidation, ...loose } = card;
  if (isRecord(canonicalV3)) return canonicalV3;
  return { ...rules.migrateLegacyCustomCharacter(copyJson(loose), { source }) };
}

/** How a form says that there is none. */
export const isNone = (text: string): boolean => text === '无' || text === '未填写';

function overlayTechniques(card: Loose, techniques: readonly unknown[], id: string): readonly unknown[] {
  const name = trimmedText(card.techniqueText, card.techniqueName);
  if (!name) return techniques;
  if (isNone(name)) return [];
  const [first, ...others] = techniques;
  const own = isRecord(first) ? first : { id: `technique-${id || 'custom'}`, power: 'B' };
  const power = firstText(card.techniquePower, own.power, 'B');
  // The loose text lists all techniques. Unchanged, it is no new name for the first; changed, it leaves no others.
  const isUnchanged = name === techniques.map((technique) => recordOf(technique).name).join('、');
  return isUnchanged ? [{ ...own, power }, ...others] : [{ ...own, name, power }];
}

function overlayDomain(card: Loose, domain: unknown): Loose | null {
  const name = trimmedText(card.domainProfile);
  return !name || isNone(name) ? null : { ...recordOf(domain || card.domainScript), name };
}

/** The loose text lists all resources, too; a canonical one may also hold an amount. */
function overlayResources({ externalResource }: Loose, resources: unknown): Loose {
  const names = recordsOf(resources).map(({ name }) => name);
  const isChanged = externalResource && externalResource !== (names.join('、') || '无');
  return isChanged ? { resources: undefined, externalResource } : {};
}

/** A script says more than a canonical domain can hold, so it stays for as long as its domain does. */
function keepsDomainScript(card: Loose, domain: unknown): boolean {
  const name = trimmedText(card.domainProfile);
  if (!isRecord(card.domainScript) || !name || isNone(name)) return false;
  return name === recordOf(domain).name || name === card.domainScript.domainName;
}

/** Under another name it does nothing of the old one's, but is a domain of the same kind: a mere name would be none. */
function describeNewDomain({ domainScript }: Loose, projected: unknown): unknown {
  const { scriptType } = recordOf(domainScript);
  return isRecord(projected) && scriptType ? { ...projected, scriptType } : projected;
}
