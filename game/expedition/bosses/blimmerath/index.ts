// 摩沃恩 against the untamed 布丽默拉: its card, its place in the table of bosses, and the published names.
import { getDuelActionTurnNumber } from '../../../duel/turns.ts';
import type { DuelBattle, DuelCharacterCard } from '../../../duel/types.ts';
import { startEncounter } from '../../encounter/start.ts';
import { saveRun } from '../../records/card-record.ts';
import { grantCombinedRouteBonuses } from '../../road/rewards.ts';
import type { Boss } from '../boss.ts';
import { BLIMMERATH_ENCOUNTER_ID, BLIMMERATH_MECHANIC_ID } from './mechanic.ts';
import { settleExorcism } from './outcome.ts';
import {
  alignMorvaneBlimmerathBossEnemySelections,
  completeMorvaneBlimmerathBossInteractionRound,
  prepareMorvaneBlimmerathBossInteractionTurn,
  resolveMorvaneBlimmerathBossInteractionSelections,
} from './round.ts';
import {
  enforceMorvaneBlimmerathCanonOutcome,
  evaluateMorvaneBlimmerathBossMechanic,
  exorcism,
  getMorvaneBlimmerathCanonRoundPresentation,
  settleMorvaneBlimmerathCanonicalOutcome,
} from './scene.ts';
import { getMorvaneBlimmerathAdaptationDamageScale, recordMorvaneBlimmerathPhenomenonHit } from './wheel.ts';

/**
 * Fits the exorcism to the boss table, mostly by passing each hook on to the round, the scene or
 * the wheel with its arguments rearranged. Opening the node pays and saves the route bonuses
 * before the battle begins. The start and every later turn share one preparation; the left side's
 * cards are resolved before the hands are played and the round is completed after them. When a
 * scene state exists at the end, settleExorcism takes the settlement over.
 */
export const BLIMMERATH: Boss = {
  mechanicIds: [BLIMMERATH_MECHANIC_ID],
  // The encounter started is the exorcism whatever the node says, and true is answered only after
  // startEncounter has finished.
  async openNode(identity, run, node) {
    grantCombinedRouteBonuses(run);
    // Saved between the bonuses and the battle, so the stored run already holds the bonuses when
    // the fight begins.
    saveRun(identity, run);
    await startEncounter(identity, run, node, BLIMMERATH_ENCOUNTER_ID);
    return true;
  },
  enemyCard,
  start: prepareMorvaneBlimmerathBossInteractionTurn,
  prepareTurn: prepareMorvaneBlimmerathBossInteractionTurn,
  /** From his third turn on it is the scene that gives the guest his domain, once. */
  canExpand: (battle, { side }) =>
    side === 'left' && getDuelActionTurnNumber(battle) >= 3
      ? !battle.activityContext.morvaneBlimmerathInteraction?.domainDeployed
      : undefined,
  opponentCards: alignMorvaneBlimmerathBossEnemySelections,
  beforeHands: (battle, { left }) => resolveMorvaneBlimmerathBossInteractionSelections(battle, left),
  // `void` throws the completed round away, so the hook answers nothing that its caller could take
  // for a result. noteDomainHit does the same.
  afterHands: (battle, cards, { left }) =>
    void completeMorvaneBlimmerathBossInteractionRound(battle, cards.left, left.results),
  // The scale is passed on only when an adaptation applied; otherwise undefined tells the caller
  // that this boss has nothing to say about the damage.
  scaleDamage(battle, { action, actor, opponent }) {
    const adaptation = getMorvaneBlimmerathAdaptationDamageScale(action, actor, opponent, battle);
    return adaptation.applied ? adaptation : undefined;
  },
  // The source marks the hit as one dealt by the domain's script, apart from the cards chosen in
  // the round.
  noteDomainHit: (battle, action, damage) =>
    void recordMorvaneBlimmerathPhenomenonHit(battle, action, damage, { source: 'domain_script' }),
  // The presentation may be null, and the hook reports "no event" as undefined.
  presentEvent: (battle) => getMorvaneBlimmerathCanonRoundPresentation(battle) ?? undefined,
  evaluate: evaluateMorvaneBlimmerathBossMechanic,
  settle: {
    // Without a scene state this answers undefined and settles nothing; with one it returns the
    // promise of settleExorcism, which the caller can await.
    instead(end) {
      const state = exorcism.look(end.battle)?.state;
      return state && settleExorcism(end, state);
    },
  },
};

export const BLIMMERATH_MEMBERS = {
  // Both of these members answer null where the scene has no state, unlike the hook above, which
  // lets undefined through. This one looks at the scene and the next one opens it.
  getMorvaneBlimmerathBossInteractionState: (battle: DuelBattle) => exorcism.look(battle)?.state ?? null,
  initializeMorvaneBlimmerathBossMechanic: (battle: DuelBattle) => exorcism.open(battle)?.state ?? null,
  prepareMorvaneBlimmerathBossInteractionTurn,
  resolveMorvaneBlimmerathBossInteractionSelections,
  alignMorvaneBlimmerathBossEnemySelections,
  completeMorvaneBlimmerathBossInteractionRound,
  getMorvaneBlimmerathAdaptationDamageScale,
  recordMorvaneBlimmerathPhenomenonHit,
  enforceMorvaneBlimmerathCanonOutcome,
  getMorvaneBlimmerathCanonRoundPresentation,
  settleMorvaneBlimmerathCanonicalOutcome,
};

/**
 * Takes nothing from the order or the encounter. Object and lists are new on each call, so a
 * change to one battle's card does not reach the next.
 */
function enemyCard(): DuelCharacterCard {
  return {
    characterId: 'blimmerath_velin_unsubdued',
    name: '未调伏的布丽默拉',
    displayName: '未调伏的布丽默拉',
    stage: 'velin',
    visibleGrade: '调伏仪式式神',
    officialGrade: '未调伏式神',
    powerTier: 'canonCeiling',
    baseStats: {
      cursedEnergy: 'SSS',
      control: 'SS',
      efficiency: 'SS',
      body: 'SSS',
      martial: 'SSS',
      talent: 'SSS',
    },
    innateTraits: ['调伏未完成', '逐步适应承受过的现象', '神将之躯'],
    traits: ['式神', '未调伏'],
    techniqueName: '夸德里韦',
    techniqueDescription: '调伏仪式里无人驯服的式神，真正承受过一类现象之后，便会适应它。',
    advancedTechniques: [],
    specialHandTags: [],
    cardTags: [
      'velin_emergency_enemy',
      'velin_named_enemy',
      'velin_blimmerath_unsubdued',
      'velin_basic_only',
    ],
    flags: { hasCe: true, hasInnateTechnique: false, hasDomainAccess: false },
  };
}
