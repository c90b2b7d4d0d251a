export {
  LoginCardModule,
  LoginCardModule as default,
} from '../../client/login-card/index.ts';
