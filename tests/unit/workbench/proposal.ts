// A prepared draft as the designer is handed it: a card that is understood, one with open prose, one that is only prose.
import type { DuelAiSuggestion } from '../../../game/authoring/drafts/candidate.ts';
import { prepareAiDraft } from '../../../game/authoring/drafts/prepare.ts';
import { standardizeCharacterDraft } from '../../../game/authoring/drafts/standardizer.ts';
import { soundCard, soundDraft } from '../authoring/drafts/sound-draft.ts';
import { handCard } from '../authoring/pool-card/workbench.ts';

/**
 * `changes` is spread last, so a test can override any field of the suggestion. The
 * standardization returned beside it is built earlier and does not follow such an override.
 */
export function propose(changes: Partial<DuelAiSuggestion> = {}) {
  const cards = [
    soundCard({ id: 'dust', name: '扬尘', text: { summary: '伤害后获得1层烟尘，上限3层。' } }),
    soundCard({ id: 'veil', name: '烟幕', text: { summary: '烟尘遮住了整条街。' } }),
    soundCard({ id: 'tale', name: '<img>传闻', text: { summary: '据说她从不呼吸。' }, effects: [] }),
  ];
  // Preparing comes before standardizing, and the suggestion is then filled from the result:
  // `canonicalV3` and `aiDraft` point into the very draft that is returned. `specialHands` and
  // `stats` are built from copies, so `body: 'S'` leaves the character's own stats as they are.
  const standardization = standardizeCharacterDraft(prepareAiDraft(soundDraft({ cards })));
  const { character } = standardization.draft;
  const suggestion: DuelAiSuggestion = {
    name: '灰羽',
    visibleGrade: 'grade1',
    stage: 'velin',
    techniquePower: 'A',
    technique: '烟术',
    domain: '',
    tools: ['烟斗', '火柴'],
    traits: ['耐活'],
    externalResource: '',
    notes: '',
    generatedTerms: [],
    domainScript: null,
    specialHands: character.cards.map((card) => handCard({ ...card })),
    stats: { ...character.stats, body: 'S' },
    canonicalV3: character,
    aiDraft: standardization.draft,
    ...changes,
  };
  // `as const` makes this a pair, so callers can destructure it with a separate type for each
  // half.
  return [suggestion, standardization] as const;
}
