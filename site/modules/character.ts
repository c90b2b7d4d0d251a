import '../stand-ins.ts';

export { character as CharacterModule, character as default } from '../../game/character/index.ts';
