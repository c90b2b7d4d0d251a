export * from '../../game/expedition/bosses/interaction/index.ts';
export { default } from '../../game/expedition/bosses/interaction/index.ts';
