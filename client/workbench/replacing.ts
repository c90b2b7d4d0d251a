// Whoever has written something that is saved nowhere is asked before other content takes its place on a form.
import { ask } from '../page/question.ts';

/** `unsaved` is a clause that says what he would lose. */
export async function mayReplace(unsaved: string): Promise<boolean> {
  const answer = await ask({
    title: '换掉表单里的内容？',
    text: `${unsaved}，换掉后就找不回来了。`,
    answers: { clear: '不要了，换上', stay: '先留着' },
  });
  return answer === 'clear';
}
