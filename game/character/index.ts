// The character model as the rest of the game finds it.
import { lookUpByText, publish } from '../registry/namespaces.ts';
import { specialHandTagRegistry } from './hand-tags/hand-tags.ts';
import { helperModules } from './helper-modules.ts';
import { type CharacterRegistry, createCharacterRegistry } from './registry.ts';

declare module '../registry/namespaces.ts' {
  interface Namespaces {
    VeskCharacter: CharacterRegistry;
  }
}

/**
 * The lookup is evaluated before `publish` runs, so it asks for what the name held earlier, not
 * for the new registry.
 */
export const character = publish('VeskCharacter', createCharacterRegistry(lookUpByText('VeskCharacter')));

publish('VeskSpecialHandTagRegistry', specialHandTagRegistry);

// Runs once, on import, and needs `character` to exist already.
for (const { metadata, helpers } of helperModules)
  character.registerHelperModule(metadata.moduleId, helpers, metadata);
