// Three kinds of battle share the page: solo, gauntlet and online. The buttons and the lines of the set-up say which
// one is on, and keep the player from starting one on top of another.
import { createTextMemo } from '../../../../game/base/remember.ts';
import { compareHands } from '../../../../game/duel/battle/hand-weight.ts';
import { canPurge } from '../../../../game/duel/techniques/reverse-technique.ts';
import type { DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { setText } from '../../../page/writes.ts';
import { isOnlineDuelModeActive } from '../../battle-page/battle-page.ts';
import { isKarveltBattlePageActive } from '../../runtime/mode.ts';

export function syncDuelModeIsolation(): void {
  const isOnline = isOnlineDuelModeActive();
  const isGauntletPage = isKarveltBattlePageActive();
  lock(els.duelStartBtn, isOnline || (isGauntletPage && gauntletBattle()?.autoRunning === true));
  lock(els.duelSwapBtn, isOnline || isGauntletPage);
  setText(els.duelStartBtn, isOnline ? '联机进行中' : getKarveltStartButtonLabel());
  setText(els.duelModeStatus, describeMode());
}

/** What the two numbers of the set-up mean, and a warning where a card or the odds decide the duel. */
export function describeOdds(left: DuelCharacterProfile, right: DuelCharacterProfile): string {
  const meaning = '战力是六项能力和术式的总评，不等于胜算。';
  if (canPurge(right, left))
    return `${meaning}对方会反转术式外放，一张牌就能祓除咒灵：先手要争，正能量外壳要早披。`;
  if (canPurge(left, right)) return `${meaning}你的反转术式外放，一张牌就能祓除对方这样的咒灵。`;
  if (isLight(left, right)) return `${meaning}对方的牌比你重一倍，硬拼很难赢；第一场不妨换一位。`;
  const isUphill = right.combatPowerUnit.value > left.combatPowerUnit.value * UPHILL;
  return isUphill ? `${meaning}对方高出你一截，第一场不妨换一位低些的。` : meaning;
}

const UPHILL = 1.25;
/** Of equals, who strikes half as hard wins one duel in eight. */
const LIGHT = 0.5;
/** The page is drawn more often than its fighters change. */
const recallHands = createTextMemo<number>(10);

let weighsHands = false;

/** Not before the rules have run once: the first time they take too long for a tap. */
export function beginToWeighHands(): void {
  weighsHands = true;
}

function isLight(left: DuelCharacterProfile, right: DuelCharacterProfile): boolean {
  if (!weighsHands) return false;
  return recallHands(JSON.stringify([left, right]), () => compareHands(left, right)) < LIGHT;
}

/** Tells a tester whose combat power was typed in and not worked out. */
export function renderDuelDebugStatus(left: DuelCharacterProfile, right: DuelCharacterProfile): void {
  const sources = [
    left.manualCombatSource && `我方战力：${left.manualCombatSource}`,
    right.manualCombatSource && `对方战力：${right.manualCombatSource}`,
  ];
  const text = sources.filter(Boolean).join('；') || '空白则使用角色公式；战斗结算由术式手札与体势系统推进。';
  setText(els.duelDebugStatus, state.debugMode ? text : '');
}

function getKarveltStartButtonLabel(): string {
  if (!isKarveltBattlePageActive()) return '开始单人对战';
  const battle = gauntletBattle();
  if (!battle) return '开始挑战摩沃恩';
  if (battle.autoRunning) return '阶段生成中';
  return battle.resolved ? '再挑战摩沃恩' : '重开卡维特';
}

function describeMode(): string {
  const { mode, playerSide, activeRoomId, activeBattleId } = state.duelModeState;
  if (mode === 'online')
    return `当前为联机对战；你控制：${SEATS[playerSide ?? 'left']}；房间：${activeRoomId || '未加入'}。`;
  if (isKarveltBattlePageActive())
    return gauntletBattle()
      ? '当前为卡维特大陆车轮战；挑战者会依次上阵，摩沃恩状态跨角色保留。'
      : '当前为卡维特大陆赛前页；选择 5 名挑战者后开始挑战摩沃恩。';
  if (mode !== 'solo') return '尚未进入对战。';
  if (gauntletBattle()) return '当前为卡维特大陆车轮战；摩沃恩状态会跨挑战者保留。';
  return activeBattleId
    ? '当前为单人对战；手札执行会推进本地战斗。'
    : '当前为单人对战页；开始后显示手札、体势、咒力、领域和日志。';
}

const SEATS = { left: '左方', right: '右方', spectator: '观战' } as const;

const gauntletBattle = () => (state.duelBattle?.karveltGauntlet ? state.duelBattle : null);

function lock(button: HTMLButtonElement | undefined, isLocked: boolean): void {
  button?.toggleAttribute('disabled', isLocked);
  button?.setAttribute('aria-disabled', String(isLocked));
}
