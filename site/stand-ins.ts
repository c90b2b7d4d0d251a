import outlines from 'virtual:outlines';
import { publishStandIns } from '../client/registries/stand-ins.ts';
import { character } from '../game/character/index.ts';
import { lookUpByText } from '../game/registry/namespaces.ts';

publishStandIns(outlines);
// A helper that is already registered stays.
if (!character.getHelperModule('custom-character-v3'))
  character.registerHelperModule('custom-character-v3', lookUpByText('VeskCustomCharacterV3'));
