// What the editor says of an option is what the duel makes of it.
import { expect, it } from 'vitest';
import { projectCharacterToRuntime } from '../../../../game/authoring/character/projection.ts';
import type { EffectToolId } from '../../../../game/authoring/character/tools.ts';
import { stableIdentifier } from '../../../../game/authoring/effects/stable-id.ts';
import {
  readCustomDuelAtomicEffectForm,
  toEffectFields,
} from '../../../../game/authoring/hand-card/effect-form.ts';
import { outlineEffect } from '../../../../game/authoring/hand-card/effect-words.ts';
import { listIdleOptions } from '../../../../game/authoring/hand-card/idle-options.ts';
import { deepFreeze, type JsonRecord } from '../../../../game/base/json.ts';
import { normalizeAtomicEffect } from '../../../../game/duel/atomic-effects/protocol.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { seat } from '../../duel/gates/seat.ts';
import { HIT, play } from '../../duel/settlement/bout.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../../duel/shipped.ts';
import { attack, effectOf } from '../character/written.ts';
import { accepted } from '../pool-card/workbench.ts';

// Runs at module level because the rival on the next line is looked up among the shipped fighters.
loadShippedDuel();
const rival = fighter(fighterIds()[3] ?? '');

/** What a blow with this effect leaves of both sides. */
function strikeWith(effect: JsonRecord) {
  // The card takes the whole way from authoring to duel: projected to runtime form, read,
  // evaluated and seated against the rival. Freezing the projection makes a reader that writes to
  // its input throw. Both compared runs use the same HIT generator, so a difference comes from the
  // effect and not from chance.
  const cards = [attack('own', { effects: [effect] })];
  const own = readDuelCharacterCard(deepFreeze(projectCharacterToRuntime({ id: 'own', name: '岚', cards })));
  const { battle, actor, opponent, offered } = seat(
    shippedBattle(evaluateDuelCharacterCard(own), rival, { rng: HIT }),
  );
  play(battle, offered('own'));
  // Compares just these three values for each side, so an option counts as idle here when it
  // leaves them alike.
  return [actor, opponent].map(({ hp, ce, stability }) => [hp, ce, stability]);
}

const AT_THE_ENEMY = { target: 'opponent' };

// The columns are tool, parameters, changes to the effect, and the parameters that should lead to
// the same result without those changes. Doubling damage at the enemy, for instance, must end like
// plain doubling, and a multiplier of 0 like a multiplier of 1. In the branch row, thresholds 0
// and 9999 must end alike, so it makes no difference whether the condition is met.
it.each<[EffectToolId, JsonRecord, JsonRecord, JsonRecord]>([
  ['pay_hp_cost', { amount: 20 }, AT_THE_ENEMY, {}],
  ['modify_damage', { multiplier: 2 }, AT_THE_ENEMY, {}],
  ['modify_damage', { multiplier: 0 }, {}, { multiplier: 1 }],
  ['modify_scale', { stage: 'cardOutput', value: 2 }, AT_THE_ENEMY, { value: 1 }],
  ['modify_scale', { stage: 'cardOutput', value: 0 }, {}, { value: 1 }],
  ['modify_scale', { stage: 'outgoing', value: 3 }, {}, { value: 1 }],
  ['branch_on_value', { source: 'round', threshold: 0 }, {}, { threshold: 9999 }],
  ['delegate_control', { controllerSide: 'self', rounds: 3 }, AT_THE_ENEMY, { controllerSide: 'opponent' }],
  ['unlock_card_pool', { cardIds: 'ratio_measure' }, {}, { cardIds: '' }],
])('%s with %j and %j does what it does with %j', (tool, params, changes, same) => {
  const written = effectOf(tool, params, changes);
  // Guards the comparison below: the editor has to name at least one idle option for the very
  // effect that is then played.
  expect(listIdleOptions(normalizeAtomicEffect(written))).not.toEqual([]);
  expect(strikeWith(written)).toEqual(strikeWith(effectOf(tool, { ...params, ...same })));
});

// The resource is typed as a Chinese word and has to be resolved by the scheduled tool. The
// untouched amount becomes 10 for hp but 0.1 for stability, which is stored as a fraction. For a
// status the word becomes a stable id and stays on as the label.
it.each([
  ['adjust_resource', '体力', { resource: 'hp', amount: 10 }, ['资源', '体力']],
  ['adjust_resource', '稳定度', { resource: 'stability', amount: 0.1 }, ['资源', '稳定度（百分比）']],
  [
    'add_status',
    '灼烧',
    { resource: stableIdentifier('status', '灼烧'), label: '灼烧' },
    ['到期效果', '添加状态'],
  ],
])('a delayed %s finds %s', (scheduledTool, resource, params, fact) => {
  const fresh = toEffectFields(normalizeAtomicEffect(effectOf('schedule_effect')));
  const fields = { ...fresh, params: { ...fresh.params, scheduledTool, resource } };
  const effect = accepted(readCustomDuelAtomicEffectForm(fields, 'later'));
  expect(effect.params).toMatchObject(params);
  // Fact labels may hold a slash, so just the part before it is compared.
  expect(outlineEffect(effect).facts.map(([label, value]) => [label.split('/')[0], value])).toContainEqual(
    fact,
  );
  // The resolved resource must survive being shown and read again, or a second save would change
  // what the effect does later.
  expect(accepted(readCustomDuelAtomicEffectForm(toEffectFields(effect), 'later', effect)).params).toEqual(
    effect.params,
  );
});
