import { expect, test } from './kit.ts'
import { press } from './user.ts'

test.use({ translation: '~' })

test('the page goes on while the browser translates it', async ({ page, kit }) => {
  await page.clock.install()
  await kit.open('data')
  const count = page.getByText('times')
  for (let round = 0; round < 4; round++) {
    await expect(count).toHaveText(/^~Asked ~\d+~ times$/)
    const before = await count.innerText()
    await page.clock.runFor(1000)
    await expect(count).not.toHaveText(before)
  }

  await press(page, /New ladder/)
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
  await press(ladder, 'Delete Extension ladder')
  await press(ladder, /^~Delete/)
  await expect(ladder).toHaveCount(0)

  await kit.open('layers')
  for (const round of ['first', 'second']) {
    await press(page, /Share project/)
    const dialog = page.getByRole('dialog')
    await expect(dialog, round).toContainText('~Harbor Street~ is shared with')
    await press(dialog, /Stop sharing/)
    await expect(dialog, round).toBeHidden()
  }
})
