export { uiRegistry as default, uiRegistry as UiModule } from '../../client/registries/ui.ts';
