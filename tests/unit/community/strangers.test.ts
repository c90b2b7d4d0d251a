// A stranger's character may say one word ten thousand times. Reading it takes a moment: a pattern that starts anew at
// each of them runs far past the limit of these tests.
import { expect, it } from 'vitest';
import { normalizeChineseEffectText } from '../../../game/authoring/effects/normalizer.ts';
import { isVisibleGradeKey, resolveVisibleGrade } from '../../../game/base/visible-grades.ts';
import { normalizeOCCharacterForDuel } from '../../../game/community/lobby.ts';
import { getAtomicEffectsOf } from '../../../game/duel/actions/atomic.ts';
import { buildDuelCardViewModel } from '../../../game/duel/cards/faces/view-model.ts';
import { getDuelDomainProfileForCharacter } from '../../../game/duel/domains/profiles.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelPowerTierLabel } from '../../../game/duel/fighters/grades.ts';
import { buildDuelRoundDetail } from '../../../game/duel/round/narration.ts';
import { seat } from '../duel/gates/seat.ts';
import { startDuel } from '../duel/round/duel.ts';
import { loadShippedDuel } from '../duel/shipped.ts';

loadShippedDuel();

/**
 * Handed to `it` as its third argument, in place of vitest's default timeout.
 */
const LIMIT_MS = 30_000;
/**
 * Counts characters, not repetitions, so a long word is repeated less often than a short one.
 */
const TEXT_LENGTH = 200_000;

it.each([
  ['领域展开：', '一'],
  ['', '，'],
  ['ruvo', ' '],
  ['天与咒缚', ' '],
  ['血刃', ' '],
  ['血刃', '消耗咒力5%'],
  ...['零咒力', '天与咒缚', '0卷', '不使用', '特级', '（'].map((word) => ['', word]),
  ...['古代最强', '电荷咒力', '德罗维伊斯', '长期缠斗', '天与束缚'].map((word) => ['', word]),
])(
  'whoever is described by "%s%s" and so on fights at once',
  (opening = '', word = '') => {
    // `repeat` drops the fraction: 消耗咒力5% has 6 characters, so it comes 33333 times and fills
    // 199998. The closing 甲 breaks the run, so a pattern that wants more of the same fails only at
    // the far end, where going back over the run would cost most.
    const text = `${opening}${word.repeat(TEXT_LENGTH / word.length)}甲`;
    // The same text stands in every free field, so a rule meets it whichever field it reads. The
    // card keeps the plain id `blow`, by which it is asked for below.
    const character = normalizeOCCharacterForDuel({
      characterId: 'stranger',
      displayName: '过路人',
      officialGrade: text,
      visibleGrade: text,
      techniqueText: text,
      domainProfile: text,
      externalResource: text,
      notes: text,
      innateTraits: [text],
      loadout: [text],
      customHandCards: [{ id: 'blow', name: '一击', damage: 40, description: text }],
    });
    // The normalizer's result may be empty. The guard narrows the type, and says why a character
    // must come out here.
    if (!character) throw new Error('He has an id.');
    const fighter = evaluateDuelCharacterCard(character);
    const battle = startDuel({ left: fighter, right: fighter });
    const { left, right } = battle;
    expect(isVisibleGradeKey(resolveVisibleGrade(character))).toBe(true);
    expect(buildDuelCardViewModel(seat(battle).offered('blow')).displayName).toBe('一击');
    expect(buildDuelRoundDetail(left, right, 'technique').length).toBeLessThan(200);
    // Somebody without a domain counts as 0 and passes. What fails is a name that has swallowed
    // the long text.
    expect(getDuelDomainProfileForCharacter(left)?.domainName.length ?? 0).toBeLessThan(200);
  },
  LIMIT_MS,
);

it(
  'an effect that stammers is explained at once',
  () => {
    // The forty 并且 stand between a condition and its effect, where a reader of conditions looks
    // for the next part.
    const text = `体力低于50%时${'并且'.repeat(40)}恢复20点体力，敌方有灼烧时失去5点体力。`;
    expect(normalizeChineseEffectText(text).unresolved).toHaveLength(1);
  },
  LIMIT_MS,
);

it('no stranger brings more hand cards than the workbench makes', () => {
  // The ids all differ, so the drop from 5000 to 16 cannot come from merging duplicates.
  const customHandCards = Array.from({ length: 5000 }, (_, nth) => ({ id: `blow-${nth}`, damage: 1 }));
  const crowd = normalizeOCCharacterForDuel({ characterId: 'crowd', customHandCards });
  expect(crowd?.customHandCards).toHaveLength(16);
});

it('what a stranger calls his cards, summons and reasons is short on every page', () => {
  const text = '，'.repeat(12_500);
  const effect = (tool: string, params: object) => ({ id: tool, tool, params });
  const summoning = { summonId: 'crow', name: text };
  // Hp below 0 is not met at the start of a duel, so the card is refused and `reason` becomes the
  // text that `ask` gives back.
  const condition = { source: 'self.hp', operator: '<', threshold: 0, reason: text };
  const customHandCards = [
    { id: 'crow', effectTools: [effect('summon_unit', summoning)] },
    { id: 'dog', summon: { unitId: 'dog', name: text } },
    { id: 'locked', name: text, label: text, effectTools: [effect('require_value', condition)] },
  ];
  const character = normalizeOCCharacterForDuel({
    characterId: 'stranger',
    powerTier: text,
    customHandCards,
  });
  if (!character) throw new Error('He has an id.');
  const fighter = evaluateDuelCharacterCard(character);
  const { ask, offered } = seat(startDuel({ left: fighter, right: fighter }));
  const locked = offered('locked');
  // Five ways by which a name can reach a page: the tier label, the card's face, the refusal, the
  // summon on a card and the name inside an atomic effect.
  const shown = [
    getDuelPowerTierLabel(fighter),
    buildDuelCardViewModel(locked).displayName,
    ask(locked).reason,
    offered('dog').summon?.name,
    getAtomicEffectsOf(offered('crow'), 'summon_unit')[0]?.params.name,
  ];
  // The lower bound matters as well: a text that was emptied, replaced or is missing altogether
  // fails just like one left at 12,500.
  for (const words of shown) expect(words).toMatch(/^，{60,200}$/);
});
