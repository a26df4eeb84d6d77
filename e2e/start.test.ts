import { expect, test } from './app.ts'

test('the app opens at the service address', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveURL(/\/v2\/chat$/)
  await expect(page.locator('#root')).not.toBeEmpty()
})

test.describe('in Safari on an iPhone', () => {
  const safari = 'Version/18.0 Mobile/15E148 Safari/604.1'
  const system = 'iPhone; CPU iPhone OS 18_0 like Mac OS X'
  test.use({ userAgent: `Mozilla/5.0 (${system}) AppleWebKit/605.1.15 ${safari}` })

  test('the way onto the home screen is shown once', async ({ page }) => {
    const prompt = page.getByRole('complementary', { name: 'Install Quorvin' })
    await page.clock.install()
    for (const visit of ['first', 'second']) {
      await page.goto('/')
      await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible()
      await page.clock.runFor(6000)
      await expect(prompt).toHaveCount(visit === 'first' ? 1 : 0)
      if (visit === 'first') await prompt.getByRole('button', { name: 'Close' }).click()
    }
  })
})
