// The section in which the player chooses the rooms' server and tries it.
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { setShown, setText, setValue } from '../../page/writes.ts';
import { deployment } from '../../platform/deployment.ts';
import { getOfficialEndpoint, getSameOriginOfficialEndpoint } from '../connection/endpoint.ts';
import { assertCompatibleServerPing, pingServer } from '../connection/handshake.ts';
import { clearBackendSettings, getBackendSettings, saveBackendSettings } from '../connection/settings.ts';
import { onlineMessageOf } from '../errors.ts';
import { normalizeBackendMode, normalizeEndpoint, type OperationOptions } from '../requests.ts';
import { revealStatus, showError, showStatus } from './status.ts';

const REMOTE_HINT =
  '新版联机使用 POST operation 协议；服务器负责房间阶段、角色快照、行动锁定和后续 AI broker。';
const NOT_OFFICIAL = '当前未使用官方服务器。';
/**
 * The texts for each kind of server. 'same_origin' is worked out by renderBackendControls; the
 * other keys are the backend modes themselves.
 */
const WORDS = {
  local_mock_backend: {
    label: '本地 mock',
    hint: '本地 mock 使用浏览器 localStorage，只适合同一浏览器或双标签测试。',
    status: NOT_OFFICIAL,
  },
  same_origin: {
    label: '本机联机后端',
    hint: '当前使用本机 /online-room 后端，适合腾讯云一体化部署。',
    status: '当前使用本机联机后端；国内访问无需跳转到 Cloudflare。',
  },
  custom_endpoint: { label: '自定义 Endpoint', hint: REMOTE_HINT, status: NOT_OFFICIAL },
  official_endpoint: {
    label: '官方联机服务器',
    hint: REMOTE_HINT,
    status: '当前默认使用官方联机服务器；请点击右侧按钮测试连接。',
  },
} as const;

/** What the field was last filled with. Every room that arrives is drawn, and must not wipe a half-typed address. */
let filledIn: string | undefined;

/**
 * Draws the section from the settings in force, not from what is in the fields.
 */
export function renderBackendControls(): void {
  const { backendMode, endpoint } = getBackendSettings();
  const own = getSameOriginOfficialEndpoint();
  const isOwn =
    backendMode === 'official_endpoint' ||
    (backendMode === 'custom_endpoint' && normalizeEndpoint(endpoint) === own);
  // The page's own server is named as such whether it was reached through the official mode or
  // typed in as a custom address. Testing own first matters: an unusable address normalizes to an
  // empty string and must not match an absent own endpoint. The mode selector still shows the
  // stored mode.
  const kind = own && isOwn ? 'same_origin' : backendMode;
  setValue(els.onlineBackendMode, backendMode);
  // Compares the setting with the last fill, not with the field. If the setting is unchanged while
  // the player types, the two are equal and the text is left alone.
  if (endpoint !== filledIn) setValue(els.onlineEndpointInput, endpoint);
  filledIn = endpoint;
  setShown(els.onlineEndpointField, backendMode === 'custom_endpoint');
  setText(els.onlineModeLabel, WORDS[kind].label);
  setText(els.onlineBackendHint, WORDS[kind].hint);
  setText(
    els.onlineOfficialStatus,
    WORDS[kind].status + (kind === 'official_endpoint' ? mirrorAdvice() : ''),
  );
}

export function bindBackendControls(): void {
  onChange(els.onlineBackendMode, saveChoice);
  onClick(els.onlineSaveBackendBtn, saveChoice);
  onClick(els.onlineClearBackendBtn, () => {
    clearBackendSettings();
    showSettled();
  });
  // Success and failure each write their own message, and the status is revealed after either.
  onClick(els.onlineTestBackendBtn, () => testConnection().then(showStatus, showError).then(revealStatus));
  // Tries the official server without saving it as the choice. A failure becomes text in the same
  // place, which stays until the section is next drawn.
  onClick(els.onlineOfficialTestBtn, async () => {
    const outcome = await testConnection({ backendMode: 'official_endpoint' }).catch(onlineMessageOf);
    setText(els.onlineOfficialStatus, outcome);
  });
}

/**
 * Resolves to the line to show and rejects when the server cannot be reached or does not fit.
 * Without options it tests the settings in force, so an address that is typed but not saved is not
 * the one tried.
 */
async function testConnection(options: OperationOptions = {}): Promise<string> {
  const settings = getBackendSettings(options);
  if (settings.backendMode === 'local_mock_backend') return '本地 mock 可用。';
  const ping = await pingServer(settings);
  // With no endpoint in the settings, the check is made against the official one.
  assertCompatibleServerPing(ping, settings.endpoint || (await getOfficialEndpoint()));
  const key = ping.aiConfigured ? 'AI Key 已配置' : 'AI Key 未配置';
  const model = ping.aiModel ? `模型：${ping.aiModel}` : '模型未知';
  return `服务器能力握手通过（${ping.workerBuildVersion || '兼容构建'}）；${key}；${model}。`;
}

/**
 * Changing the mode and pressing save both come here, so a change of mode also submits the address
 * in the field. A mode that is not recognized is saved as the local mock.
 */
function saveChoice(): void {
  saveBackendSettings({
    backendMode: normalizeBackendMode(els.onlineBackendMode?.value),
    endpoint: els.onlineEndpointInput?.value ?? '',
  });
  showSettled();
}

/** Also where the typed address has not become the setting. */
function showSettled(): void {
  // An endpoint string never equals undefined, so the next drawing is certain to refill the field
  // with the setting.
  filledIn = undefined;
  renderBackendControls();
}

/**
 * Only a page opened on the mirror host gets the advice; elsewhere the empty string leaves the
 * status text as it is.
 */
function mirrorAdvice(): string {
  if (location.hostname !== deployment.mirror.host) return '';
  return `若在国内无法创建房间，请刷新等待跳转腾讯端：${deployment.officialOrigin}`;
}
