// The notice that says how credits are earned.
import { html } from '../../page/markup.ts';
import { openOverlay } from './overlay.ts';

/**
 * Only text for the notice. What a victory really brings is decided by the server, so a change
 * here must follow one there.
 */
const WAYS = [
  { name: '玩家对战', credits: 10, timesADay: 2 },
  { name: '单人对战', credits: 5, timesADay: 2 },
  { name: '维林事变', credits: 12, timesADay: 2 },
  { name: '自愿捐赠', credits: 10, timesADay: 5 },
];

export function showEarnMethods(trigger?: Element): void {
  const ways = WAYS.map(
    ({ name, credits, timesADay }) =>
      html`<li><strong>${name}：</strong>每次 <b>+${credits}</b>，每日最多 ${timesADay} 次</li>`,
  );
  // The button needs no handler of its own: the overlay closes on `data-closes-credits` and then
  // returns the focus to `trigger`.
  openOverlay(
    html`<header><h2 id="aiCreditsTitle">AI 生成积分获取方式</h2></header>
      <ul class="ai-credits-ways">${ways}</ul>
      <p class="help">每天东八区 00:00 将余额补足至 10；已获得或购买且高于 10 的积分不会被清空。常规玩法每日最多可获得 64。</p>
      <footer><button type="button" class="plate" data-closes-credits data-first-focus>知道了</button></footer>`,
    trigger,
  );
}
