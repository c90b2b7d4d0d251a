export { LoginCardModule, LoginCardModule as default } from '../../client/login-card/login-card-module.ts';
