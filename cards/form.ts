// All that a family's file needs to write its cards.
export * from './form/atomic.ts';
export { family } from './form/family.ts';
export * from './form/operations.ts';
export { attack, defense, summon, support } from './form/short-card.ts';
export { tacticalStock } from './form/tactical-stock.ts';
