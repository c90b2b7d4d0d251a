// Cards that pass every check and would still never be played, because of a word in them, and a domain that would
// never open, for want of one. Their author is told.
import type { JsonRecord } from '../../base/json.ts';
import { declaresOwnDomain, isAntiDomainOnlyText, leavesDomainOut } from '../../duel/domain-declaration.ts';
import { readAuthoredCard } from '../../duel/pool/authored/card.ts';
import { isJackpotSubPhaseCardLike, isRuleTrialCardLike } from '../../duel/sub-phases/held-cards.ts';
import { normalizeCustomDuelDirectHandCardShape } from './hand-shape.ts';
import { findReasonToLeaveOut } from './own-hand.ts';
import type { CustomDuelForm } from './types.ts';
import { firstLine } from './written.ts';

/** One sentence for each reason; empty when all is well. It reads true before the saving and after it. */
export function describeIdleParts(form: CustomDuelForm): string {
  return describeIdleDomain(form) + describeIdleCards(form);
}

function describeIdleDomain({ domain, domainScript, technique, traits }: CustomDuelForm): string {
  const fighter = { customDuel: true, domainProfile: domain, innateTraits: [technique, ...traits] };
  const isOpened = declaresOwnDomain(domainScript ? { ...fighter, domainScript } : fighter);
  const [named] = NAMED.exec(domain) ?? [domain];
  if (isOpened || leavesDomainOut(named) || isAntiDomainOnlyText(domain)) return '';
  return `“${domain}”不会当作领域展开。有自己的领域，请只写“领域展开：名字”。`;
}

/** 领域展开：雾海，没有领域外壳 names a domain, whatever follows. 领域展开：N/A names none. */
const NAMED = /^领域展开\P{L}+[\p{L}/]+/u;

function describeIdleCards({ customHandCards, domain, domainScript }: CustomDuelForm): string {
  const reasons = customHandCards.map(
    (card) => findReasonToLeaveOut(card, domain, domainScript) ?? findReasonNotToDeal(card),
  );
  return Object.entries(REASONS)
    .map(([reason, words]) => {
      const cards = customHandCards.filter((_, place) => reasons[place] === reason);
      const names = cards.map(({ name, label }) => `“${firstLine(name, label)}”`).join('');
      return names && `手札${names}${words}`;
    })
    .join('');
}

const REASONS = {
  domain: '用了领域的名字，不随角色保存：展开领域的牌由对战自己发。',
  trial: '的名字、说明或标签里有“辩护”等审判用语，不随角色保存。',
  subPhase: '的名字或标签里有“审判”“概率”等别人领域的用语，对战中不会发到手里。',
};

function findReasonNotToDeal(written: JsonRecord): 'subPhase' | undefined {
  const card = readAuthoredCard(normalizeCustomDuelDirectHandCardShape(written), 'draft');
  return card && (isRuleTrialCardLike(card) || isJackpotSubPhaseCardLike(card)) ? 'subPhase' : undefined;
}
