// A player who gives the AI work, the words that they write, and a model that knows an answer to each.
import type { Page } from '@playwright/test';
import { saveLifeAt } from '../../scripts/lives/saved-life.ts';
import { type AskedDocument, interpret } from '../scripted-answers.ts';
import { type ReceivedRequest, type Reply, says } from '../scripted-endpoint.ts';
import { soundCard, soundDraft } from '../unit/authoring/drafts/sound-draft.ts';
import { enterWithNewCard } from './card-player.ts';
import { FAST } from './wheel-player.ts';
import { fightFromWorkbench } from './workbench-player.ts';

/**
 * Three sentences for the three answers of `duel_character_assist`: the first only describes, the
 * second (吐) becomes a card, the third (浓) needs confirmation.
 */
export const DESCRIPTION = '灰羽在车站吸烟室上了十一年班。他把烟吐在对手脸上。烟够浓的时候，他就不太容易死。';
/**
 * The first sentence gives exact numbers. The second is loose, and REGAIN is the scripted answer
 * to it.
 */
export const UNCLEAR_TEXT = '命中后获得2层余烬，上限6层。顺便把咒力找回来10点左右。';
/**
 * A hundred sentences: two about rust, of which only the first gives numbers, and 98 nights that
 * hold no effect. That is enough to be sent in several batches.
 */
export const LONG_TEXT = [
  '命中后给对方叠3层锈迹，最多5层。',
  '锈得久了还会再叠一些。',
  ...Array.from({ length: 98 }, (_, night) => `第${night + 1}夜他在站台等车。`),
].join('');
/**
 * The blank lines between the parts make them separate Markdown blocks, and the two ## lines
 * become the two headings that the test counts.
 */
export const STORY = [
  '## 末班车以前',
  '他出生那天，车站的钟慢了四分钟。此后他做什么都晚四分钟，包括觉醒。',
  '老师说他没有天分。他点点头，每天加练两小时，练到第三年，老师调走了。',
  '## 末班车以后',
  '- 学会了简易领域，半径刚好够站一个人。\n- 丢了一把伞。',
  '维林那晚他本该在站台上。他晚了四分钟。',
].join('\n\n');

/** With a login card, in a life that has a past. */
export async function enterMidLife(page: Page): Promise<void> {
  const local = {
    'vesk-life-wheel-run-draft-v1': saveLifeAt(({ title }) => title === '咒力总量'),
    'vesk-wheel-player-settings-v1': JSON.stringify(FAST),
  };
  // Runs before the page's own scripts, and again on each load. `??=` therefore writes only what
  // is absent, and a reload keeps the progress that the page has saved since.
  await page.addInitScript((stored) => {
    for (const [key, value] of Object.entries(stored)) localStorage[key] ??= value;
  }, local);
  await enterWithNewCard(page);
}

export async function drawForStrategy(page: Page, strategy: string): Promise<void> {
  // The locator waits until the toggle is enabled. The event then goes straight to the element,
  // without the checks for visibility and position that a real click makes.
  await page.locator('#aiFreeToggle:enabled').dispatchEvent('click');
  await page.locator('#drawBtn').click();
  await page.locator('#aiFreeText').fill(strategy);
}

/** From any page. On a phone its tab waits behind 更多. */
export async function askForStory(page: Page): Promise<void> {
  const tab = page.locator('.tab[data-tab="aiNarrative"]');
  // `isHidden` answers at once and does not wait, so the page has to be laid out by now.
  if (await tab.isHidden()) await page.locator('#moreBtn').click();
  await tab.click();
  await page.locator('#generateAiNarrativeBtn').click();
}

export async function readEffectText(page: Page, text: string): Promise<void> {
  await page.locator('#duelCustomEffectNaturalText').fill(text);
  await page.locator('#duelCustomEffectNormalizeBtn').click();
}

/**
 * Ends with the request. The description stays in its field, so a second try needs only the
 * analyse button.
 */
export async function designCharacter(page: Page, description: string): Promise<void> {
  await page.locator('#duelAiDesignerOpenBtn').click();
  await page.locator('#duelAiDescription').fill(description);
  await page.locator('#duelAiAnalyzeBtn').click();
}

/** From the filled form to the first hand. */
export async function fightOwnCharacter(page: Page): Promise<void> {
  await page.getByRole('button', { name: '加入角色池' }).click();
  await fightFromWorkbench(page);
}

/**
 * The last message is JSON that names its template, and the template picks the answer. Prose goes
 * back bare, and everything else in a fenced JSON block. Nothing is remembered between calls, so
 * one script serves a whole test.
 */
export function playModel({ body }: ReceivedRequest): Reply {
  const { templateId, dynamicContext } = JSON.parse(body.messages.at(-1)?.content ?? '');
  const answer = ANSWERS[templateId]?.(dynamicContext);
  return says(typeof answer === 'string' ? answer : `\`\`\`json\n${JSON.stringify(answer)}\n\`\`\``);
}

/**
 * What the templates send, taken together. Each answer reads only the part that its own template
 * has.
 */
interface Asked {
  sourceDocument: AskedDocument;
  fragments: { unresolvedId: string }[];
}

const ANSWERS: Readonly<Record<string, (asked: Asked) => unknown>> = {
  article_summary: () => STORY,
  battle_narration: () => '灰羽点了一支烟。烟散的时候，站台上只剩一个人站着。',
  // These amounts come back in the test: the saved bias must show training 3 and survival 1, and
  // the panel '+3：每天加练'.
  ai_assist: () => ({
    analysis: {
      summary: '闭门加练，少惹是非',
      tags: [
        { key: 'training', amount: 3 },
        { key: 'survival', amount: 1 },
      ],
      systemUnderstanding: [{ key: 'training', amount: 3, reason: '每天加练' }],
      futureInfluence: ['之后更容易抽到修炼有成的结果。'],
    },
  }),
  // Each fragment is answered under its own id, which ties the replacement to the words it stands
  // for.
  duel_atomic_effect_resolution: ({ fragments }) => ({
    schema: 'vesk.atomic-effect-resolution-patch.v1',
    resolutions: fragments.map(({ unresolvedId }) => ({ unresolvedId, action: 'replace', nodes: [REGAIN] })),
  }),
  // Both rust sentences contain 锈 and get the same effect, although the second gives no number.
  // The nights are only descriptive.
  duel_oc_effect_interpretation: ({ sourceDocument }) =>
    interpret(sourceDocument, (sentence) =>
      sentence.includes('锈') ? { disposition: 'direct', dsl: [RUST] } : { disposition: 'descriptive' },
    ),
  duel_character_assist: ({ sourceDocument }) =>
    soundDraft(
      { cards: [soundCard({ id: 'puff', name: '迎面一口' })] },
      {
        analysis: '以烟为术式的二级术师。',
        generatedTerms: [{ name: '耐活', category: 'survival', definition: '前几回合不会倒下。' }],
        sourceInterpretation: interpret(sourceDocument, (sentence) => {
          // The id must be that of the card above, or the sentence would point to a card that the
          // draft lacks.
          if (sentence.includes('吐')) return { disposition: 'direct', cardRefs: ['puff'] };
          if (sentence.includes('浓'))
            return { disposition: 'needs-confirmation', reason: '没有写多浓才算够。' };
          return { disposition: 'descriptive' };
        }),
      },
    ),
};

/**
 * The 3 and the 5 are those of the first sentence in LONG_TEXT. For the second they are made up.
 */
const RUST = '命中后｜敌方｜增减计数器〔计数器 ID=rust；中文名称=锈迹；变化量=3；上限=5〕';
/**
 * The 10 answers 10点左右 in UNCLEAR_TEXT.
 */
const REGAIN = {
  type: 'tool',
  tool: 'adjust_resource',
  trigger: 'post-damage',
  target: 'self',
  params: { resource: 'ce', amount: 10 },
};
