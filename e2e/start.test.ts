import { expect, test } from './app.ts'

test('the app opens at the service address', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveURL(/\/v2\/chat$/)
  await expect(page.locator('#root')).not.toBeEmpty()
})
