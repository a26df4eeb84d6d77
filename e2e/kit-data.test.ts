import { expect, test } from './kit.ts'

test('a list grows, turns its pages and follows the search', async ({ page, kit }) => {
  await kit.open('data')
  const rows = page.getByRole('listitem')
  await page.getByRole('button', { name: 'Show more' }).click()
  await expect(rows).toHaveCount(10)

  // Loading again brings all that is on screen.
  await rows.first().getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('Finished')).toBeVisible()
  await expect(rows).toHaveCount(10)
  await expect(rows.first()).toContainText('Milton Street 2')

  await page.getByRole('button', { name: 'Next page' }).click()
  await expect(rows).toHaveCount(5)
  await expect(rows.first()).toContainText('Station Street 12')

  await page.getByLabel('Search').fill('oak')
  await expect(rows.first()).toContainText('Oak Street 3')
  await page.getByLabel('Search').fill('nothing')
  await page.getByRole('button', { name: 'Clear search and filters' }).click()
  await expect(rows.first()).toContainText('Milton Street 2')
})

test('a draft is found again after a reload, until it is discarded', async ({ page, kit }) => {
  await kit.open('data')
  const letter = page.getByLabel('Letter')
  await letter.fill('Dear Dana')
  await page.reload()
  await expect(letter).toHaveValue('Dear Dana')
  await expect(page.getByText('Your unsaved letter is back.')).toBeVisible()

  page.once('dialog', (dialog) => dialog.dismiss())
  await page.getByRole('button', { name: 'Start again' }).click()
  await expect(letter).toHaveValue('Dear Dana')
  page.once('dialog', (dialog) => dialog.accept())
  await page.getByRole('button', { name: 'Start again' }).click()
  await expect(letter).toHaveValue('')
  await page.reload()
  await expect(letter).toHaveValue('')
})
