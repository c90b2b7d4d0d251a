// The door for the prompt templates, and for the card prompt that lengthens one of them.
import { ownEntry, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { toSafeText, toSafeTexts } from '../../base/text.ts';
import { firstWords } from '../replies/reply-text.ts';
import { defaultPromptTemplates as builtIn, CARD_PROMPT_SECTIONS } from './built-in/templates.ts';
import type { AiPromptTemplate, AiPromptTemplateSet } from './types.ts';

const HEADED_LISTS = [
  ['specialHandRules', 'Card rules:'],
  ['domainRules', 'Domain rules:'],
  ['hardConstraints', 'Return format constraints:'],
] as const;

/** A written template replaces the built-in one of its id whole. Further fields stay as they are written. */
export function normalizePromptTemplates(document: unknown): AiPromptTemplateSet {
  const { version, status, templates, ...further } = recordOf(document);
  const written = Object.entries(recordOf(templates)).map(([id, entry]) => [id, readTemplate(entry)]);
  return {
    ...further,
    version: firstWords(version, builtIn.version),
    status: firstWords(status, builtIn.status),
    templates: { ...builtIn.templates, ...Object.fromEntries(written) },
  };
}

/** Both documents as they were loaded; the answer still has to pass the door. */
export function mergeCardPromptIntoPromptTemplates(promptTemplates: unknown, cardPrompt: unknown): unknown {
  const card = recordOf(cardPrompt);
  const id = toSafeText(card.templateId || 'duel_character_assist').trim();
  const systemLines = cardLines(card.systemPrompt);
  if (!id || systemLines.length === 0) return promptTemplates;
  const headedLines = HEADED_LISTS.flatMap(([field, heading]) => {
    const lines = cardLines(card[field]);
    return lines.length > 0 ? [heading, ...lines] : [];
  });
  const document = recordOf(promptTemplates);
  const templates = recordOf(document.templates);
  const own = recordOf(ownEntry(templates, id));
  const merged: AiPromptTemplate = {
    ...own,
    label: firstWords(own.label, '斗蛐蛐角色卡辅助'),
    staticPrefix: [...toSafeTexts(own.staticPrefix), ...systemLines, ...headedLines],
    dynamicSections: distinct([...toSafeTexts(own.dynamicSections), ...CARD_PROMPT_SECTIONS]),
    maxOutputChars: Math.max(toNumber(own.maxOutputChars), 1800),
  };
  return { ...document, templates: { ...templates, [id]: merged } };
}

function readTemplate(entry: unknown): AiPromptTemplate {
  const { label, staticPrefix, dynamicSections, maxOutputChars, ...further } = recordOf(entry);
  return {
    ...further,
    label: firstWords(label),
    staticPrefix: toSafeTexts(staticPrefix),
    dynamicSections: toSafeTexts(dynamicSections),
    maxOutputChars: clamp(toNumber(maxOutputChars, 900), 100, 12_000),
  };
}

/** A line that names the old field for cards would only put it into the model's head. */
function cardLines(list: unknown): string[] {
  return toSafeTexts(list).filter((line) => line !== '' && !/specialHands/i.test(line));
}
