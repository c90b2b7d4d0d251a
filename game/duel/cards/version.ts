/** Of the card module, and of the previews and reports that it makes. */
export const CARD_MODULE_VERSION = '1.392-public-template-tactics';
