// The addresses of the AI: its proxy and the credits that pay for it. Nothing is sold on this server.
import { AI_CREDITS_PATH, AI_PROXY_PATH } from '../../game/ai/credits.ts';
import { requireCard } from '../accounts/asking.ts';
import { Refusal, type Route, textOf } from '../http.ts';
import type { Routes } from '../router.ts';
import { creditsOf, type RewardKind, rewardBattle } from './ledger.ts';
import { proxyCompletion } from './proxy.ts';

const NO_REWARD = {
  'already-rewarded': '这场对战已经领取过积分。',
  'daily-limit': '今日这类对战的积分已领满。',
};

const readBalance: Route = (call) => ({
  body: { ok: true, credits: creditsOf(requireCard(call).cardId, Date.now()) },
});

/** A third victory is no mistake of the page's, so it is answered with 200 like the first two. */
const rewardVictory =
  (kind: RewardKind): Route =>
  async (call) => {
    const { cardId } = requireCard(call);
    const reward = rewardBattle(cardId, kind, textOf(await call.readBody(), 'battleId'), Date.now());
    if (reward.ok) return { body: reward };
    return { body: { ...reward, reasonCode: reward.reason, error: NO_REWARD[reward.reason] } };
  };

const listTiers: Route = (call) => {
  requireCard(call);
  return { body: { ok: true, tiers: [] } };
};

const refuseClaim: Route = (call) => {
  requireCard(call);
  throw new Refusal(403, 'store-closed', '本服务器不出售积分，无法认领订单。');
};

export const aiRoutes: Routes = {
  [AI_PROXY_PATH]: { POST: proxyCompletion },
  [AI_CREDITS_PATH]: { GET: readBalance },
  [`${AI_CREDITS_PATH}/solo-complete`]: { POST: rewardVictory('solo') },
  [`${AI_CREDITS_PATH}/velin-complete`]: { POST: rewardVictory('velin') },
  [`${AI_CREDITS_PATH}/collection-tiers`]: { GET: listTiers },
  [`${AI_CREDITS_PATH}/collection-claims`]: { POST: refuseClaim },
  [`${AI_CREDITS_PATH}/collection-claims/:id`]: { GET: refuseClaim },
};
