// The character module set. It publishes the character model in a fixed order: later parts look up earlier ones.
import { atomicProtocol } from '../duel/atomic-effects/protocol.ts';
import { specialConstitution } from '../duel/constitutions/module.ts';
import { lookUpByText, publish } from '../registry/namespaces.ts';
import { specialHandTagRegistry } from './hand-tags/hand-tags.ts';
import { helperModules } from './helper-modules.ts';
import { type CharacterRegistry, createCharacterRegistry } from './registry.ts';

declare module '../registry/namespaces.ts' {
  interface Namespaces {
    VeskCharacter: CharacterRegistry;
  }
}

export const character = publish('VeskCharacter', createCharacterRegistry(lookUpByText('VeskCharacter')));

publish('VeskDuelAtomicProtocol', atomicProtocol);

// What players write characters with comes here, before the constitutions: the custom character, the effect
// graph, its normalizer, the source document, the interpreter and the standardizer.

publish('VeskSpecialConstitution', specialConstitution);
publish('VeskSpecialHandTagRegistry', specialHandTagRegistry);

for (const { metadata, helpers } of helperModules)
  character.registerHelperModule(metadata.moduleId, helpers, metadata);
