import type { Locator } from '@playwright/test'
import type { LogEntry } from '../service/world/control.ts'
import { expect, test } from './kit.ts'
import { clickButton } from './user.ts'

test.use({ translation: '~', viewport: { width: 1400, height: 900 } })

test('the app keeps working while the browser translates the page', async ({ page, kit }) => {
  await page.clock.install()
  await kit.open('data')
  const count = page.getByText('times')
  for (let round = 0; round < 4; round++) {
    await expect(count).toHaveText(/^~Asked ~\d+~ times$/)
    const before = await count.innerText()
    await page.clock.runFor(1000)
    await expect(count).not.toHaveText(before)
  }

  await clickButton(page, /New ladder/)
  const form = page.getByRole('form', { name: 'New ladder' })
  const save = form.getByRole('button', { name: 'Save' })
  await form.getByLabel('Feet').fill('40')
  for (const name of ['Long ladder', 'Roof ladder']) {
    await form.getByLabel('Name').fill(name)
    await save.click()
    await expect(form.getByRole('alert')).toHaveText('~This name is taken.')
    await expect(save).toHaveText('~Save')
  }
  await form.getByLabel('Name').fill('Extension ladder')
  await save.click()
  const ladder = page.getByRole('listitem').filter({ hasText: 'Extension ladder' })
  await expect(ladder).toContainText('~40 ft')
  await clickButton(ladder, 'Delete Extension ladder')
  await clickButton(ladder, /^~Delete/)
  await expect(ladder).toHaveCount(0)

  await kit.open('layers')
  await expect(page.getByRole('button', { name: 'About Harbor Street' })).toHaveText(
    '~About Harbor Street',
  )
  for (const round of ['first', 'second']) {
    await clickButton(page, /Share project/)
    const dialog = page.getByRole('dialog')
    await expect(dialog, round).toContainText('~Harbor Street~ is shared with')
    await clickButton(dialog, /Stop sharing/)
    await expect(dialog, round).toBeHidden()
  }
})

test('text that is typed while the browser translates the page is saved without translated parts', async ({
  page,
  service,
}) => {
  const { company_id } = await service.request<{ company_id: number }>('GET /api/my-company')
  await page.goto(`/?editCompany=${company_id}`)
  await page.getByRole('combobox', { name: 'Company section' }).selectOption('~Contracts/Docs')
  await clickButton(page, /Milton Bakery roof check/)
  const sheet = page.getByRole('region', { name: 'Page' })
  await expect(sheet).toContainText('~')
  await typeAtEnd(sheet.getByRole('textbox', { name: 'Recipient name' }), ' & Sons')
  await clickButton(page, /Save changes/)
  await expect(page.getByText('unsaved')).toBeHidden()

  await page.goto('/?openWebsiteManager=1')
  await clickButton(page, /Open Quorvin Sites/)
  await clickButton(page, /Manage site/)
  await page.getByRole('combobox', { name: 'Site section' }).selectOption('~Pages')
  await clickButton(page, 'Edit Home')
  await page.getByText('1. Storm damage?').click()
  await expect(page.getByText('2. Three steps')).toHaveText(/^~/)
  await typeAtEnd(page.getByRole('textbox', { name: 'Content' }), ' Call now.')
  await clickButton(page, /Save changes/)
  await expect(page.getByText('Saved and verified on your site.')).toBeVisible()

  const log = (await (await page.request.get('/local/log')).json()) as LogEntry[]
  const saved = log.filter(({ path }) => /generated-documents|workspace\/change/.test(path))
  const written = JSON.stringify(saved.map(({ body }) => body))
  expect(written).toContain(' & Sons')
  expect(written).toContain(' Call now.')
  expect(written).not.toContain('~')
})

test.describe('Firefox', () => {
  test.use({ translation: null })

  test('in Firefox, a number in a translated sentence is still updated, although the browser has merged its text nodes', async ({
    page,
    kit,
  }) => {
    await page.clock.install()
    await kit.open('data')
    const count = page.getByText('times')
    await expect(count).toHaveText(/^Asked \d+ times$/)
    await count.evaluate((element) => {
      const first = element.firstChild!
      const sentence = `~${element.textContent}`
      while (element.firstChild) element.firstChild.remove()
      first.nodeValue = sentence
      element.append(first)
    })
    const before = (await count.innerText()).slice(1)
    await page.clock.runFor(1000)
    await expect(count).toHaveText(/^Asked \d+ times$/)
    await expect(count).not.toHaveText(before)
  })
})

async function typeAtEnd(field: Locator, words: string) {
  await field.click()
  await field.press('Control+End')
  await field.pressSequentially(words)
}
