import { expect, test } from './app.ts'

test('the page takes its colours and corners from the account', async ({ page, service }) => {
  await service.theme('light_clean', 'pill')
  await page.goto('/')
  await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(255, 255, 255)')
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'light')
  await expect(page.getByRole('button').first()).toHaveCSS('border-radius', '9999px')
})
