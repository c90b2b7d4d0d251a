export { toolRegistry as default, toolRegistry as ToolsModule } from '../../client/registries/tools.ts';
