// Card skins that players write themselves: a JSON file with six colours for each kind of hand card. What a
// file says becomes style values, so only plain colours and gradients pass.
import { isRecord } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import type { DuelCardSkin } from '../../../game/state/settings.ts';

export const DUEL_SKIN_CATEGORIES = [
  'template',
  'special',
  'domain',
  'summon',
  'blimmerath',
  'trial',
] as const;
export const DUEL_SKIN_COLOR_FIELDS = ['background', 'border', 'accent', 'text', 'muted', 'glow'] as const;
export type DuelSkinColorField = (typeof DUEL_SKIN_COLOR_FIELDS)[number];

const SCHEMA = 'vesk-duel-card-skin';

/** The value when it is safe as a style value, else nothing: no second declaration, no outside resource. */
export function sanitizeDuelCssValue(value: unknown): string {
  const text = toSafeText(value || '')
    .trim()
    .slice(0, 180);
  return /^[#(),.%\w\s-]+$/.test(text) && !/url\s*\(/i.test(text) ? text : '';
}

/** Reads a skin file; it says what is wrong with one that is none. */
export function normalizeDuelSkinConfig(source: unknown): DuelCardSkin {
  const skin = isRecord(source) && isRecord(source.skin) ? source.skin : source;
  if (!isRecord(skin)) throw new Error('皮肤文件必须是 JSON 对象。');
  const schema = toSafeText(skin.schema).trim();
  if (schema && schema !== SCHEMA) throw new Error(`schema 必须为 ${SCHEMA}。`);

  const categories = [skin.cards, skin.cardSkins, skin.categories].find(isRecord) ?? {};
  const cards: DuelCardSkin['cards'] = {};
  for (const category of DUEL_SKIN_CATEGORIES) {
    const colors = normalizeDuelSkinCategoryConfig(categories[category]);
    if (colors) cards[category] = colors;
  }
  if (Object.keys(cards).length === 0) throw new Error('皮肤文件至少要在 cards 内提供一个分类配置。');
  return {
    schema: SCHEMA,
    version: toSafeText(skin.version || '1.0.0').slice(0, 24),
    name: toSafeText(skin.name).trim().slice(0, 40) || '自定义卡牌皮肤',
    author: toSafeText(skin.author).trim().slice(0, 40),
    cards,
  };
}

/** The usable colours of one category, null when it has none. */
function normalizeDuelSkinCategoryConfig(config: unknown): Record<string, string> | null {
  if (!isRecord(config)) return null;
  const colors = DUEL_SKIN_COLOR_FIELDS.map((field) => [field, sanitizeDuelCssValue(config[field])] as const);
  const usable = colors.filter(([, color]) => color !== '');
  return usable.length > 0 ? Object.fromEntries(usable) : null;
}
