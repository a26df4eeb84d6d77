import { expect, test } from './kit.ts'

test.beforeEach(({ kit }) => kit.open('sortable'))

test('records are dragged among their siblings, whatever is drawn inside them', async ({
  page,
}) => {
  const steps = page.getByRole('list', { name: 'Before the storm' }).locator('.qv-row-title')
  const handle = (name: string) => page.getByRole('button', { name: `Drag ${name} to reorder` })
  const dragTo = async (name: string, target: string) => {
    await handle(name).hover()
    await page.mouse.down()
    await handle(target).hover()
    await handle(target).hover()
    await page.mouse.up()
  }
  await dragTo('Call list', 'Tarps into both vans')
  await expect(steps).toHaveText(['Call list', 'Tarps into both vans', 'Check the harnesses'])

  await dragTo('Call list', 'Photograph the damage')
  await expect(page.getByRole('alert')).toHaveText('Only within its own list.')

  const parts = page.getByRole('list', { name: 'Storm season' }).locator('> li')
  await dragTo('After it', 'Check the harnesses')
  await expect(parts.first()).toContainText('After it')
})

test('the arrow keys lead from sibling to sibling', async ({ page }) => {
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

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('a finger drags a record from its menu, which gives way', async ({ page, context }) => {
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
