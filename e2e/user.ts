import { expect, type BrowserContext, type Locator, type Page } from '@playwright/test'
import { engine } from '../browser.ts'

/**
 * Clicks a button in the page or in one of its elements. A string has to match the button's whole
 * name.
 */
export const clickButton = (container: Page | Locator, name: string | RegExp): Promise<void> =>
  container.getByRole('button', { name, exact: typeof name === 'string' }).click()

/** Clicks like a real user, whose pointer moves by some pixels during the click. */
export async function clickWithMovement(control: Locator, distance = 5): Promise<void> {
  const { mouse } = control.page()
  await control.hover()
  const { x, y, width, height } = (await control.boundingBox())!
  await mouse.down()
  await mouse.move(x + width / 2 + distance, y + height / 2, { steps: 2 })
  await mouse.up()
}

/**
 * Clicks an element without waiting for a response, like a user who quickly removes one row after
 * another. Returns a function that clicks the same position on the page again, even if another
 * element is there now.
 */
export async function clickWithoutWaitingForResponse(
  control: Locator,
): Promise<() => Promise<void>> {
  await control.hover()
  // Wait until the element has stopped moving, because something above it may have just loaded.
  let position = ''
  const hasStoppedMoving = async () => {
    const before = position
    position = JSON.stringify(await control.boundingBox())
    return position === before
  }
  await expect.poll(hasStoppedMoving, { intervals: [300] }).toBe(true)
  const { x, y, width, height } = (await control.boundingBox())!
  // Two quick clicks at exactly the same point would be a double click.
  let offset = 6
  const clickControlAgain = () => {
    offset = 6 - offset
    return control.page().mouse.click(x + width / 2 + offset, y + height / 2)
  }
  await clickControlAgain()
  return clickControlAgain
}

/**
 * Tries to type into a field while a new record is being saved. The field must ignore this text,
 * because the next click would save it as a second record.
 */
export async function typeExtraTextIntoField(field: Locator): Promise<void> {
  await field.click({ force: true })
  await field.page().keyboard.type(' of spring')
}

/**
 * Selects an option of a menu that saves it immediately:
 * `chooseMenuOption(page, 'Priority', 'High')`.
 */
export async function chooseMenuOption(
  container: Page | Locator,
  label: string,
  choice: string | RegExp,
) {
  const page = 'page' in container ? container.page() : container
  await container.getByRole('button', { name: new RegExp(`^${label}(:|$)`) }).click()
  await page.getByRole('menuitemradio', { name: choice, exact: typeof choice === 'string' }).click()
}

/** Drags a record by its handle to the position of another one, which moves out of the way. */
export async function dragElementOnto(handle: Locator, target: Locator): Promise<void> {
  const { mouse } = handle.page()
  // Hover over both elements before dragging, because `hover` scrolls them into view and waits
  // until they have stopped moving.
  await target.hover()
  await handle.hover()
  const { x, y, width, height } = (await target.boundingBox())!
  await mouse.down()
  await mouse.move(x + width / 2, y + height / 2, { steps: 3 })
  await mouse.up()
  // After a drag, the library dnd-kit ignores clicks for 50 ms.
  await handle.page().evaluate(() => new Promise((over) => setTimeout(over, 50)))
}

/**
 * Simulates Safari from the next page load on: a clicked button doesn't get the focus, but the
 * element around it does.
 */
export const simulateSafariFocusOnClick = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const moveFocusToParent = () => {
      const pressed = document.activeElement?.closest<HTMLElement>('a, button, summary')
      const around = pressed?.parentElement?.closest<HTMLElement>('[tabindex]')
      if (around) around.focus({ preventScroll: true })
      else pressed?.blur()
    }
    window.addEventListener('mouseup', moveFocusToParent, true)
  })

/**
 * Simulates the on-screen keyboard of an iPhone, which covers the lower part of the page. `height`
 * is the height of the keyboard in pixels.
 */
export const simulatePhoneKeyboard = (page: Page, height: number): Promise<void> =>
  page.evaluate((covered) => {
    const view = window.visualViewport!
    Object.defineProperty(view, 'height', {
      configurable: true,
      get: () => window.innerHeight - covered,
    })
    view.dispatchEvent(new Event('resize'))
  }, height)

/**
 * Simulates switching to another window and back, because the page never really loses the focus in
 * tests. With `forGood`, the user stays in the other window.
 */
export const simulateWindowSwitch = (page: Page, { forGood = false } = {}): Promise<void> =>
  page.evaluate((isForGood) => {
    const field = document.activeElement!
    const dispatchFocusEvent = (eventTarget: EventTarget, name: string, bubbles = false) =>
      eventTarget.dispatchEvent(new FocusEvent(name, { bubbles, composed: true }))
    dispatchFocusEvent(field, 'blur')
    dispatchFocusEvent(field, 'focusout', true)
    dispatchFocusEvent(window, 'blur')
    if (isForGood) return
    dispatchFocusEvent(window, 'focus')
    dispatchFocusEvent(field, 'focus')
    dispatchFocusEvent(field, 'focusin', true)
  }, forGood)

/**
 * Simulates a phone that hides the page and later closes it without another event. Load the page
 * again to see which input was kept.
 */
export const hidePageAndBlockCloseEvents = (page: Page): Promise<void> =>
  page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { get: () => true })
    document.dispatchEvent(new Event('visibilitychange'))
    for (const eventName of ['pagehide', 'visibilitychange'])
      window.addEventListener(eventName, (event) => event.stopImmediatePropagation(), true)
  })

/** Simulates that the user returns to the page after a while. */
export const simulateReturnToPage = (page: Page): Promise<void> =>
  page.evaluate(() => void window.dispatchEvent(new Event('quorvin:user-returned')))

const CLIPBOARD = {
  chromium: ['clipboard-read', 'clipboard-write'],
  // Firefox's launch options already allow access to the clipboard.
  firefox: [],
  webkit: ['clipboard-read'],
}

/** Lets the page read the clipboard. */
export const allowClipboard = (context: BrowserContext): Promise<void> =>
  context.grantPermissions(CLIPBOARD[engine])

/**
 * Types a message and presses Enter to send it to the assistant. On phones, Enter doesn't send
 * messages, so tests have to click “Send message” instead of using this function.
 */
export async function sendMessage(page: Page, text: string): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill(text)
  await field.press('Enter')
}

export const getUserMessages = (page: Page): Locator => page.locator('[data-qv-chat-role="user"]')
/**
 * Returns the answers on the screen. Look for text only in them, because the page repeats each
 * answer in a hidden element for screen readers.
 */
export const getAssistantAnswers = (page: Page): Locator =>
  page.locator('[data-qv-chat-role="assistant"]')

/** Opens a tool from the menu: `openToolFromMenu(page, 'MY WORKSPACE', 'Goals')`. */
export async function openToolFromMenu(page: Page, section: string, tool: string): Promise<void> {
  const tools = page.getByRole('navigation', { name: 'Tools' })
  await clickButton(page, 'Open tools and settings')
  const group = tools.getByRole('button', { name: new RegExp(`^${section}`) })
  if ((await group.getAttribute('aria-expanded')) !== 'true') await group.click()
  await clickButton(tools, tool)
}

type DialogAnswer = 'yes' | 'no'

interface DialogState {
  /** The answers to the next dialogs. The last one is repeated. */
  answers: DialogAnswer[]
  promptText: string | undefined
  /** The texts of the dialogs that were shown so far. */
  dialogTexts: string[]
}

const dialogStates = new WeakMap<Page, DialogState>()

/**
 * Answers all browser dialogs, such as `confirm`, from now on, and returns an array that collects
 * their texts. An array such as `['no', 'yes']` answers one dialog after another, and its last
 * answer is repeated. `text` is entered into prompts. Call this function again to change the
 * answers.
 */
export function answerBrowserDialogs(
  page: Page,
  answer: DialogAnswer | DialogAnswer[],
  text?: string,
): string[] {
  const answers = [answer].flat()
  const existingState = dialogStates.get(page)
  if (existingState) {
    Object.assign(existingState, { answers, promptText: text })
    return existingState.dialogTexts
  }
  const state: DialogState = { answers, promptText: text, dialogTexts: [] }
  dialogStates.set(page, state)
  page.on('dialog', (dialog) => {
    state.dialogTexts.push(dialog.type() === 'beforeunload' ? 'The browser asks' : dialog.message())
    const [next, ...later] = state.answers
    if (later.length > 0) state.answers = later
    return next === 'yes' ? dialog.accept(state.promptText) : dialog.dismiss()
  })
  return state.dialogTexts
}

/**
 * Types while the page's clock is paused, so that a debounced search isn't sent too early on a slow
 * machine.
 */
export async function typeWhileClockIsPaused(field: Locator, text: string): Promise<void> {
  const { clock } = field.page()
  await clock.install()
  await clock.pauseAt(Date.now() + 10_000)
  await field.pressSequentially(text)
  await clock.resume()
}

/**
 * Waits for this number of frames, so that the page can react to a change, for example by moving
 * the focus.
 */
export const waitForFrames = (page: Page, count: number): Promise<void> =>
  page.evaluate(async (framesLeft) => {
    for (; framesLeft > 0; framesLeft--) await new Promise(requestAnimationFrame)
  }, count)
