import { expect, test } from './app.ts'
import { press } from './user.ts'

test('a site is found with its numbers, and its month with what is planned', async ({
  page,
  service,
}) => {
  await service.stage('GET /api/blog-manager/sites/list', { status: 500, body: {} })
  await page.goto('/?openWebsiteManager=1')
  await expect(page.getByText('Failed to load WordPress sites')).toBeVisible()
  await expect(page.getByText('No WordPress sites are connected yet.')).toBeHidden()
  await press(page, 'Try again')
  const roofing = page.getByRole('listitem').filter({ hasText: 'Brightwater Roofing' }).first()
  await expect(roofing).toContainText(/Review\s*1/)

  await press(page, 'Brightwater Roofing')
  await press(page, 'Manage Posts')
  const failed = page.getByText('Storm season: a checklist for your roof')
  await expect(failed).toBeVisible()
  await service.stage('GET /admin/blog-manager/calendar', { status: 500, body: {} })
  await press(page, 'Next month')
  await expect(page.getByText('The month could not be read.')).toBeVisible()
  await expect(failed).toBeHidden()
  await press(page, 'Try again')
  await press(page, 'Previous month')
  await expect(failed).toBeVisible()
  await press(page, 'Back to site dashboard')
  await press(page, 'Back to WordPress sites')
  await expect(roofing).toBeVisible()
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  test('strange records leave the rest of the list standing, and a month is a list', async ({
    page,
    service,
  }) => {
    const sites = [
      null,
      { id: null, site_name: 'Nobody’s' },
      { id: 5, site_name: null, site_url: 'javascript:alert(1)', scheduled_count: null },
      { id: 6, site_name: 'Gutters', site_url: null },
    ]
    await service.stage('GET /api/blog-manager/sites/list', { body: { sites }, times: 5 })
    const posts = [
      { id: 1, topic: null, generated_title: null, scheduled_date: null, status: null },
      { id: 2, topic: 'Flat roofs', scheduled_date: `${new Date().toISOString().slice(0, 8)}15` },
    ]
    await service.stage('GET /admin/blog-manager/calendar', { body: { posts }, times: 5 })
    await page.goto('/?openWebsiteManager=1')
    await expect(page.getByRole('list', { name: 'WordPress Sites' }).locator('h3')).toHaveCount(2)
    await expect(page.getByRole('link', { name: /alert/ })).toBeHidden()
    await press(page, 'Gutters')
    await press(page, 'Manage Posts')
    const month = page.getByRole('group', { name: 'Scheduled posts by day' })
    await expect(month.getByRole('listitem')).toHaveCount(1)
  })
})
