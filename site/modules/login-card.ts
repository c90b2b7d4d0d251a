export {
  LoginCardModule,
  LoginCardModule as default,
} from '../../client/login-card/card/login-card-module.ts';
