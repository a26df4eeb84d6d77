import { expect, test } from './kit.ts'
import { drag } from './user.ts'

test.beforeEach(({ kit }) => kit.open('sortable'))

test('entries can be reordered by dragging, but only within their own list', async ({ page }) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = (name: string) => page.getByRole('button', { name: `Drag ${name} to reorder` })
  await drag(handle('Call list'), handle('Tarps into both vans'))
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])

  await drag(handle('Call list'), handle('Photograph the damage'))
  await expect(page.getByRole('alert')).toHaveText('Only within its own list.')

  const parts = page.getByRole('list', { name: 'Storm season' }).locator('> li')
  await drag(handle('After it'), handle('Check the harnesses'))
  await expect(parts.first()).toContainText('After it')
})

test('an entry that is dragged very quickly is dropped where the pointer is released', async ({
  page,
}) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const from = await page.getByRole('button', { name: 'Drag Call list to reorder' }).elementHandle()
  // All events are in one task, so nothing renders between them.
  await steps.first().evaluate((target, handle) => {
    const { x, y } = handle!.getBoundingClientRect()
    const point = (type: string, clientY: number) =>
      handle!.dispatchEvent(
        new PointerEvent(type, { bubbles: true, isPrimary: true, clientX: x, clientY }),
      )
    point('pointerdown', y)
    point('pointermove', y - 10)
    point('pointermove', target.getBoundingClientRect().y)
    point('pointerup', target.getBoundingClientRect().y)
  }, from)
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])
})

test('an entry can be moved within its list with the arrow keys', async ({ page }) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = page.getByRole('button', { name: 'Drag Call list to reorder' })
  await handle.press('Space')
  const spoken = page.getByRole('status').filter({ hasText: 'Call list' })
  await expect(spoken).toHaveText(/place 3 of 3/)
  await page.keyboard.press('ArrowUp')
  await expect(spoken).toHaveText(/over place 2 of 3/)
  await page.keyboard.press('ArrowUp')
  await expect(spoken).toHaveText(/over place 1 of 3/)
  await page.keyboard.press('Space')
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])
  await expect(handle).toBeFocused()
})

test('moving an entry with several quick key presses handles every key', async ({ page }) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = page.getByRole('button', { name: 'Drag Call list to reorder' })
  await handle.focus()
  await handle.evaluate((element) => {
    for (const code of ['Space', 'ArrowUp', 'ArrowUp', 'Space'])
      element.dispatchEvent(new KeyboardEvent('keydown', { code, bubbles: true, cancelable: true }))
  })
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('an entry can be dragged by touch from its menu, which closes', async ({
    page,
    context,
    browserName,
  }) => {
    test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
    const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
    await page.getByRole('button', { name: 'Options for Tarps into both vans' }).tap()
    const item = page.getByRole('menuitem', { name: 'Drag to reorder' })
    const from = (await item.boundingBox())!
    const to = (await steps.last().boundingBox())!
    const finger = await context.newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y = 0) =>
      finger.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: type === 'touchEnd' ? [] : [{ x: from.x + 20, y }],
      })
    const start = from.y + from.height / 2
    await touch('touchStart', start)
    await touch('touchMove', start + 12)
    await expect(item).toBeHidden()
    await touch('touchMove', to.y)
    await touch('touchMove', to.y + to.height / 2)
    await touch('touchEnd')
    await expect(steps).toHaveText(['Check the harnesses', 'Call list', 'Tarps into both vans'])
  })
})
