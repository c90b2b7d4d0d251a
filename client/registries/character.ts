// The character module set: the model, the rules for characters of one's own, and the two parts of the duel
// with which characters are written.
import '../../game/authoring/index.ts';
import { character } from '../../game/character/index.ts';
import { atomicProtocol } from '../../game/duel/atomic-effects/protocol.ts';
import { specialConstitution } from '../../game/duel/facades/constitution.ts';
import { publish } from '../../game/registry/namespaces.ts';

publish('VeskDuelAtomicProtocol', atomicProtocol);
publish('VeskSpecialConstitution', specialConstitution);

export const characterModule = character;
