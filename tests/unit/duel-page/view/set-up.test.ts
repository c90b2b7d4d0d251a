// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { resetDuelVisualSettings } from '../../../../client/duel/look/duel-look.ts';
import { getDuelVisualSettingsSnapshot } from '../../../../client/duel/look/duel-settings.ts';
import { handleDuelSkinImportFile } from '../../../../client/duel/look/look-controls.ts';
import { buildDuelSkinSpecText, downloadDuelSkinSpec } from '../../../../client/duel/look/skin-sample.ts';
import { bindDuelPage } from '../../../../client/duel/view/controls.ts';
import { connectDuelPageView } from '../../../../client/duel/view/page.ts';
import { renderDuelMode } from '../../../../client/duel/view/schedule.ts';
import { syncDuelModeIsolation } from '../../../../client/duel/view/set-up/status-lines.ts';
import { els } from '../../../../client/page/elements.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { duelSlice } from '../../../../game/state/duel.ts';
import { state } from '../../../../game/state/state.ts';
import { fighter, fighterIds, loadShippedDuel } from '../../duel/shipped.ts';
import { showWholePage } from '../../page/whole-page.ts';

// The page must stand before the view is connected and the controls are bound, since listeners
// need elements to sit on. This happens once, so all tests here share one page and rely on the
// reset below.
showWholePage();
connectDuelPageView();
bindDuelPage();

beforeEach(() => {
  loadShippedDuel();
  Object.assign(state, duelSlice(), { debugMode: false });
  // A choice survives a new render as long as its fighter is in the pool, so it has to be cleared
  // by hand. The render at the end then seats the first two of the roster.
  for (const select of [els.duelLeftSelect, els.duelRightSelect]) if (select) select.value = '';
  resetDuelVisualSettings();
  renderDuelMode();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * A string goes into value and a boolean into checked. Setting either from code fires no event, so
 * one is sent afterwards. If the control is missing nothing happens, and the test fails only at
 * its next expectation.
 */
function choose(control: HTMLElement | undefined, value: string | boolean, event = 'change'): void {
  Object.assign(control ?? {}, typeof value === 'string' ? { value } : { checked: value });
  control?.dispatchEvent(new Event(event));
}

const chosen = () => [els.duelLeftSelect?.value, els.duelRightSelect?.value];
/**
 * The name doubles as the notes and defaults to the id, so one word is enough for a card.
 */
const own = (characterId: string, displayName = characterId) =>
  readDuelCharacterCard({ characterId, displayName, notes: displayName, customDuel: true });

const namesIn = (selector: string) =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);

/**
 * Puts a battle into the state without drawing it; a test that looks at the stage must render
 * afterwards. Without ids the first two of the roster fight, and without an activity the context
 * is left out altogether.
 */
function runningBattle([left = '', right = ''] = fighterIds(), activity?: string) {
  state.duelBattle = createDuelBattle({
    left: fighter(left),
    right: fighter(right),
    now: () => 1,
    cpuDifficulty: 'hard',
    ...(activity && { activityContext: { type: activity } }),
  });
  return state.duelBattle;
}

describe('the two fighters', () => {
  test('nobody meets himself, and a new choice ends the battle', () => {
    const [first, second = ''] = fighterIds();
    expect(chosen()).toEqual([first, second]);
    runningBattle();
    // The right side already holds this fighter, so the two change places: first and second become
    // second and first.
    choose(els.duelLeftSelect, second);
    expect(chosen()).toEqual([second, first]);
    expect(state.duelBattle).toBeNull();
  });

  test('a choice outlives a change of the pool, unless it has left it', () => {
    const [first, second] = fighterIds();
    state.customDuelCards = [own('mine')];
    renderDuelMode();
    // Custom cards stand before the shipped ones in the list.
    expect(els.duelLeftSelect?.options[0]?.text).toBe('自定义 · mine');
    choose(els.duelLeftSelect, 'mine');
    expect(chosen()).toEqual(['mine', second]);
    state.customDuelCards = [];
    renderDuelMode();
    // Only the side whose fighter is gone falls back to the first of the pool; the other keeps its
    // choice.
    expect(chosen()).toEqual([first, second]);
  });

  test('those of a challenge stand on its stage; above it are always the two whom the button sends in', () => {
    const [first = '', second = '', ...others] = fighterIds();
    // The challenge gets fighters from beyond the first two, so the names on the stage cannot be
    // mistaken for those in the summary.
    const battle = runningBattle(others, 'oc-challenge');
    const namesOf = (...ids: string[]) => ids.map((id) => fighter(id).name);
    const expectSeated = (...ids: string[]) => {
      expect(namesIn('#duelSummary h2')).toEqual(namesOf(...ids));
      // Both lists are sorted because only who stands on the stage matters here, not on which
      // side.
      expect(namesIn('#duelSides h2').sort()).toEqual([battle.left.name, battle.right.name].sort());
    };
    renderDuelMode();
    document.getElementById('duelExitFocusBtn')?.click();
    expectSeated(first, second);
    // The swap turns round the two who are to be sent in and leaves the running challenge alone.
    els.duelSwapBtn?.click();
    expectSeated(second, first);
  });

  test('a pool of one stands on both sides, and his name never becomes markup; an empty pool says so', () => {
    // The quote and bracket at the start would close an attribute and its tag if the name were
    // written unescaped, and an img element would turn up in the page.
    const name = '"><img src=x onerror=alert(1)>（<img>）';
    // The shipped cards are emptied too, so that the custom card is the whole pool and has to fill
    // both sides.
    state.characterCards = { cards: [] };
    state.customDuelCards = [own('"><img>', name)];
    renderDuelMode();
    expect(namesIn('#duelSummary h2')).toEqual([name, name]);
    expect(document.querySelector('#duel img')).toBeNull();

    state.customDuelCards = [];
    renderDuelMode();
    expect([els.duelSummary?.textContent, els.duelCards?.innerHTML]).toEqual(['暂无可用角色卡。', '']);
  });

  test('a power typed in by a tester shows in the panel and is named, until it is cleared', () => {
    state.debugMode = true;
    // This field is sent an input event, not the change event that choose sends by default. The
    // panel then shows the number with a thousands separator.
    choose(els.duelDebugRightUnit, '4321', 'input');
    expect(els.duelCards?.children[1]?.textContent).toContain('战力 4,321');
    expect(els.duelDebugStatus?.textContent).toBe('对方战力：对方调试覆盖');
    els.duelDebugClearBtn?.click();
    expect(els.duelDebugStatus?.textContent).toMatch(/^空白则使用角色公式/);
  });

  // The two locks belong to the start button and the swap button, in that order. Online mode
  // without a room still offers the solo start, a spectator in a room can use neither, and the
  // karvelt page locks only the swap.
  test.each([
    [{ mode: 'solo' }, '开始单人对战', [false, false], '当前为单人对战页；'],
    [{ mode: 'solo', activeBattleId: 'b' }, '开始单人对战', [false, false], '手札执行会推进本地战斗'],
    [{ mode: 'online' }, '开始单人对战', [false, false], '你控制：左方；房间：未加入。'],
    [
      { mode: 'online', activeRoomId: 'R7', playerSide: 'spectator' },
      '联机进行中',
      [true, true],
      '观战；房间：R7。',
    ],
    [{ mode: 'solo', activePage: 'karvelt' }, '开始挑战摩沃恩', [false, true], '卡维特大陆赛前页'],
  ])('in the mode %j the start button reads %s', (mode, label, locks, line) => {
    Object.assign(state.duelModeState, mode);
    syncDuelModeIsolation();
    expect(els.duelStartBtn?.textContent).toBe(label);
    expect([els.duelStartBtn?.disabled, els.duelSwapBtn?.disabled]).toEqual(locks);
    expect(els.duelModeStatus?.textContent).toContain(line);
  });
});

describe('the CPU', () => {
  // The battle was created as hard, while the difficulty control was not touched. Changing the
  // compute mode must therefore write only its own fields and its own stored setting.
  test('another compute mode leaves the difficulty that the battle was given', () => {
    const battle = runningBattle();
    choose(els.duelCpuComputeModeSelect, 'local');
    expect(battle).toMatchObject({
      cpuDifficulty: 'hard',
      cpuComputeMode: 'local',
      cpuComputeModeLabel: '本地：设备内规划',
    });
    expect(localStorage.getItem('vesk-duel-cpu-compute-mode-v1')).toBe('local');
  });

  test('another difficulty reaches a running battle, but no decided one', () => {
    const battle = runningBattle();
    choose(els.duelCpuDifficultySelect, 'easy');
    // From here on the battle keeps 'easy'. The later choice of 'normal' is still stored, as the
    // last line shows.
    battle.resolved = true;
    choose(els.duelCpuDifficultySelect, 'normal');
    expect([battle.cpuDifficulty, battle.cpuDifficultyLabel]).toEqual(['easy', '简单：陪练']);
    expect(localStorage.getItem('vesk-duel-cpu-difficulty-v1')).toBe('normal');
  });
});

describe('the look', () => {
  const status = () => [
    els.duelVisualSettingsStatus?.dataset.status,
    els.duelVisualSettingsStatus?.textContent,
  ];
  async function importSkin(text: string): Promise<void> {
    // The files of an input accept only a FileList, so a plain array has to be defined over the
    // property.
    const chooser = Object.defineProperty(document.createElement('input'), 'files', {
      value: [new File([text], 'skin.json')],
    });
    await handleDuelSkinImportFile(chooser);
  }

  test('the imported skin cannot be chosen before there is one', () => {
    choose(els.duelCardSkinSelect, 'custom');
    expect(els.duelCardSkinSelect?.value).toBe('v224');
    expect(status()).toEqual(['warning', '尚未导入自定义皮肤，已保持 V2.24 新版分类卡面。']);
  });

  // The first file is broken JSON and the second names a wrong schema. The third has no schema and
  // still gets past that check, but its only background points to another host, which leaves
  // nothing that counts as a skin.
  test.each([
    ['{', '皮肤导入失败：'],
    ['{"schema":"other"}', '皮肤导入失败：schema 必须为'],
    ['{"cards":{"trial":{"background":"url(//far.away)"}}}', '皮肤导入失败：皮肤文件至少要'],
  ])('the file %s is refused and the look stays', async (text, message) => {
    // Classic is picked first because the reset look is v224; a refusal that fell back to the
    // default would then be noticed.
    choose(els.duelCardSkinSelect, 'classic');
    await importSkin(text);
    expect(status()).toEqual(['error', expect.stringContaining(message)]);
    expect(document.body.dataset.duelCardSkin).toBe('classic');
  });

  test('lite mode, from either switch, only covers the chosen look', async () => {
    await importSkin(buildDuelSkinSpecText());
    choose(els.duelUiThemeSelect, 'dark');
    choose(els.duelLiteModeGlobalToggle, true);
    expect(els.duelLiteModeToggle?.checked).toBe(true);
    // While lite mode is on, the snapshot reports the plain look without the imported skin.
    // Switching it off brings back the dark theme and the skin without a second import.
    expect(getDuelVisualSettingsSnapshot()).toMatchObject({
      theme: 'original',
      cardSkin: 'classic',
      customSkin: null,
    });
    choose(els.duelLiteModeToggle, false);
    expect(status()).toEqual(['info', '当前外观：黑夜模式 / 我的自制玄契对战卡面 / 完整卡面']);
    // Counts the inline declarations on the body once the skin is back, so one that gets lost or
    // added on the way shows up here.
    expect(document.body.style).toHaveLength(36);
    choose(els.duelCardSkinSelect, 'v224');
    expect(getDuelVisualSettingsSnapshot().customSkin).toBeNull();
  });

  test('without the net the download is the same sample as the shipped one', async () => {
    // With fetch rejected, the sample has to be built on the spot. The click is silenced so that
    // no download starts, while createObjectURL is only watched, to get hold of the Blob it was
    // given.
    vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')));
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
    const offer = vi.spyOn(URL, 'createObjectURL');
    await downloadDuelSkinSpec();
    const shipped = readFileSync('site/public/assets/duel-dynamics/card-skin-format.json', 'utf8');
    // The shipped file is trimmed before the comparison, so white space at its ends does not
    // count; everything between must match exactly.
    expect(await (offer.mock.lastCall?.[0] as Blob | undefined)?.text()).toBe(shipped.trim());
  });
});
