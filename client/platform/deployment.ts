// Where this deployment lives and whom it may ask. With these values everything works on one machine and
// nothing calls out; a public deployment fills in its own origins and services.

export interface Deployment {
  /** Origin of the game server, as the phone app reaches it. */
  officialOrigin: string;
  /** Where the night's scores go. The plain one is asked last; an upload carries the card's token, so it ships empty. */
  scoreOrigins: { secure: string; plain: string };
  /** Where cards keep their accounts and points. The plain one, for old web views, would carry tokens too. */
  pointsOrigins: { secure: string; plain: string };
  /** Host names of the official site; only there the site-wide counter counts. */
  officialHosts: readonly string[];
  /** Name under which the site's usage is counted. */
  siteId: string;
  /** The public mirror, whose visitors from mainland China are sent to the main server; none without a host. */
  mirror: { host: string; pathSegment: string };
  /** Services that name a visitor's country: two answer JSON, the third a text with a `loc=` line. */
  countryLookups: readonly { url: string; kind: 'json' | 'trace' }[];
  /** A public hit counter, asked when the game server's own counter does not answer; none without an address. */
  hitCounter: { provider: string; url: string };
  /** Address of the Android package; without one the gate offers no download. */
  androidPackage: string;
  /** Old card ids, in lower case, that were given to more than one player; such a card gets a new account. */
  collidingLegacyCardIds: readonly string[];
  /** A service that tells a new card its maker's public address; none without an address. */
  ipEchoService: string;
  /** Address of the sponsor's payment code; without one the support prompt only says thank you. */
  paymentPicture: string;
  /** Sent to the AI proxy where a key would stand. It opens nothing: the card's token does. */
  aiPlaceholderToken: string;
}

export const deployment: Deployment = {
  /** On one machine the server that serves the page is the official one, whatever its port. */
  get officialOrigin() {
    return window.location.origin;
  },
  get scoreOrigins() {
    return { secure: deployment.officialOrigin, plain: '' };
  },
  get pointsOrigins() {
    return { secure: deployment.officialOrigin, plain: '' };
  },
  officialHosts: ['127.0.0.1', 'localhost'],
  siteId: 'vesk-wheel',
  mirror: { host: '', pathSegment: '' },
  countryLookups: [],
  hitCounter: { provider: '', url: '' },
  androidPackage: '',
  collidingLegacyCardIds: [],
  ipEchoService: '',
  paymentPicture: '',
  aiPlaceholderToken: 'server-proxy',
};
