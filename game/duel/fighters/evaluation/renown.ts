// The words of a card, and the two techniques that the evaluation knows by them.
import { toFeatureList } from '../../feature-text.ts';
import type { DuelCharacterCard } from '../../types.ts';

/** All that a card says of how its character fights. */
export function getDuelCardMechanicText(card: DuelCharacterCard): string {
  const parts = [
    ...[card.displayName, card.techniqueName, card.techniqueDescription, card.domainProfile],
    ...[card.domainScript?.domainName, card.domainScript?.effectSummary, card.externalResource, card.notes],
    ...[card.innateTraits, card.advancedTechniques, card.loadout, card.specialHandTags, card.特殊手札],
  ];
  return toFeatureList(parts.flat()).join(' ');
}

/** Blue, red and purple count wherever they stand, except in the name of 赫米斯. */
export const LIMITLESS_ATTACKS = /[苍茈]|赫(?!米斯)/;

export function isDuelLimitless(text: string): boolean {
  return (
    /zov|不可侵|瑟拉顿/.test(text) ||
    LIMITLESS_ATTACKS.test(text) ||
    (text.includes('六眼') && text.includes('无限'))
  );
}

export function isDuelSixEyesLimitless(text: string): boolean {
  return text.includes('六眼') && isDuelLimitless(text);
}

/** Whoever has merely learned the technique has its cards, and not the court that passes the sentence. */
export function isDuelTrialExecutionOwner(card: DuelCharacterCard, text: string): boolean {
  const words = card.customDuel ? text.replaceAll('bralvent_trial_owner', '') : text;
  return (
    /佩利索|布拉文奥斯凯|布拉文领域|bralvent|pellisord|处刑人之剑/i.test(words) ||
    card.domainScript?.scriptType === 'rule_trial_execution'
  );
}
