// Listens in on the page: failures, requests, the player's taps and the events of the start-up. It only
// watches; every call and every event goes on as if it were not there.
import { describeError, messageOf } from '../../../game/base/errors.ts';
import { type RequestEntry, recordError, recordEvent, recordRequest } from './buffers.ts';
import { cleanAddress, cleanText } from './redaction.ts';

/** Carried by every hook, so that a second copy of this module does not hook into the first one's. */
const MARK = '__veskDiagnosticsV2';

/** Page events that are kept with their details. */
const recordedPageEvents = [
  'vesk-runtime-bootstrap-start',
  'vesk-runtime-bootstrap-loaded',
  'vesk-runtime-bootstrap-error',
  'vesk-runtime-ready',
  'vesk-battle-page-state',
  'vesk-login-card-auth-changed',
] as const;

export function installCapture(): void {
  captureErrors();
  captureConsole();
  captureRequests();
  for (const type of ['click', 'change', 'submit'])
    document.addEventListener(type, (event) => recordEvent(`ui.${type}`, describeTarget(event.target)), true);
  for (const name of recordedPageEvents)
    document.addEventListener(name, (event) =>
      recordEvent(name, (event instanceof CustomEvent ? event.detail : null) ?? {}),
    );
}

function captureErrors(): void {
  window.addEventListener('error', (event) => {
    recordError('runtime.error', {
      errorText: event.message || messageOf(event.error),
      source: cleanAddress(event.filename),
      line: event.lineno || 0,
      column: event.colno || 0,
    });
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    recordError('runtime.unhandledrejection', {
      errorText: describeError(reason),
      name: reason instanceof Error ? reason.name : '',
    });
  });
}

function captureConsole(): void {
  const { console } = globalThis;
  const write = console.error;
  if (MARK in write) return;
  const recordingWrite = (...values: unknown[]): void => {
    recordError('console.error', { errorText: values.map((value) => cleanText(value, 160)).join(' | ') });
    write.apply(console, values);
  };
  console.error = Object.assign(recordingWrite, { [MARK]: true });
}

function captureRequests(): void {
  const request = globalThis.fetch;
  if (!request || MARK in request) return;

  const recordingFetch = async (...call: Parameters<typeof fetch>): Promise<Response> => {
    const [input, options] = call;
    const asked = input instanceof Request ? input : { url: input, method: 'GET' };
    const startedAt = performance.now();
    const record = (
      address: unknown,
      outcome: Pick<RequestEntry, 'status' | 'ok' | 'requestId' | 'errorText'>,
    ): void => {
      recordRequest({
        path: cleanAddress(address),
        method: cleanText(options?.method ?? asked.method, 20).toUpperCase(),
        ...outcome,
        durationMs: Math.round(performance.now() - startedAt),
      });
    };

    let response: Response;
    try {
      response = await request.apply(globalThis, call);
    } catch (error) {
      const errorText = cleanText(describeError(error), 180);
      record(asked.url, { status: 'network-error', ok: false, errorText });
      throw error;
    }
    const { status, ok, headers, url } = response;
    const requestId = headers.get('x-request-id') || headers.get('x-vesk-request-id');
    record(url || asked.url, { status, ok, requestId: cleanText(requestId, 100) });
    return response;
  };
  globalThis.fetch = Object.assign(recordingFetch, { [MARK]: true });
}

/** Which control was meant. What a player typed is never read, nor what he reads. */
function describeTarget(target: EventTarget | null): Record<string, string> {
  if (!(target instanceof Element)) return {};
  const control = target.closest('button, a, input, select, textarea, summary, [data-tab], [data-choice]');
  const element = control ?? target;
  const attribute = (name: string, limit: number): string => cleanText(element.getAttribute(name), limit);
  return {
    tag: cleanText(element.tagName, 20),
    id: cleanText(element.id, 80),
    type: attribute('type', 30),
    role: attribute('role', 40),
    dataTab: attribute('data-tab', 80),
    dataChoice: attribute('data-choice', 40),
    ariaLabel: attribute('aria-label', 120),
    label: control ? readCaption(control) : '',
  };
}

const LONGEST_CAPTION = 120;
/** Several answers to a boss share their first words. On an index card the name would be somebody's own title. */
const NAME_BEHIND_KICKER = ':not(.index-card) > :is(small, [aria-hidden]) + b';

/** The first words on a control: the button of a post wraps the whole post. What is too long is no caption. */
function readCaption(control: Element): string {
  if (control.matches('input, textarea, select')) return '[input-value-excluded]';
  const texts = document.createTreeWalker(
    control.querySelector(NAME_BEHIND_KICKER) ?? control,
    NodeFilter.SHOW_TEXT,
  );
  let caption = '';
  while (caption === '' && texts.nextNode())
    caption = cleanText(texts.currentNode.nodeValue, LONGEST_CAPTION);
  return caption.length > LONGEST_CAPTION ? '' : caption;
}
