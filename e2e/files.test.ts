import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'

const rows = (page: Page) => page.locator('.qv-file')
const row = (page: Page, name: string) => rows(page).filter({ hasText: name })
const titles = (page: Page) => page.locator('.qv-file .qv-row-title')
const LIST = 'GET /api/files'

async function openFiles(page: Page) {
  await page.goto('/?openMyFiles=1')
  await expect(titles(page).first()).toHaveText('harbor-street.svg')
}

test('files are searched, sorted and paged, with one request for each question', async ({
  page,
  service,
}) => {
  await openFiles(page)
  await page.getByRole('button', { name: 'Next page' }).click()
  await expect(titles(page).last()).toHaveText('business-licence.pdf')
  const search = page.getByRole('searchbox', { name: 'Search files' })
  await search.pressSequentially('price', { delay: 20 })
  await expect(titles(page)).toHaveText(['Winter price list'])
  await expect(page.getByRole('navigation', { name: 'File pages' })).toBeHidden()
  const asked = (await service.log(LIST)).map(({ query }) => query)
  expect(asked).toEqual([
    { sort: 'recent', page: '1', origin: 'uploads', library_view: 'active' },
    { sort: 'recent', page: '2', origin: 'uploads', library_view: 'active' },
    { sort: 'recent', page: '1', origin: 'uploads', library_view: 'active', search: 'price' },
  ])

  await page.getByRole('combobox', { name: 'File type' }).selectOption('Images')
  await expect(page.getByText('No files match these filters.')).toBeVisible()
  await page.getByRole('button', { name: 'Clear filters' }).click()
  await expect(search).toHaveValue('')
  await page.getByRole('combobox', { name: 'Sort files' }).selectOption('A → Z')
  await expect(titles(page).first()).toHaveText('business-licence.pdf')
})

test('a page that has vanished leads to the last one; a failure offers to try again', async ({
  page,
  service,
}) => {
  await openFiles(page)
  await service.stage(LIST, { body: { files: [], pages: 1 } })
  await page.getByRole('spinbutton', { name: 'Page number' }).fill('99')
  await page.keyboard.press('Enter')
  await expect(titles(page).first()).toHaveText('harbor-street.svg')
  expect((await service.log(LIST)).map(({ query }) => query['page'])).toEqual(['1', '2', '1'])

  await service.stage(LIST, { status: 503 })
  await page.getByRole('button', { name: 'Refresh files' }).click()
  await expect(page.getByRole('alert')).toHaveText(/HTTP 503/)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(titles(page).first()).toHaveText('harbor-street.svg')
})

test('what was made from a file is one step away, and the way back too', async ({
  page,
  service,
}) => {
  await openFiles(page)
  await page.getByRole('combobox', { name: 'File type' }).selectOption('Spreadsheets')
  await row(page, 'Winter price list').getByRole('button', { name: 'Related outputs (1)' }).click()
  await page.getByRole('button', { name: 'Material order for Harbor Street' }).click()
  await expect(titles(page).first()).toHaveText('Material order for Harbor Street')
  await expect(page.getByRole('tab', { name: 'Outputs (8)' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(page.getByText('Generated together · 3 files')).toBeVisible()
  expect((await service.log(LIST)).at(-1)?.query).toMatchObject({
    library_view: 'all',
    focus_file_id: expect.stringMatching(/^\d+$/),
  })

  // Another order drops the file that was asked for, in the same request.
  await page.getByRole('combobox', { name: 'Sort files' }).selectOption('Z → A')
  await expect(titles(page).last()).toHaveText(/^Video · Yesterday/)
  expect((await service.log(LIST)).at(-1)?.query).not.toHaveProperty('focus_file_id')
})

test('a stored file is attached to a message, after a look at it', async ({ page }) => {
  await page.goto('/')
  const plus = page.getByRole('button', { name: 'Add or do something' })
  const open = async () => {
    await plus.click()
    await page.getByRole('menuitem', { name: 'Add Files or Photos' }).click()
    await page.getByRole('menuitem', { name: 'Quorvin Files' }).click()
  }
  await open()
  const dialog = page.getByRole('dialog', { name: 'Attach from Quorvin Files' })
  const search = page.getByRole('searchbox', { name: 'Search files' })
  await search.fill('invoice')
  await expect(dialog.getByRole('button', { name: 'Attach invoice_8841.zip' })).toBeDisabled()
  await search.fill('crew')
  await dialog.getByRole('button', { name: 'Open preview of crew-plan.csv' }).click()
  await expect(page.getByText('Monday,Oak Lane')).toBeVisible()
  // Each Escape closes one layer.
  await page.keyboard.press('Escape')
  await expect(page.getByText('Monday,Oak Lane')).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await expect(plus).toBeFocused()

  await open()
  await dialog.getByRole('button', { name: 'Attach Material order for Harbor Street' }).click()
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(
    /^\[Attached: Material order for Harbor Street\] #FILE_ID:\d+#$/,
  )
})
