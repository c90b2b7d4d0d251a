// What a fighter's texts claim for him. They are searched as they are written, in any letter case.
import { linear } from '../../base/patterns.ts';
import { hasDuelBloodTechniqueEvidence } from '../../character/hand-tags/hand-tag-evidence.ts';

const RCT_OUTPUT = /反转术式外放|正能量外放|反转输出|输出反转|(?:reverse|rct)[_\s-]?output/i;
const NO_RCT_OUTPUT = /(?:无|没有|不具备|不能)反转术式外放|no\s+reverse[_\s-]?output/i;

/** He can heal others, and burn curses, with reversed energy. */
export function hasFeatureRctOutputEvidence(text: string): boolean {
  return RCT_OUTPUT.test(text) && !NO_RCT_OUTPUT.test(text);
}

/** These tags tell of that ability and stand for no family of cards. */
export function isRctOutputTag(tag: string): boolean {
  return /^(?:反转术式外放|reverse_output|rct_output)$/i.test(tag);
}

const TRUE_YSMEER = /真伊斯蜜|0卷(?:(?!0卷)[^，。；;|])*伊斯蜜|volume0[_\s-]?ysmeer|奎隆伊斯蜜完全显现/i;
const NO_TRUE_YSMEER = linear(/不使用.*真伊斯蜜|(?:非|不是)0卷真伊斯蜜/s);
const YSMEER_RING = /伊斯蜜戒指|辛布雷戒指|伊斯蜜资源|ysmeer[_\s-]?(?:ring|resource)/i;

/** The companion herself, as she was in the first volume. */
export function hasFeatureVolume0TrueYsmeerEvidence(text: string): boolean {
  return TRUE_YSMEER.test(text) && !NO_TRUE_YSMEER.test(text);
}

/** Only her ring and her power, as they stayed behind. */
export function hasFeatureModernCalvenneYsmeerEvidence(text: string): boolean {
  return hasFeatureYsmeerRingEvidence(text) && !hasFeatureVolume0TrueYsmeerEvidence(text);
}

function hasFeatureYsmeerRingEvidence(text: string): boolean {
  return YSMEER_RING.test(text);
}

export function hasFeatureBloodTechniqueEvidence(text: string): boolean {
  const affirmed = stripNegatedFeatureTechniqueOwnershipClauses(text);
  return hasDuelBloodTechniqueEvidence(affirmed) || /blood[_\s-]+manipulation/i.test(affirmed);
}

const NEGATED_CLAUSE =
  /(?:并未继承|不继承|未继承|并不具备|不具备|未掌握|没有掌握|不能使用|无法使用|不可使用|不拥有|未拥有|没有)[ \t]*[^\s。；;!?！？]{0,120}/g;

/** "并未继承zozo" names a technique in order to deny it. */
function stripNegatedFeatureTechniqueOwnershipClauses(text: string): string {
  return text.replace(NEGATED_CLAUSE, ' ');
}
