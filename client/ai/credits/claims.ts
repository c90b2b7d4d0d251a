// Credits that were paid for are claimed by the order's number, and the claim is followed until it is settled.
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { writeStatus } from '../../page/status-line.ts';
import { pause } from '../../platform/pause.ts';
import { askCreditsServer, refreshQuietly } from './account.ts';

const CLAIM_POLL_FAST_MS = 2000;
const CLAIM_POLL_SLOW_MS = 15_000;
/**
 * Measured from the start of polling, with the time the replies take included. That makes at most
 * about sixty quick requests before the slow pace begins.
 */
const CLAIM_POLL_FAST_FOR_MS = 120_000;
/**
 * These end the polling. `collector_unavailable` is not among them: its message is shown while the
 * asking goes on.
 */
const SETTLED = ['credited', 'rejected', 'manual_review'];

type Claim = ReturnType<typeof readClaim>;

/** The first row that fits speaks. */
const CLAIM_MESSAGES: readonly [field: 'status' | 'reason', value: string, message: string][] = [
  ['status', 'collector_unavailable', '订单不会丢失，管理员核对后会手动入账。'],
  ['status', 'manual_review', '该订单需要人工审核，已暂停自动入账。'],
  ['reason', 'product-mismatch', '订单商品不符合积分商品要求。'],
  ['reason', 'amount-mismatch', '订单实付金额与该档位不一致。'],
  ['reason', 'refunded', '该订单已退款，不能认领积分。'],
  ['reason', 'payment-pending', '订单尚未支付成功，请稍后再试。'],
  ['status', 'rejected', '该订单当前不可认领。'],
];

/**
 * 1234 becomes ¥12.34.
 */
export const formatFen = (fen: number): string => `¥${(fen / 100).toFixed(2)}`;

/** Tells how it goes in the line, for as long as that stands in the page. */
export async function claimOrder(orderNo: string, line: HTMLElement): Promise<void> {
  // Exactly 32 digits pass, and nothing is trimmed here, so a stray space is refused before any
  // request is sent.
  if (!/^\d{32}$/.test(orderNo)) return writeStatus(line, '请粘贴完整的32位微信支付订单号。', true);
  try {
    // Only `credited` skips the polling. A claim that is already rejected but has an id is asked
    // about once more, at once, and then left.
    const claim = readClaim(await askCreditsServer('/collection-claims', { orderNo }));
    tell(claim, line);
    // Without an id there is nothing to ask about.
    if (claim.status !== 'credited' && claim.claimId) await pollClaim(claim.claimId, line);
  } catch (error) {
    writeStatus(line, messageOf(error, '订单当前不可认领。'), true);
  }
}

async function pollClaim(claimId: string, line: HTMLElement): Promise<void> {
  const startedAt = Date.now();
  // Checked once a round: after the line leaves the page, the current pause still runs out, but no
  // new request follows.
  while (line.isConnected) {
    try {
      const reply = await askCreditsServer(`/collection-claims/${encodeURIComponent(claimId)}`);
      // The claim may come wrapped in `claim` or be the reply itself.
      const claim = readClaim(isRecord(reply.claim) ? reply.claim : reply);
      tell(claim, line);
      if (SETTLED.includes(claim.status)) return;
    } catch (error) {
      // A failed request does not end the polling. The next round asks again and writes over this
      // message.
      writeStatus(line, messageOf(error, '暂时无法查询订单状态。'), true);
    }
    const isEarly = Date.now() - startedAt < CLAIM_POLL_FAST_FOR_MS;
    await pause(isEarly ? CLAIM_POLL_FAST_MS : CLAIM_POLL_SLOW_MS);
  }
}

/**
 * `credited` ends the polling and also keeps it from starting, so the balance is fetched once for
 * a claim.
 */
function tell(claim: Claim, line: HTMLElement): void {
  writeStatus(line, claimMessage(claim));
  if (claim.status === 'credited') void refreshQuietly();
}

function claimMessage(claim: Claim): string {
  const { status, paidAmountFen, credits, orderNo } = claim;
  if (status === 'credited')
    return `验证成功：${formatFen(paidAmountFen)} 已到账 ${credits} 积分（订单尾号 ${orderNo.slice(-6)}）。`;
  // The order of the table matters: a rejected claim with the reason `refunded` is told of the
  // refund, since the general `rejected` row comes last. What no row fits is shown as still
  // waiting.
  return (
    CLAIM_MESSAGES.find(([field, value]) => claim[field] === value)?.[2] ?? '订单已提交，等待管理员核对到账…'
  );
}

function readClaim(reply: Readonly<JsonRecord>) {
  return {
    status: firstWords(reply.status),
    reason: firstWords(reply.reason),
    claimId: firstWords(reply.claimId),
    orderNo: firstWords(reply.orderNo),
    paidAmountFen: toNumber(reply.paidAmountFen),
    credits: toNumber(reply.credits),
  };
}
