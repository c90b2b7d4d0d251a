export {
  characterModule as CharacterModule,
  characterModule as default,
} from '../../client/registries/character.ts';
