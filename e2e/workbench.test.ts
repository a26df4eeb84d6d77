import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { chooseMenuOption, sendMessage } from './user.ts'

const getWorkbench = (page: Page) => page.getByRole('region', { name: 'Workbench' })
const getOpenButton = (page: Page) => page.getByRole('button', { name: 'Open Workbench' })

async function openConversation(page: Page, conversation: string) {
  await page.goto('/')
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: conversation, exact: true }).click()
  await expect(getOpenButton(page)).toBeEnabled()
}

test('the Workbench shows the results and sources of a conversation, and can group them', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await expect(getOpenButton(page)).toBeDisabled()
  await openConversation(page, 'Shingle prices compared')
  await getOpenButton(page).click()
  await expect(page.getByRole('button', { name: 'Close Workbench' })).toBeFocused()
  const bench = getWorkbench(page)
  await bench.getByText('Where we are').click()
  await expect(bench.getByText('Searching the web…')).toHaveCount(1)
  await bench.getByText('Web', { exact: true }).first().click()
  await expect(bench.getByRole('link', { name: 'Open Winter price list' })).toHaveAttribute(
    'href',
    'https://northyard.example/shingles',
  )

  await bench.getByRole('button', { name: 'Details for price-list.xlsx' }).click()
  await service.stageResponse('POST /api/workbench', {
    status: 422,
    body: { message: 'Try later.' },
  })
  // The next update would remove the error, so hold it back.
  await service.stageResponse('GET /api/workbench', { hold: 'news', times: 9 })
  await bench.getByRole('button', { name: 'Mark applied' }).click()
  await expect(bench.getByRole('alert')).toHaveText('Try later.')
  await service.clearStagedResponses()
  await bench.getByRole('button', { name: 'Mark applied' }).click()
  await expect(bench.getByText('Applied by Maya')).toBeVisible()
  await expect(bench.getByRole('alert')).toBeHidden()
  // The button has disappeared, so its row gets the focus.
  await expect(
    bench.getByRole('listitem').filter({ hasText: 'Applied by Maya' }).locator(':focus'),
  ).toHaveCount(1)

  const filter = bench.getByRole('combobox', { name: 'Filter conversation work' })
  for (const name of ['Roof', 'Prices']) {
    await bench.getByRole('button', { name: 'Organize work items' }).click()
    await page.getByRole('menuitem', { name: 'Add a work group' }).click()
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
    await expect(bench.getByRole('textbox', { name: 'Group name' })).toBeHidden()
    // After the first group was added, the filter also offers the whole conversation.
    await expect(filter.locator('option:checked')).toHaveText(name)
  }
  await expect(filter).toHaveValue(/^work-/)
  await expect(bench.getByText('No saved outputs for this view.')).toBeVisible()
  await bench.getByRole('button', { name: 'Continue Prices' }).click()
  await expect(bench.getByRole('button', { name: 'Continue Prices' })).toBeHidden()
  await expect(bench.locator(':focus')).toHaveCount(1)

  await filter.selectOption('Whole conversation')
  await bench.getByRole('button', { name: 'Details for price-list.xlsx' }).click()
  await chooseMenuOption(bench, 'Move to work item', 'Prices')
  await filter.selectOption('Prices')
  await expect(bench.getByText('price-list.xlsx')).toBeVisible()
  await expect(bench.getByText('roof-calculator.html')).toHaveCount(0)

  await page.keyboard.press('Escape')
  await expect(bench).toBeHidden()
  await expect(getOpenButton(page)).toBeFocused()
})

test('the Workbench shows the progress of an answer, and closes when the user switches conversations', async ({
  page,
}) => {
  await openConversation(page, 'Ladder safety talk')
  await getOpenButton(page).click()
  await getWorkbench(page).getByText('Where we are').click()
  await expect(getWorkbench(page).getByText('No saved steps for this view.')).toBeVisible()
  await sendMessage(page, 'demo long')
  await expect(getWorkbench(page).getByText('Let me think that through.')).toBeVisible()
  await expect(
    getWorkbench(page)
      .getByText(/^In progress/)
      .first(),
  ).toBeVisible()
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Open quotes this week', exact: true }).click()
  await expect(getWorkbench(page)).toBeHidden()
})

test('on a phone, the Workbench covers the conversation, and the Tab key doesn’t move the focus out of it', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  let arrive = () => {}
  const arrival = new Promise<void>((done) => (arrive = done))
  await page.route('**/WorkbenchPanel*.js', (route) => arrival.then(() => route.continue()))
  await openConversation(page, 'Shingle prices compared')
  await getOpenButton(page).click()
  const close = page.getByRole('button', { name: 'Close Workbench' })
  await expect(page.getByRole('textbox', { name: 'Message' })).not.toBeInViewport()
  arrive()
  await expect(close).toBeFocused()
  await expect(page.getByRole('separator', { name: 'Resize Workbench' })).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Message' })).not.toBeInViewport()
  await expect(getWorkbench(page).getByText('Where we are')).toBeVisible()
  await page.keyboard.press('Shift+Tab')
  await expect(getWorkbench(page).locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Tab')
  await expect(close).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeInViewport()
})

test('if the Workbench can’t be loaded, it can be closed and loaded again', async ({ page }) => {
  let isAway = true
  let arrive = () => {}
  const arrival = new Promise<void>((done) => (arrive = done))
  await page.route('**/WorkbenchPanel*.js', (route) =>
    isAway ? route.abort() : arrival.then(() => route.continue()),
  )
  await openConversation(page, 'Shingle prices compared')
  await getOpenButton(page).click()
  const errorMessage = page.getByRole('alert').filter({ hasText: 'This panel could not be loaded' })
  const close = page.getByRole('button', { name: 'Close panel' })
  await expect(errorMessage).toBeInViewport()
  await close.click()
  await expect(errorMessage).not.toBeInViewport()
  await getOpenButton(page).click()
  isAway = false
  await errorMessage.getByRole('button', { name: 'Try again' }).click()
  await expect(errorMessage).toBeHidden()
  await expect(close).toBeInViewport()
  arrive()
  await expect(getWorkbench(page).getByText('Where we are')).toBeVisible()
})

test('in a project’s conversation, “Open Workbench” expands the Workbench section of the project panel', async ({
  page,
  service,
}) => {
  await openConversation(page, 'Harbor Street: order list')
  const context = page.getByRole('region', { name: 'Project Context' })
  await page.getByRole('button', { name: 'Close project context' }).click()
  await expect(context).toBeHidden()
  await service.stageResponse('GET /api/workbench', { hold: 'work' })
  await getOpenButton(page).click()
  await expect(context).toBeVisible()
  await expect(getWorkbench(page)).toBeInViewport({ ratio: 1 })
  // Wait until the section has finished expanding.
  await page.waitForTimeout(500)
  await service.release('work')
  await expect(getWorkbench(page).getByText('material-order.csv')).toBeInViewport()
  const last = getWorkbench(page).getByText('Files', { exact: true })
  await expect(last).toBeInViewport({ ratio: 1 })
  await expect(page.getByRole('banner')).toBeInViewport({ ratio: 1 })
  await expect(page.getByRole('button', { name: 'Hide context' })).toBeVisible()
  await getOpenButton(page).click()
  await expect(getWorkbench(page).getByText('material-order.csv')).toBeHidden()
  await expect(context).toBeVisible()
})
