// Special constitutions as the rest of the game finds them.

import { type JsonRecord, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import {
  applyStatContract,
  augmentProfile,
  buildEvidenceText,
  CONSTITUTION_HAND_TAGS,
  CONSTITUTION_IDS,
  CONSTITUTION_STATUS_IDS,
  getConstitutionIds,
  has,
  shiftRank,
} from '../../character/constitutions.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { authoredText } from '../authored.ts';
import {
  getSpecialEffectId,
  isCursedTechniqueAction,
  isCursedToolAction,
  isMeleeAction,
} from '../constitutions/actions.ts';
import { applySpecialAction, consumePositiveEnergyShell } from '../constitutions/cards.ts';
import {
  applyActionPatch,
  applyRoundPassive,
  getActionAvailability,
  getConditionalEvasionBonus,
  getCostOverride,
  getSelectionBonus,
  initializeResource,
  resolveClosedDomainSpecialEvasion,
} from '../constitutions/hooks.ts';
import type { Marked } from '../constitutions/marks.ts';
import type { DuelAction, DuelResource } from '../types.ts';
import {
  type Absent,
  ofCard,
  readCard,
  readProfile,
  readResource,
  withRestOf,
  withStatuses,
} from './door.ts';

/**
 * Publishes the special constitution rules, adapting whatever fighter, card or battle a caller
 * holds. Hooks that take a fighter mostly work on a new body built by readBody, so top-level
 * writes do not reach the caller unless a method copies them back. Special actions instead fill in
 * the caller's own fighter through completed. Where a hook needs a battle and none is given, round
 * 0 stands in. The ids, tags and status ids are frozen in place, so the imported objects
 * themselves become frozen, not copies.
 */
export const specialConstitution = Object.freeze({
  namespace: 'VeskSpecialConstitution',
  version: '1.0.0-v26.7-special-constitution-contract',
  ids: Object.freeze(CONSTITUTION_IDS),
  handTags: Object.freeze(CONSTITUTION_HAND_TAGS),
  statusIds: Object.freeze(CONSTITUTION_STATUS_IDS),
  ranks: DUEL_RANKS,
  buildEvidenceText,
  getConstitutionIds,
  has,
  shiftRank,
  applyStatContract,
  augmentProfile,
  initializeResource: (resource: Body, profile?: unknown) =>
    resource ? initializeResource(withStatuses(resource), readProfile(profile)) : null,
  isCursedToolAction: ofCard(isCursedToolAction),
  isMeleeAction: ofCard(isMeleeAction),
  isCursedTechniqueAction: ofCard(isCursedTechniqueAction),
  getSpecialEffectId: ofCard(getSpecialEffectId),
  getSelectionBonus: (actor: unknown) => getSelectionBonus(readBody(actor)),
  getCostOverride: (action: unknown, actor: unknown) => getCostOverride(readCard(action), readBody(actor)),
  getActionAvailability: (action: unknown, actor: unknown, battle?: Marked | null) =>
    getActionAvailability(readCard(action), readBody(actor), battle ?? { round: 0 }),
  // A missing action is returned as it came, so null stays null. Otherwise the original action and
  // the patched result both go to withRestOf, because the rule works from typed fields while
  // callers hand in their own action object.
  applyActionPatch: (action: DuelAction | Absent, actor: unknown) =>
    action && withRestOf(action, applyActionPatch(action, readBody(actor))),
  // The rule receives the caller's own actor object, completed in place, so top-level fields it
  // sets are visible to the caller afterwards. Without an actor the answer is null.
  applySpecialAction: (action: unknown, actor: Body, battle?: Marked | null) =>
    actor ? applySpecialAction(readCard(action), completed(actor), battle ?? { round: 0 }) : null,
  getConditionalEvasionBonus: (action: unknown, defender: unknown) =>
    getConditionalEvasionBonus(readCard(action), readBody(defender)),
  // The hook runs on a separate body, so hit points are copied back by hand. If it returns 5 after
  // raising the body's hp from 40 to 45, the actor then reads 45; a result of 0 leaves the actor
  // untouched.
  applyRoundPassive(actor: Body, battle?: Marked | null) {
    const body = readBody(actor);
    const healing = applyRoundPassive(body, battle ?? { round: 0 });
    if (actor && healing) actor.hp = body.hp;
    return healing;
  },
  // Accepts either a fighter that wraps a resource or the resource itself; the nested one is
  // preferred when present.
  consumePositiveEnergyShell: (target: (Partial<DuelResource> & { resource?: Body }) | Absent) =>
    consumePositiveEnergyShell(withStatuses(target?.resource ?? target)),
  resolveClosedDomainSpecialEvasion(profile: unknown, defender: unknown, battle?: JsonRecord | null) {
    const { id, barrierType, domainType, type, domainClass, domainScript } = recordOf(profile);
    const barrier = buildEvidenceText(
      barrierType,
      domainType,
      type,
      domainClass,
      recordOf(domainScript).barrierType,
    );
    const { onlineSeed, randomSeed, seed, roomId, id: battleId, round, randomLog } = recordOf(battle);
    // Falsy seed parts are dropped and the rest joined in this fixed order, so "x" and room "r1"
    // give "x|r1"; reordering would change the seed. An existing log array is shared with the
    // battle, so entries pushed onto it stay there.
    const rolls = {
      seed: [onlineSeed, randomSeed, seed, roomId, battleId].filter(Boolean).join('|'),
      round: toNumber(round),
      randomLog: Array.isArray(randomLog) ? randomLog : [],
      specialConstitutionRandomCounter: toNumber(battle?.specialConstitutionRandomCounter),
    };
    const domain = { id: authoredText(id), barrierType: barrier };
    // readBody fills an absent side with "unknown"; this puts the defender's raw side back,
    // undefined included.
    const body = Object.assign(readBody(defender), { side: recordOf(defender).side });
    const evasion = resolveClosedDomainSpecialEvasion(domain, body, rolls);
    // The counter lives on a temporary object, so it is stored on the battle after a checked
    // evasion. Otherwise the next call would start again from the old count.
    if (battle && evasion.checked)
      battle.specialConstitutionRandomCounter = rolls.specialConstitutionRandomCounter;
    return evasion;
  },
});

type Body = Partial<DuelResource> | Absent;

/** The duel keeps what it found when the body entered. A caller's fighter is judged by all that is said of him. */
function readBody(fighter: unknown): DuelResource {
  const { side = 'unknown' } = recordOf(fighter);
  // The ids are worked out from the raw fighter and placed after the spread, so they override any
  // list that readResource supplied.
  const body = { ...readResource(fighter), specialConstitutions: getConstitutionIds(fighter) };
  return Object.assign(body, { side });
}

/** For a hook that writes on the fighter himself: whatever he lacks is written there first. */
function completed(fighter: Partial<DuelResource>): DuelResource {
  // The profile is remembered first and put back last if it has raw data, since the assigned
  // resource fields may replace it. Without raw data that final argument is ignored by
  // Object.assign.
  const { characterCardProfile: profile, side = 'unknown' } = fighter;
  return Object.assign(
    fighter,
    readResource(fighter),
    { side },
    profile?.raw && { characterCardProfile: profile },
  );
}

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskSpecialConstitution: typeof specialConstitution;
  }
}
