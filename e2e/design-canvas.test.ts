/*
 * Drives the canvas of the design editor with real mouse, keyboard and touch input and reads the
 * outcome from the SVG and the panel around it. Points are given as fractions of the design and
 * converted to screen pixels right before use, so a layout change between two actions doesn't
 * matter. The drag helper leaves the mouse button down, so its caller decides when to release it.
 * Counts and path data are read before an edit and compared afterwards. One test instead stages
 * the service's answers to check the previews in the list of designs.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { getDesignCanvas, openDesign, openStudio, getStudioRegion } from './studio.ts'
import { clickButton, clickWithMovement } from './user.ts'

test.use({ viewport: { width: 1400, height: 900 } })

/** Returns the screen coordinates of a point of the design, given as fractions from 0 to 1. */
async function getScreenPosition(page: Page, x: number, y: number): Promise<[number, number]> {
  // The box is measured anew on each call, as zoom and layout may change in between. Fractions
  // outside 0 to 1 work, too: with a box at x = 300 that is 800 px wide, -0.03 gives 276, which is
  // left of the page.
  const box = (await getDesignCanvas(page).boundingBox())!
  return [box.x + box.width * x, box.y + box.height * y]
}

/**
 * Ends with the mouse button still pressed: the caller has to call `page.mouse.up()`, or later
 * moves go on dragging.
 */
async function dragOnCanvas(page: Page, from: [number, number], to: [number, number]) {
  await page.mouse.move(...(await getScreenPosition(page, ...from)))
  await page.mouse.down()
  await page.mouse.move(...(await getScreenPosition(page, ...to)), { steps: 5 })
}

test('dragging the objects of a design changes only their position, and Escape cancels the drag', async ({
  page,
}) => {
  await openDesign(page, 'Every page full')
  await getDesignCanvas(page).focus()
  await page.keyboard.press('Control+a')
  const objects = getDesignCanvas(page).locator('[data-object]')
  await expect(objects).toHaveCount(80)
  const getPosition = () => objects.first().getAttribute('transform')
  const before = await getPosition()
  await getDesignCanvas(page).evaluate((svg) => {
    // The set lives on `window` because the test reads it in a later `evaluate` call. It keeps
    // each kind of change once, however many objects and moves the drag involves.
    const changes = new Set<string>()
    Object.assign(window, { changes })
    new MutationObserver((records) => {
      for (const { target, type, attributeName } of records)
        if ((target as Element).closest('[data-object]')) changes.add(`${type} ${attributeName}`)
    }).observe(svg, { subtree: true, childList: true, attributes: true, characterData: true })
  })
  // Both pointer positions come from this one measurement, since the object itself moves during
  // the drag.
  const middle = await objects.first().boundingBox()
  await page.mouse.move(middle!.x + middle!.width / 2, middle!.y + middle!.height / 2)
  await page.mouse.down()
  await page.mouse.move(middle!.x + 90, middle!.y + 70, { steps: 5 })
  // Without waiting for a first movement, the comparison after Escape could succeed before the
  // drag had any effect.
  await expect.poll(getPosition).not.toBe(before)
  await page.keyboard.press('Escape')
  await expect.poll(getPosition).toBe(before)
  await page.mouse.up()
  // A redraw that replaced nodes or wrote another attribute inside an object would add a second
  // entry. The set is spread into an array because `evaluate` returns only serializable values.
  expect(await page.evaluate(() => [...(Reflect.get(window, 'changes') as Set<string>)])).toEqual([
    'attributes transform',
  ])
  // Moving the pointer slightly while selecting an object must not move the object.
  await clickWithMovement(objects.first())
  await expect(getStudioRegion(page).getByRole('button', { name: 'Undo' })).toBeDisabled()
})

test('a curve can be drawn in a design, edited, undone, copied and pasted', async ({ page }) => {
  await openDesign(page, 'Spring roof check')
  const objects = getDesignCanvas(page).locator('[data-object]')
  const count = await objects.count()
  await clickButton(getStudioRegion(page), 'Pen')
  await clickButton(getStudioRegion(page), 'Close shape')
  await page.mouse.click(...(await getScreenPosition(page, 0.2, 0.7)))
  // Dragging while the middle point is placed bends the segments on both sides of it. Three points
  // give two such segments, so the pattern below wants at least two C commands.
  await dragOnCanvas(page, [0.5, 0.8], [0.6, 0.75])
  await page.mouse.up()
  await page.mouse.click(...(await getScreenPosition(page, 0.8, 0.7)))
  await clickButton(getStudioRegion(page), 'Finish path')
  await expect(objects).toHaveCount(count + 1)
  // Locators are resolved at each use, so this one means the new curve only as long as no other
  // object follows it.
  const curve = objects.last().locator('path').last()
  const drawn = await curve.getAttribute('d')
  expect(drawn).toMatch(/^M.*C.*C/)

  await clickButton(getStudioRegion(page), 'Edit points')
  // A point that is dragged by its edge must not jump to the pointer.
  const [x, y] = await getScreenPosition(page, 0.5, 0.8)
  await page.mouse.move(x + 6, y)
  await page.mouse.down()
  await page.mouse.move(x + 40, y)
  await expect(curve).not.toHaveAttribute('d', drawn!)
  // 34 px to the right and 34 px back leave no net movement, so the path must equal `drawn` again.
  // A point that had jumped to the pointer would now lie 6 px off.
  await page.mouse.move(x + 6, y)
  await page.mouse.up()
  await expect(curve).toHaveAttribute('d', drawn!)
  await dragOnCanvas(page, [0.5, 0.8], [0.4, 0.72])
  await page.mouse.up()
  await expect(curve).not.toHaveAttribute('d', drawn!)
  await clickButton(getStudioRegion(page), 'Make corner')
  await expect(curve).toHaveAttribute('d', /^M[^C]*L[^C]*$/)
  await clickButton(getStudioRegion(page), 'Undo')
  await clickButton(getStudioRegion(page), 'Undo')
  await expect(curve).toHaveAttribute('d', drawn!)

  await clickButton(getStudioRegion(page), 'Done editing points')
  await getDesignCanvas(page).focus()
  await page.keyboard.press('Control+c')
  await page.keyboard.press('Control+v')
  await expect(objects).toHaveCount(count + 2)
  await page.keyboard.press('Delete')
  await page.keyboard.press('Control+z')
  await expect(objects).toHaveCount(count + 2)
})

test('the design editor’s keyboard shortcuts work with a Russian keyboard layout', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  await getDesignCanvas(page).focus()
  // A dispatched event can combine a Cyrillic `key` with the physical position in `code`.
  // Shortcuts that compare only `key` with a Latin letter would miss it.
  const pressRussianKey = (key: string, code: string, shiftKey = false) =>
    getDesignCanvas(page).dispatchEvent('keydown', { key, code, shiftKey, ctrlKey: true })
  const objects = getDesignCanvas(page).locator('[data-object]')
  const count = await objects.count()
  await pressRussianKey('ф', 'KeyA')
  await pressRussianKey('в', 'KeyD')
  await expect(objects).toHaveCount(2 * count)
  await pressRussianKey('я', 'KeyZ')
  await expect(objects).toHaveCount(count)
  await pressRussianKey('Я', 'KeyZ', true)
  await expect(objects).toHaveCount(2 * count)
  await pressRussianKey('ы', 'KeyS')
  await expect(
    getStudioRegion(page).getByRole('button', { name: 'Save', exact: true }),
  ).toBeDisabled()
})

test('a guide can be dragged from a ruler onto a design, and removed by dragging it off the page', async ({
  page,
}) => {
  await openDesign(page, 'Spring roof check')
  const guides = getDesignCanvas(page).locator('[data-custom-guide]')
  await page.mouse.move(...(await getScreenPosition(page, -0.03, 0.5)))
  await page.mouse.down()
  await page.mouse.move(...(await getScreenPosition(page, 0.3, 0.5)), { steps: 3 })
  await page.mouse.up()
  await expect(guides).toHaveCount(1)
  const position = getStudioRegion(page).getByRole('textbox', { name: 'Guide 1 position' })
  await getStudioRegion(page).getByRole('tab', { name: 'Canvas' }).click()
  await getStudioRegion(page).getByText('Guides & rulers').click()
  await position.fill('100')
  await expect(guides).toHaveAttribute('d', /^M100 /)
  // The guide now lies at 100 of the page's 816 units, a fraction of about 0.12, and the drag has
  // to start on it. The end at -0.2 is left of the page.
  await dragOnCanvas(page, [100 / 816, 0.95], [-0.2, 0.95])
  await page.mouse.up()
  await expect(guides).toHaveCount(0)
  await getStudioRegion(page).getByRole('tab', { name: 'Arrange' }).click()
  await getStudioRegion(page).getByLabel('Snap to edges & centers').uncheck()
})

test('the preview of a mockup in the list of designs doesn’t run the mockup’s scripts', async ({
  page,
  service,
}) => {
  const mockup = { id: 901, title: 'Roof shop', revision: 2, has_interactive: 1 }
  const broken = { ...mockup, id: 902, title: 'Gutter shop' }
  // The studio may load the list more than once.
  await service.stageResponse('GET /api/creatives/designs', {
    body: { designs: [mockup, broken] },
    times: 9,
  })
  // If the script ran, its endless loop would block the frame before the heading is parsed, and
  // the text expected below would never appear.
  await service.stageResponse('GET /api/creatives/designs/901/thumbnail', {
    body: { html: '<script>while (true);</script><h1>Pick a color</h1>' },
    times: 9,
  })
  await service.stageResponse('GET /api/creatives/designs/902/thumbnail', {
    body: { html: '' },
    times: 9,
  })
  await openStudio(page)
  const shop = getStudioRegion(page).getByRole('img', { name: 'Roof shop mockup preview' })
  await expect(shop.frameLocator('iframe').getByText('Pick a color')).toBeVisible()
  await expect(getStudioRegion(page).getByText('Preview unavailable')).toBeVisible()
})

test.describe('touch screens', () => {
  test.use({ hasTouch: true, isMobile: true })

  test('on tablets and laptops, the canvas of a design is at least 300 px high, and objects can be moved by touch', async ({
    page,
    browserName,
  }) => {
    test.skip(browserName !== 'chromium', 'It needs the Chrome DevTools Protocol.')
    await page.setViewportSize({ width: 1024, height: 768 })
    await openDesign(page, 'Spring roof check')
    for (const [width, height] of [
      [768, 1024],
      [1180, 820],
      [1280, 720],
      [1366, 768],
      [1024, 768],
    ] as const) {
      await page.setViewportSize({ width, height })
      await expect
        .poll(
          async () => (await getDesignCanvas(page).boundingBox())!.height,
          `at ${width} × ${height}`,
        )
        .toBeGreaterThanOrEqual(300)
    }
    const headline = getDesignCanvas(page).locator('[data-object]', {
      hasText: 'Spring roof check',
    })
    const before = (await headline.boundingBox())!
    const finger = await page.context().newCDPSession(page)
    // Each number is one finger, as an offset in px from its starting height. Without numbers, the
    // list of touch points is empty, as the protocol requires for `touchEnd`.
    const touch = (type: string, ...down: number[]) =>
      finger.send('Input.dispatchTouchEvent', {
        type: type as 'touchStart',
        touchPoints: down.map((by) => ({ x: before.x + 40, y: before.y + 10 + by })),
      })
    await touch('touchStart', 0)
    await touch('touchMove', 20)
    await touch('touchMove', 40)
    await touch('touchEnd')
    await expect.poll(async () => (await headline.boundingBox())!.y).toBeGreaterThan(before.y + 20)
  })
})
