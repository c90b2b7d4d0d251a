import '../stand-ins.ts';
import '../../client/duel/view/layout/namespace.ts';

export { fightRegistry as default, fightRegistry as FightModule } from '../../client/registries/fight.ts';
