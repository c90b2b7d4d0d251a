// The public mirror is slow from mainland China: visitors from there go on to the main server. The decision
// is made once per browser session. Without a mirror in the deployment's settings nothing here calls out.
import { isRecord } from '../../../game/base/json.ts';
import { type Deployment, deployment } from '../../platform/deployment.ts';
import { withinTime } from '../../platform/http.ts';
import { sessionStore } from '../../platform/storage.ts';

const DECISION_KEY = 'vesk-github-pages-cn-redirect-checked-v2';
const LOOKUP_TIMEOUT_MS = 1600;

export interface MirrorPlaces {
  settings: Deployment;
  location: Location;
  /** Whether the device itself looks like one in mainland China. */
  hasMainlandLocale: () => boolean;
}

export async function leaveMirror(places: Partial<MirrorPlaces> = {}): Promise<void> {
  const {
    settings = deployment,
    location = window.location,
    hasMainlandLocale = deviceHasMainlandLocale,
  } = places;
  if (!settings.mirror.host || location.hostname !== settings.mirror.host) return;
  document.title = '怀旧服';
  const decided = sessionStore.read(DECISION_KEY);
  if (decided === 'checked') return;
  const leaves = decided === 'cn' || hasMainlandLocale() || (await isLocatedInMainland(settings));
  sessionStore.write(DECISION_KEY, leaves ? 'cn' : 'checked');
  if (leaves) location.replace(addressOnMainServer(location, settings));
}

/** The same page, query and fragment on the main server, without the mirror's own folder. */
function addressOnMainServer(page: Location, { officialOrigin, mirror }: Deployment): string {
  const folder = `/${mirror.pathSegment}`;
  const isInFolder =
    mirror.pathSegment !== '' && (page.pathname === folder || page.pathname.startsWith(`${folder}/`));
  const path = isInFolder ? page.pathname.slice(folder.length + 1) : page.pathname.slice(1);
  return `${new URL(officialOrigin).origin}/${path}${page.search}${page.hash}`;
}

/** Asks the services in turn until one names a country. */
async function isLocatedInMainland({ countryLookups }: Deployment): Promise<boolean> {
  for (const lookup of countryLookups) {
    const country = await askCountry(lookup).catch(() => '');
    if (country) return country.toUpperCase() === 'CN';
  }
  return false;
}

function askCountry({ url, kind }: Deployment['countryLookups'][number]): Promise<string> {
  return withinTime(LOOKUP_TIMEOUT_MS, async (signal) => {
    const reply = await fetch(url, { cache: 'no-store', signal });
    if (!reply.ok) return '';
    if (kind === 'trace') return /^loc=([A-Z]{2})/m.exec(await reply.text())?.[1] ?? '';
    const answer: unknown = await reply.json();
    return isRecord(answer) ? String(answer.country_code || answer.country || '') : '';
  });
}

function deviceHasMainlandLocale(): boolean {
  const languages = [navigator.language, ...(navigator.languages ?? [])];
  return (
    Intl.DateTimeFormat().resolvedOptions().timeZone === 'Asia/Shanghai' &&
    languages.some((language) => /^zh-(hans-)?cn$/i.test(language ?? ''))
  );
}
