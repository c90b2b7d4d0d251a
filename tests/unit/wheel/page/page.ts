// A small page with a small world behind it: enough to draw, choose and act, without the wheel's look.
import { vi } from 'vitest';
import type { SmallWorld } from '../../life-wheel/small-world.ts';

/**
 * Each call loads the game and page modules anew, so state, ports and listeners of an earlier test
 * do not reach this one. The imports have to follow the reset, and the small world is among them
 * so that it fills the same fresh modules.
 */
export async function openWheelPage(world: SmallWorld) {
  vi.resetModules();
  document.body.innerHTML = '<button id="drawBtn"></button><div id="task"></div>';
  const [
    { state },
    { lifeWheelPorts, connectLifeWheel },
    panel,
    analysis,
    choices,
    halfCustom,
    run,
    drawing,
    small,
  ] = await Promise.all([
    import('../../../../game/state/state.ts'),
    import('../../../../game/life-wheel/ports.ts'),
    import('../../../../client/wheel/page/tasks/free-action-panel.ts'),
    import('../../../../client/wheel/page/tasks/free-action-analysis.ts'),
    import('../../../../game/life-wheel/run/player-choices.ts'),
    import('../../../../client/wheel/page/tasks/half-custom.ts'),
    import('../../../../game/life-wheel/run/run.ts'),
    import('../../../../game/life-wheel/run/drawing.ts'),
    import('../../life-wheel/small-world.ts'),
  ]);
  // A missing element stops the test with its selector, not with a later error about null. The
  // result card exists only after the first renderAll.
  const find = <Found extends Element>(selector: string): Found => {
    const found = document.querySelector<Found>(selector);
    if (!found) throw new Error(`The page shows no ${selector}.`);
    return found;
  };
  connectLifeWheel({
    // Draws become repeatable, as the random number is the lowest possible one.
    random: () => 0,
    page: {
      shouldWaitForAiFreeStrategy: choices.shouldWaitForAiFreeStrategy,
      openAiFreeStrategy: panel.showAiFreePostDrawPanel,
      beginSpinModeSnapshot(token) {
        const { playMode, aiFreeEnabled } = state;
        // The modes are copied under the token of the spin, so later changes to the state do not
        // alter them.
        state.spinModeSnapshot = { token, playMode, aiFreeEnabled };
      },
      clearSpinModeSnapshot() {
        state.spinModeSnapshot = null;
      },
      showResultCard: ({ heading, text, note }) => find('#resultCard').replaceChildren(heading, text, note),
      holdDrawButton(text) {
        find('#drawBtn').textContent = text;
      },
      renderAll() {
        const choice = halfCustom.buildHalfCustomMarkup(state.currentTask).text;
        // This replaces the elements together with their listeners, so the control is bound again
        // afterwards.
        find('#task').innerHTML = `${choice}<section id="resultCard"></section>`;
        if (state.currentTask && state.currentTask.type !== 'end')
          halfCustom.bindHalfCustomControl(state.currentTask);
      },
    },
  });
  small.openWorld(world);
  const begin = (modes: Partial<Pick<typeof state, 'playMode' | 'aiFreeEnabled'>>): void => {
    // The modes are set before the restart, so the new life already begins with them.
    Object.assign(state, modes);
    run.restart();
  };
  return {
    state,
    ports: lifeWheelPorts,
    find,
    begin,
    ...analysis,
    restart: run.restart,
    drawCurrent: drawing.drawCurrent,
  };
}

/** Lets everything happen that waits for nothing but its turn. */
export const settle = (): Promise<unknown> => vi.advanceTimersByTimeAsync(0);
