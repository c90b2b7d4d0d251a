// While the general 布丽默拉 fights in its summoner's place, that side holds no cards. Each turn the general makes
// one of three attacks of its own.
import { duelRandom } from '../chance.ts';
import { emptyHands, setHandLockMessage } from '../field/hands.ts';
import { clearDuelSelectedHandActions } from '../hand/state/selection.ts';
import { getDuelResourceSideLabel, recordDuelResourceChange } from '../resources/log.ts';
import { getDuelPerspectiveSideLabel, PROXY_NOTICE } from '../sides.ts';
import { turnOf } from '../turns.ts';
import type { DuelAction, DuelBattle, DuelSide, HandCard, HandExecutionResult } from '../types.ts';

/** Answers the attack, which every lock draws anew. A side without a proxy is left alone. */
export function lockBlimmerathHandForTurn(battle: DuelBattle, side: DuelSide): HandCard | undefined {
  const proxy = battle.blimmerathProxy?.[side];
  if (!proxy?.active) return undefined;
  const round = turnOf(battle);
  emptyHands(battle, side);
  clearDuelSelectedHandActions(battle, side);
  setHandLockMessage(battle, side, { round, message: PROXY_NOTICE, sourceDomainName: '布丽默拉' });
  const action = createBlimmerathAutoAction(battle, side);
  proxy.lastLockedAction = { round, actionId: action.id, label: action.label };
  return action;
}

/** The ritual takes its player's cards in the very round in which it succeeds. */
export function processBlimmerathProxyAfterHandResult(
  battle: DuelBattle,
  { side, results }: HandExecutionResult,
): void {
  for (const { result } of results) {
    const summoned = result?.blocked ? undefined : result?.blimmerathProxy;
    if (!summoned?.active || !lockBlimmerathHandForTurn(battle, side)) continue;
    battle.actionUiMessage = PROXY_NOTICE;
    recordDuelResourceChange(battle, {
      side,
      title: '调幅仪式完成',
      type: 'action',
      detail: `${getDuelResourceSideLabel(side)}角色栏切换为${summoned.name}，手牌区清空并进入布丽默拉代打中。`,
      delta: { blimmerathProxy: true, side },
    });
  }
}

type Attack = Pick<DuelAction, 'id' | 'effects'> & {
  label: string;
  effectSummary: string;
  block: number;
  stabilityDamage: number;
};

const DAMAGE = 200;
const ATTACKS = [
  {
    id: 'blimmerath_quadrivel',
    label: '布丽默拉·夸德里韦斩击',
    effectSummary: '布丽默拉自主代打，以夸德里韦进行强压斩击。',
    block: 100,
    stabilityDamage: 34,
    effects: {},
  },
  {
    id: 'blimmerath_adaptive_counter',
    label: '布丽默拉·适应反击',
    effectSummary: '法轮记录攻击模式后反打，并略微降低本回合承伤。',
    block: 130,
    stabilityDamage: 28,
    effects: { incomingHpScale: 0.62 },
  },
  {
    id: 'blimmerath_guard_break_step',
    label: '布丽默拉·破防踏碎',
    effectSummary: '以巨力破坏站位与防御结构。',
    block: 110,
    stabilityDamage: 42,
    effects: { opponentStabilityDelta: -0.045 },
  },
] as const satisfies readonly Attack[];

function createBlimmerathAutoAction(battle: DuelBattle, side: DuelSide): HandCard & { label: string } {
  const drawn = Math.floor(duelRandom(battle, `blimmerath:${side}:action`) * ATTACKS.length);
  const { stabilityDamage, effects, ...attack } = ATTACKS[drawn] ?? ATTACKS[2];
  return {
    ...attack,
    cardId: `card_${attack.id}`,
    cardType: 'blimmerath_proxy',
    type: 'attack',
    risk: 'high',
    tags: ['布丽默拉', '代打', '适应'],
    apCost: 0,
    costCe: 0,
    ceCost: 0,
    cost: { ce: 0 },
    damage: DAMAGE,
    effect: { damage: DAMAGE, block: attack.block, stabilityDamage },
    effects: { ...effects },
    damageType: 'physical',
    scalingProfile: 'blimmerath_proxy',
    accuracyProfile: 'weapon',
    evasionAllowed: true,
    playableInHandBeta: true,
    available: true,
    handSource: 'blimmerath-proxy',
    logTemplate: `${getDuelPerspectiveSideLabel(side, battle)}布丽默拉代替术师自主行动。`,
  };
}
