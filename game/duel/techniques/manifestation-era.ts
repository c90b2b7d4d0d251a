// The bound curse 伊斯蜜 manifests fully in two versions, the early one and the later one. A fighter carries one of
// them, and the other's card stays out of his pool.
import { isDuelActionCalvenneYsmeerManifestation } from '../actions/summon-kinds.ts';
import { collectDuelActionSearchText, oncePerWording } from '../actions/words.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import type { DuelAction, DuelBattle, DuelResource } from '../types.ts';

/** Empty where none is known. */
export type ManifestationEra = 'modern' | 'volume0' | '';

const MODERN = /ysmeer_modern_full_manifestation|calvenne_ysmeer_manifestation_modern|modern_ysmeer|正传/;
const EARLY =
  /calvenne_ysmeer_full_manifestation|calvenne_ysmeer_manifestation_volume0|ysmeer_volume0_full_manifestation|volume0_ysmeer|0卷|真伊斯蜜|特级过咒怨灵-完全显现/;

export function filterMismatchedCalvenneYsmeerManifestationActions(
  actions: readonly DuelAction[],
  actor: DuelResource,
  battle: DuelBattle,
): DuelAction[] {
  const era = getActorCalvenneYsmeerManifestationEra(actor, battle);
  return actions.filter((action) => fitsManifestationEra(action, era));
}

/** Only a manifestation that is known to be of the other era does not fit. */
export function fitsManifestationEra(action: DuelAction, era: ManifestationEra): boolean {
  if (!era || !isDuelActionCalvenneYsmeerManifestation(action)) return true;
  return (getDuelActionCalvenneYsmeerManifestationEra(action) || era) === era;
}

/** A card that names both is the later one. */
const getDuelActionCalvenneYsmeerManifestationEra = oncePerWording((action): ManifestationEra => {
  const text = collectDuelActionSearchText(action);
  if (MODERN.test(text)) return 'modern';
  return EARLY.test(text) ? 'volume0' : '';
});

/** A fighter who carries both is the early one. */
export function getActorCalvenneYsmeerManifestationEra(
  actor: DuelResource,
  battle: DuelBattle,
): ManifestationEra {
  const { explicitSpecialHandTags, specialHandTags } = getActorFeatureSnapshot(actor, battle);
  const carries = (tag: string): boolean =>
    explicitSpecialHandTags.includes(tag) || specialHandTags.includes(tag);
  if (carries('calvenne_ysmeer_manifestation_volume0')) return 'volume0';
  return carries('calvenne_ysmeer_manifestation_modern') || carries('ysmeer_ring') ? 'modern' : '';
}
