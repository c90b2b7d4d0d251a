// The AI designer, from a staged candidate to the workbench.
// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { els } from '../../../client/page/elements.ts';
import { connectWorkbenchAi } from '../../../client/workbench/ai-port.ts';
import { offerRanksAndGrades, readFields, writeFields } from '../../../client/workbench/character/fields.ts';
import { noteFormSettled } from '../../../client/workbench/character/unsaved.ts';
import { bindAiDesigner } from '../../../client/workbench/designer/dialog.ts';
import { stageDuelAiSuggestion } from '../../../client/workbench/designer/preview.ts';
import { startDuelAiProgress, stopDuelAiProgress } from '../../../client/workbench/designer/status.ts';
import { buildOcSourceDocument } from '../../../game/authoring/interpretation/source-document.ts';
import { validateOcEffectInterpretation } from '../../../game/authoring/interpretation/validation.ts';
import { readDuelSpecialTermForm } from '../../../game/authoring/pool-card/special-terms.ts';
import { state } from '../../../game/state/state.ts';
import { answerTo, clause, group } from '../authoring/interpretation/answers.ts';
import { accepted, handCard } from '../authoring/pool-card/workbench.ts';
import { showWholePage } from '../page/whole-page.ts';
import { propose } from './proposal.ts';

// The page has to stand before the ranks are offered and the dialog is bound, since both work on
// its elements. All tests here share this page and one state, so each writes the fields it depends
// on.
showWholePage();
offerRanksAndGrades();
bindAiDesigner();

/**
 * A click toggles, so ticking a chosen card drops it. A place without a checkbox is passed over in
 * silence.
 */
const tick = (place: number) =>
  document.querySelector<HTMLElement>(`[data-duel-ai-card-include="${place}"]`)?.click();

it('shows a candidate without touching the workbench, and applies only the chosen cards', () => {
  const generatedTerms = ['耐活', '烟瘾'].map((name) =>
    accepted(readDuelSpecialTermForm({ name, definition: '不会倒下', rounds: '2' })),
  );
  const addGeneratedDuelSpecialTerms = vi.fn();
  connectWorkbenchAi({ addGeneratedDuelSpecialTerms });
  const specialHandTags = ['boogie_woogie', 'comedian'];
  // The tag boogie_woogie goes with the technique 鼓掌换位 and has to leave when the candidate brings
  // another technique. The tag comedian belongs to no field written here and has to stay.
  writeFields({ ...readFields(), name: '原名', technique: '鼓掌换位', domain: '旧领域', specialHandTags });
  // Marks what was just written as settled. Otherwise applying would first ask about unsaved work,
  // as the next test shows, and the cards would not arrive here.
  noteFormSettled();
  const before = readFields();
  els.duelAiDesignerOpenBtn?.click();
  stageDuelAiSuggestion(...propose({ name: '', generatedTerms }));

  expect(readFields()).toEqual(before);
  expect(els.duelAiCandidatePreview?.textContent).toMatch(/未命名角色 · 3 张卡牌\s+有 2 条[\s\S]*<img>传闻/);
  // Of the three cards two are chosen from the start. Ticking places 0 and 1 leaves none, so those
  // were the two; ticking 2 and 0 then chooses the first and the last, dust and tale.
  expect(els.duelAiCandidateApplyBtn).toMatchObject({
    disabled: false,
    textContent: '应用 2 张候选到工作台',
  });
  for (const place of [0, 1]) tick(place);
  expect(els.duelAiCandidateApplyBtn).toMatchObject({ disabled: true, textContent: '请先选择要加入的牌' });
  for (const place of [2, 0]) tick(place);
  els.duelAiCandidateApplyBtn?.click();

  const chosen = [{ id: 'dust' }, { id: 'tale' }];
  // An empty name in the candidate keeps the old name, whereas the old domain is cleared. The
  // names of the generated terms end up among the traits.
  expect(readFields()).toMatchObject({
    name: '原名',
    visibleGrade: 'grade1',
    domain: '',
    tools: '烟斗、火柴',
    traits: '耐活、烟瘾',
    stats: { body: 'S' },
    customHandCards: chosen,
    specialHandTags: ['comedian'], // the other was his former technique's
  });
  expect(state.pendingCustomCharacterV3Draft?.character.cards).toMatchObject(chosen);
  expect(addGeneratedDuelSpecialTerms).toHaveBeenCalledWith(generatedTerms);
  expect(els.duelCustomHandStatus?.textContent).toMatch(/^AI 已生成 2 张特殊手札草案；可继续逐张编辑/);
  expect(els.duelAiDesignerDialog?.open).toBe(false);
  // Applying two cards does not shorten the staged suggestion, which still holds all three.
  expect(state.pendingDuelAiCandidate?.suggestion.specialHands).toHaveLength(3);
});

it('asks before it replaces unsaved cards, and leaves a character that was being edited as he is', async () => {
  const question = () => document.querySelector('dialog.question');
  const answer = async (name: string): Promise<void> => {
    question()?.querySelector<HTMLElement>(`[data-answer="${name}"]`)?.click();
    await vi.waitUntil(() => !question());
  };
  // Nothing is marked as settled this time, so the name and the card count as unsaved and the
  // question comes up.
  writeFields({ ...readFields(), name: '旧人', customHandCards: [handCard({ id: 'mine' })] });
  state.customDuelEditId = 'custom_duel_1';
  const before = readFields();
  els.duelAiDesignerOpenBtn?.click();
  stageDuelAiSuggestion(...propose());

  els.duelAiCandidateApplyBtn?.click();
  expect(question()?.textContent).toContain('「旧人」和 1 张手札还没有进角色池');
  await answer('stay');
  // Staying leaves the fields as they were and the dialog open, so the candidate can be applied
  // again right after.
  expect([readFields(), els.duelAiDesignerDialog?.open]).toEqual([before, true]);

  els.duelAiCandidateApplyBtn?.click();
  await answer('clear');
  // The edit id is emptied along with the form. If it stayed, the next save would still be tied to
  // custom_duel_1, though the fields now describe somebody else.
  expect([readFields().name, state.customDuelEditId]).toEqual(['灰羽', '']);
  expect(els.duelCustomAddBtn?.textContent).toBe('加入角色池');
});

it('tells clause by clause what became of the description, in the words of the player', () => {
  const [suggestion, standardization] = propose();
  const clauses = () =>
    [...document.querySelectorAll('.duel-custom-effect-semantic-card')].map((entry) => [
      [...entry.classList].at(-1),
      ...[...entry.children].map(({ textContent }) => textContent),
    ]);
  stageDuelAiSuggestion(suggestion, standardization);
  // This draft carries no validation, so the section on clauses is left out altogether.
  expect(els.duelAiCandidatePreview?.textContent).not.toContain('原文语义整理');

  const sourceDocument = buildOcSourceDocument('命中后灼烧2回合。她讨厌<b>雨</b>。', { sourceId: 'oc' });
  const written = [
    clause({ cardRefs: ['dust'] }),
    clause({
      id: 'd',
      sourceRefs: ['s002'],
      meaning: '<i>性格',
      disposition: 'descriptive',
      dsl: [],
      reason: '无数值',
    }),
  ];
  const semanticValidation = validateOcEffectInterpretation(answerTo(sourceDocument, [group(written)]), {
    sourceDocument,
  });
  // Adds a third report with an unknown disposition and nothing else to tell. It has to come out
  // as 待确认 with a single line, without empty lines for source, cards or reason. The copy is made
  // through slice and map, so an empty list of reports would simply add nothing.
  semanticValidation.clauseReports.push(
    ...semanticValidation.clauseReports.slice(0, 1).map((first) => ({
      ...first,
      disposition: 'odd',
      meaning: '',
      sourceRefs: [],
      cardRefs: [],
      reason: '',
    })),
  );
  const aiDraft = { ...standardization.draft, sourceDocument, semanticValidation };
  stageDuelAiSuggestion({ ...suggestion, aiDraft }, standardization);
  expect(clauses()).toEqual([
    ['status-direct', '已执行 · 灼烧', '原文：s001「命中后灼烧2回合。」', '候选卡：dust「扬尘」'],
    ['status-descriptive', '仅保留说明 · <i>性格', '原文：s002「她讨厌<b>雨</b>。」', '无数值'],
    ['status-odd', '待确认 · c'],
  ]);
});

it('never applies a candidate whose effects did not compile', () => {
  const [suggestion, standardization] = propose();
  stageDuelAiSuggestion(suggestion, { ...standardization, canApply: false });
  // Choosing one more card makes no difference: canApply is false, and the button stays disabled
  // whatever is chosen.
  tick(2);
  expect(els.duelAiCandidateApplyBtn?.disabled).toBe(true);
});

it('creeps on while the AI thinks, and is not hidden by the end of an earlier request', () => {
  vi.useFakeTimers();
  const widthAfter = (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds);
    return els.duelAiProgress?.hidden
      ? 'hidden'
      : Math.round(Number.parseFloat(els.duelAiProgressBar?.style.width ?? ''));
  };
  // The stop in between leaves a delayed hiding behind, and the second start has to cancel it.
  // Left alone, it would strike within the first 700 milliseconds and the first width would read
  // hidden.
  startDuelAiProgress();
  stopDuelAiProgress();
  startDuelAiProgress();
  // The steps add up on the fake clock, so the widths belong to 700, 60,200 and 560,200
  // milliseconds. Even after more than nine minutes the bar stands at 94.
  expect([700, 59_500, 500_000].map(widthAfter)).toEqual([4, 34, 94]);
  stopDuelAiProgress();
  // After a stop the bar shows 98 for a moment and is hidden at exactly 360 milliseconds.
  expect([359, 1].map(widthAfter)).toEqual([98, 'hidden']);
});
