// The duel's rules as the rest of the game finds them, published in the order in which they build on one another.

import { publish } from '../registry/namespaces.ts';
import { atomicProtocol } from './atomic-effects/protocol.ts';
import { duelCardTemplate } from './cards/module.ts';
import { specialConstitution } from './constitutions/module.ts';
import { counterPipeline } from './counters/pipeline.ts';
import { specialMechanism } from './mechanism-scripts/apply.ts';
import { duelResource } from './resources/module.ts';
import { duelTactics } from './tactics/module.ts';

publish('VeskSpecialConstitution', specialConstitution);
publish('VeskDuelAtomicProtocol', atomicProtocol);
publish('VeskDuelCounterPipeline', counterPipeline);
publish('VeskDuelResource', duelResource);
publish('VeskDuelSpecialMechanism', specialMechanism);
publish('VeskDuelTactics', duelTactics);
publish('VeskDuelCardTemplate', duelCardTemplate);
