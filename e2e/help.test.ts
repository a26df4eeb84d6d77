import { expect, test } from './app.ts'
import { openToolFromMenu, clickButton } from './user.ts'

test('a video tutorial can be searched and played', async ({ page }) => {
  await page.goto('/')
  await openToolFromMenu(page, 'HELP TOOLS', 'Video Tutorials')
  const panel = page.getByRole('region', { name: 'Video Tutorials' })
  await expect(panel.getByRole('button', { name: /^Watch / })).toHaveCount(54)
  await panel.getByRole('searchbox', { name: 'Search tutorials' }).fill('scan your receipts')
  await expect(panel.locator('.qv-toasts')).toHaveText('1 found.')
  await clickButton(panel, 'Watch Expense Tracker: scan your receipts, 6:30')
  const player = page.getByRole('dialog', { name: /scan your receipts/ })
  await expect(player.locator('iframe')).toHaveAttribute('src', /^\/embed\/.+\?autoplay=1&rel=0$/)
  await expect(player.frameLocator('iframe').locator('video')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(player).toBeHidden()
  await expect(panel.getByRole('button', { name: /^Watch / })).toHaveCount(1)
})

test('“Learn about models” in the model menu opens only the tutorial about models', async ({
  page,
}) => {
  await page.goto('/')
  await clickButton(page, 'Open tools and settings')
  const section = page.getByRole('button', { name: 'MODELS', exact: true })
  if ((await section.getAttribute('aria-expanded')) !== 'true') await section.click()
  await page.getByRole('button', { name: /^Choose AI model: / }).click()
  await page.getByText('Learn about models').click()
  const panel = page.getByRole('region', { name: 'Video Tutorials' })
  await expect(panel.getByRole('button', { name: /^Watch / })).toHaveCount(1)
  await expect(panel.getByRole('combobox', { name: 'Video category' })).toHaveValue('all')
})

test('clicking a question in the FAQ expands its answer, which links to the help guide', async ({
  page,
}) => {
  await page.goto('/?openFaq=1')
  const panel = page.getByRole('region', { name: 'Frequently Asked Questions' })
  await clickButton(panel, 'How should I phrase a request?')
  await expect(panel.getByText('Say who it’s for.')).toBeVisible()
  await panel.getByRole('searchbox').fill('answers so generic')
  await expect(panel.getByText('1 result found')).toBeVisible()
  await expect(panel.getByText('Say who it’s for.')).toBeHidden()
  await clickButton(panel, 'Help Guide')

  const guide = page.getByRole('region', { name: 'Help Guide' })
  await guide.getByRole('tab', { name: 'Create & Code' }).click()
  await clickButton(guide, 'File Uploads')
  await expect(guide.getByText(/^Documents: \.pdf/)).toBeInViewport()
})

test.describe('phone layout of the privacy policy', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })

  test('on a phone, the info button of the privacy policy shows its date, and the sections of the policy can be collapsed', async ({
    page,
  }) => {
    await page.goto('/?openPrivacy=1')
    const panel = page.getByRole('region', { name: 'Privacy Policy' })
    await clickButton(panel, 'Panel information')
    await expect(page.getByText('Effective Date: January 01, 2026')).toBeVisible()
    await page.keyboard.press('Escape')
    await panel.getByText('7. Your Rights and Choices').click()
    await expect(panel.getByRole('link', { name: 'privacy@quorvin.example' })).toHaveCount(3)
  })
})
