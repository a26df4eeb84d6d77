import type { Page } from '@playwright/test'
import { expect, test } from './kit.ts'
import { clickButton } from './user.ts'

const STALE =
  'New information is available. Finish or cancel your edit to refresh; your draft is preserved.'
const FAILED = 'The latest information could not be loaded. Reopen this panel to try again.'

test('a panel shows changes made by colleagues, but not while the user is editing something in it', async ({
  page,
  kit,
}) => {
  await kit.open('workspace')
  await addAppointmentAsColleague(page)
  await expect(getAppointments(page)).toHaveCount(3)

  const draft = page.getByLabel('New appointment')
  await draft.fill('Call Dana')
  await addAppointmentAsColleague(page)
  await expect(page.getByRole('status')).toHaveText(STALE)
  await expect(getAppointments(page)).toHaveCount(3)
  await expect(draft).toHaveValue('Call Dana')

  await draft.clear()
  await expect(getAppointments(page)).toHaveCount(4)
  await expect(page.getByRole('status')).toHaveCount(0)
})

test.describe('during a click', () => {
  test.use({ hasTouch: true })

  for (const by of ['click', 'tap'] as const)
    test(`new data that arrives during a ${by} doesn’t move the button under the pointer`, async ({
      page,
      kit,
    }) => {
      await kit.open('workspace')
      await expect(getAppointments(page)).toHaveCount(2)
      await page.getByLabel('New appointment').fill('Call Dana')
      await page.getByText('A colleague adds one').evaluate((button: HTMLElement) => {
        window.addEventListener('pointerdown', () => button.click(), { once: true })
      })
      await page.getByRole('button', { name: 'Refresh' })[by]()
      await expect(getAppointments(page)).toHaveCount(3)
      await expect(page.getByRole('status')).toHaveText(STALE)
    })

  test('the notice about new data still appears after the user has selected text by dragging', async ({
    page,
    kit,
  }) => {
    await kit.open('workspace')
    const draft = page.getByLabel('New appointment')
    await draft.fill('Call Dana')
    await draft.selectText()
    const { x, y } = (await draft.boundingBox())!
    await page.mouse.move(x + 20, y + 10)
    await page.mouse.down()
    await page.mouse.move(x + 60, y + 100, { steps: 5 })
    await page.mouse.up()
    await page.getByText('A colleague adds one').dispatchEvent('click')
    await expect(page.getByRole('status')).toHaveText(STALE)
  })
})

test('if refreshing a panel fails, a message appears and the old data stays visible', async ({
  page,
  kit,
}) => {
  await kit.open('workspace')
  await page.getByLabel('The service is down').check()
  await addAppointmentAsColleague(page)
  await expect(page.getByRole('status')).toHaveText(FAILED)
  await expect(getAppointments(page)).toHaveCount(2)
  await page.getByLabel('The service is down').uncheck()
  await addAppointmentAsColleague(page)
  await expect(page.getByRole('status')).toHaveCount(0)
  await expect(getAppointments(page)).toHaveCount(4)
})

test('a hidden panel doesn’t load anything, and reloads when it is shown again', async ({
  page,
  kit,
}) => {
  await kit.open('workspace')
  const vans = page.getByRole('list', { name: 'Vans' }).getByRole('listitem')
  const isOpen = page.getByLabel('The panel is open')
  await expect(vans).toHaveCount(2)
  await isOpen.uncheck()
  await clickButton(page, 'A colleague buys a van')
  await clickButton(page, 'A colleague buys a van')
  await expect(vans).toHaveCount(2)
  await isOpen.check()
  await expect(vans).toHaveCount(4)
})

test('the message about a failed refresh disappears when the user reloads the data', async ({
  page,
  kit,
}) => {
  await kit.open('workspace')
  await page.getByLabel('The service is down').check()
  await addAppointmentAsColleague(page)
  await expect(page.getByRole('status')).toHaveText(FAILED)
  await page.getByLabel('The service is down').uncheck()
  await clickButton(page, 'Refresh')
  await expect(getAppointments(page)).toHaveCount(3)
  await expect(page.getByRole('status')).toHaveCount(0)
})

test('refreshing a panel restores the scroll positions of its lists, except for a list that the user is scrolling', async ({
  kit,
}) => {
  await kit.open()
  const scroll = await kit.load<typeof import('../src/kit/context/trackScrollPositions.ts')>(
    'context/trackScrollPositions.ts',
  )
  const places = await scroll.evaluate(async ({ trackScrollPositions }) => {
    const frame = () => new Promise((next) => requestAnimationFrame(() => setTimeout(next)))
    const list = '<ul style="height: 50px; overflow: auto"><li style="height: 500px"></ul>'
    document.body.innerHTML = list + list
    const [one, other] = document.querySelectorAll('ul')
    if (!one || !other) throw new Error('No lists')
    one.scrollTop = 100
    other.scrollTop = 100
    await frame()

    const { restore } = trackScrollPositions(document.body)
    const rows = one.innerHTML
    one.innerHTML = 'Loading'
    const isScrolled = new Promise((next) => other.addEventListener('scroll', next, { once: true }))
    other.scrollTop = 300
    await isScrolled
    one.innerHTML = rows
    restore()
    await frame()
    return [one.scrollTop, other.scrollTop]
  })
  expect(places).toEqual([100, 300])
})

for (const [change, order, stays] of [
  ['rows were added above them', 'x y a b c d e f g h i', 'e'],
  ['rows above them were removed', 'c d e f g h i', 'e'],
  ['one of them was removed', 'x a b c d f g h i', 'd'],
  ['one of them has moved to the top', 'x e a b c d f g h i', 'd'],
  ['a row below them has moved to the top', 'i a b c d e f g h', 'e'],
] as const)
  test(`refreshing a list doesn’t move the rows in view if ${change}`, async ({ kit }) => {
    await kit.open()
    const file = 'context/rememberRowPosition.ts'
    const rows = await kit.load<typeof import('../src/kit/context/rememberRowPosition.ts')>(file)
    const moved = await rows.evaluate(
      async ({ rememberRowPosition }, [next, name]) => {
        const frame = () => new Promise((over) => requestAnimationFrame(() => setTimeout(over)))
        document.body.innerHTML = `<div style="height: 100px; overflow: auto">
          <table><tbody></table><div style="height: 500px"></div></div>`
        const scroller = document.querySelector('div')!
        const table = document.querySelector('table')!
        const rowOf = (id: string) => {
          const body = document.getElementById(id) ?? document.createElement('tbody')
          body.id = id
          body.innerHTML ||= '<tr style="height: 40px"><td>Row</td></tr>'
          return body
        }
        table.replaceChildren(...'abcdefghi'.split('').map(rowOf))
        // Scroll so that “e” is in the middle of the view.
        scroller.scrollTop = table.rows[4]!.offsetTop - 30
        await frame()
        const before = rowOf(name).getBoundingClientRect().top
        const putBack = rememberRowPosition(scroller)
        table.replaceChildren(...next.split(' ').map(rowOf))
        putBack()
        await frame()
        return rowOf(name).getBoundingClientRect().top - before
      },
      [order, stays] as const,
    )
    expect(Math.abs(moved)).toBeLessThanOrEqual(1)
  })

test('the visible row of a nested list keeps its position when rows are added above it, even while its menu is open', async ({
  kit,
}) => {
  await kit.open()
  const file = 'context/rememberRowPosition.ts'
  const rows = await kit.load<typeof import('../src/kit/context/rememberRowPosition.ts')>(file)
  const moved = await rows.evaluate(async ({ rememberRowPosition }) => {
    document.body.innerHTML = `<div style="height: 100px; overflow: auto; overflow-anchor: none">
      <ul><li style="height: 1000px"><ul>${'<li style="height: 40px">Entry</li>'.repeat(20)}</ul></ul></div>`
    const scroller = document.querySelector('div')!
    const inner = document.querySelector('ul ul')!
    const entry = inner.children[11]!
    entry.insertAdjacentHTML('beforeend', '<div popover="manual"><ul><li>Choice</ul></div>')
    const menu = entry.querySelector<HTMLElement>('[popover]')!
    menu.style.cssText = 'inset: 40px auto auto 0; margin: 0'
    menu.showPopover()
    // Scroll so that the entry is in view.
    scroller.scrollTop = 450
    const before = entry.getBoundingClientRect().top
    const putBack = rememberRowPosition(scroller)
    inner.insertAdjacentHTML('afterbegin', '<li style="height: 40px">New</li>')
    putBack()
    return entry.getBoundingClientRect().top - before
  })
  expect(Math.abs(moved)).toBeLessThanOrEqual(1)
})

test('if the user scrolls while a list is loading, the response doesn’t move the rows in view', async ({
  kit,
}) => {
  await kit.open()
  const scroll = await kit.load<typeof import('../src/kit/context/trackScrollPositions.ts')>(
    'context/trackScrollPositions.ts',
  )
  const moved = await scroll.evaluate(async ({ trackScrollPositions }) => {
    const frame = () => new Promise((next) => requestAnimationFrame(() => setTimeout(next)))
    document.body.innerHTML = `<ul style="height: 100px; overflow: auto; overflow-anchor: none">
      ${'<li style="height: 40px">Row</li>'.repeat(20)}</ul>`
    const list = document.querySelector('ul')!
    const row = list.children[6]!
    const { keepRowsInPlace, restore } = trackScrollPositions(document.body)
    list.scrollTop = 200
    await frame()
    const before = row.getBoundingClientRect().top
    keepRowsInPlace()
    list.insertAdjacentHTML('afterbegin', '<li style="height: 40px">New</li>')
    await frame()
    restore()
    await frame()
    return row.getBoundingClientRect().top - before
  })
  expect(Math.abs(moved)).toBeLessThanOrEqual(1)
})

test('a new row doesn’t move the row below it while the pointer is moving over the list', async ({
  kit,
}) => {
  await kit.open()
  const scroll = await kit.load<typeof import('../src/kit/context/trackScrollPositions.ts')>(
    'context/trackScrollPositions.ts',
  )
  /**
   * Inserts a row at index `at` while the pointer is over the last visible row. Returns by how many
   * pixels the visible row has moved.
   */
  const insertRowAndMeasureShift = (isMoving: boolean, at: number) =>
    scroll.evaluate(
      async ({ trackScrollPositions }, [moves, place]) => {
        const frame = () => new Promise((next) => requestAnimationFrame(() => setTimeout(next)))
        document.body.innerHTML = `<ul style="height: 200px; overflow: auto; overflow-anchor: none">
          ${'<li style="height: 40px">Row</li>'.repeat(20)}</ul>`
        const list = document.querySelector('ul')!
        const row = list.children[4]!
        const { keepRowsInPlace, restore } = trackScrollPositions(document.body)
        const clientY = row.getBoundingClientRect().top + 20
        if (moves) row.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, clientY }))
        const before = row.getBoundingClientRect().top
        keepRowsInPlace()
        list.children[place]!.insertAdjacentHTML('beforebegin', '<li style="height: 40px">New</li>')
        await frame()
        restore()
        await frame()
        return Math.round(row.getBoundingClientRect().top - before)
      },
      [isMoving, at] as const,
    )
  expect([
    await insertRowAndMeasureShift(true, 0),
    await insertRowAndMeasureShift(true, 4),
    await insertRowAndMeasureShift(false, 0),
  ]).toEqual([0, 0, 40])
})

test('a panel sends its displayed records to the assistant, and sends later changes only while the page is visible', async ({
  page,
  kit,
}) => {
  await page.addInitScript(() => (window.Quorvin = { user: { id: 7 } }))
  const saved: unknown[] = []
  await page.route('**/api/panel-observations', (route) => {
    saved.push(route.request().postDataJSON())
    return route.fulfill({ json: { id: `o${saved.length}` } })
  })
  await kit.open('workspace')
  await expect.poll(() => saved).toHaveLength(1)
  expect(saved[0]).toMatchObject({ actor_id: 7, panel: 'calendar', thread_id: null })

  await setPageHidden(page, true)
  await addAppointmentAsColleague(page)
  await expect(getAppointments(page)).toHaveCount(3)
  expect(saved).toHaveLength(1)
  await setPageHidden(page, false)
  await expect.poll(() => saved).toHaveLength(2)

  await page.getByText('What the assistant sees').click()
  await expect(page.locator('pre')).toContainText('"observation_id": "o2"')
  await expect(page.locator('pre')).toContainText('Call number 1')
  expect(saved).toHaveLength(2)
})

const getAppointments = (page: Page) =>
  page.getByRole('list', { name: 'Appointments' }).getByRole('listitem')

const addAppointmentAsColleague = (page: Page) => page.getByText('A colleague adds one').click()

const setPageHidden = (page: Page, hidden: boolean) =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'hidden', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden)
