import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { answerBrowserDialogs, clickButton, sendMessage } from './user.ts'

const getConversationsMenu = (page: Page) => page.getByRole('navigation', { name: 'Conversations' })
const getToolsMenu = (page: Page) => page.getByRole('navigation', { name: 'Tools' })
const getSearchField = (page: Page) => page.getByPlaceholder('Search threads...')

async function openConversations(page: Page) {
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await expect(getConversationsMenu(page)).toBeVisible()
}

test('searching the conversations also finds text in their messages', async ({ page, service }) => {
  await page.goto('/')
  await openConversations(page)
  await getSearchField(page).pressSequentially('garage roof gutter')
  const result = getConversationsMenu(page).getByRole('button', {
    name: /^Reply to a two-star review/,
  })
  await expect(result.first()).toContainText('Partial match')
  await expect(result.first()).toContainText('Missing: ')
  await expect(getConversationsMenu(page).getByRole('status')).toHaveText(/^\d+ results?$/)
  expect(await service.getRequests('GET /api/threads/search')).toHaveLength(1)

  await result.first().click()
  await expect(getConversationsMenu(page)).toBeHidden()
  await expect(page.getByText('Chat Topic: "Reply to a two-star review".')).toBeAttached()
  await openConversations(page)
  await expect(getSearchField(page)).toHaveValue('')
  await expect(
    getConversationsMenu(page).getByRole('button', {
      name: 'Reply to a two-star review',
      exact: true,
    }),
  ).toHaveAttribute('aria-current', 'true')
})

test('if searching the conversations fails, an error is shown, and the search can be repeated', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await openConversations(page)
  await service.stageResponse('GET /api/threads/search', { status: 500 })
  await getSearchField(page).fill('ladder')
  await expect(getConversationsMenu(page).getByText('The search didn’t go through.')).toBeVisible()
  await getConversationsMenu(page).getByRole('button', { name: 'Try again' }).click()
  await expect(getConversationsMenu(page).getByText('RESULTS (')).toBeVisible()
})

test('sections of the conversations menu stay expanded or collapsed after a reload', async ({
  page,
}) => {
  await page.goto('/')
  await openConversations(page)
  const getExpandedSection = (name: RegExp) =>
    getConversationsMenu(page).getByRole('button', { name, expanded: true })
  await expect(getExpandedSection(/./)).toHaveCount(1)
  await page.getByRole('button', { name: 'New', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(getExpandedSection(/./)).toHaveCount(1)

  await page.getByRole('button', { name: /^MY FOLDERS/ }).click()
  await page.reload()
  await openConversations(page)
  await expect(getExpandedSection(/^MY CHATS/)).toBeVisible()
  await expect(getExpandedSection(/^MY FOLDERS/)).toBeVisible()
  await expect(getExpandedSection(/^PROJECTS/)).toHaveCount(0)
})

test('folders for conversations can be created and deleted', async ({ page, service }) => {
  await page.goto('/')
  await openConversations(page)
  await page.getByRole('button', { name: /^MY FOLDERS/ }).click()
  await page.getByRole('button', { name: 'New', exact: true }).click()
  const name = page.getByPlaceholder('Folder name...')
  await name.press('Enter')
  await expect(name).toHaveAccessibleDescription('Please enter a folder name')
  await name.fill('Spring jobs')
  const questions = answerBrowserDialogs(page, 'no')
  await clickButton(page, 'Close')
  expect(questions).toEqual(['Discard unsaved changes?'])
  await service.stageResponse('POST /api/folders', { lose: true })
  await name.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('Error creating folder')
  await name.press('Enter')
  const folder = getConversationsMenu(page).getByRole('button', {
    name: 'Spring jobs',
    exact: true,
  })
  await expect(folder).toBeVisible()

  answerBrowserDialogs(page, 'yes')
  await folder.hover()
  await page.getByRole('button', { name: 'Delete folder Spring jobs' }).click()
  await expect(folder).toHaveCount(0)
})

test('a conversation shared by a colleague is listed under “PROJECTS” until the user leaves it', async ({
  page,
}) => {
  await page.goto('/')
  await openConversations(page)
  await page.getByRole('button', { name: 'PROJECTS (5)' }).click()
  const shared = getConversationsMenu(page).getByRole('button', {
    name: /^Crew schedule for next week/,
  })
  await expect(shared).toHaveCount(1)
  await expect(shared).toContainText('Shared by Tom')
  answerBrowserDialogs(page, 'yes')
  await shared.hover()
  await page.getByRole('button', { name: 'Leave Crew schedule for next week' }).click()
  await expect(page.getByRole('button', { name: 'PROJECTS (4)' })).toBeVisible()
})

test('a menu with a thousand conversations renders them only as the user scrolls', async ({
  page,
  service,
}) => {
  const threads = Array.from({ length: 1000 }, (_, index) => ({
    id: 1000 - index,
    title: `Roof ${index}`,
  }))
  await service.stageResponse('GET /api/chat/threads', { body: { threads }, times: 9 })
  await page.goto('/')
  await openConversations(page)
  const chats = getConversationsMenu(page).getByRole('button', { name: /^Roof \d+$/ })
  await expect(chats.first()).toBeVisible()
  expect(await chats.count()).toBeLessThan(100)
  await chats.last().focus()
  await expect(chats.filter({ hasText: 'Roof 70' })).toBeAttached()
})

test('the menus for conversations and tools can be used by keyboard', async ({
  page,
  browserName,
}) => {
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).press('Enter')
  await expect(getSearchField(page)).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(getSearchField(page)).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'New Chat' })).toBeFocused()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  // Firefox also focuses the list itself, because it scrolls.
  if (browserName === 'firefox') await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Chat Topic: "Message from Tom".')).toBeAttached()
  await expect(page.getByRole('main')).toBeFocused()

  await page.getByRole('button', { name: 'Open tools and settings' }).press('Enter')
  await expect(getToolsMenu(page)).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(getToolsMenu(page)).toBeHidden()
  await expect(page.getByRole('button', { name: 'Open tools and settings' })).toBeFocused()
})

test('if checking whether a tool is available fails, the check is repeated after a minute, and the tool appears in the menu', async ({
  page,
  service,
}) => {
  await page.clock.install()
  await service.stageResponse('GET /api/creatives/availability', { status: 503 })
  await page.goto('/')
  await clickButton(page, 'Open tools and settings')
  await getToolsMenu(page)
    .getByRole('button', { name: /^SALES & MARKETING/ })
    .click()
  await expect(getToolsMenu(page).getByRole('button', { name: 'Campaigns' })).toBeVisible()
  const creatives = getToolsMenu(page).getByRole('button', { name: 'Creatives' })
  await expect(creatives).toBeHidden()
  await page.clock.runFor(60_000)
  await expect(creatives).toBeVisible()
})

test('if the code of the menus can’t be loaded, “Try again” loads it', async ({ page }) => {
  let isAway = true
  await page.route('**/assets/MenuContent*', (route) => (isAway ? route.abort() : route.continue()))
  await page.goto('/')
  await openConversations(page)
  await expect(getConversationsMenu(page).getByRole('alert')).toContainText('could not be loaded')
  isAway = false
  await getConversationsMenu(page).getByRole('button', { name: 'Try again' }).click()
  await expect(getSearchField(page)).toBeVisible()
})

test('opening a conversation from the search results by keyboard moves the focus to the conversation', async ({
  page,
}) => {
  await page.goto('/')
  await openConversations(page)
  await getSearchField(page).fill('ladder')
  await page
    .getByRole('button', { name: /^Ladder safety talk/ })
    .first()
    .press('Enter')
  await expect(page.getByText('Chat Topic: "Ladder safety talk".')).toBeAttached()
  await expect(page.getByRole('main')).toBeFocused()
})

test('on a phone, opening a conversation closes the panels that cover it', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/?openDailyTasks=1')
  const openConversation = async (title: string) => {
    await openConversations(page)
    await getConversationsMenu(page).getByRole('button', { name: title, exact: true }).click()
  }
  await expect(page.getByRole('heading', { name: 'Daily Tasks' })).toBeVisible()
  await openConversation('Open quotes this week')
  await expect(page.getByRole('heading', { name: 'Daily Tasks' })).toBeHidden()

  const opinion = page.getByRole('complementary', { name: 'Second Opinion' })
  await page.getByRole('button', { name: 'Get second opinion' }).last().click()
  await expect(opinion).toBeVisible()
  await openConversation('Reply to a two-star review')
  await expect(opinion).toBeHidden()
  await expect(page.getByText('Thank you for telling us, Mr. Hale.')).toBeInViewport()
})

test('the header and the menus don’t change while an answer streams in', async ({ page }) => {
  await page.goto('/')
  await sendMessage(page, 'demo slow')
  await expect(
    page.getByRole('region', { name: 'Messages' }).getByText('Piece 2 of 20.'),
  ).toBeVisible()
  await openConversations(page)
  for (const name of ['demo slow', 'MY FOLDERS (3)', 'PROJECTS (5)'])
    await expect(
      getConversationsMenu(page).getByRole('button', { name, exact: true }),
    ).toBeVisible()
  const changes = await page.evaluate(async () => {
    let count = 0
    const watcher = new MutationObserver((records) => (count += records.length))
    for (const part of document.querySelectorAll('header, nav'))
      watcher.observe(part, { subtree: true, childList: true, characterData: true })
    await new Promise((done) => setTimeout(done, 500))
    return count
  })
  expect(changes).toBe(0)
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeAttached()
})
