import type { Page } from '@playwright/test'
import { expect, test } from './kit.ts'
import { answerBrowserDialogs } from './user.ts'

test('a list can show more rows, switch between pages and be searched', async ({ page, kit }) => {
  await kit.open('data')
  const rows = page.getByRole('listitem').filter({ hasText: 'Street' })
  await page.getByRole('button', { name: 'Show more' }).click()
  await expect(rows).toHaveCount(10)

  // After an action, the list reloads all rows that were visible, not only the first page.
  await rows.first().getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('Finished')).toBeVisible()
  await expect(rows).toHaveCount(10)
  await expect(rows.first()).toContainText('Milton Street 2')

  await page.getByRole('button', { name: 'Next page' }).click()
  await expect(rows).toHaveCount(5)
  await expect(rows.first()).toContainText('Station Street 12')

  // The search must also find text that was copied from a table and contains a tab.
  await page.getByLabel('Search jobs').fill('oak\tstreet')
  await expect(rows.first()).toContainText('Oak Street 3')
  await page.getByLabel('Search jobs').fill('nothing')
  await page.getByRole('button', { name: 'Clear search and filters' }).click()
  await expect(page.getByLabel('Search jobs')).toHaveValue('')
  await expect(rows.first()).toContainText('Milton Street 2')
})

test('a new search doesn’t wait for more results of the previous search', async ({ page, kit }) => {
  await kit.open('data')
  const rows = page.getByRole('listitem').filter({ hasText: 'Street' })
  const more = page.getByRole('button', { name: 'Show more' })
  await page.getByLabel('Search jobs').fill('slow')
  await page.getByLabel('Search jobs').press('Enter')
  await more.click()
  await expect(more).toHaveAttribute('aria-busy', 'true')
  await page.getByLabel('Search jobs').fill('street')
  await expect(more).not.toHaveAttribute('aria-busy', 'true')
  await more.click()
  await expect(rows).toHaveCount(10)
})

test('a timer counts from “Start work” until “Stop work”', async ({ page, kit }) => {
  await page.clock.install()
  await kit.open('data')
  const time = page.getByRole('status', { name: 'Time worked' })
  await page.getByRole('button', { name: 'Start work' }).click()
  await expect(time).toHaveText('0s')
  await page.clock.runFor(61_000)
  await expect(time).toHaveText('1m 1s')
  await page.getByRole('button', { name: 'Stop work' }).click()
  await expect(time).toHaveText('Not started')
})

test('unsaved text in a field is restored after a reload, unless it was discarded', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const letter = page.getByLabel('Letter')
  await letter.fill('Dear Dana')
  await page.reload()
  await expect(letter).toHaveValue('Dear Dana')
  await expect(page.getByText('Your unsaved letter is back.')).toBeVisible()

  answerBrowserDialogs(page, 'no')
  await page.getByRole('button', { name: 'Start again' }).click()
  await expect(letter).toHaveValue('Dear Dana')
  answerBrowserDialogs(page, 'yes')
  await page.getByRole('button', { name: 'Start again' }).click()
  await expect(letter).toHaveValue('')
  await page.reload()
  await expect(letter).toHaveValue('')
})

test('a record can be added, edited in place and deleted after a confirmation', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const rows = page.getByRole('listitem').filter({ hasText: 'ladder' })
  const getForm = (name: string) => page.getByRole('form', { name })
  await page.getByRole('button', { name: 'New ladder' }).click()
  await expect(getForm('New ladder').getByLabel('Name')).toBeFocused()
  await page.keyboard.type('Roof ladder')
  await getForm('New ladder').getByLabel('Feet').fill('12')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('This name is taken.')
  const name = getForm('New ladder').getByLabel('Name')
  await expect(name).toHaveAccessibleDescription('This name is taken.')
  await name.fill('Step ladder')
  await expect(name).not.toHaveAttribute('aria-invalid')
  await page.keyboard.press('Enter')
  await expect(rows).toHaveCount(3)
  await expect(getForm('New ladder')).toBeHidden()

  await rows.first().hover()
  await page.getByRole('button', { name: 'Edit Long ladder' }).click()
  await getForm('Long ladder').getByLabel('Feet').fill('36')
  await getForm('Long ladder').getByRole('button', { name: 'Save' }).click()
  await expect(rows.first()).toContainText('36 ft')

  // The confirmation stays visible when the pointer leaves the row, and replaces the other buttons.
  await rows.last().hover()
  await page.getByRole('button', { name: 'Delete Step ladder' }).click()
  await expect(page.getByRole('button', { name: 'Edit Step ladder' })).toBeHidden()
  await page.mouse.move(0, 0)
  await expect(rows.last().locator('.qv-row-actions')).toHaveCSS('opacity', '1')
  await rows.last().getByRole('button', { name: 'Delete', exact: true }).click()
  await expect(rows).toHaveCount(2)
})

test('after a row is edited or deleted by keyboard, the focus stays at the same place in the list', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  await page.getByRole('button', { name: 'Edit Long ladder' }).press('Enter')
  await page.getByRole('textbox', { name: 'Name' }).fill('Big ladder')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Edit Big ladder' })).toBeFocused()

  await page.getByRole('button', { name: 'Delete Big ladder' }).press('Enter')
  await page.getByRole('button', { name: 'Delete', exact: true }).press('Enter')
  await expect(page.getByRole('button', { name: 'Edit Roof ladder' })).toBeFocused()
})

test('for a month without expenses, the list says that nothing was spent, and a search without results can be cleared', async ({
  page,
  kit,
}) => {
  await kit.open('usual-panel')
  await expect(page.getByText('$1,384.20 spent')).toBeVisible()
  await page.getByRole('button', { name: 'Previous month' }).click()
  await expect(page.getByText('Nothing spent in')).toBeVisible()
  await expect(page.getByText('$0.00 spent')).toBeVisible()
  await page.getByRole('tab', { name: 'Not paid (0)' }).click()
  await page.getByRole('button', { name: 'Current' }).click()
  await page.getByLabel('Search expenses').fill('shingles')
  await page.getByRole('button', { name: 'Clear search and filters' }).click()
  await expect(page.getByRole('listitem').filter({ hasText: 'shingles' })).toBeVisible()
})

async function causeShowMoreError(page: Page) {
  const rows = page.getByRole('listitem').filter({ hasText: 'Street' })
  await expect(rows).toHaveCount(5)
  await page.getByLabel('No connection').check()
  await page.getByRole('button', { name: 'Show more' }).click()
  await expect(page.getByRole('alert')).toContainText('could not be loaded')
  return rows
}

test('if “Show more” has failed, its error disappears once the list loads successfully', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const rows = await causeShowMoreError(page)
  await expect(rows).toHaveCount(5)
  await page.getByLabel('No connection').uncheck()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByRole('alert')).toBeHidden()
})

test('if “Show more” has failed, its error disappears with the next search', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const rows = await causeShowMoreError(page)
  await page.getByLabel('No connection').uncheck()
  await page.getByLabel('Search jobs').fill('oak')
  await expect(rows.first()).toContainText('Oak Street 3')
  await expect(page.getByRole('alert')).toBeHidden()
})

test('an unsaved change to one record never appears on another record', async ({ page, kit }) => {
  await kit.open('data')
  const bigVan = page.getByLabel('Big van is washed')
  const smallVan = page.getByLabel('Small van is washed')
  await bigVan.check()
  await page.getByLabel('Van', { exact: true }).selectOption('Small van')
  await expect(smallVan).not.toBeChecked()
  await page.getByLabel('Van', { exact: true }).selectOption('Big van')
  await expect(bigVan).toBeChecked()
  await page.getByLabel('Van', { exact: true }).selectOption('Small van')
  await page.getByRole('button', { name: 'Finish saving' }).click()
  await expect(smallVan).not.toBeChecked()
  await page.getByLabel('Van', { exact: true }).selectOption('Big van')
  await expect(bigVan).toBeChecked()
})

test('if an edited field was changed back to its saved value, it shows a colleague’s later change', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const height = page.getByLabel('Height')
  const changeHeightAsColleague = () =>
    page.getByRole('button', { name: 'A colleague measures it' }).click()
  await height.fill('30 ft')
  await height.fill('24 ft')
  await changeHeightAsColleague()
  await expect(height).toHaveValue('28 ft')
  await height.fill('30 ft')
  await changeHeightAsColleague()
  await expect(height).toHaveValue('30 ft')
})

for (const [when, steps] of [
  ['before the save reaches the service', ['A colleague changes the driver', 'The save arrives']],
  ['before the response arrives', ['The save arrives', 'A colleague changes the driver']],
] as const)
  test(`a saved field keeps its new value if a colleague changes the same record ${when}`, async ({
    page,
    kit,
  }) => {
    await kit.open('data')
    const place = page.getByLabel('Place')
    const save = page.getByRole('button', { name: 'Save trailer' })
    // During the second save, a reload still returns the place from the first save, which must not
    // replace the new one.
    for (const name of ['Harbor Street', 'Oak Lane']) {
      await place.fill(name)
      await save.click()
      for (const step of [...steps, 'The answer arrives'])
        await page.getByRole('button', { name: step }).click()
      await expect(save).toBeDisabled()
      await expect(save).not.toHaveAttribute('aria-busy', 'true')
      await expect(page.getByLabel('Driver')).toHaveValue('Leila')
      await expect(place).toHaveValue(name)
    }
  })

test('a list loads more rows while the user scrolls, but after an error only if the user clicks “Try again”', async ({
  page,
  kit,
}) => {
  await kit.open('data')
  const receipts = page.getByRole('region', { name: 'Receipts' })
  const rows = receipts.getByRole('listitem')
  await receipts.scrollIntoViewIfNeeded()
  // The list loads one page more than fits on the screen, and then stops.
  await expect(rows).toHaveCount(20)
  await rows.last().scrollIntoViewIfNeeded()
  await expect(rows).toHaveCount(30)

  await page.getByLabel('More receipts fail').check()
  await rows.last().scrollIntoViewIfNeeded()
  await expect(receipts.getByText('More could not be loaded.')).toBeVisible()
  await expect(receipts.getByRole('alert')).toContainText('The receipts could not be loaded.')
  await page.getByLabel('More receipts fail').uncheck()
  await expect(rows).toHaveCount(30)
  await receipts.getByRole('button', { name: 'Try again' }).last().click()
  await expect(rows).toHaveCount(40)
  await expect(receipts.getByRole('alert')).toBeHidden()
})

test('the phone app is notified exactly once when the user returns from a sign-in page in the browser', async ({
  page,
  kit,
}) => {
  await page.addInitScript(() => {
    const openWebsite = async () => {
      if (document.title === 'broken') throw new Error('The browser did not open.')
    }
    Object.assign(window, { QuorvinMobile: { native: true, openWebsite } })
  })
  await kit.open('data')
  const simulateResume = () =>
    page.evaluate(() => window.dispatchEvent(new CustomEvent('quorvin:mobile-resumed')))
  const connect = page.getByRole('button', { name: 'Connect the bank' })
  const back = page.getByText('Back from the bank')
  await simulateResume()
  await connect.click()
  await expect(back).toBeHidden()
  await simulateResume()
  await simulateResume()
  await expect(back).toHaveText('Back from the bank (1)')

  await page.evaluate(() => (document.title = 'broken'))
  await connect.click()
  await expect(page.getByRole('alert')).toHaveText('The browser did not open.')
  await simulateResume()
  await expect(back).toHaveText('Back from the bank (1)')
})

test('a panel switches to the new month at midnight, unless the user has selected another month', async ({
  page,
  kit,
}) => {
  const DAY = 86_400_000
  const getMonthLabel = (name: string) => page.getByText(name, { exact: true })
  await page.clock.install({ time: new Date(2026, 11, 31, 23, 58) })
  await kit.open('usual-panel')
  await expect(getMonthLabel('December 2026')).toBeVisible()
  await page.clock.runFor('03:00')
  await expect(getMonthLabel('January 2027')).toBeVisible()
  await page.getByRole('button', { name: 'Previous month' }).click()
  await page.clock.fastForward(35 * DAY)
  await expect(getMonthLabel('December 2026')).toBeVisible()
  await page.getByRole('button', { name: 'Current' }).click()
  await expect(getMonthLabel('February 2027')).toBeVisible()
  await page.clock.fastForward(28 * DAY)
  await expect(getMonthLabel('March 2027')).toBeVisible()
})

test('the default date of a form changes at midnight, unless the user has already typed something', async ({
  page,
  kit,
}) => {
  await page.clock.install({ time: new Date(2026, 11, 31, 23, 58) })
  await kit.open('usual-panel')
  await page.getByRole('button', { name: 'New expense' }).click()
  const form = page.getByRole('dialog', { name: 'New expense' })
  const day = form.getByLabel('Day')
  const reason = form.getByLabel('What for')
  await expect(day).toHaveValue('2026-12-31')
  await page.clock.runFor('03:00')
  await expect(day).toHaveValue('2027-01-01')

  // The computer was asleep, so no timers have run.
  await page.clock.setSystemTime(new Date(2027, 0, 2, 8))
  await page.evaluate(() => dispatchEvent(new CustomEvent('quorvin:user-returned')))
  await expect(day).toHaveValue('2027-01-02')

  await reason.fill('Shingles')
  await page.clock.runFor('24:00:00')
  await expect(day).toHaveValue('2027-01-02')
  await reason.fill('')
  await expect(day).toHaveValue('2027-01-03')

  await day.fill('2026-12-12')
  await page.clock.runFor('24:00:00')
  await expect(day).toHaveValue('2026-12-12')
  await page.keyboard.press('Escape')
})
