export { apiRegistry as ApiModule, apiRegistry as default } from '../../client/registries/api.ts';
