// A card takes part in the points competition under a signature and a group. What it lacks is asked for while it
// is read, and registered.
import {
  canAdoptPointsEligibility,
  getCompetitionGroup,
  getCompetitionIdentity,
  isPointsEligibleLoginCard,
} from '../../../game/login-card/competition.ts';
import { mergeAuthoritativeCompetitionData } from '../../../game/login-card/merge.ts';
import { isSignature, nameCard } from '../../../game/login-card/name.ts';
import { COMPETITION_NONE_NICKNAME } from '../../../game/login-card/points-terms.ts';
import { describeRegistration, signPointsProfile } from '../../../game/login-card/signature.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { requestPointsCompetitionServerForIdentity } from '../server/competition-requests.ts';
import { enqueueLoginCardServerSync } from '../server/sync.ts';
import { isSilence } from '../server/transport.ts';
import { tellAtGate } from './controls.ts';
import { promptCompetitionGroup, promptCompetitionSignature } from './profile-dialogs.ts';

/** How the card's account has answered to this reading. */
interface Reception {
  isTaken: boolean;
  isSilent: boolean;
}

/**
 * Changes the payload in place. Fails when the player refuses an answer; a server that fails is only mentioned. One that
 * does not answer at all is not asked again, or the player would sit out one time-out after another.
 */
export async function promptCompetitionProfileIfNeeded(
  payload: LoginCardPayload,
  reception: Reception,
): Promise<void> {
  if (isPointsEligibleLoginCard(payload) || canAdoptPointsEligibility(payload))
    return completePointsProfile(payload, reception);
  if (payload.competition?.cardType !== 'competition' || payload.nickname !== COMPETITION_NONE_NICKNAME)
    return;
  const nickname = await promptCompetitionSignature(String(payload.competition.serial));
  if (!nickname) throw new Error('比赛卡首次登录必须填写昵称。');
  nameCard(payload, nickname, 'signed');
}

async function completePointsProfile(
  payload: LoginCardPayload,
  { isTaken, isSilent }: Reception,
): Promise<void> {
  const cardId = getCompetitionIdentity(payload)?.cardId ?? payload.ownerId;
  const token = payload.serverAccount?.accessToken;
  const answer = isSilent
    ? null
    : await requestPointsCompetitionServerForIdentity('sync', { cardId }, {}, token);
  const known = answer?.ok ? mergeAuthoritativeCompetitionData(payload, answer.data, Date.now()) : null;
  if (answer && !answer.ok) tellAtGate(answer.message);

  if (known?.group && isSignature(payload.nickname)) return;
  // A card that was signed while the server was away has still to be registered.
  const { nickname: written } = payload;
  const nickname = isSignature(written) ? written : await promptCompetitionSignature(cardId, written);
  if (!nickname) throw new Error('登录卡首次登记积分赛必须填写昵称。');
  const group = getCompetitionGroup(payload) || (await promptCompetitionGroup());
  if (!group) throw new Error('登录卡首次登记积分赛必须选择有效属群。');
  signPointsProfile(payload, nickname, group);
  // Registered, its name would replace the one that an account which could not be read may have.
  if (isTaken && answer && !isSilence(answer)) await register(payload, cardId);
}

async function register(payload: LoginCardPayload, cardId: string): Promise<void> {
  const registered = await requestPointsCompetitionServerForIdentity(
    'registerProfile',
    getCompetitionIdentity(payload) ?? { cardId },
    describeRegistration(payload),
    payload.serverAccount?.accessToken,
  );
  if (registered.ok) mergeAuthoritativeCompetitionData(payload, registered.data, Date.now());
  else tellAtGate(registered.message || '积分赛服务器暂时不可用，已先保留本地卡面数据。');
  if (isSilence(registered)) return;
  const synced = await enqueueLoginCardServerSync(payload);
  if (!synced.ok) tellAtGate(synced.message || '登录卡服务器档案更新失败；本次本地修改尚未备份。');
}
