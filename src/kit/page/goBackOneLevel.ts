import { flushSync } from 'react-dom'
import { getTopPanel, getOpenSidePanels } from './panelStack.ts'
import { isTextField } from './focus.ts'
import { getPageLayerStack, type Layer } from './layers.ts'

/**
 * Goes back one level: clicks the back button of the top element, or closes the element if it has
 * none. The top element is the open dialog or menu, or else the top panel, or else the page that is
 * displayed instead of the conversation. Returns false if nothing is open.
 */
export function goBackOneLevel(): boolean {
  const finishNavigation = getNavigationFinisher()
  if (finishNavigation) flushSync(finishNavigation)
  const topPanel = getTopPanel()
  const layer = getLayerToClose(topPanel)
  const topElement = layer ? (layer.container ?? layer.element) : (topPanel ?? document.body)
  const backButton = getVisibleBackButtons(topElement).at(-1)
  if (backButton) focusAndClickControl(backButton, topElement)
  else if (layer) layer.onEscape()
  else if (topPanel) clickCloseButton(topPanel)
  else return false
  return true
}

/**
 * Finishes a navigation that is waiting for panels to close, without further delay. Null if there is
 * none.
 */
type FinishNavigation = (() => void) | null

let getNavigationFinisher = (): FinishNavigation => null

/**
 * Registers a function that returns a callback to finish the pending navigation, if there is one.
 * `goBackOneLevel` calls it first, so that it goes back from what was about to appear.
 */
export function registerNavigationFinisher(getFinisher: () => FinishNavigation): void {
  getNavigationFinisher = getFinisher
}

/**
 * Returns the top dialog, menu or other layer. If a panel is open, skips layers outside of it that
 * don't have the focus. For example, if a contact is open next to the workbench of the conversation,
 * the user wants to leave the contact.
 */
const getLayerToClose = (topPanel: HTMLElement | undefined): Layer | undefined =>
  getPageLayerStack()
    .getVisibleLayers()
    .findLast(
      ({ container }) =>
        !topPanel ||
        !container ||
        topPanel.contains(container) ||
        container.contains(document.activeElement),
    )

/**
 * Does nothing if the panel has no close button yet, because it is still loading. Going back must not
 * leave the app then.
 */
function clickCloseButton(panel: HTMLElement) {
  const closeButton = panel.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
  if (closeButton) focusAndClickControl(closeButton, panel)
}

/**
 * Clicks a control, but focuses it first, like a tap does, so that fields that save on blur are
 * saved. If the user is typing in a field outside of `container`, such as a chat message, that
 * field keeps the focus. React renders the focus change immediately, because the next back
 * navigation depends on the updated page.
 */
function focusAndClickControl(control: HTMLElement, container: Element | null | undefined) {
  const { activeElement } = document
  if (!isTextField(activeElement) || container?.contains(activeElement))
    flushSync(() => control.focus({ preventScroll: true }))
  control.click()
}

/**
 * Returns roughly how many times `goBackOneLevel` can go back. The number can be too low, because a
 * level can hide the one below it, or too high, because a dialog or menu in a panel can count
 * twice. It is only 0 if nothing is open.
 */
export const countBackNavigationLevels = (): number =>
  getPageLayerStack().getVisibleLayers().length +
  getOpenSidePanels().length +
  getVisibleBackButtons(document.body).length +
  (getNavigationFinisher() ? 1 : 0)

/**
 * Returns the visible back buttons. If a panel shows several levels, the button of the deepest one
 * is last.
 */
const getVisibleBackButtons = (container: Element | null | undefined): HTMLElement[] =>
  Array.from(container?.querySelectorAll('[data-qv-way-back]') ?? [])
    .map((buttonOrIcon) => buttonOrIcon.closest<HTMLElement>('button'))
    .filter((button) => button !== null)
    .filter(
      (button) => !button.closest('[inert], [data-leaving]') && button.getClientRects().length > 0,
    )
