import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, clickButton, sendMessage } from './user.ts'

const getMainArea = (page: Page) => page.getByRole('main')
const getMessageField = (page: Page) => page.getByRole('textbox', { name: 'Message' })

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
  await getMessageField(page).fill('half a thought')
  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await expect(getMainArea(page).getByRole('heading', { name: 'Quotes and prices' })).toBeVisible()
  await expect(getMainArea(page).getByRole('listitem')).toHaveCount(2)
  await expect(getMessageField(page)).toBeHidden()
  await getMainArea(page).getByRole('button', { name: 'Back to Chat' }).click()
  await expect(getMessageField(page)).toHaveValue('half a thought')

  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await getMainArea(page).getByRole('button', { name: 'New Chat' }).click()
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
  await expect(getMainArea(page).getByText('On Hold')).toBeVisible()
  await expect(getMainArea(page).getByText('Due Date')).toHaveCount(0)
  await expect(getMainArea(page).getByRole('link')).toHaveCount(1)
  await expect(getMainArea(page).getByRole('link', { name: 'Jira' })).toHaveAttribute(
    'rel',
    'noopener noreferrer',
  )
  await expect(getMainArea(page).getByText('Git: javascript:alert(1)')).toBeVisible()
})

test('sending a message on a project’s page starts a conversation in that project', async ({
  page,
}) => {
  await page.goto('/')
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters/)
  await expect(getMainArea(page).getByText('No conversations in this project yet.')).toBeVisible()
  await sendMessage(page, 'Order the gutters')
  await expect(getMainArea(page).getByText('Project: Milton Bakery gutters')).toBeAttached()
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters \(1\)/)
})

test('leaving a project’s page with unsaved input always asks for confirmation', async ({
  page,
}) => {
  const told = answerBrowserDialogs(page, 'no')
  await page.goto('/')
  await openFromMenu(page, /^PROJECTS/, /^Milton Bakery gutters/)
  await getMainArea(page).locator('summary').filter({ hasText: 'Project calendar' }).click()
  await clickButton(getMainArea(page), 'New event')
  const name = getMainArea(page).getByRole('textbox', { name: 'Calendar name' })
  await name.fill('Gutters')
  await clickButton(getMainArea(page), /Back to Chat/)
  await sendMessage(page, 'Order the gutters')
  await expect(getMessageField(page)).toHaveValue('Order the gutters')
  await openFromMenu(page, /^MY FOLDERS/, /^Quotes and prices/)
  await expect(name).toHaveValue('Gutters')
  expect(told).toEqual(Array(3).fill('Discard unsaved Calendar changes?'))
  answerBrowserDialogs(page, 'yes')
  await clickButton(getMainArea(page), /Back to Chat/)
  await expect(name).toBeHidden()
  expect(told).toHaveLength(4)
})

test('if a folder’s page can’t be loaded, the conversation stays open', async ({
  page,
  service,
}) => {
  const told = answerBrowserDialogs(page, 'yes')
  await page.goto('/')
  await service.stageResponse('GET /api/folders/*', { status: 500 })
  await openFromMenu(page, /^MY FOLDERS/, /^Marketing/)
  await expect.poll(() => told).toEqual(['Error loading folder'])
  await expect(getMessageField(page)).toBeVisible()
})

test('when the beginning of a conversation is scrolled out of view, the header shows its title instead of the logo', async ({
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

test('a wide tool hides the project context of a conversation, which reappears when the tool is closed', async ({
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
