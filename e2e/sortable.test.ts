import { expect, test } from './kit.ts'
import { dragElementOnto } from './user.ts'

test.beforeEach(({ kit }) => kit.open('sortable'))

test('entries of a sortable list can be reordered by dragging, but only within their own list', async ({
  page,
}) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const getHandle = (name: string) => page.getByRole('button', { name: `Drag ${name} to reorder` })
  await dragElementOnto(getHandle('Call list'), getHandle('Tarps into both vans'))
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])

  await dragElementOnto(getHandle('Call list'), getHandle('Photograph the damage'))
  await expect(page.getByRole('alert')).toHaveText('Only within its own list.')

  const parts = page.getByRole('list', { name: 'Storm season' }).locator('> li')
  await dragElementOnto(getHandle('After it'), getHandle('Check the harnesses'))
  await expect(parts.first()).toContainText('After it')
})

test('an entry of a sortable list that is dragged very quickly is dropped where the pointer is released', async ({
  page,
}) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const from = await page.getByRole('button', { name: 'Drag Call list to reorder' }).elementHandle()
  // All events fire in one task, so nothing renders between them.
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

test('an entry of a sortable list can be moved with the arrow keys', async ({ page }) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = page.getByRole('button', { name: 'Drag Call list to reorder' })
  await handle.press('Space')
  const spoken = page.getByRole('status').filter({ hasText: 'Call list' })
  await expect(spoken).toHaveText(/position 3 of 3/)
  await page.keyboard.press('ArrowUp')
  await expect(spoken).toHaveText(/over position 2 of 3/)
  await page.keyboard.press('ArrowUp')
  await expect(spoken).toHaveText(/over position 1 of 3/)
  await page.keyboard.press('Space')
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])
  await expect(handle).toBeFocused()
})

test('pressing several keys quickly while moving an entry of a sortable list handles every key', async ({
  page,
}) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = page.getByRole('button', { name: 'Drag Call list to reorder' })
  await handle.focus()
  await handle.evaluate((element) => {
    for (const code of ['Space', 'ArrowUp', 'ArrowUp', 'Space'])
      element.dispatchEvent(new KeyboardEvent('keydown', { code, bubbles: true, cancelable: true }))
  })
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])
})

test.describe('sortable lists on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('on a phone, dragging “Drag to reorder” in the menu of a list entry moves the entry and closes the menu', async ({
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
