import { expect, type BrowserContext, type Locator, type Page } from '@playwright/test'
import { engine } from '../browser.ts'

/** Presses a button of a page or a part of it. A text is its whole name. */
export const press = (place: Page | Locator, name: string | RegExp): Promise<void> =>
  place.getByRole('button', { name, exact: typeof name === 'string' }).click()

/** Presses as a hand does, which moves by some pixels meanwhile. */
export async function pressUnsteadily(control: Locator, way = 5): Promise<void> {
  const { mouse } = control.page()
  await control.hover()
  const { x, y, width, height } = (await control.boundingBox())!
  await mouse.down()
  await mouse.move(x + width / 2 + way, y + height / 2, { steps: 2 })
  await mouse.up()
}

/**
 * Presses as somebody does who clears a list, and waits for nothing. What it answers presses the same
 * place once more, whatever lies there by then.
 */
export async function pressAtOnce(control: Locator): Promise<() => Promise<void>> {
  await control.hover()
  // Nobody aims at what still moves, since what is above it has just loaded.
  let place = ''
  const isAtRest = async () => {
    const before = place
    place = JSON.stringify(await control.boundingBox())
    return place === before
  }
  await expect.poll(isAtRest, { intervals: [300] }).toBe(true)
  const { x, y, width, height } = (await control.boundingBox())!
  // With a real mouse two quick presses at the very same point are a double click.
  let beside = 6
  const again = () => {
    beside = 6 - beside
    return control.page().mouse.click(x + width / 2 + beside, y + height / 2)
  }
  await again()
  return again
}

/** Whoever could do so while something new is being saved would make another with the next press. */
export async function typeOn(field: Locator): Promise<void> {
  await field.click({ force: true })
  await field.page().keyboard.type(' of spring')
}

/** Takes another choice where it is saved at once: `choose(page, 'Priority', 'High')`. */
export async function choose(place: Page | Locator, label: string, choice: string | RegExp) {
  const page = 'page' in place ? place.page() : place
  await place.getByRole('button', { name: new RegExp(`^${label}(:|$)`) }).click()
  await page.getByRole('menuitemradio', { name: choice, exact: typeof choice === 'string' }).click()
}

/** Drags a record by its handle to where another one stands, which gives way meanwhile. */
export async function drag(handle: Locator, target: Locator): Promise<void> {
  const { mouse } = handle.page()
  // Both stand still, and in view.
  await target.hover()
  await handle.hover()
  const { x, y, width, height } = (await target.boundingBox())!
  await mouse.down()
  await mouse.move(x + width / 2, y + height / 2, { steps: 3 })
  await mouse.up()
  // For 50 ms a click counts as the end of the drag, and does nothing else.
  await handle.page().evaluate(() => new Promise((over) => setTimeout(over, 50)))
}

/** From the next page on a pressed button gets no focus, but what holds it: so it is in Safari. */
export const actLikeSafari = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const leave = () => {
      const pressed = document.activeElement?.closest<HTMLElement>('a, button, summary')
      const around = pressed?.parentElement?.closest<HTMLElement>('[tabindex]')
      if (around) around.focus({ preventScroll: true })
      else pressed?.blur()
    }
    window.addEventListener('mouseup', leave, true)
  })

/** Lays the keyboard of an iPhone over the lower part of the page. */
export const openKeyboard = (page: Page, height: number): Promise<void> =>
  page.evaluate((covered) => {
    const view = window.visualViewport!
    Object.defineProperty(view, 'height', {
      configurable: true,
      get: () => window.innerHeight - covered,
    })
    view.dispatchEvent(new Event('resize'))
  }, height)

/** Another window comes to the front, then this one again: the page never has the focus taken from it here. */
export const lookElsewhere = (page: Page, { forGood = false } = {}): Promise<void> =>
  page.evaluate((isForGood) => {
    const field = document.activeElement!
    const tell = (place: EventTarget, name: string, bubbles = false) =>
      place.dispatchEvent(new FocusEvent(name, { bubbles, composed: true }))
    tell(field, 'blur')
    tell(field, 'focusout', true)
    tell(window, 'blur')
    if (isForGood) return
    tell(window, 'focus')
    tell(field, 'focus')
    tell(field, 'focusin', true)
  }, forGood)

/** Puts the page into the background, where a phone ends it without a word: the next one shows what is left. */
export const hideForGood = (page: Page): Promise<void> =>
  page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { get: () => true })
    document.dispatchEvent(new Event('visibilitychange'))
    for (const news of ['pagehide', 'visibilitychange'])
      window.addEventListener(news, (event) => event.stopImmediatePropagation(), true)
  })

/** The user was away for a while, and looks at the page again. */
export const comeBack = (page: Page): Promise<void> =>
  page.evaluate(() => void window.dispatchEvent(new Event('quorvin:user-returned')))

const CLIPBOARD = {
  chromium: ['clipboard-read', 'clipboard-write'],
  // Its start allows it.
  firefox: [],
  webkit: ['clipboard-read'],
}

/** Lets the page read what was copied. */
export const allowClipboard = (context: BrowserContext): Promise<void> =>
  context.grantPermissions(CLIPBOARD[engine])

/** Sends a message to the assistant. On a phone Enter begins a line: press "Send message" there. */
export async function say(page: Page, text: string): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill(text)
  await field.press('Enter')
}

export const questions = (page: Page): Locator => page.locator('[data-qv-chat-role="user"]')
/** The page holds an answer's text once more, for screen readers: look for it in these. */
export const answers = (page: Page): Locator => page.locator('[data-qv-chat-role="assistant"]')

/** Opens a tool from the menu: `openTool(page, 'MY WORKSPACE', 'Goals')`. */
export async function openTool(page: Page, section: string, tool: string): Promise<void> {
  const tools = page.getByRole('navigation', { name: 'Tools' })
  await press(page, 'Open tools and settings')
  const group = tools.getByRole('button', { name: new RegExp(`^${section}`) })
  if ((await group.getAttribute('aria-expanded')) !== 'true') await group.click()
  await press(tools, tool)
}

type Answer = 'yes' | 'no'

const replies = new WeakMap<Page, { inTurn: Answer[]; text: string | undefined; said: string[] }>()

/**
 * Answers the page's own questions from now on, and gives what was said, oldest first. The next call
 * changes the answer. Of several each is given once, the last for good: `['no', 'yes']`. `text` is
 * what a question for a text gets.
 */
export function answerDialogs(page: Page, answer: Answer | Answer[], text?: string): string[] {
  const inTurn = [answer].flat()
  const known = replies.get(page)
  if (known) {
    Object.assign(known, { inTurn, text })
    return known.said
  }
  const current = { inTurn, text, said: [] as string[] }
  replies.set(page, current)
  page.on('dialog', (dialog) => {
    current.said.push(dialog.type() === 'beforeunload' ? 'The browser asks' : dialog.message())
    const [next, ...later] = current.inTurn
    if (later.length > 0) current.inTurn = later
    return next === 'yes' ? dialog.accept(current.text) : dialog.dismiss()
  })
  return current.said
}

/** Types without a rest that a search would take for the end, however slow the machine is. */
export async function typeQuickly(field: Locator, text: string): Promise<void> {
  const { clock } = field.page()
  await clock.install()
  await clock.pauseAt(Date.now() + 10_000)
  await field.pressSequentially(text)
  await clock.resume()
}

/** What the page has to do about a change is done by then, such as moving the focus. */
export const passFrames = (page: Page, count: number): Promise<void> =>
  page.evaluate(async (left) => {
    for (; left > 0; left--) await new Promise(requestAnimationFrame)
  }, count)
