import type { Locator, Page } from '@playwright/test'
import { expect, test } from './kit.ts'

const getButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const getToast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text })

async function getEdges(element: Locator) {
  const { x, y, width, height } = (await element.boundingBox())!
  return { left: x, top: y, right: x + width, bottom: y + height }
}

/** Returns whether the two elements overlap. */
async function doOverlap(one: Locator, other: Locator) {
  const [a, b] = [await getEdges(one), await getEdges(other)]
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom
}

test('a toast doesn’t move the page, so both clicks of a double click hit the same button', async ({
  page,
  kit,
}) => {
  await page.clock.install()
  await kit.open('toasts')
  const last = getButton(page, 'Add Part 30')
  await last.scrollIntoViewIfNeeded()
  const before = await getEdges(last)
  await page.clock.pauseAt(Date.now() + 10_000)
  await last.dblclick()
  await page.clock.runFor(500)
  const row = page.getByRole('listitem').filter({ has: last })
  await expect(row).toContainText('2')
  const toast = getToast(page, 'Added Part 30.')
  await expect(toast).toBeInViewport({ ratio: 1 })
  expect(await getEdges(last)).toEqual(before)
  expect(await doOverlap(toast, last)).toBe(false)

  // The toast stays while the pointer is over it, and then disappears automatically.
  await toast.hover()
  await page.clock.runFor(3000)
  await expect(toast).toBeVisible()
  await page.mouse.move(0, 0)
  await page.clock.runFor(3000)
  await expect(toast).toBeHidden()
  expect(await getEdges(last)).toEqual(before)
})

test('a toast disappears with the next click, but a warning about omitted pictures stays until it is dismissed', async ({
  page,
  kit,
}) => {
  await kit.open('toasts')
  await getButton(page, 'Print').click()
  const refusal = page.getByRole('alert').filter({ hasText: 'The printer is busy.' })
  await expect(refusal).toBeVisible()
  await getButton(page, 'Copy').click()
  await expect(refusal).toBeHidden()
  await getButton(page, 'Add Part 1').click()
  await expect(getToast(page, 'Added Part 1.')).toBeVisible()
  const leftOut = getToast(page, 'Two pictures were left out.')
  await expect(leftOut).toBeVisible()

  await getButton(page, 'Write a note').click()
  await expect(getToast(page, 'Added Part 1.')).toBeHidden()
  await leftOut.getByRole('button', { name: 'Dismiss' }).click()
  await expect(leftOut).toBeHidden()
})

for (const [name, size] of Object.entries({
  desktop: { width: 1400, height: 900 },
  'a phone': { width: 390, height: 844 },
}))
  test(`on ${name}, a toast covers neither the focused field nor the buttons of its form`, async ({
    page,
    kit,
  }) => {
    await page.setViewportSize(size)
    await kit.open('toasts')
    await getButton(page, 'Copy').click()
    const toast = getToast(page, 'Two pictures were left out.')
    await getButton(page, 'Write a note').click()
    for (const label of ['To', 'Note', 'Greeting']) {
      const field = page.getByLabel(label, { exact: true })
      await field.fill('Dana')
      await expect.poll(() => doOverlap(toast, field)).toBe(false)
      expect(await doOverlap(toast, getButton(page, 'Save'))).toBe(false)
    }

    // A button in a toast works, although any click removes the toast.
    await getButton(page, 'Save').click()
    await getButton(page, 'Show it').click()
    await expect(page.getByRole('list', { name: 'Parts' })).toBeVisible()
    await expect(getToast(page, 'The note is saved.')).toBeHidden()
  })

test('screen readers announce each toast exactly once', async ({ page, kit }) => {
  await page.clock.install()
  await kit.open('toasts')
  await page.clock.runFor(500)
  const place = page.locator('[data-panel-workspace] [aria-live="polite"]')
  await expect(place).toBeEmpty()
  const initialLiveRegion = await place.elementHandle()
  const said = await place.evaluateHandle((region) => {
    const texts: (string | null)[] = []
    const note = (changes: MutationRecord[]) =>
      texts.push(...changes.flatMap((each) => [...each.addedNodes]).map((node) => node.textContent))
    new MutationObserver(note).observe(region, { childList: true, subtree: true })
    return texts
  })
  await getButton(page, 'Add Part 1').click()
  await expect(place).toHaveText(/Added Part 1\./)
  await page.clock.runFor(500)
  expect((await said.jsonValue()).filter((text) => text?.includes('Added'))).toHaveLength(1)
  await getButton(page, 'Write a note').click()
  await getButton(page, 'Save').click()
  await expect(place).toHaveText(/The note is saved\./)
  expect(await place.evaluate((current, initial) => current === initial, initialLiveRegion)).toBe(
    true,
  )
})
