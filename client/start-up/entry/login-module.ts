// The login module loads after the admission. Until it has, the gate's controls are watched, so that an early
// tap is carried out instead of lost.
import { describeError } from '../../../game/base/errors.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { loginCard } from '../../login-card/port.ts';
import { setEntryLoginStatus } from '../../login-card/status-lines.ts';
import { LOGIN_MODULE } from '../code/fixed-files.ts';
import { insist } from '../code/insist.ts';
import { fetchCode, siteFileAddress, siteModules } from '../code/site-files.ts';
import { once } from '../once.ts';
import { ensureBootstrapAdmission } from './admission.ts';

export interface LoginCardSiteModule {
  LoginCardModule: { initialize(): unknown };
}

/** Then the gate says what is wrong, and waits for a tap. */
export const GATE_TRIES = 4;

export const loadLoginCardModule = once(async () => {
  try {
    await ensureBootstrapAdmission();
    const module = await insist(
      async () => {
        await fetchCode('login', [siteFileAddress(LOGIN_MODULE)]);
        return siteModules.load<LoginCardSiteModule>(LOGIN_MODULE);
      },
      { tries: GATE_TRIES, onLoss: () => setEntryLoginStatus('网络不稳，正在重新载入登录模块……') },
    );
    module.LoginCardModule.initialize();
    return module;
  } catch (error) {
    const reason = describeError(error, '网络异常').replace(/。$/, '');
    setEntryLoginStatus(`登录模块加载失败：${reason}。请点击重试。`, true);
    throw error;
  }
});

const REPLAYED_BUTTONS = [
  'competitionCardAcquireBtn',
  'season2CompetitionCardBtn',
  'loginCardTutorialBtn',
  'loginCardGuestBtn',
];

/** Bound before the login module binds the same controls; once it is there, every event passes unchanged. */
export function wireLoginCardAdmission(): void {
  const fileInput = document.getElementById('loginCardFileInput');
  let tapped: HTMLElement | null = null;

  for (const id of REPLAYED_BUTTONS) {
    capture(document.getElementById(id), 'click', (button) => {
      setEntryLoginStatus('正在加载登录模块，请稍候……');
      // Of several impatient taps only the last counts: a card must not be made twice.
      const isFirstTap = tapped === null;
      tapped = button;
      if (isFirstTap)
        whenLoaded(
          () => tapped?.click(),
          () => {
            tapped = null;
          },
        );
    });
  }
  capture(document.getElementById('loginCardUseBtn'), 'click', () => {
    setEntryLoginStatus('正在加载登录模块；你可以先选择登录卡……');
    whenLoaded(() => {});
    fileInput?.click();
  });
  capture(fileInput, 'change', (input) => {
    setEntryLoginStatus('正在读取登录卡，请稍候……');
    whenLoaded(() => repeatChange(input));
  });

  const early = document.getElementById(lookUp('__VESK_TAKE_EARLY_TAP__')?.() ?? '');
  if (early === fileInput) repeatChange(early);
  else early?.click();
}

function repeatChange(input: HTMLElement | null): void {
  input?.dispatchEvent(new Event('change', { bubbles: true }));
}

function capture(
  control: HTMLElement | null,
  event: 'click' | 'change',
  handle: (control: HTMLElement) => void,
): void {
  control?.addEventListener(
    event,
    (happened) => {
      if (loginCard().version) return;
      happened.preventDefault();
      happened.stopImmediatePropagation();
      handle(control);
    },
    { capture: true },
  );
}

/** A failed load has already told the player in the status line. */
function whenLoaded(act: () => void, afterwards: () => void = () => {}): void {
  loadLoginCardModule()
    .then(act, () => {})
    .finally(afterwards);
}
