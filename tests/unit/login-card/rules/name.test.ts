/*
 * Lists the outcomes of settling a card's own name with the one its account tells. Each row holds
 * the card's side, the account's side and the expected result, including whether the name still
 * waits to be accepted. 'None', 未命名 and the empty string count as no name, so they lose to a real
 * one.
 */
import { expect, test } from 'vitest';
import { settleName } from '../../../../game/login-card/name.ts';

const given = { nameNews: 'given' } as const;
const signed = { nameNews: 'signed' } as const;

// A given name waits until the account answers for that very name: if `sent` equals the card's
// name, the account's form is taken, even shortened; if a newer name was given meanwhile, it goes
// on waiting. A signed name yields to a real one. With `isOlder` the card's name wins and waits to
// be sent again.
test.each([
  ['the account tells another name', { nickname: '旧名' }, { nickname: '新名' }, { nickname: '新名' }],
  ['the account has none', { nickname: '旧名' }, { nickname: 'None' }, { nickname: '旧名' }],
  ['the account tells none', { nickname: '旧名' }, { nickname: '' }, { nickname: '旧名' }],
  ['only the account has one', { nickname: 'None' }, { nickname: '旧名' }, { nickname: '旧名' }],
  ['what waits is no name', { nickname: '未命名', ...given }, { nickname: '旧名' }, { nickname: '旧名' }],
  ['a new name waits', { nickname: '新名', ...given }, { nickname: '旧名' }, { nickname: '新名', ...given }],
  [
    'the new name arrives',
    { nickname: '新名', ...given },
    { nickname: '新名', sent: '新名' },
    { nickname: '新名' },
  ],
  [
    'a newer one was given meanwhile',
    { nickname: '更新的名', ...given },
    { nickname: '新名', sent: '新名' },
    { nickname: '更新的名', ...given },
  ],
  [
    'the account still has the name from before the last two',
    { nickname: '旧名', ...given },
    { nickname: '旧名' },
    { nickname: '旧名', ...given },
  ],
  [
    'the account takes its first letters',
    { nickname: '很长的新名', ...given },
    { nickname: '很长的', sent: '很长的新名' },
    { nickname: '很长的' },
  ],
  ['a signature finds a name', { nickname: '签名', ...signed }, { nickname: '旧名' }, { nickname: '旧名' }],
  [
    'a signature finds none',
    { nickname: '签名', ...signed },
    { nickname: 'None' },
    { nickname: '签名', ...signed },
  ],
  [
    'the account has lost its latest data',
    { nickname: '新名' },
    { nickname: '旧名', isOlder: true },
    { nickname: '新名', ...given },
  ],
  [
    'a card without a name meets such an account',
    { nickname: 'None' },
    { nickname: '旧名', isOlder: true },
    { nickname: '旧名' },
  ],
])('%s', (_, own, told, name) => {
  expect(settleName(own, told)).toEqual(name);
});
