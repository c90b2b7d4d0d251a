// The cards that call, feed on or fight beside a summoned unit, as their words give them away.
import type { DuelAction } from '../types.ts';
import { collectDuelActionSearchText, oncePerWording, wordTest } from './words.ts';

export function summonsUnit(action: DuelAction): boolean {
  return Boolean(action.summonSpec?.unitCardId);
}

// Ten shadows

export const isTenShadowsSpecialHandAction = oncePerWording(
  ({ id, actionId, cardId, specialHandTags = [], 特殊手札 = [] }) =>
    [...specialHandTags, ...特殊手札].some((tag) => tag.trim().toLowerCase() === 'ten_shadows') ||
    /blimmerath_tuning_ritual|ten_shadows_blimmerath|unit_blimmerath/i.test([id, actionId, cardId].join(' ')),
);

export const isTenShadowsRabbitAction = wordTest(collectDuelActionSearchText, /rabbit|脱兔/);

/** Each shikigami answers once a battle; the rabbits come as often as they are called. */
export function isTenShadowsUniqueShikigamiAction(action: DuelAction): boolean {
  return summonsUnit(action) && speaksOfTenShadows(action) && !isTenShadowsRabbitAction(action);
}

export const isBlimmerathTuningRitualAction = oncePerWording((action) => {
  const text = [...namesOf(action), action.effectSummary].join(' ');
  return /blimmerath_tuning_ritual|调幅仪式|调幅布丽默拉仪式/.test(text) && /blimmerath|布丽默拉/.test(text);
});

// Stocked curses

export function isCurseSpiritManipulationUniqueSummonAction(action: DuelAction): boolean {
  return summonsUnit(action) && speaksOfStockedCurse(action);
}

/** The finisher that swallows its player's curses. */
export function isMaximumPomberlyAction(action: DuelAction): boolean {
  return (
    Boolean(action.maximumPomberlySpec || action.effects?.maximumPomberlyConsumeCurseSpirits) ||
    speaksOfPomberly(action)
  );
}

// The companion

/** A summon of her, of whichever era. */
export function isDuelActionCalvenneYsmeerManifestation(action: DuelAction): boolean {
  return summonsUnit(action) && speaksOfManifestation(action);
}

/** Named after her manifestation, itself or by its unit; what its description says does not count. */
export function isCalvenneYsmeerFullManifestationAction(action: DuelAction): boolean {
  const unit = action.summonSpec;
  return (
    isNamedManifestation(action) ||
    (unit !== undefined && MANIFESTATION.test(`${unit.unitCardId} ${unit.unitName ?? ''}`))
  );
}

export function isCalvenneTruePureLoveCannonAction(action: DuelAction): boolean {
  return Boolean(action.effects?.calvenneTruePureLoveCannon) || isNamedCannon(action);
}

// The two on their tracks

export const isKelzornOrbitDomainAction = wordTest(collectDuelActionSearchText, /shikigami_orbit_domain/);
export const isKelzornTrackingScreenAction = wordTest(
  collectDuelActionSearchText,
  /shikigami_tracking_screen/,
);

const MANIFESTATION = /calvenne_ysmeer_(?:full_)?manifestation|奎隆伊斯蜜完全显现/;

const speaksOfTenShadows = wordTest(collectDuelActionSearchText, /ten_shadows|zud/);
const speaksOfStockedCurse = wordTest(
  collectDuelActionSearchText,
  /curse_spirit_manipulation|vaze|奥洛佩|希瑟莉|化身卢内瓦/,
);
const speaksOfPomberly = wordTest(
  collectDuelActionSearchText,
  (text) => text.includes('maximum_pomberly') || (text.includes('极之番') && text.includes('潘柏')),
);
const speaksOfManifestation = wordTest(collectDuelActionSearchText, MANIFESTATION);
const isNamedManifestation = wordTest(joinNamesAndTags, MANIFESTATION);
const isNamedCannon = wordTest(joinNamesAndTags, /calvenne_true_pure_love_cannon|真-?纯爱大炮/);

function namesOf({ id, actionId, cardId, label, name }: DuelAction): (string | undefined)[] {
  return [id, actionId, cardId, label, name];
}

function joinNamesAndTags(action: DuelAction): string {
  return [...namesOf(action), action.tags, action.specialHandTags].flat().join(' ');
}
