// The people whom 塞维克 reshaped, and the whole hand of some encounters of the night: a crowd that keeps arriving.
import { attack, defense, family, opponentStatus, type ShortEffect, tool } from '../form.ts';

/** What the rank counts for. */
const S = 6.2;

/**
 * An hour ago they were commuters, and nobody has shown them how to use what they are now: above S, each rank more is
 * worth less.
 */
function clumsy(field: 'outgoingScale' | 'incomingHpScale', perPoint: number): ShortEffect {
  const status = { statusId: 'velinSwarmNewBody', label: '新身体', rounds: 2 };
  const change = { offset: 1 - S * perPoint, multiplier: perPoint } as const;
  const source = 'self.martialScore';
  return tool(
    'add_computed_status',
    { ...status, field, sourceA: source, ...change },
    { trigger: 'pre-damage', when: [{ source, operator: '>', threshold: S }] },
  );
}

export default family('velin_transfigured_human_swarm', [
  attack({
    id: 'velin_swarm_next_train',
    name: '又到一班',
    summary:
      '车门开了，没有人先下后上。基础伤害另加回合数的 3 倍，最多 +18。体术超过 S 后，越高，自己的伤害越低、受伤越多。',
    ce: 24,
    damage: 17,
    scaling: 'careful',
    aim: 'area',
    weight: 4,
    tags: ['改造人'],
    atomic: [
      clumsy('outgoingScale', -0.16),
      clumsy('incomingHpScale', 0.4),
      tool('compute_action_value', {
        field: 'damage',
        mode: 'add',
        multiplier: 3,
        maximum: 18,
        sourceA: 'round',
      }),
    ],
  }),
  attack({
    id: 'velin_swarm_ask_the_way',
    name: '问路',
    summary: '它拉住袖子，问的那个出口昨天还在。命中本人后对方命中降低 10%，到下一回合为止。',
    ce: 14,
    damage: 24,
    scaling: 'careful',
    aim: 'melee',
    risk: 'low',
    hitModifier: 0.2,
    weight: 4,
    tags: ['改造人', '近身', '牵制'],
    effects: [
      opponentStatus({ id: 'velinSwarmSleeve', label: '被拉住袖子', rounds: 2, hitRateModifier: -0.1 }),
    ],
  }),
  defense({
    id: 'velin_swarm_move_down',
    name: '往里走走',
    summary: '里面明明还有位置，是刚长出来的。挤成一堵墙，格挡 24。',
    ce: 14,
    block: 24,
    tags: ['改造人', '防御'],
  }),
]);
