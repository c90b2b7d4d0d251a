export { LoginCardModule, LoginCardModule as default } from '../../client/login-gate/login-card-module.ts';
