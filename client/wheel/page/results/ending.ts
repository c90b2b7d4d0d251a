// The end of a life is printed on one ticket: a bar for every result, the rarer the wider; the grade; what became of
// the character and what is said of them; and the ways to keep it and to go on with it.
import { clamp, roundTo } from '../../../../game/base/numbers.ts';
import { getCurrentTechniqueText } from '../../../../game/life-wheel/abilities/technique-profiles.ts';
import { getEffectiveIdentity } from '../../../../game/life-wheel/answers.ts';
import type { WheelRecord } from '../../../../game/life-wheel/result-types.ts';
import { isCombatPowerExportAllowedForCurrentMode } from '../../../../game/life-wheel/run/run-profile.ts';
import { buildStrengthSnapshot } from '../../../../game/life-wheel/strength/strength-snapshot.ts';
import type { EndTask } from '../../../../game/life-wheel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { loginCard } from '../../../login-card/port.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { say } from './said.ts';
import { formatTime, getVisibleRecords, START_TIME, toStops } from './stops.ts';

export function buildEnding({ title, why }: EndTask): Markup {
  const stops = toStops(getVisibleRecords());
  const { sorcererGradeLabel: grade = getEffectiveIdentity() || title, gradeEffectiveScore: score } =
    state.flags;
  const [, name = grade, remark = ''] = /^(.+?)（(.+)）$/.exec(grade) ?? [];
  const canExport = isCombatPowerExportAllowedForCurrentMode();
  // A life can end before its abilities are drawn.
  const canFight = canExport && buildStrengthSnapshot() !== null;
  return html`<article class="ending enamel" tabindex="-1" aria-labelledby="endingGrade"><div class="ticket">
    <p class="life" aria-hidden="true">${stops.map(
      ({ color, chance }) =>
        html`<i style="flex: ${clamp(0.3 / chance, 1, 4).toFixed(1)}; background: ${color}"></i>`,
    )}</p>
    <header>
      <p class="help">${title}</p>
      <h1 id="endingGrade" style="--longest: ${name.length}">${name}</h1>
      ${remark && html`<p>${remark}</p>`}
    </header>
    <div class="last-words">${tellLife()}</div>
    <dl>
      <div><dt>进站</dt><dd><time>${START_TIME}</time></dd></div>
      <div><dt>出站</dt><dd><time>${formatTime(stops.at(-1)?.time ?? 0)}</time></dd></div>
      ${typeof score === 'number' && html`<div><dt>等级有效分</dt><dd><b>${roundTo(score, 1)}</b></dd></div>`}
    </dl>
    <footer class="stub">
      <p class="empty-state">${why || '完成'}</p>
      ${wayToArticle()}
      ${
        canFight &&
        html`<button type="button" class="link onward" data-presses="arenaDesignTab duelWorkbenchImportCurrentBtn">做成角色</button>`
      }
      <button type="button" class="link" data-presses="downloadMdBtn">下载 MD</button>
      ${canExport && html`<button type="button" class="link" data-presses="combatExportBtn">导出战力编码</button>`}
    </footer>
    <div class="edge">
      <button type="button" data-presses="restartBtn">重启流程</button>
      <p>重启后，本次记录<br>不再保留</p>
    </div>
  </div></article>`;
}

/** Only a login card may have it written. A guest is led to where he gets one, and finds his life as he left it. */
function wayToArticle(): Markup {
  const [label, presses] =
    loginCard().hasLogin?.() === false
      ? ['领张卡，写成文章', 'loginCardReturnBtn']
      : ['写成文章', 'aiNarrativeTab'];
  return html`<button type="button" class="link onward" data-presses="${presses}">${label}</button>`;
}

/** A way to a new life lies where the player has tapped to draw, so it comes late: once the hand has rested. */
export function holdBackRestart(): void {
  const edge = document.querySelector('.ending .edge');
  for (const arrival of edge?.getAnimations() ?? []) arrival.currentTime = 0;
}

/** Who it was, what became of them, and what later generations say. */
function tellLife(): Markup {
  const records = getVisibleRecords();
  const lived = records.filter(({ stage = '' }) => !stage.startsWith('结束'));
  // A technique that was put together at the wheels has no name that tells what it is.
  const technique = getCurrentTechniqueText().replace(/^自定义$/, '$&术式');
  const who = [getEffectiveIdentity(), technique].filter(Boolean).join('，');
  // The last answer of a life is what ended it; who lived on is told by the last answer that tells something.
  const fate = state.flags.dead ? lived.at(-1) : lived.findLast(tellsSomething);
  const verdict = records.findLast(({ stage }) => stage === '结束/评价');
  return html`${tell(who)}${fate && tell(fate.result, fate.title)}${verdict && tell(verdict.result)}`;
}

/** Without its question 死了 would not say where. Whom it concerned is of no interest any more. */
function tell(answer: string, question = ''): Markup {
  const about = question.replace(/（.+）$/, '');
  return html`${answer && html`<p class="said">${about && html`<small>${about}</small>`}${say(`${answer}。`)}</p>`}`;
}

const tellsSomething = ({ stage = '', result }: WheelRecord): boolean =>
  (stage.startsWith('剧情') || stage === '彩蛋') && result.length > 2;
