// The skin file that a player downloads to write his own after it. The site ships it; this copy serves without a net.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { offerDownload } from '../../platform/download.ts';
import { fetchWithin } from '../../platform/http.ts';

/**
 * Offers the player a sample skin as a JSON download, taken from the site if possible and
 * otherwise built from the constant below. A rejected request or a failed read of the body lands
 * in the `catch` here, while an answer with an error status is replaced inside the fetch function,
 * so either way the file is still offered.
 */
export async function downloadDuelSkinSpec(): Promise<void> {
  const text = await fetchShippedSample().catch(buildDuelSkinSpecText);
  offerDownload('vesk-duel-card-skin-format.json', text);
}

/**
 * Indented by two spaces, since players edit this text by hand.
 */
export const buildDuelSkinSpecText = (): string => JSON.stringify(SAMPLE, null, 2);

async function fetchShippedSample(): Promise<string> {
  // The build version in the query gives each version its own address, so a copy cached under
  // another one is not reused.
  const address = `./assets/duel-dynamics/card-skin-format.json?v=${APP_BUILD_VERSION}`;
  const response = await fetchWithin(address, { timeoutMs: 5000 });
  return response.ok ? response.text() : buildDuelSkinSpecText();
}

/**
 * Must stay importable by `normalizeDuelSkinConfig`: `schema` has to match exactly, and the keys
 * under `cards` must be the known categories and colour fields, since others are ignored. `rules`
 * is only for the reader and is dropped on import. A colour such as `rgba(138, 90, 18, 0.18)`
 * passes the character check, but with a semicolon it would become empty and be left out.
 */
const SAMPLE = {
  schema: 'vesk-duel-card-skin',
  version: '1.0.0',
  name: '我的自制玄契对战卡面',
  author: '可选作者名',
  rules: [
    'cards 下可配置 template、special、domain、summon、blimmerath、trial 六个分类。',
    '每个分类支持 background、border、accent、text、muted、glow 字段。',
    '颜色可以使用 hex、rgb/rgba、hsl/hsla 或 linear-gradient；不要使用 url()、分号或 CSS 块。',
    '导入的皮肤只保存在当前浏览器的本地存储中，不会上传到服务器。',
  ],
  cards: {
    template: {
      background: 'linear-gradient(135deg, #fffdf7, #f4efe1)',
      border: '#c7b78c',
      accent: '#8a5a12',
      text: '#1f252b',
      muted: '#6b6255',
      glow: 'rgba(138, 90, 18, 0.18)',
    },
    special: {
      background: 'linear-gradient(135deg, #211514, #421916)',
      border: '#d16a55',
      accent: '#ffd166',
      text: '#fff7e6',
      muted: '#f4c7aa',
      glow: 'rgba(225, 91, 79, 0.28)',
    },
    domain: {
      background: 'linear-gradient(135deg, #171435, #3b236d)',
      border: '#9f7aea',
      accent: '#f6d365',
      text: '#f8f4ff',
      muted: '#d8c9ff',
      glow: 'rgba(159, 122, 234, 0.28)',
    },
    summon: {
      background: 'linear-gradient(135deg, #0f2f2c, #143c52)',
      border: '#2dd4bf',
      accent: '#99f6e4',
      text: '#ecfeff',
      muted: '#b7e8e2',
      glow: 'rgba(45, 212, 191, 0.24)',
    },
    blimmerath: {
      background: 'linear-gradient(135deg, #050505, #2f2610)',
      border: '#f6d365',
      accent: '#ffe8a3',
      text: '#fff7cc',
      muted: '#e9cf82',
      glow: 'rgba(246, 211, 101, 0.34)',
    },
    trial: {
      background: 'linear-gradient(135deg, #f9f5ee, #d8d0c2)',
      border: '#6b1f1a',
      accent: '#b42318',
      text: '#241c18',
      muted: '#6c5b4f',
      glow: 'rgba(180, 35, 24, 0.18)',
    },
  },
};
