// The editor of one hand card, at its real controls.
// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { els } from '../../../client/page/elements.ts';
import { listen } from '../../../client/platform/page-events.ts';
import { connectWorkbenchAi, workbenchAi } from '../../../client/workbench/ai-port.ts';
import {
  addCustomDuelCharacter,
  editCustomDuelCharacter,
} from '../../../client/workbench/character/own-characters.ts';
import { effectChain } from '../../../client/workbench/hand-card/chain.ts';
import { normalizeCustomDuelEffectText } from '../../../client/workbench/hand-card/effect-text.ts';
import {
  clearCustomDuelHandForm,
  readUnfinishedCard,
  resumeUnfinishedCard,
} from '../../../client/workbench/hand-card/form.ts';
import {
  bindHandCardEditor,
  populateDuelCustomHandTypeSelect,
} from '../../../client/workbench/hand-card/index.ts';
import { defaultEffectParams, EFFECT_TOOL_DEFINITIONS } from '../../../game/authoring/character/tools.ts';
import { applyAtomicResolutionPatch } from '../../../game/authoring/effects/resolution-patch.ts';
import type { ChineseEffectNormalization } from '../../../game/authoring/effects/types.ts';
import { getChineseEffectSyntaxGuide } from '../../../game/authoring/effects/vocabulary.ts';
import { validateOcEffectInterpretation } from '../../../game/authoring/interpretation/validation.ts';
import { state } from '../../../game/state/state.ts';
import { answerTo, clause, group } from '../authoring/interpretation/answers.ts';
import { showWholePage } from '../page/whole-page.ts';

// The page comes first because the other two calls work on its elements. It is shared by all tests
// below, so what one leaves on it has to be cleared before the next.
showWholePage();
bindHandCardEditor();
populateDuelCustomHandTypeSelect();
/**
 * A copy of the port as it is before any AI is connected. It has to be a copy taken now, because
 * later tests connect functions of their own and this is what puts the guest back.
 */
const guest = { ...workbenchAi };

// The clear button empties the form and the list of pending cards, which is why tests can count
// cards from zero. Saved characters are not touched by it; a test that needs none has to empty
// that list itself.
beforeEach(() => {
  connectWorkbenchAi(guest);
  vi.stubGlobal('alert', vi.fn());
  localStorage.clear();
  els.duelCustomHandClearBtn?.click();
});

/**
 * Setting a value from code fires no event, so both are sent by hand: some controls are heard on
 * input, others on change. They bubble for listeners that sit higher up on the page. A missing
 * control swallows the write in silence.
 */
function write(control: HTMLElement | null | undefined, value: string): void {
  Object.assign(control ?? {}, { value });
  for (const type of ['input', 'change']) control?.dispatchEvent(new Event(type, { bubbles: true }));
}

/**
 * The promise ends when the reading is done. Some tests hold it back on purpose, to act while the
 * reading is still under way.
 */
function say(text: string): Promise<void> {
  write(els.duelCustomEffectNaturalText, text);
  return normalizeCustomDuelEffectText();
}

/**
 * Importing lines takes the place of the whole chain, unlike the add button, which appends. It is
 * done at once, so nothing has to be awaited.
 */
function compile(lines: string): void {
  write(els.duelCustomEffectDsl, lines);
  els.duelCustomEffectDslImportBtn?.click();
}

function addCard(name: string): void {
  write(els.duelCustomHandName, name);
  els.duelCustomHandAddBtn?.click();
}

/**
 * Rows are counted in the list as it is now, so after a move or a removal the same number means
 * another row. A row or button that is not there is passed over.
 */
function press(list: HTMLElement | undefined, row: number, action: string): void {
  list?.children[row]?.querySelector<HTMLElement>(`[data-row-action="${action}"]`)?.click();
}

const param = (key: string) => document.querySelector<HTMLElement>(`[data-custom-atomic-param="${key}"]`);
const told = () => els.duelCustomEffectNormalizeStatus?.textContent;
const labels = () => effectChain().map(({ params }) => params.label);
const cardNames = () => state.pendingCustomDuelHandCards.map(({ name }) => name);

it.each(EFFECT_TOOL_DEFINITIONS)('$id goes from the form to a line and back, and onto a card', (tool) => {
  write(els.duelCustomEffectTool, tool.id);
  els.duelCustomEffectAddBtn?.click();
  const [made] = effectChain();
  expect(made).toMatchObject({ tool: tool.id, params: defaultEffectParams(tool) });

  // The line is read back while the entry it came from is still in the chain; the single entry
  // expected below shows that the import replaced it.
  compile(els.duelCustomEffectDslPreview?.textContent ?? '');
  // Another tool is chosen first, so that editing has to bring back the right one. Without this
  // the select would still show the tool and the check would prove less.
  write(els.duelCustomEffectTool, 'end_delegation');
  press(els.duelCustomEffectList, 0, 'edit');
  els.duelCustomEffectAddBtn?.click();
  expect(effectChain()).toEqual([{ ...made, id: `${tool.id}-1` }]);

  addCard('试招');
  expect(state.pendingCustomDuelHandCards).toMatchObject([{ effectTools: [{ tool: tool.id }] }]);
});

// The remark depends on the option and not on the tool alone. Paying hit points is fine for
// oneself and idle when aimed at the opponent, and a multiplier is remarked on when it is 0.
it('says beside the option what does nothing, while it is chosen', () => {
  const remark = () => document.getElementById('duelCustomEffectIdleOptions')?.textContent?.trim();
  write(els.duelCustomEffectTool, 'pay_hp_cost');
  expect(remark()).toBe('');
  write(els.duelCustomEffectTarget, 'opponent');
  expect(remark()).toContain('付出体力的总是自己');
  write(els.duelCustomEffectTarget, 'self');
  write(els.duelCustomEffectTool, 'modify_damage');
  write(param('multiplier'), '0');
  expect(remark()).toContain('倍率写 0');
});

it('takes a second tap in haste for the first one, as long as the card is there', () => {
  addCard('试招');
  // The form is already empty after the first tap, so the second one would otherwise complain
  // about a missing name. It is ignored while the added card exists; once the card is removed, the
  // same tap gets the complaint.
  els.duelCustomHandAddBtn?.click();
  expect(cardNames()).toEqual(['试招']);
  expect(els.duelCustomHandStatus?.textContent).toBe('已加入特殊手札：试招');
  expect(window.alert).not.toHaveBeenCalled();
  press(els.duelCustomHandList, 0, 'remove');
  els.duelCustomHandAddBtn?.click();
  expect(els.duelCustomHandStatus?.textContent).toBe('请先填写手札名称。');
});

describe('before another card takes the place of the one on the form', () => {
  const question = () => document.querySelector('dialog.question');
  const answer = async (name: string): Promise<void> => {
    question()?.querySelector<HTMLElement>(`[data-answer="${name}"]`)?.click();
    await vi.waitUntil(() => !question());
  };
  // Gives the text of the question if one came up, or else the name now on the form. One value
  // thus tells both whether somebody was asked and which card is open.
  const open = (row: number) => {
    press(els.duelCustomHandList, row, 'edit');
    return question()?.textContent ?? els.duelCustomHandName?.value;
  };
  // Stands in for a reload: the unfinished card passes through JSON, as it would through storage,
  // and the form is cleared in between. The list of cards stays, because this clears the form and
  // does not press the clear button.
  const reload = () => {
    const kept = JSON.stringify(readUnfinishedCard());
    clearCustomDuelHandForm();
    resumeUnfinishedCard(JSON.parse(kept));
  };

  it('asks nobody who has only looked, also after a reload', async () => {
    await say('恢复20点体力');
    for (const name of ['甲', '乙']) addCard(name);
    expect([open(0), open(1), open(0)]).toEqual(['甲', '乙', '甲']);
    reload();
    // Reading the same words again must not count as a change, or the next opening would ask.
    await normalizeCustomDuelEffectText();
    expect(open(1)).toBe('乙');
    els.duelCustomHandAddBtn?.click();
    expect(open(0)).toBe('甲');
  });

  it('asks whoever has written something, and leaves it to him', async () => {
    for (const name of ['甲', '乙']) addCard(name);
    open(0);
    write(els.duelCustomHandName, '丙');
    // The reload comes after the typing, so the card has to remember across it that it was
    // changed.
    reload();
    expect(open(1)).toContain('对手札“甲”的修改还没有保存');
    await answer('stay');
    expect(els.duelCustomHandName?.value).toBe('丙');
    open(1);
    await answer('clear');
    expect(els.duelCustomHandName?.value).toBe('乙');
    clearCustomDuelHandForm();
    // An effect alone is enough to count as something written, even without a name. The question
    // is worded for a card that is not in the list yet.
    els.duelCustomEffectAddBtn?.click();
    expect(open(1)).toContain('正在写的手札还没有加入');
    // Closes the question, so that no open dialog is left on the shared page.
    await answer('clear');
  });
});

it('goes on with a card that a reload interrupted', async () => {
  addCard('旧招');
  press(els.duelCustomHandList, 0, 'edit');
  await say('恢复20点体力');
  write(els.duelCustomHandDamage, '33');
  const kept = JSON.stringify(readUnfinishedCard());
  // The clear button below empties the list too, so the cards are set aside here and put back
  // before the card is resumed.
  const cards = state.pendingCustomDuelHandCards;
  els.duelCustomHandClearBtn?.click();
  // With nothing on the form there is nothing to keep, so the answer is undefined and not an empty
  // card.
  expect(readUnfinishedCard()).toBeUndefined();

  state.pendingCustomDuelHandCards = cards;
  resumeUnfinishedCard(JSON.parse(kept));
  // A card that has just been resumed has to give the same record again, or each reload would
  // change it a little.
  expect(JSON.stringify(readUnfinishedCard())).toBe(kept);
  els.duelCustomHandAddBtn?.click();
  // The wording is that of a saved card, not of an added one: the resumed card still knows which
  // one it replaces. The damage of 33 and the effect of 20 both survive.
  expect(els.duelCustomHandStatus?.textContent).toBe('已保存特殊手札：旧招');
  expect(state.pendingCustomDuelHandCards).toMatchObject([
    { damage: 33, effectTools: [{ params: { amount: 20 } }] },
  ]);
});

it('goes on with the same card when one before it has not come back', () => {
  for (const name of ['甲', '乙', '丙']) addCard(name);
  press(els.duelCustomHandList, 1, 'edit');
  const kept = JSON.stringify(readUnfinishedCard());
  // The open card was at index 1 and moves to 0 when the first one is missing. Going by the
  // remembered index would overwrite 丙; the result shows that 乙 was replaced.
  state.pendingCustomDuelHandCards = state.pendingCustomDuelHandCards.slice(1);
  resumeUnfinishedCard(JSON.parse(kept));
  write(els.duelCustomHandName, '新乙');
  els.duelCustomHandAddBtn?.click();
  expect(cardNames()).toEqual(['新乙', '丙']);
});

it('reads after a reload what was written since the last reading', async () => {
  await say('恢复20点体力');
  // The chain still holds the effect of 20 while the words already say 30. The resumed card has to
  // know that its words are unread, so that adding it reads them and stores 30.
  write(els.duelCustomEffectNaturalText, '恢复30点体力');
  const kept = JSON.stringify(readUnfinishedCard());
  els.duelCustomHandClearBtn?.click();
  resumeUnfinishedCard(JSON.parse(kept));
  addCard('回春');
  expect(state.pendingCustomDuelHandCards).toMatchObject([{ effectTools: [{ params: { amount: 30 } }] }]);
});

// Whatever was kept may be nothing, a list or an object with parts of the wrong type. None of
// these may throw or leave an effect behind.
it.each([null, [], { fields: 3, effects: { a: 1 }, place: 'x' }])(
  'is not upset by a damaged card (%#)',
  (kept) => {
    resumeUnfinishedCard(kept);
    expect(effectChain()).toEqual([]);
  },
);

it('knows a status by its name, in a line as in a sentence', async () => {
  await say('使敌方获得灼烧，持续2回合，受到伤害提高20%。');
  const { statusId } = effectChain()[0]?.params ?? {};
  // The line names the status 灼烧 where an id is asked for. The chain then holds the id that the
  // sentence gave the status, so effects from both ways of writing refer to the same one.
  compile('伤害前｜敌方｜修改本次伤害〔伤害倍率=1.5；要求目标状态 ID=灼烧〕');
  expect(effectChain()).toMatchObject([{ params: { requiredTargetStatusId: statusId } }]);
  addCard('追击');
  expect(cardNames()).toEqual(['追击']);
});

// One row for each kind of refusal: a number out of range, a field that the tool does not have,
// and two fields that contradict each other. A delay of 3 rounds with an end after 2 would be over
// before it began.
it.each([
  ['持续回合=500', '“持续回合”只能在 1 到 99 之间'],
  ['温度=500', '“添加状态”没有“温度”这一项'],
  ['延迟生效回合=3；明确到期轮数=2', '还没生效就到期了：“延迟生效回合”不能大于“明确到期轮数”'],
])('refuses a line that no card could hold: %s', (field, reason) => {
  compile(`伤害后｜敌方｜添加状态〔状态 ID=burn；中文名称=灼烧；${field}〕`);
  expect(told()).toBe(reason);
  expect(effectChain()).toEqual([]);
});

it("drops none of a card's effects unsaid", async () => {
  write(els.duelCustomHandRisk, 'critical');
  // Thirteen sentences make thirteen effects, one more than a card holds. The card is refused as a
  // whole with both numbers told, since cutting the last effect would lose it unnoticed.
  await say('恢复1点体力。'.repeat(13));
  addCard('贪心');
  expect(els.duelCustomHandStatus?.textContent).toBe('一张手札最多 12 项效果，这张有 13 项。');
  expect(cardNames()).toEqual([]);
});

it('accepts every example of the guide', async () => {
  const examples = els.customEffectSyntaxExampleButtons.map((button) => {
    button.click();
    return els.duelCustomEffectNaturalText?.value ?? '';
  });
  expect(examples).toEqual(getChineseEffectSyntaxGuide().examples.map(({ text }) => text));
  const quoted = (kind: string) =>
    [...document.querySelectorAll(`[data-guide-${kind}]`)].map((q) => q.textContent);
  for (const sentence of [...examples, ...quoted('sentence')]) {
    await say(sentence);
    expect(told()).toMatch(/^已由本地规则生成 \d 个预设效果，无需调用 AI。$/);
    addCard('例句');
  }
  compile(quoted('line').join('\n'));
  addCard('例行');
  // Each sentence leaves one card and all lines together leave one more, so 13 cards mean 12
  // sentences. The count matters: a card that was refused would otherwise go unnoticed.
  expect(state.pendingCustomDuelHandCards).toMatchObject(Array(13).fill({ effectTools: expect.any(Array) }));
});

it('completes the very sentence whose rewrite is tapped, and has an example replace nothing', async () => {
  // The first and the third sentence begin alike, and only the third lacks its duration. Looking
  // for the words by a plain search would find the first one, so the result shows that the place
  // of the sentence is kept and the right one is completed.
  await say('敌方受到伤害提高20%，持续3回合。要花50血才能用。敌方受到伤害提高20%');
  const [example, rewrite] = els.duelCustomEffectList?.querySelectorAll('.unread article') ?? [];
  // An unread sentence without a fitting rewrite gets an example to look at but no button, so a
  // tap cannot replace the player's words with something unrelated.
  expect([example?.textContent, example?.querySelector('button')]).toEqual([
    expect.stringContaining('例如：恢复20点体力。'),
    null,
  ]);
  rewrite?.querySelector('button')?.click();
  expect(els.duelCustomEffectNaturalText?.value).toBe(
    '敌方受到伤害提高20%，持续3回合。要花50血才能用。敌方受到伤害提高20%，持续2回合。',
  );

  await say('敌方受到伤害提高20%');
  write(els.duelCustomEffectNaturalText, '敌方受到伤害提高30%');
  // Finds the button anew at each press, because the first press redraws the list with an offer
  // for the current words.
  const press = () => els.duelCustomEffectList?.querySelector<HTMLElement>('.unread button')?.click();
  // The offer on show was made for 20% and the text now says 30%. This press leaves the text alone
  // and renews the offer; the next one completes the 30%.
  press();
  expect(els.duelCustomEffectNaturalText?.value, 'the offer was for other words').toBe('敌方受到伤害提高30%');
  press();
  expect(els.duelCustomEffectNaturalText?.value).toBe('敌方受到伤害提高30%，持续2回合。');
});

describe('the chain', () => {
  it('keeps the trigger of an entry made from words, and follows it while others move and go', async () => {
    await say('获得1层甲。命中后获得1层乙。获得1层丙。');
    // From here on the second entry is being edited while the list changes around it. Moving the
    // first one up does nothing; the copy gives 甲 乙 丙 丙, the move down 甲 丙 乙 丙, and the removal 丙
    // 乙 丙. The amount must still reach 乙, now at index 1.
    press(els.duelCustomEffectList, 1, 'edit');
    press(els.duelCustomEffectList, 0, 'up');
    press(els.duelCustomEffectList, 2, 'copy');
    press(els.duelCustomEffectList, 1, 'down');
    press(els.duelCustomEffectList, 0, 'remove');
    write(param('amount'), '2');
    els.duelCustomEffectAddBtn?.click();
    expect(labels()).toEqual(['丙', '乙', '丙']);
    expect(effectChain()[1]).toMatchObject({ trigger: 'on-hit', params: { amount: 2 } });
    // The copied entry needs an id of its own; with a shared one, an edit could not tell the two
    // apart.
    expect(new Set(effectChain().map(({ id }) => id)).size).toBe(3);
  });

  it('lets what comes late last as long as its edited rounds say', async () => {
    await say('自己下回合受到伤害降低50%，持续2回合。');
    press(els.duelCustomEffectList, 0, 'edit');
    // Only the rounds are typed, and the expiry follows them to 4. If it kept its old value, the
    // effect would end earlier than the form says.
    write(param('rounds'), '4');
    els.duelCustomEffectAddBtn?.click();
    expect(effectChain()).toMatchObject([{ params: { rounds: 4, expiresAfterRounds: 4 } }]);

    const [late] = effectChain();
    press(els.duelCustomEffectList, 0, 'edit');
    // An end after 2 rounds with a delay of 3 is refused on the form just as in a line, and the
    // entry stays as it was before the edit.
    write(param('expiresAfterRounds'), '2');
    write(param('activationDelayRounds'), '3');
    els.duelCustomEffectAddBtn?.click();
    expect(els.duelCustomHandStatus?.textContent).toContain('还没生效就到期了');
    expect(effectChain()).toEqual([late]);

    press(els.duelCustomEffectList, 0, 'edit');
    // Once the delay is 0, the separate expiry goes to 0 as well and the rounds alone remain.
    write(param('activationDelayRounds'), '0');
    els.duelCustomEffectAddBtn?.click();
    expect(effectChain()).toMatchObject([{ params: { rounds: 4, expiresAfterRounds: 0 } }]);
  });

  it('gives a counter from the form the id that a sentence gives it, unless the player has chosen one', async () => {
    await say('获得1层瑟珀球。');
    write(els.duelCustomEffectTool, 'consume_counter');
    expect(els.duelCustomEffectTiming).toMatchObject({ value: 'post-damage', disabled: true });
    // The name is typed in two steps, as on a keyboard. The id has to follow the name to the end
    // and not stop at the first part, or it would differ from the one made by the sentence.
    for (const name of ['瑟', '瑟珀球']) write(param('label'), name);
    expect(param('counterId')).toHaveProperty('value', effectChain()[0]?.params.counterId);
    // An id typed by the player is his own; from then on a new name no longer changes it.
    write(param('counterId'), 'mine');
    write(param('label'), '别的');
    expect(param('counterId')).toHaveProperty('value', 'mine');
  });

  it('keeps things of different names apart, and knows by name what an id is asked for', () => {
    const add = (tool: string, values: Record<string, string>) => {
      write(els.duelCustomEffectTool, tool);
      for (const [key, value] of Object.entries(values)) write(param(key), value);
      els.duelCustomEffectAddBtn?.click();
    };
    add('add_status', { label: '流血' });
    add('add_status', { label: '失明' });
    add('schedule_effect', {});
    add('schedule_effect', {});
    add('remove_status', { statusId: '流血' });
    // Five entries give four ids. The two statuses differ by name, the two timers differ although
    // nothing was filled in, and the fifth entry was given the name 流血 and resolves to the id of
    // the first.
    const ids = effectChain().map(({ params }) => params.statusId ?? params.timerId);
    expect(new Set(ids).size).toBe(4);
    expect(ids[4]).toBe(ids[0]);
  });

  it('begins each card with its own side', () => {
    // A side chosen for one card must not carry over: an effect added to the next card would
    // otherwise hit the opponent without anybody having chosen so.
    write(els.duelCustomEffectTarget, 'opponent');
    addCard('甲');
    els.duelCustomEffectAddBtn?.click();
    expect(effectChain()).toMatchObject([{ target: 'self' }]);
  });

  it('takes all lines or none', async () => {
    await say('获得1层甲。');
    // The first line is valid and is still not taken, because the other two fail. Both reasons are
    // told at once, and the old chain stays.
    compile('伤害后｜己方｜结束委托\n乱写\n伤害后｜己方｜跳舞');
    expect([told(), labels()]).toEqual(['无法识别效果语句：乱写；未知中文工具：跳舞', ['甲']]);
  });
});

describe('the list', () => {
  it('says which words of a card that is kept do nothing', async () => {
    const kept = (name: string) => {
      addCard(name);
      return els.duelCustomHandStatus?.textContent;
    };
    // These words are put on the form but not read beforehand. Adding the card reads them and says
    // so, whereas words that were read and fully understood get no remark, as with 丙.
    write(els.duelCustomEffectNaturalText, '恢复10点体力。');
    expect(kept('甲')).toBe('已加入特殊手札：甲。已按描述生成 1 个效果');
    await say('恢复10点体力。风停了。');
    expect(kept('乙')).toBe('已加入特殊手札：乙。有 1 句描述没有读懂，不会生效');
    await say('恢复10点体力。');
    expect(kept('丙')).toBe('已加入特殊手札：丙');
    press(els.duelCustomHandList, 1, 'edit');
    // Only the name was changed here. The unread sentence was already pointed out when 乙 was
    // added, so saving does not mention it again, though the words stay on the card.
    expect(kept('丁')).toBe('已保存特殊手札：丁');
    const summaries = state.pendingCustomDuelHandCards.map(({ effectSummary }) => effectSummary);
    expect(summaries).toEqual(['恢复10点体力。', '恢复10点体力。风停了。', '恢复10点体力。']);
  });

  // Opens a card, puts other words in place of its old ones and saves without asking for a reading
  // first. The result is the card that then stands in that row, whether the save went through or
  // not.
  const change = (row: number, text: string) => {
    press(els.duelCustomHandList, row, 'edit');
    write(els.duelCustomEffectNaturalText, text);
    els.duelCustomHandAddBtn?.click();
    return state.pendingCustomDuelHandCards[row];
  };
  const effectOf = (target: string, amount: number) => ({
    effectTools: [{ target, params: { resource: 'hp', amount } }],
  });

  it('reads the words that were changed since, and does what they say now', async () => {
    await say('每回合恢复5点体力，持续2回合。');
    addCard('甲');
    // What the old words gave has to go completely: neither the rounds nor the side of the first
    // sentence may survive in the new effect.
    expect(change(0, '敌方失去20点体力。')).toMatchObject(effectOf('opponent', -20));
    expect(change(0, '恢复20点体力。')).toMatchObject(effectOf('self', 20));
    expect(change(0, '')).toMatchObject({ effectTools: [] });
    expect(els.duelCustomHandStatus?.textContent).toContain('它读出的 1 个效果也去掉了');
  });

  it('does nothing unsaid once its words are gone, not even what was changed by hand', async () => {
    els.duelCustomEffectAddBtn?.click();
    await say('恢复20点体力。');
    press(els.duelCustomEffectList, 1, 'edit');
    write(param('amount'), '30');
    els.duelCustomEffectAddBtn?.click();
    addCard('甲');
    expect(state.pendingCustomDuelHandCards).toMatchObject([
      { effectTools: [{}, { params: { amount: 30 } }] },
    ]);
    // The entry that came from the words was changed to 30 by hand and still belongs to them, so
    // it goes when they go. The one added with the button has no words behind it and is the one
    // that remains.
    expect(change(0, '')?.effectTools).toHaveLength(1);
    expect(els.duelCustomHandStatus?.textContent).toContain('它读出的 1 个效果也去掉了');
  });

  it.each([
    [0, 1],
    [1, 0],
  ])('reads two cards alike, whichever is written or renamed first (%i, %i)', (...rows) => {
    // Answers no to any question, so an unexpected one would block the save and show up in the
    // result. The cards hold nothing but effects read from words, so no question is due.
    const confirm = vi.fn(() => false);
    vi.stubGlobal('confirm', confirm);
    // The first text lays the layers on the opponent, the second only says what each layer does.
    // Read alone, the second does not tell who carries the layers; that has to come from the other
    // card, even if it is written or renamed later.
    const texts = (label: string) => [`命中后给对手叠1层${label}。`, `每层${label}使对手命中率降低5%。`];
    for (const row of rows) {
      write(els.duelCustomEffectNaturalText, texts('霜')[row] ?? '');
      addCard(`${row}`);
    }
    // Each card is found by its text, since its place in the list depends on the order of writing.
    // With the order 1, 0 the text of index 1 was saved first and stands at place 0.
    for (const row of [1, 0]) change(rows.indexOf(row), texts('冰')[row] ?? '');
    const made = rows.map((_, row) => state.pendingCustomDuelHandCards[rows.indexOf(row)]?.effectTools);
    const ofIce = [{ target: 'opponent', params: { label: '冰' } }];
    expect(made).toMatchObject([ofIce, ofIce]);

    // A card whose layers came to lie on the other side can still be put into other words.
    change(rows.indexOf(0), '获得1层冰。');
    expect(change(rows.indexOf(1), '每层冰使伤害提高10%。')).toMatchObject({
      effectTools: [{ target: 'self' }],
    });
    expect(confirm).not.toHaveBeenCalled();
  });

  it.each([
    [0, 1],
    [1, 0],
  ])('takes a card that spends such layers in any order too (%i, %i)', (...rows) => {
    const confirm = vi.fn(() => false);
    vi.stubGlobal('confirm', confirm);
    const texts = (label: string) => [
      `命中后给对手叠1层${label}。`,
      `消耗1层${label}，每层${label}使对手命中率降低5%。`,
    ];
    // The second text both spends layers and gives them a meaning, so it makes two effects. Both
    // have to take the new name, whichever card is rewritten first.
    for (const row of rows) {
      write(els.duelCustomEffectNaturalText, texts('霜')[row] ?? '');
      addCard(`${row}`);
    }
    for (const row of rows) change(rows.indexOf(row), texts('冰')[row] ?? '');
    const ofIce = { params: { label: '冰' } };
    expect(state.pendingCustomDuelHandCards[rows.indexOf(1)]).toMatchObject({ effectTools: [ofIce, ofIce] });
    expect(confirm).not.toHaveBeenCalled();
  });

  it('gives up no effect that words did not make, unless the player says so', async () => {
    // This effect comes from a line and not from a sentence, so no words on the card account for
    // it.
    compile('伤害后｜己方｜调整资源〔资源=体力；固定变化量=20〕');
    addCard('甲');
    const confirm = vi.fn(() => false);
    vi.stubGlobal('confirm', confirm);
    // The answer is no, so the card in the list is still the old one: 20 for oneself and not the
    // -20 for the opponent that the new words describe.
    expect(change(0, '敌方失去20点体力。')).toMatchObject(effectOf('self', 20));
    expect(confirm).toHaveBeenCalledWith(expect.stringContaining('调整资源，资源 体力，固定变化量 +20'));
    confirm.mockReturnValue(true);
    // The refusal left the form open with its new words, so pressing once more is enough. With a
    // yes the card is saved; its own effect stays, and the status says that words on it will not
    // take effect.
    els.duelCustomHandAddBtn?.click();
    expect(state.pendingCustomDuelHandCards).toMatchObject([effectOf('self', 20)]);
    expect(els.duelCustomHandStatus?.textContent).toContain('不会生效');
  });

  it('tells when its figures no longer are those of its words', async () => {
    write(els.duelCustomHandDamage, '30');
    await say('造成30点伤害。');
    // Changed after the reading, so the sentence and the field disagree. The figure on the card
    // wins, and the player is told which sentence no longer fits.
    write(els.duelCustomHandDamage, '40');
    addCard('甲');
    expect(els.duelCustomHandStatus?.textContent).toBe(
      '已加入特殊手札：甲。“造成30点伤害。”和牌面不符，以牌面为准',
    );
  });

  it('saves an edited card in its place and under its id, whatever was removed meanwhile', () => {
    for (const name of ['甲', '乙', '丙']) addCard(name);
    const { id } = state.pendingCustomDuelHandCards[1] ?? {};
    press(els.duelCustomHandList, 1, 'edit');
    // The open card moves from index 1 to 0. Saving has to find it by its id, or it would replace
    // 丙.
    press(els.duelCustomHandList, 0, 'remove');
    addCard('<img>');
    expect(state.pendingCustomDuelHandCards).toMatchObject([{ id, name: '<img>' }, { name: '丙' }]);
    // The name is a tag on purpose: it has to be shown as text and must not become an element in
    // the editor.
    expect(els.duelCustomHandEditor?.querySelector('img')).toBeNull();

    press(els.duelCustomHandList, 0, 'edit');
    // This time the open card itself is removed. It has nothing left to replace, so it is added at
    // the end as a new one.
    press(els.duelCustomHandList, 0, 'remove');
    addCard('丁');
    expect(cardNames()).toEqual(['丙', '丁']);
  });

  it('goes on with an open card in its own character, and never in a copy of it', () => {
    addCard('甲');
    press(els.duelCustomHandList, 0, 'edit');
    write(els.duelCustomName, '岚');
    addCustomDuelCharacter();
    const [original] = state.customDuelCards;
    if (!original) throw new Error('The character was not saved.');
    // The copy holds the same cards with the same ids; only the character id differs. An id of a
    // card alone can therefore not tell which character the open card belongs to.
    state.customDuelCards.push({ ...original, characterId: 'copy' });

    // Goes to the copy and back again. The button offers to save in the original and to add in the
    // copy, and returning finds the open card once more.
    const offered = [original.characterId, 'copy', original.characterId].map((id) => {
      editCustomDuelCharacter(id);
      return els.duelCustomHandAddBtn?.textContent;
    });
    expect(offered).toEqual(['保存特殊手札', '加入特殊手札', '保存特殊手札']);
    addCard('乙');
    expect(cardNames()).toEqual(['乙']);
  });

  it('tells with a saved character what of the card on the form it lacks', () => {
    // Saved characters outlive a test, so the one from the test before has to be cleared, together
    // with the edit id that would make the save replace somebody.
    state.customDuelCards = [];
    state.customDuelEditId = '';
    const saved = () => {
      write(els.duelCustomName, '岚');
      addCustomDuelCharacter();
      return els.duelCustomAccessStatus?.textContent;
    };
    for (const name of ['甲', '乙']) addCard(name);
    press(els.duelCustomHandList, 0, 'edit');
    // The card is open but unchanged, so the character lacks nothing of it and nothing is said.
    expect(saved()).not.toContain('甲');
    write(els.duelCustomHandSummary, '一刀两断');
    expect(saved(), 'pressed once more').toMatch(/点“编辑”。手札“甲”没保存的修改不在其中。$/);

    editCustomDuelCharacter(state.customDuelCards[0]?.characterId ?? '');
    // The card on the form is no longer in the list, so the saved character has to be without it.
    // The remark differs from the one about unsaved changes, because here the whole card is
    // missing.
    press(els.duelCustomHandList, 0, 'remove');
    expect(saved()).toContain('正在编辑的手札“甲”不在其中。');
  });
});

describe('words that the local rules leave open', () => {
  // The short text is completed by a patch for single sentences, the long one is handed over to be
  // read as a whole. In both, 获得1层甲 is understood locally; of the long one the burning and six
  // sentences of rain stay open, which makes seven.
  const SHORT = '获得1层甲。甲的层数翻倍。';
  const LONG = `命中后灼烧敌方，持续2回合。获得1层甲。${'那天下着雨。'.repeat(6)}`;

  // Nothing stands in the way of the AI. Without this the tests would end with the hint to log in
  // that a guest gets.
  const ready = { getObstacle: () => undefined };

  // Plays the AI for the short text: it replaces the first open sentence with a counter named 乙
  // and leaves any others open.
  function resolved(local: ChineseEffectNormalization) {
    const node = {
      type: 'tool',
      tool: 'consume_counter',
      params: { counterId: 'a', label: '乙', amount: 2 },
    };
    return applyAtomicResolutionPatch(local, {
      schema: 'vesk.atomic-effect-resolution-patch.v1',
      resolutions: [{ unresolvedId: local.unresolved[0]?.id, action: 'replace', node }],
    });
  }

  it.each([
    [SHORT, 1],
    [LONG, 7],
  ])('stay with a guest, beside what was understood: %s', async (text, open) => {
    await say(text);
    expect([labels(), els.duelCustomEffectNaturalText?.value]).toEqual([['甲'], text]);
    expect(told()).toMatch(
      new RegExp(`^读懂了 1 个预设效果。还有 ${open} 句没有读懂.*登陆后才能使用AI功能哦$`),
    );
    expect(els.duelCustomEffectForms).toHaveProperty('open', true);
    expect(els.duelCustomEffectList?.querySelector('.unread p')).not.toBeNull();
  });

  it('are completed by the AI, but never on the card that the player has gone on to', async () => {
    connectWorkbenchAi({ ...ready, requestCustomDuelAtomicResolution: async (local) => resolved(local) });
    await say(SHORT);
    expect([told(), labels()]).toEqual([
      '识别完成：本地规则与 AI 受限补丁共生成 2 个预设效果。',
      ['甲', '乙'],
    ]);
    await say(`${SHORT}恢复10点体力。敌方受到伤害提高20%。`);
    const open = els.duelCustomEffectList?.querySelector('.unread');
    expect(open?.textContent).toContain('例如：敌方受到伤害提高20%，持续2回合。');
    // The last sentence is still open after the patch. It gets its example as text but no button,
    // since rewriting would start a new reading.
    expect(open?.querySelector('button'), 'it would undo what the AI has made').toBeNull();

    const late = say(SHORT);
    expect(els.duelCustomEffectNormalizeBtn?.disabled).toBe(true);
    // The card leaves the form while the AI is still at work. The answer then belongs to no card
    // on the form, so the chain has to stay empty and the button has to be usable again.
    addCard('先走一步');
    await late;
    expect([told(), labels()]).toEqual([expect.stringContaining('已丢弃'), []]);
    expect(els.duelCustomEffectNormalizeBtn?.disabled).toBe(false);
  });

  it('leave alone what the player builds while the AI reads, and when the words are read again', async () => {
    const addByHand = () => els.duelCustomEffectAddBtn?.click();
    write(els.duelCustomEffectTool, 'end_delegation');
    addByHand();
    // The promise below puts its resolver here. It is called further down with no await before it,
    // so this relies on the request going out as soon as the reading starts; otherwise the reading
    // would never end.
    let answer = () => {};
    connectWorkbenchAi({
      ...ready,
      requestCustomDuelAtomicResolution: (local) =>
        new Promise((resolve) => {
          answer = () => resolve(resolved(local));
        }),
    });
    const reading = say(SHORT);
    // The entry understood locally is already in the chain at this point. It gets another entry
    // after it and an amount of 3, and both have to survive the answer.
    addByHand();
    press(els.duelCustomEffectList, 1, 'edit');
    write(param('amount'), '3');
    addByHand();
    answer();
    await reading;
    const tools = () => effectChain().map(({ tool, params }) => `${tool} ${params.amount ?? ''}`);
    const own = 'end_delegation ';
    // The part from the AI goes next to the entry from the same words, not to the end, and the
    // edited 3 is kept.
    expect(tools()).toEqual([own, 'adjust_counter 3', 'consume_counter 2', own]);
    connectWorkbenchAi(guest);
    await say('获得1层丙。');
    // A new reading replaces the entries made from words, the edited one included, and puts the
    // new one where they stood, between the two added by hand.
    expect(tools()).toEqual([own, 'adjust_counter 1', own]);
  });

  it('are read as a whole only when the credits suffice, and once for two quick presses', async () => {
    const request = vi.fn<typeof guest.requestCustomDuelOcEffectInterpretation>(async (sourceDocument) => {
      const story = sourceDocument.segments.slice(1).map(({ id }) => id);
      // Each segment of the source has to be accounted for: the first is the rule, the rest is
      // story and is ignored.
      const coverage = { ruleSegmentRefs: ['s001'], ignoredSegmentRefs: story, needsConfirmationRefs: [] };
      const answer = answerTo(sourceDocument, [group([clause({ meaning: '<img>' })])], { coverage });
      return validateOcEffectInterpretation(answer, { sourceDocument });
    });
    const shortOf = vi.fn();
    listen('vesk-ai-credits-insufficient', (detail) => shortOf(detail));
    const priceOcEffectInterpretation = vi.fn(() => 2);
    connectWorkbenchAi({
      ...ready,
      priceOcEffectInterpretation,
      requestCustomDuelOcEffectInterpretation: request,
    });

    connectWorkbenchAi({ refreshCredits: () => Promise.reject(new Error('offline')) });
    // If the balance cannot be fetched, nothing is asked of the AI. With 1 credit against a price
    // of 2 it is not asked either, and the shortfall is sent out as an event.
    await say(LONG);
    expect(told()).toContain('无法刷新 AI 积分');
    connectWorkbenchAi({ refreshCredits: async () => ({ credits: 1 }) });
    await say(LONG);
    expect(shortOf.mock.calls).toEqual([[{ required: 2, available: 1 }]]);

    connectWorkbenchAi({ refreshCredits: async () => ({ credits: 2 }) });
    await Promise.all([say(LONG), say(LONG)]);
    // Holds for the whole test so far: the two attempts without enough credits sent nothing, and
    // of the two quick presses one did.
    expect(request).toHaveBeenCalledOnce();
    expect([told(), labels()]).toEqual([
      expect.stringContaining('整理完成（1 批）：应用 1 个安全效果'),
      ['灼烧'],
    ]);
    // The meaning is a tag here and appears as text beside its source sentence.
    expect(els.duelCustomEffectSemanticGroups?.textContent).toMatch(
      /已执行\s+原文：命中后灼烧敌方，持续2回合。\s+整理：<img>/,
    );

    // Whoever asks with his own key needs no credits, and is told of none.
    priceOcEffectInterpretation.mockReturnValue(0);
    connectWorkbenchAi({ refreshCredits: () => Promise.reject(new Error('offline')) });
    const reading = say(LONG);
    // Checked before the reading is awaited, because this message is shown only while it runs.
    expect(told()).toMatch(/个原文片段。$/);
    await reading;
    expect(request).toHaveBeenCalledTimes(2);
  });

  it('show a reading that did not pass, and play nothing of it', async () => {
    connectWorkbenchAi({
      ...ready,
      async requestCustomDuelOcEffectInterpretation(sourceDocument) {
        // The hash belongs to another source, so the validation fails. It travels on the thrown
        // error, from which the report is still shown.
        const answer = answerTo(sourceDocument, [group([clause()])], { sourceHash: 'other' });
        const semanticValidation = validateOcEffectInterpretation(answer, { sourceDocument });
        throw Object.assign(new Error('未通过'), { semanticValidation });
      },
    });
    await say(LONG);
    // What the local rules understood stays in place; of the failed reading nothing enters the
    // chain.
    expect(labels()).toEqual(['甲']);
    expect(els.duelCustomEffectSemanticGroups?.textContent).toContain(
      '安全校验未通过：语义解释不属于当前原文',
    );
  });
});
