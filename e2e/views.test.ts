import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerDialogs, clickButton, sendMessage } from './user.ts'

const main = (page: Page) => page.getByRole('main')
const field = (page: Page) => page.getByRole('textbox', { name: 'Message' })

async function openFromMenu(page: Page, section: RegExp, entry: RegExp) {
  await page.getByRole('button', { name: 'Open conversations' }).click()
  const header = page.getByRole('button', { name: section })
  if ((await header.getAttribute('aria-expanded')) === 'false') await header.click()
  await page.getByRole('button', { name: entry }).last().click()
}

test('a folder’s page lists its conversations, and a new one can be started there', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await field(page).fill('half a thought')
  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await expect(main(page).getByRole('heading', { name: 'Quotes and prices' })).toBeVisible()
  await expect(main(page).getByRole('listitem')).toHaveCount(2)
  await expect(field(page)).toBeHidden()
  await main(page).getByRole('button', { name: 'Back to Chat' }).click()
  await expect(field(page)).toHaveValue('half a thought')

  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await main(page).getByRole('button', { name: 'New Chat' }).click()
  await sendMessage(page, 'Compare the gutters')
  await expect
    .poll(async () => (await service.getRequests('POST /api/v2/chat/send'))[0]?.body)
    .toMatchObject({ turn_control: 'prepare', folder_id: expect.any(Number) })
})

test('a project’s page shows its details, and never turns a `javascript:` URL into a link', async ({
  page,
  service,
}) => {
  const project = {
    id: 1,
    project_name: 'Harbor Street roof',
    status: 'on_hold',
    jira_link: 'https://jira.example/ROOF-1',
    git_repo: 'javascript:alert(1)',
  }
  const threads = [{ id: 901, title: 'Order list' }]
  await service.stageResponse('GET /api/projects/*', { body: { project, threads, members: [] } })
  await page.goto('/')
  await openFromMenu(page, /^PROJECTS/, /^Harbor Street roof/)
  await expect(main(page).getByText('On Hold')).toBeVisible()
  await expect(main(page).getByText('Due Date')).toHaveCount(0)
  await expect(main(page).getByRole('link')).toHaveCount(1)
  await expect(main(page).getByRole('link', { name: 'Jira' })).toHaveAttribute(
    'rel',
    'noopener noreferrer',
  )
  await expect(main(page).getByText('Git: javascript:alert(1)')).toBeVisible()
})

test('sending a message on a project’s page starts a conversation in that project', async ({
  page,
}) => {
  await page.goto('/')
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters/)
  await expect(main(page).getByText('No conversations in this project yet.')).toBeVisible()
  await sendMessage(page, 'Order the gutters')
  await expect(main(page).getByText('Project: Milton Bakery gutters')).toBeAttached()
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters \(1\)/)
})

test('leaving a project’s page with unsaved input always asks for confirmation', async ({
  page,
}) => {
  const told = answerDialogs(page, 'no')
  await page.goto('/')
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters/)
  await main(page).locator('summary').filter({ hasText: 'Project calendar' }).click()
  await clickButton(main(page), 'New event')
  const name = main(page).getByRole('textbox', { name: 'Calendar name' })
  await name.fill('Gutters')
  await clickButton(main(page), /Back to Chat/)
  await sendMessage(page, 'Order the gutters')
  await expect(field(page)).toHaveValue('Order the gutters')
  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await expect(name).toHaveValue('Gutters')
  expect(told).toEqual(Array(3).fill('Discard unsaved Calendar changes?'))
  answerDialogs(page, 'yes')
  await clickButton(main(page), /Back to Chat/)
  await expect(name).toBeHidden()
  expect(told).toHaveLength(4)
})

test('if a folder’s page can’t be loaded, the conversation stays open', async ({
  page,
  service,
}) => {
  const told = answerDialogs(page, 'yes')
  await page.goto('/')
  await service.stageResponse('GET /api/folders/*', { status: 500 })
  await openFromMenu(page, /^MY FOLDERS/, /^Marketing/)
  await expect.poll(() => told).toEqual(['Error loading folder'])
  await expect(field(page)).toBeVisible()
})

test('the header shows a conversation’s title instead of the logo once its beginning is scrolled out of view', async ({
  page,
}) => {
  await page.setViewportSize({ width: 700, height: 500 })
  await page.goto('/')
  const logo = page.getByRole('banner').getByText('Brightwater Roofing')
  await expect(logo).toHaveCSS('opacity', '1')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Harbor Street: order list', exact: true }).click()
  const title = page.getByRole('banner').getByRole('heading', { name: 'Harbor Street: order…' })
  await expect(title).toHaveCSS('opacity', '1')
  await page.locator('.qv-thread-messages').evaluate((scroller) => scroller.scrollTo(0, 0))
  await expect(title).toHaveCSS('opacity', '0')
})

test('opening a wide tool closes the project context next to the conversation, but not the conversation', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1400, height: 900 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Harbor Street: order list', exact: true }).click()
  const context = page.getByRole('button', { name: 'Close project context' })
  await expect(context).toBeVisible()
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.fill('Open my files')
  await field.press('Enter')
  await expect(page.getByRole('heading', { name: 'My Files' })).toBeVisible()
  await expect(context).toBeHidden()
  await field.click()
  await page.getByRole('button', { name: 'Close My Files' }).click()
  await expect(context).toBeVisible()

  await field.fill('Open my files')
  await field.press('Enter')
  await expect(context).toBeHidden()
  await page.getByRole('button', { name: 'View context' }).click()
  await context.click()
  await page.getByRole('button', { name: 'Close My Files' }).click()
  await expect(page.getByRole('heading', { name: 'My Files' })).toBeHidden()
  await page.waitForTimeout(800)
  await expect(context).toBeHidden()
})
