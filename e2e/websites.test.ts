import { expect, test } from './app.ts'
import { allowClipboard, clickButton, typeExtraTextIntoField } from './user.ts'

test('a WordPress site shows its number of posts, and a calendar of the scheduled ones', async ({
  page,
  service,
}) => {
  await service.stageResponse('GET /api/blog-manager/sites/list', { status: 500, body: {} })
  await page.goto('/?openBlogManager=1')
  await expect(page.getByText('Failed to load WordPress sites')).toBeVisible()
  await expect(page.getByText('No WordPress sites are connected yet.')).toBeHidden()
  await clickButton(page, 'Try again')
  const roofing = page.getByRole('listitem').filter({ hasText: 'Brightwater Roofing' }).first()
  await expect(roofing).toContainText(/Review\s*1/)

  await clickButton(page, 'Brightwater Roofing')
  await clickButton(page, 'Manage Posts')
  await page.getByRole('tab', { name: 'Calendar' }).click()
  const failed = page.getByText('Storm season: a checklist for your roof')
  await expect(failed).toBeVisible()
  await service.stageResponse('GET /admin/blog-manager/calendar', { status: 500, body: {} })
  await clickButton(page, 'Next month')
  await expect(page.getByText('The posts for this month could not be loaded.')).toBeVisible()
  await expect(failed).toBeHidden()
  await clickButton(page, 'Try again')
  await clickButton(page, 'Previous month')
  await expect(failed).toBeVisible()
  await clickButton(page, 'Back to site dashboard')
  await clickButton(page, 'Back to WordPress sites')
  await expect(roofing).toBeVisible()
})

test('WordPress sites and posts also work if the service sends their IDs as strings', async ({
  page,
  service,
}) => {
  const sites = [{ id: 'a1', site_name: 'Harbor Sheds' }]
  await service.stageResponse('GET /api/blog-manager/sites/list', { body: { sites }, times: 9 })
  const posts = [{ id: '007', topic: 'A shed for every garden', status: 'pending' }]
  await service.stageResponse('GET /admin/blog-manager/sites/a1', { body: { posts }, times: 9 })
  const generate = 'POST /admin/blog-manager/posts/007/generate'
  await service.stageResponse(generate, { body: {} })
  await page.goto('/?openBlogManager=1')
  await clickButton(page, 'Harbor Sheds')
  await clickButton(page, 'Manage Posts')
  await page.getByRole('listitem').filter({ hasText: 'A shed for every garden' }).hover()
  await clickButton(page, 'Generate content')
  await expect.poll(() => service.getRequests(generate)).toHaveLength(1)
})

test('clicking anywhere on the card of a website type opens it', async ({ page }) => {
  await page.goto('/?openWebsiteManager=1')
  const card = page.getByRole('listitem').filter({ hasText: 'Quorvin powered sites' })
  const words = await card.getByText('Open Quorvin Sites').boundingBox()
  await page.mouse.click(words!.x + words!.width / 2, words!.y + words!.height / 2)
  await expect(page.getByRole('button', { name: 'Manage site' })).toBeVisible()
})

test.describe('phone layout of WordPress sites', () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  test('on a phone, incomplete data doesn’t break the list of WordPress sites or the calendar of their posts', async ({
    page,
    service,
  }) => {
    const sites = [
      null,
      { id: null, site_name: 'Nobody’s' },
      { id: 5, site_name: null, site_url: 'javascript:alert(1)', scheduled_count: null },
      { id: 6, site_name: 'Gutters', site_url: null },
    ]
    await service.stageResponse('GET /api/blog-manager/sites/list', { body: { sites }, times: 5 })
    const posts = [
      { id: 1, topic: null, generated_title: null, scheduled_date: null, status: null },
      { id: 2, topic: 'Flat roofs', scheduled_date: `${new Date().toISOString().slice(0, 8)}15` },
    ]
    await service.stageResponse('GET /admin/blog-manager/calendar', { body: { posts }, times: 5 })
    await page.goto('/?openBlogManager=1')
    await expect(page.getByRole('list', { name: 'WordPress Sites' }).locator('h3')).toHaveCount(2)
    await expect(page.getByRole('link', { name: /alert/ })).toBeHidden()
    await clickButton(page, 'Gutters')
    await clickButton(page, 'Manage Posts')
    await page.getByRole('tab', { name: 'Calendar' }).click()
    const month = page.getByRole('group', { name: 'Scheduled posts by day' })
    await expect(month.getByRole('listitem')).toHaveCount(1)
  })
})

test('older posts of a WordPress site can be read and copied, and a disconnected site disappears from the list', async ({
  page,
  context,
  service,
}) => {
  await allowClipboard(context)
  await page.goto('/?openBlogManager=1')
  await clickButton(page, 'Harbor Gutters')
  await clickButton(page, 'Manage Posts')
  // Wait for the scheduled posts first, because their request has the same path as the next one.
  await expect(page.getByText('No scheduled posts')).toBeVisible()
  await page.getByText('Older WordPress posts').click()
  await service.stageResponse('GET /admin/blog-manager/sites/*', { body: { success: false } })
  await clickButton(page, 'Load WordPress posts')
  await expect(page.getByText('Could not read existing WordPress posts.')).toBeVisible()
  await clickButton(page, 'Load WordPress posts')
  const van = page.getByRole('listitem').filter({ hasText: 'A new van' })
  await van.hover()
  await van.getByRole('button', { name: 'Preview & copy' }).click()
  await expect(page.getByRole('button', { name: 'Back to article list' })).toBeInViewport()
  await clickButton(page, 'Copy article text')
  await expect(page.getByText('Copied. Paste it into')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^A new van.*\n\nTom/)

  await clickButton(page, 'Back to site dashboard')
  await clickButton(page, 'Back to WordPress sites')
  const gutters = page.getByRole('listitem').filter({ hasText: 'Harbor Gutters' })
  await gutters.getByRole('button', { name: 'Disconnect site' }).click()
  await clickButton(page, 'Confirm disconnect')
  await expect(page.getByText('published content remain intact.')).toBeVisible()
  await expect(gutters).toBeHidden()
})

const PAGES = '/api/website-manager/wordpress/sites/*'

test.describe('pages of a WordPress site', () => {
  test.beforeEach(async ({ page }) => {
    await page.goto('/?openBlogManager=1')
    await clickButton(page, 'Brightwater Roofing')
    await clickButton(page, 'Manage Pages')
    await expect(page.getByText('Page 1 of 3 • 45 pages')).toBeVisible()
  })

  test('creating a WordPress page again after a lost response creates no duplicate, and a partly created page shows an error', async ({
    page,
    service,
  }) => {
    await page.getByText('Create page').click()
    const form = page.getByRole('form', { name: 'Create page' })
    const create = form.getByRole('button', { name: 'Create verified page' })
    await create.click()
    await expect(form.getByLabel('Title')).toHaveAccessibleDescription(
      'A page title or content brief is required.',
    )
    await form.getByLabel('Title').fill('The lost shingle')
    // Enter moves the focus to the next field instead of sending the form.
    await page.keyboard.press('Enter')
    await service.stageResponse(`POST ${PAGES}`, { lose: true })
    await create.click()
    await expect(form.getByRole('alert')).toContainText('could not be reached')
    await expect(form.getByLabel('Title')).toHaveValue('The lost shingle')
    await create.click()
    await expect(page.getByText('“The lost shingle” is on Brightwater Roofing')).toBeVisible()
    await expect(form.getByLabel('Title')).toHaveValue('')
    await expect(page.getByText('46 pages')).toBeVisible()

    await form.getByLabel('Title').fill('A partial roof')
    await create.click()
    await expect(form.getByRole('alert')).toContainText('The website accepted only part of this.')
    await form.getByLabel('Title').fill('Roofs in rain')
    await service.stageResponse(`POST ${PAGES}`, { body: '<html>Sign in</html>' })
    await create.click()
    await expect(form.getByRole('alert')).toContainText('Check WordPress before retrying.')
  })

  test('cloning a WordPress page that was made with a page builder asks for confirmation', async ({
    page,
    service,
  }) => {
    const row = page.getByRole('listitem').filter({ hasText: 'builder: Blockwright' })
    await row.hover()
    await row.getByRole('button', { name: 'Clone' }).click()
    const form = page.getByRole('form', { name: 'Clone and localize' })
    const source = form.getByLabel('Source page')
    const clone = form.getByRole('button', { name: 'Clone and localize' })
    await expect(source.locator('option:checked')).toHaveText(/Roof check landing page/)
    const places = form.getByLabel('Target locations')
    await places.fill(' , ')
    await clone.click()
    await expect(places).toHaveAccessibleDescription(/at least one target location/)

    // The source page stays selected when the list shows other pages.
    await clickButton(page, 'Next')
    await expect(page.getByText('Page 2 of 3')).toBeVisible()
    await expect(source.locator('option:checked')).toHaveText(/Roof check landing page/)
    await places.fill('Westbay, , Dunmore')
    await clone.click()
    const fresh = form.getByRole('button', { name: 'Create fresh standard-editor pages' })
    await expect(fresh).toBeVisible()
    await clickButton(page, 'Previous')
    await source.selectOption({ index: 2 })
    await expect(fresh).toBeHidden()
    await source.selectOption({
      label: 'Roof check landing page /roof-check-landing-page (publish)',
    })
    await service.stageResponse(`POST ${PAGES}/pages/*/clone-localize`, { hold: 'copies' })
    await fresh.click()
    await typeExtraTextIntoField(places)
    await service.release('copies')
    await expect(page.getByText('2 pages are on Brightwater Roofing')).toBeVisible()
    await expect(places).toHaveValue('Westbay, , Dunmore')
    await expect(clone).toBeDisabled()
  })
})
