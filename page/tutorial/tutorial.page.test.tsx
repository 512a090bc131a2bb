/*
 * Renders the running tutorial over small screens in a browser and checks what a user can reach
 * through its overlay: the target, the target's menu, the card and any question. A step goes both
 * into the tutorial store and to the component as a prop; outcomes are read from callbacks, the
 * page and the stores.
 */
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Guide } from '#model/guide/guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { type TutorialStep, useTutorial } from '#page/hub/tutorial';
import { Dialog } from '#page/ui/overlays/Dialog';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { plain } from '#page/ui/text/message';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { ask } from '#page/ui/overlays/modals';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { RunningTutorial } from './RunningTutorial';

vi.mock('./sound', () => ({ hasNarration: () => true, useTutorialSound: vi.fn() }));

const button = (name: string) => page.getByRole('button', { name, exact: true });
const exitQuestion = () => page.getByRole('alertdialog', { name: 'Exit tutorial?' });

// The hub and the language outlive a test, so a dialog that one leaves open would still be there
// in the next.
beforeEach(async () => {
  changeHub(initialHub);
  setLanguage('en');
  await page.viewport(1100, 880);
});

/**
 * The store has to hold the step as well as the prop, because leaving the tutorial is checked
 * there as a change to IDLE. A rerender with other content changes the page beneath a tutorial
 * that stays mounted.
 */
function screenAt(step: TutorialStep, content?: ReactNode) {
  useTutorial.setState({ step });
  return (
    <>
      <div className="p-16">{content}</div>
      <RunningTutorial step={step} />
      <ModalHost />
    </>
  );
}

/** Clicks whatever lies on top at this element's place. */
const clickAt = (name: string) => page.getByText(name, { exact: true }).click({ force: true });

test('a target in a dialog that opens later is found, and only it can be clicked', async () => {
  const [onCreate, onDelete] = [vi.fn(), vi.fn()];
  // The target is not in the page yet, so the card is centred and offers Close Tutorial; Exit
  // appears once the target is found.
  const { rerender } = await render(screenAt('CREATE_TEMPLATE'));
  await expect.element(button('Close Tutorial')).toBeVisible();
  const dialog = (
    <Dialog title="Templates">
      <button type="button" onClick={onDelete}>
        Delete
      </button>
      <button type="button" id={tutorialTargets.createTemplate} onClick={onCreate}>
        Create
      </button>
    </Dialog>
  );
  await rerender(screenAt('CREATE_TEMPLATE', dialog));
  await expect.element(button('Exit')).toBeVisible();
  await clickAt('Create');
  // Delete lies under the overlay, so the forced click lands there and brings up the exit question
  // instead.
  await clickAt('Delete');
  await expect.element(exitQuestion()).toBeVisible();
  expect([onCreate.mock.calls.length, onDelete.mock.calls.length]).toEqual([1, 0]);
  await button('Continue').click();

  // The dialog's focus trap includes the card.
  button('Create').element().focus();
  // Create is the last button of the dialog, so Tab moves on to the card.
  await userEvent.tab();
  await expect.element(button('Exit')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await button('Exit tutorial').click();
  expect(useTutorial.getState().step).toBe('IDLE');
});

test("the target's own menu can be used, and a press on the card does not close it", async () => {
  const onSelect = vi.fn();
  const target = (
    <div id={tutorialTargets.colorAndLogo} className="w-fit">
      <Menu
        button={(props) => (
          <button type="button" {...props}>
            Color
          </button>
        )}
      >
        <MenuItem onSelect={onSelect}>Red</MenuItem>
      </Menu>
    </div>
  );
  await render(screenAt('CUSTOMIZE_TEMPLATE', target));
  await clickAt('Color');
  // Pressed while the menu is open: if this closed it, Red would be gone before the next click.
  await button('Silenciar').click();
  await clickAt('Red');
  expect(onSelect).toHaveBeenCalledOnce();
});

test('the overlay steps aside while a question stands', async () => {
  await render(screenAt('RECORDING'));
  const answer = ask({
    type: 'warning',
    title: 'Offline',
    message: plain('No network'),
    confirmText: 'Wait',
  });
  // Not forced, unlike `clickAt`, so the button must not be covered by the overlay.
  await button('Wait').click();
  expect(await answer).toBe('confirmed');
  await expect.element(button('Close Tutorial')).toBeVisible();
});

test('the last card opens the first picture in the image editor, with its click point', async () => {
  const picture = new Blob(['picture']);
  const clickPoint = { x: 0.2, y: 0.4 };
  // The text step has no frame, so the editor has to open on the second step, whose `frameIndex` 0
  // leads to the only picture.
  const steps = [{ id: 'text' }, { id: 'click', frameIndex: 0, clickPoint }];
  pretendOpen({ id: 'guide', steps, frames: [{}], renderedFrames: [picture] } as unknown as Guide);
  await render(screenAt('COMPLETED'));
  await button('Edit captures with the image editor').click();
  expect(useTutorial.getState().step).toBe('IDLE');
  // Arrays must also match in length, so this allows exactly one open dialog.
  expect(currentHub().dialogs).toMatchObject([
    { name: 'imageEditor', props: { target: { stepId: 'click' }, initialClickPoint: clickPoint } },
  ]);
});
