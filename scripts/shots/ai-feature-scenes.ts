// What the AI gives a player, from a scripted model. `npm run shots -- -g ai-features` takes only these.
import {
  askForStory,
  DESCRIPTION,
  designCharacter,
  drawForStrategy,
  enterMidLife,
  fightOwnCharacter,
  LONG_TEXT,
  playModel,
  readEffectText,
} from '../../tests/page/ai-feature-player.ts';
import { test } from '../../tests/page/ai-player.ts';
import { playToTheEnd } from '../../tests/page/battle-player.ts';
import { goToWorkbench } from '../../tests/page/workbench-player.ts';
import { takePicture } from './picture.ts';

test('ai-features', async ({ page, ai }) => {
  const shoot = async (name: string, selector: string) => {
    // A selector may match several elements, and Playwright refuses to act on more than one, hence
    // `first`. Waiting for the element replaces a fixed pause, since it appears only once the
    // answer has been drawn.
    const subject = page.locator(selector).first();
    await subject.waitFor();
    await subject.evaluate((element) => element.scrollIntoView({ block: 'center' }));
    await takePicture(page, `ai-${name}`);
  };
  // Has to stand before the first question, as all the scenes below draw on this model.
  ai.always(playModel);
  await enterMidLife(page);
  await drawForStrategy(page, '每天加练，不惹事');
  await shoot('strategy', '.ai-free-analysis-list');
  await askForStory(page);
  await shoot('story', '#aiNarrativeOutput h2');
  await shoot('story-order', '#aiNarrative h1');
  await page.getByText('本机 AI 诊断').click();
  await shoot('diagnostics', '#aiDiagnosticsList');

  await goToWorkbench(page);
  await readEffectText(page, LONG_TEXT);
  await shoot('review', '#duelCustomEffectSemanticReview .clause');
  await designCharacter(page, DESCRIPTION);
  await shoot('candidate', '#duelAiCandidatePreview .clause');
  // The candidate is taken before it is applied, and applied before the fight with the own
  // character.
  await page.locator('#duelAiCandidateApplyBtn').click();
  await fightOwnCharacter(page);
  await playToTheEnd(page);
  // Pressed only after the battle has been played to its end. `shoot` then waits for the first
  // paragraph of the retelling.
  await page.locator('#duelAiBattleTextBtn').click();
  await shoot('retold', '.duel-ai-battle p');
});
