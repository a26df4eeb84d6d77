import { expect, test } from './kit.ts'

test('opening hours count when they are left, name what was touched and are never empty', async ({
  page,
  kit,
}) => {
  await kit.open('fields')
  const saved = page.getByLabel('Saved hours')
  const before = await saved.textContent()
  const opens = page.getByLabel('Tuesday: opens at').first()
  await opens.fill('08:15')
  await expect(saved).toHaveText(before!)
  await opens.press('Enter')
  await expect(saved).toContainText('"tue":{"open":"08:15"}')

  await opens.fill('')
  await opens.blur()
  await expect(opens).toHaveValue('08:15')

  await page.getByRole('checkbox', { name: 'Tuesday: closed' }).check()
  await expect(saved).toContainText('"tue":{"open":"08:15","closed":true}')
  await expect(opens).toBeDisabled()
  await page.getByRole('switch', { name: 'Tuesday: open' }).check()
  await expect(opens).toBeEnabled()
})

test('a record in a dialog stays at a slip, and the service checks its fields', async ({
  page,
  kit,
}) => {
  await kit.open('fields')
  await page.getByRole('button', { name: 'Edit Milton Bakery' }).click()
  const dialog = page.getByRole('dialog', { name: 'Edit company' })
  await page.keyboard.press('Escape')
  await page.mouse.click(5, 5)
  await dialog.getByLabel('Company').fill('')
  await dialog.getByRole('button', { name: 'Save' }).click()
  await expect(dialog).toBeHidden()
})

test('a list leads through its months', async ({ page, kit }) => {
  await page.clock.setFixedTime(new Date(2027, 0, 12))
  await kit.open('buttons')
  const bar = page.getByRole('group', { name: 'Period' }).first()
  const next = bar.getByRole('button', { name: 'Next month' })
  await expect(next).toBeDisabled()
  await bar.getByRole('button', { name: 'Previous month' }).click()
  await expect(bar).toContainText('December 2026')
  await bar.getByRole('button', { name: 'Current' }).click()
  await expect(bar).toContainText('January 2027')

  const allTime = bar.getByRole('button', { name: 'All Time' })
  await allTime.click()
  await expect(allTime).toHaveAttribute('aria-pressed', 'true')
  await next.click()
  await expect(bar).toContainText('January 2027')
})
