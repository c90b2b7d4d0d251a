export { LifeWheelModule, LifeWheelModule as default } from '../../game/life-wheel/index.ts';
