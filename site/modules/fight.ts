export { fightRegistry as default, fightRegistry as FightModule } from '../../client/registries/fight.ts';
