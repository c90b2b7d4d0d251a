// Importing this publishes the rules with which players write characters.
import { character } from '../character/index.ts';
import { publish } from '../registry/namespaces.ts';
import { customCharacterV3 } from './drafts/namespace.ts';
import { aiEffectStandardizer } from './drafts/standardizer.ts';
import { atomicEffectGraph, chineseEffectNormalizer } from './effects/namespaces.ts';
import { ocEffectInterpreter, ocSourceDocument } from './interpretation/namespaces.ts';

// The quoted names are separate from the local ones: renaming an import changes nothing for
// whoever looks a namespace up by its string, while changing the string does.
publish('VeskCustomCharacterV3', customCharacterV3);
publish('VeskAtomicEffectGraph', atomicEffectGraph);
publish('VeskChineseEffectNormalizer', chineseEffectNormalizer);
publish('VeskOcSourceDocument', ocSourceDocument);
publish('VeskOcEffectInterpreter', ocEffectInterpreter);
publish('VeskAiEffectStandardizer', aiEffectStandardizer);

// Registers the very object published above, and takes the version from it, so that the two cannot
// drift apart.
character.registerHelperModule('custom-character-v3', customCharacterV3, {
  layer: 'character-custom-v3',
  version: customCharacterV3.version,
  behavior: 'canonical-schema-validator-migrator-projector',
});
