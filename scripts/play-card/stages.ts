// One card's way through the settlement: after each stage, the numbers that it has changed.
import { formatNumber } from '../../game/base/format.ts';
import { getBattleRuntimeActionDamage } from '../../game/duel/actions/numbers.ts';
import type { Seat } from '../../game/duel/hand/dealing/filters.ts';
import { beginPlay, type StageWatcher, settlePlay } from '../../game/duel/settlement/settle.ts';
import { DUEL_SIDES, type DuelAction, type DuelResource } from '../../game/duel/types.ts';
import { tellResult } from '../duels/story.ts';

/**
 * Plays a card through the settlement and tells what each stage changed. After every stage
 * `describePlay` flattens the play into named figures, and `listChanges` compares them with those
 * of the stage before. Figures are only text and numbers, so an earlier set stays as it was while
 * the settlement goes on changing the fighters.
 */
type Figures = Record<string, string | number | undefined>;

/** Plays the card. */
export function tellStages(card: DuelAction, { actor, opponent, battle }: Seat): string[] {
  const lines: string[] = [];
  // Holds only the fighters, so card damage and counters that are there from the start appear as
  // new at the first stage.
  let known: Figures = { ...describeFighter('own', actor), ...describeFighter('their', opponent) };
  const outcome = settlePlay(beginPlay(card, actor, opponent, battle), (stage, play) => {
    const figures = describePlay(play);
    // Functions of one name are numbered by the bundler.
    const name = stage.replace(/\$\d+$/, '');
    lines.push(`  ${name.padEnd(20)}${listChanges(known, figures).join('; ')}`.trimEnd());
    // Moving on each time makes a line show its own stage's changes alone. A stage that changed
    // nothing still prints its name.
    known = figures;
  });
  // The stages passed before the refusal are kept, so one can see how far the card came.
  if (outcome.blocked) return [...lines, `  refused: ${outcome.reason}`];
  // A factor of 1 leaves the damage as it is, so it is not worth a line; zeros and entries that
  // are not numbers are left out too.
  const scales = Object.entries(outcome.damageScale ?? {}).filter(
    ([, value]) => typeof value === 'number' && value !== 1 && value !== 0,
  );
  return [
    ...lines,
    `  = ${tellResult(outcome)}`,
    ...scales.map(([name, value]) => `      ${name} ${value}`),
    `  ${battle.resourceLog[0]?.detail ?? ''}`,
  ];
}

function describePlay(play: Parameters<StageWatcher>[1]): Figures {
  const { action, actor, opponent, battle } = play;
  // Visible counters of both sides that are not zero. They are joined into one text, so a change
  // in one of them prints the whole list before and after.
  const counters = DUEL_SIDES.flatMap((side) =>
    Object.values(battle.counterState?.sides[side] ?? {})
      .flatMap((family) => Object.values(family))
      .filter(({ visible, value }) => visible && value !== 0)
      .map(({ label, value }) => `${label} ${value} (${side})`),
  );
  // The figures of the blow exist only at stages whose play carries one, and the hit rate and roll
  // only if evasion was checked.
  return {
    'damage on the card': getBattleRuntimeActionDamage(action),
    ...describeFighter('own', actor),
    ...describeFighter('their', opponent),
    ...('blow' in play && {
      blow: play.blow.damage,
      'kept off by the body': play.blow.panelPrevented,
      healing: play.blow.healing,
      'hit rate': play.evasion.checked ? play.evasion.hitRate : undefined,
      roll: play.evasion.checked ? play.evasion.roll : undefined,
    }),
    counters: counters.join(', '),
  };
}

function describeFighter(whose: string, { hp, ce, stability, domain, statusEffects }: DuelResource): Figures {
  return {
    [`${whose} HP`]: hp,
    [`${whose} CE`]: ce,
    [`${whose} stability`]: stability,
    [`${whose} domain load`]: domain.load,
    [`${whose} statuses`]: statusEffects.map(({ id, label }) => label ?? id).join(', '),
  };
}

/**
 * Goes through the names in `after`; one that is no longer there is not mentioned.
 */
function listChanges(before: Figures, after: Figures): string[] {
  // The number 0 is still formatted as a number, while empty text and missing values read `none`.
  const show = (value: Figures[string]) =>
    typeof value === 'number' ? formatNumber(value) : value || 'none';
  // Missing, empty and 0 count as equal, so a figure that first turns up as 0 is no change.
  // Statuses going from nothing to `burn` print `burn` without an arrow, and going back they print
  // `burn → none`.
  return Object.entries(after)
    .filter(([name, value]) => (value || 0) !== (before[name] || 0))
    .map(([name, value]) => `${name} ${before[name] ? `${show(before[name])} → ` : ''}${show(value)}`);
}
