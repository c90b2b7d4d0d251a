// 萨布蕾: a knot at the wrist, a knot at the ankle, and a pull on both. The braid has a sting of its own.
import {
  AT_OPPONENT,
  attack,
  defense,
  FINISHER,
  family,
  healLater,
  hurtLater,
  onceIn,
  opponentStatus,
  playedFirst,
  tool,
} from '../form.ts';

/**
 * Sets up a pair of knots and then pulls on both: two cheap attacks put one status each on the
 * opponent, and 一梳到底 requires the two together and consumes them. The attacks and the gates read
 * the same constants, so ids and labels cannot drift apart. The second family is a separate sting
 * whose damage goes on after the hit.
 */
const WRIST = { id: 'sabrilleWrist', label: '缠腕', rounds: 2, outgoingScale: 0.9 };
/**
 * Both knots must be in place at once, so their rounds decide how far apart they may be tied;
 * shortening either one narrows that window.
 */
const ANKLE = { id: 'sabrilleAnkle', label: '缠踝', rounds: 2, hitRateModifier: -0.08 };
/**
 * The index starts at 0, so turn + 1 gives delays of 1, 2 and 3 rounds: three entries of 7 damage,
 * 21 in all, under three different labels.
 */
const VENOM = ['针眼发热', '半边发木', '舌头发直'].map((label, turn) =>
  hurtLater({ label, rounds: turn + 1, damage: 7 }),
);

/**
 * The gates need AT_OPPONENT because the knots sit on the other fighter. Building them from the
 * constants also gives each its own refusal, such as 还没有缠腕. They are spread into atomic, while
 * VENOM goes in as a nested array, so the list has to accept both shapes.
 */
export default [
  ...family('sabrille_hair', [
    attack({
      id: 'sabrille_wrist_knot',
      name: '袖口有根头发',
      summary: '对方捏住往外抽，抽了三米。命中本人后对方被缠腕：伤害降低 10%，到下一回合为止。',
      ce: 14,
      damage: 19,
      scaling: 'careful',
      aim: 'shot',
      hitModifier: 0.12,
      risk: 'low',
      weight: 4,
      tags: ['束缚'],
      effects: [opponentStatus(WRIST)],
    }),
    attack({
      id: 'sabrille_ankle_knot',
      name: '地漏堵了',
      summary: '堵住它的东西顺着裤脚上来了。命中本人后对方被缠踝：命中降低 8%，到下一回合为止。',
      ce: 14,
      damage: 19,
      scaling: 'careful',
      aim: 'area',
      risk: 'low',
      weight: 4,
      tags: ['束缚'],
      effects: [opponentStatus(ANKLE)],
    }),
    defense({
      id: 'sabrille_washing',
      name: '洗头停战',
      summary: '刚打上泡沫，有事两个小时以后再说。格挡 52，下一回合回复 6 点体势。',
      ce: 16,
      block: 52,
      atomic: [healLater({ label: '吹干了', rounds: 1, healing: 6 })],
      tags: ['防御', '格挡'],
    }),
    attack({
      id: 'sabrille_comb_through',
      name: '一梳到底',
      summary: '打结的地方，她从来不慢慢梳。对方同时被缠腕、缠踝时可用，躲不开，两个结随之松开。',
      ce: 46,
      ap: 2,
      damage: 58,
      scaling: 'careful',
      aim: 'area',
      sureHit: true,
      risk: 'high',
      weight: 5,
      atomic: [
        ...[WRIST, ANKLE].map(({ id, label }) =>
          tool(
            'require_status',
            { statusId: id, reason: `还没有${label}`, consumeAfterUse: true, ...FINISHER },
            AT_OPPONENT,
          ),
        ),
        playedFirst(),
      ],
    }),
  ]),
  ...family('sabrille_scorpion_hair', [
    attack({
      id: 'sabrille_sting',
      name: '辫梢',
      summary: '蝴蝶结是为了盖住那根针。无视 25% 防御；命中后对方接下来三回合各失去 7 点体势。每三回合一次。',
      ce: 20,
      damage: 28,
      scaling: 'careful',
      aim: 'shot',
      hitModifier: 0.2,
      source: '穿透攻击',
      weight: 5,
      atomic: [onceIn(3, 'sabrille_sting_dry', '针上没毒了'), VENOM],
    }),
  ]),
];
