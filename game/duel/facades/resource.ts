// The resources as the rest of the game finds them. A caller may name no battle, and means the running one.
import { formatNumber } from '../../base/format.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { deriveDuelResourcesFromProfile } from '../resources/derivation.ts';
import {
  formatSignedDuelDelta,
  getDuelResourceSideLabel,
  type ResourceChange,
  recordDuelResourceChange,
} from '../resources/log.ts';
import {
  clampDuelResource,
  getDuelResourcePair,
  initializeDuelResourceState,
} from '../resources/resource.ts';
import {
  getDuelTrialViolenceScale,
  triggerDuelDomainMeltdown,
  updateDuelDomainLoad,
} from '../round/domain-load.ts';
import { applyDuelRoundResourceRegen } from '../round/upkeep.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import {
  type DuelBattle,
  type DuelCharacterCard,
  type DuelResource,
  type DuelSide,
  otherSide,
} from '../types.ts';
import { type Absent, readProfile } from './door.ts';
import { createDuelFacade } from './maker.ts';

/**
 * These are the bindable members of the facade. Each wrapper settles missing arguments first and
 * only then calls the import of the same name; the bare name inside a wrapper means that import,
 * since an object's keys are not in scope for its own functions.
 */
const operations = {
  initializeDuelResourceState,
  // Without a side the resources are derived as for the left, but the answer then carries an empty
  // `side`, because the last key overwrites the one that was spread.
  deriveDuelResourcesFromProfile: (profile: unknown, card?: DuelCharacterCard | null, side?: DuelSide) => ({
    ...deriveDuelResourcesFromProfile(readProfile(profile, card), card ?? null, side ?? 'left'),
    side: side ?? ('' as const),
  }),
  // Any side but 'left' or 'right' gets null, and so does a battle without resources; the running
  // battle is not tried here.
  getDuelResourcePair: (battle: DuelBattle | Absent, side: unknown) =>
    battle?.resourceState && (side === 'left' || side === 'right') ? getDuelResourcePair(battle, side) : null,
  clampDuelResource(resource: DuelResource | Absent): void {
    if (resource) clampDuelResource(resource);
  },
  // The default counts only for an omitted battle: an explicit null stays null and gives 0 even
  // while a duel is running.
  applyDuelRoundResourceRegen: (actor: DuelResource | Absent, battle = state.duelBattle): number =>
    actor && battle ? applyDuelRoundResourceRegen(actor, battle) : 0,
  updateDuelDomainLoad(
    actor: DuelResource | Absent,
    opponent?: DuelResource | null,
    context: { battle?: DuelBattle | null; domainEvent?: boolean } = {},
  ): number {
    // Here null means the running battle too, unlike the default parameters of the neighbouring
    // operations.
    const battle = context.battle ?? state.duelBattle;
    if (!actor || !battle) return 0;
    // An opponent that was not named is looked up on the side facing the actor.
    const facing = opponent ?? getDuelResourcePair(battle, otherSide(actor.side));
    // The battle comes after the spread, so that an empty one in the context cannot replace the
    // one just found.
    return updateDuelDomainLoad(actor, facing, { ...context, battle });
  },
  triggerDuelDomainMeltdown: (actor: DuelResource | Absent, battle = state.duelBattle): boolean =>
    actor && battle ? triggerDuelDomainMeltdown(actor, battle) : false,
  getDuelTrialViolenceScale: (battle: DuelBattle | Absent, kind: string, actorSide: DuelSide): number =>
    battle ? getDuelTrialViolenceScale(battle, kind, actorSide) : 1,
};

/**
 * These names cannot be bound: `bind('clamp', …)` throws.
 */
const helpers = {
  getDuelStatusEffectValue: (resource: DuelResource | Absent, id: string): number =>
    resource ? getDuelStatusEffectValue(resource, id) : 0,
  /** A battle without resources has no log. */
  recordDuelResourceChange(battle: DuelBattle | Absent, change: ResourceChange): void {
    if (battle?.resourceState) recordDuelResourceChange(battle, change);
  },
  getDuelResourceSideLabel,
  formatNumber,
  formatSignedDuelDelta: (value: unknown): string => formatSignedDuelDelta(toNumber(value)),
  getDuelActionContext: (battle: DuelBattle | Absent, side: DuelSide) =>
    getDuelActionContext(battle ?? { actionContext: null }, side),
  clamp,
};

/**
 * Everything starts bound, so `get` answers the operation until `clearBindings`, then null until
 * it is bound again. `register` only lends: a record with `clampDuelResource` is skipped silently,
 * and `bind` is the way to override it.
 */
export const duelResource = createDuelFacade({
  namespace: 'VeskDuelResource',
  metadata: {
    version: '1.386E-resource-action-extraction',
    layer: 'duel-resource',
    behavior: 'owned-implementation',
    ownsBehavior: true,
    dependencyContract: 'registerDependencies',
    registerBehavior: 'dependencies-only',
    helperExports: Object.freeze(Object.keys(helpers)),
  },
  manner: 'lenient',
  register: 'dependencies',
  startsBound: true,
  boundOnly: ['get', 'getBinding'],
  exports: operations,
  helpers,
  dependencies: [
    'getDuelResourceRules',
    'duelRankValue',
    'hasDuelDomainAccess',
    'getCurrentDuelBattle',
    'getDuelDomainBarrierModifiers',
    'applyDuelDomainProfileOnActivation',
    'updateDuelDomainTrialContext',
    'invalidateDuelActionChoices',
    'applyDuelStandardDamageToTarget',
  ],
});
