// What lasts: a status with its figures, or figures that stand alone.
import type { JsonRecord } from '../../../base/json.ts';
import { roundStored } from '../../../base/numbers.ts';
import { lifetimeOf } from '../../../duel/atomic-effects/parameters.ts';
import type { AtomicTarget, AtomicTrigger } from '../../../duel/atomic-effects/tools.ts';
import { stableIdentifier } from '../stable-id.ts';
import { type Compiled, callTool, type Draft, type Finding, joined, type Modifier } from './call.ts';
import { NO_ONE, NOTHING, refuse } from './limits.ts';
import type { ModifiedFigure, Statement } from './statements/types.ts';
import { HURTS, isFigure } from './words.ts';

const DEFAULT_ROUNDS = 2;

/** Which field a percentage changes, and what it is added to. */
export const MODIFIED = {
  incoming: { key: 'incomingHpScale', rule: 'incoming-damage-percent', from: 1, name: '受到伤害' },
  outgoing: { key: 'outgoingScale', rule: 'outgoing-damage-percent', from: 1, name: '造成伤害' },
  blow: { key: 'outgoingScale', rule: 'outgoing-damage-percent', from: 1, name: '造成伤害' },
  hit: { key: 'hitRateModifier', rule: 'hit-rate-percent', from: 0, name: '命中率' },
  evasion: { key: 'evasionBonus', rule: 'evasion-percent', from: 0, name: '闪避' },
} as const satisfies Record<ModifiedFigure, object>;

export function compileStatus(draft: Draft<Extract<Statement, { is: 'status' }>>): Compiled {
  const { statement, modifiers, rounds, frame, span } = draft;
  const { label, target = 'self', rounds: inline } = statement;
  if (inline && rounds) return refuse('写了两个持续时间');
  if (modifiers.length === 0 && statement.needsFigures)
    return refuse(
      `只说“${label}”不会改变对战，请写明它改变什么`,
      HURTS.test(label)
        ? `使敌方${label}，每回合失去5点体力，持续3回合。`
        : `使敌方获得${label}，持续2回合，造成伤害降低30%。`,
    );
  if (modifiers.length === 0 && isFigure(label))
    return refuse(`没有写明“${label}”改变多少`, '自己获得护盾，持续2回合，受到伤害降低30%。');
  if (!statement.target && modifiers.length > 0 && modifiers.every(isHarm)) return NO_ONE;
  const written = inline || rounds?.value || (frame.thisRound ? 1 : 0);
  // A bare 获得怒火 is as likely to be story as rule.
  if (!(written || modifiers.length > 0 || frame.moment || frame.when.length > 0)) {
    const [bearer, change] = target === 'self' ? ['自己', '提高'] : ['敌方', '降低'];
    const nearest = `${bearer}获得${label}，持续2回合，造成伤害${change}20%。`;
    return refuse(`没有写明“${label}”持续几回合、改变什么`, nearest);
  }
  return addStatus(draft, { label }, target, written || DEFAULT_ROUNDS, [
    { field: 'params.label', rule: 'status-label', span, value: label },
    ...(inline ? [{ field: 'params.rounds', rule: 'status-inline-rounds', span, value: inline }] : []),
  ]);
}

/** Figures without a status hold for a while, for this round, or for this very card. */
export function compileModifiers(draft: Draft<Modifier>, id: string): Compiled {
  const { statement, modifiers, rounds, frame } = draft;
  const { figure, change, target = 'self' } = statement;
  if (change === 0) return refuse(NOTHING);
  const name = MODIFIED[figure].name + (change < 0 ? '降低' : '提高');
  // A card's own guard is up before anybody acts. What the blow decides comes too late for that, and what strengthens
  // the round's other blows has to outlast the card.
  const { trigger } = frame.moment ?? {};
  const isEarly = !trigger || EARLY.includes(trigger) || (frame.thisRound && trigger === 'post-damage');
  const isOwnGuard = target === 'self' && modifiers.every(isGuard) && isEarly;
  const isOfCard = isOwnGuard || (target === 'self' && frame.thisRound !== true && !modifiers.some(isGuard));
  const isBrief = !frame.delay && (!rounds || (isOwnGuard && rounds.value === 1));
  // Nobody weakens himself without saying so, save for this one blow.
  if (!statement.target && isHarm(statement) && !(isBrief && isOfCard && !isOwnGuard)) return NO_ONE;
  if (isBrief && isOwnGuard) {
    const { moment: _, ...always } = frame;
    return changeCard({ ...draft, frame: always });
  }
  if (isBrief && isOfCard) return changeCard(draft);
  if (isBrief && !modifiers.some(lowersEvasion) && (!frame.thisRound || frame.moment?.trigger === 'turn-end'))
    return refuse(
      '没有写明持续几回合',
      `${target === 'self' ? '自己' : '敌方'}${name}20%，持续2回合。`,
      frame.thisRound ? undefined : 'rounds',
    );
  // Nobody has named it, so other cards must not renew it.
  const statusId = `${id}-${stableIdentifier('status', name)}`;
  return addStatus(draft, { label: name, statusId }, target, rounds?.value || 1);
}

const EARLY: readonly AtomicTrigger[] = ['pre-damage', 'turn-start'];

/** To whoever bears it. */
export const isHarm = ({ figure, change }: Pick<Modifier, 'figure' | 'change'>): boolean =>
  change < 0 !== (figure === 'incoming');

/** In a duel no status makes its holder easier to hit. */
const lowersEvasion = ({ figure, change }: Modifier): boolean => figure === 'evasion' && change < 0;

export const isGuard = ({ figure }: Modifier): boolean => figure === 'incoming' || figure === 'evasion';

export function addStatus(
  draft: Draft,
  { label, statusId = stableIdentifier('status', label) }: { label: string; statusId?: string },
  target: AtomicTarget,
  rounds: number,
  findings: Finding[] = [],
): Compiled {
  const delay = draft.frame.delay ?? 0;
  const changes = readChanges(draft.modifiers);
  if (draft.modifiers.some(lowersEvasion))
    return refuse('状态不会降低闪避，可以提高命中率', '对敌方命中率提高20%，持续2回合。');
  const params: JsonRecord = {
    statusId,
    label,
    value: 1,
    rounds,
    outgoingScale: 1,
    incomingHpScale: 1,
    hitRateModifier: 0,
    evasionBonus: 0,
    stacking: 'refresh',
    ...(delay > 0 && { activationDelayRounds: delay }),
  };
  if (delay > 0) params.expiresAfterRounds = lifetimeOf(params);
  for (const { key, value } of changes) params[key] = value;
  const lasting = draft.rounds;
  // 伤害提高20%，持续2回合 begins with the card that says it.
  const isForThisBlow = draft.frame.thisRound || (draft.statement.is === 'modifier' && target === 'self');
  return callTool('add_status', params, draft, {
    target,
    ...(isForThisBlow && { usualTrigger: 'pre-damage' satisfies AtomicTrigger }),
    findings: [
      ...findings,
      ...(lasting
        ? [{ field: 'params.rounds', rule: 'status-rounds', span: lasting.span, value: rounds }]
        : []),
      ...changes.map(({ key, ...change }) => ({ field: `params.${key}`, ...change })),
    ],
  });
}

const readChanges = (modifiers: readonly Modifier[]) =>
  modifiers.map(({ figure, change, span }) => {
    const { key, rule, from } = MODIFIED[figure];
    return { key, rule, span, value: roundStored(from + change, 6) };
  });

/** A card's own guard is up before anybody acts, and so it holds for the whole round. */
function changeCard(draft: Draft): Compiled {
  return joined(
    readChanges(draft.modifiers).map(({ key, value }) => {
      if (key === 'outgoingScale') return modifyBlow(draft, { multiplier: value });
      const mode = key === 'incomingHpScale' ? 'multiply' : 'add';
      return callTool(
        'compute_action_value',
        { field: key, mode, multiplier: value, ...(value < 0 && { minimum: -1 }) },
        draft,
      );
    }),
  );
}

export function modifyBlow(
  draft: Draft,
  { multiplier = 1, flat = 0, penetrationRatio = 0 }: Omit<Extract<Statement, { is: 'blow' }>, 'is'>,
): Compiled {
  const requiredTargetStatusId = draft.frame.opponentStatus;
  const params = { multiplier, flat, penetrationRatio };
  if (!requiredTargetStatusId) return callTool('modify_damage', params, draft);
  return callTool('modify_damage', { ...params, requiredTargetStatusId }, draft, { target: 'opponent' });
}
