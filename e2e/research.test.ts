import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { sendMessage } from './user.ts'

const panel = (page: Page) => page.getByRole('region', { name: 'Deep Research', exact: true })
const indicator = (page: Page) => page.getByRole('button', { name: 'Open Deep Research progress' })

async function startResearch(page: Page) {
  await page.goto('/')
  await page.getByRole('textbox', { name: 'Message' }).fill('demo research')
  await page.getByRole('button', { name: 'Send message', exact: true }).click()
}

test('Deep Research shows its progress and then a report that can be saved as a PDF', async ({
  page,
  service,
}) => {
  await startResearch(page)
  await expect(panel(page)).toContainText('Overall report workflow')
  await expect(panel(page)).toContainText('asphalt shingle prices')
  await expect(panel(page).getByRole('tab', { name: 'Report' })).toBeDisabled()
  await panel(page).getByRole('button', { name: 'Close Deep Research panel' }).click()
  await expect(panel(page)).toBeHidden()
  const polls = async () => (await service.getRequests('GET /api/web-research/background')).length
  const before = await polls()
  await expect.poll(polls).toBeGreaterThan(before)
  await expect(panel(page)).toBeHidden()
  await indicator(page).press('Enter')
  await expect(panel(page).getByRole('button', { name: /^Close/ })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(panel(page)).toBeHidden()
  await expect(indicator(page)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(panel(page)).toBeVisible()

  await service.finishJobs()
  await expect(panel(page)).toContainText('Deep Research complete')
  await expect(panel(page)).toContainText('Order now.')
  await expect(indicator(page)).toBeHidden()
  const save = panel(page).getByRole('button', { name: 'Save PDF to Files' })
  const failure = { status: 507, body: { error: 'Your Files are full.' } }
  await service.stageResponse('POST /api/web-research/background/*', failure)
  await save.click()
  await expect(panel(page).getByRole('alert')).toHaveText('Your Files are full.')
  await save.click()
  const download = page.waitForEvent('download')
  await panel(page).getByRole('link', { name: 'Download PDF' }).click()
  expect((await download).suggestedFilename()).toBe('research-report.pdf')
  await panel(page).getByRole('button', { name: 'Open in Files' }).click()
  await expect(panel(page)).toBeHidden()
  await expect(page.getByText('research-report.pdf').first()).toBeVisible()

  // Wait for this response, because it could open the report again.
  const news = page.waitForResponse(/\/api\/web-research\/background\?/)
  await page.reload()
  await (await news).finished()
  const card = page.getByRole('region', { name: 'Deep Research report' })
  await expect(card).toContainText('Completed with verified research receipts')
  await expect(panel(page)).toBeHidden()
  const details = 'GET /api/web-research/background/*'
  await service.stageResponse(details, { status: 500, body: {} })
  await card.getByRole('button', { name: 'Open research panel' }).click()
  await expect(panel(page)).toContainText('Deep Research details are unavailable.')
  await panel(page).getByRole('button', { name: 'Try again' }).click()
  await expect(panel(page)).toContainText('Order now.')
})

test('stopping Deep Research asks for confirmation and shows a summary of what was found so far', async ({
  page,
  service,
}) => {
  await startResearch(page)
  const stop = panel(page).getByRole('button', { name: 'Cancel research' })
  await stop.click()
  await expect(panel(page)).toContainText('The work already completed cannot be unspent.')
  await page.keyboard.press('Escape')
  await expect(stop).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await expect(panel(page).getByRole('button', { name: 'Stop requested' })).toBeFocused()
  await expect(panel(page)).toContainText('Deep Research stopping')
  const stops = () => service.getRequests('POST /api/web-research/background/*/cancel')
  await expect.poll(stops).toHaveLength(1)
  // `finishJobs` only completes jobs that have already started, so try again.
  await expect(async () => {
    await service.finishJobs()
    await expect(panel(page)).toContainText('So far: two of three suppliers', { timeout: 1000 })
  }).toPass()
  await expect(panel(page)).toContainText('Deep Research stopped')

  // Without a summary, no message reports the end.
  await sendMessage(page, 'demo research')
  await stop.click()
  await panel(page).getByRole('button', { name: 'Stop without summary' }).click()
  await expect(panel(page)).toContainText('Deep Research stopping')
  await expect.poll(stops).toHaveLength(2)
  await expect(async () => {
    await service.finishJobs()
    await expect(panel(page)).toContainText('No final report was produced', { timeout: 1000 })
  }).toPass()
  await expect(panel(page)).toContainText('Deep Research stopped')
  await expect(indicator(page)).toBeHidden()
})

test('on a phone, the Deep Research panel opens only if the user clicks its progress indicator', async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await startResearch(page)
  const field = page.getByRole('textbox', { name: 'Message' })
  await field.focus()
  await page.keyboard.type('And the ')
  await expect(indicator(page)).toBeVisible()
  await page.keyboard.type('gutters?')
  await expect(field).toHaveValue('And the gutters?')
  await expect(panel(page)).toBeHidden()
  await indicator(page).click()
  await expect(panel(page)).toContainText('Overall report workflow')
  const tools = page.getByRole('button', { name: 'Open tools and settings' })
  await expect(panel(page).getByRole('button', { name: /^Close/ })).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(panel(page).locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Escape')
  await expect(panel(page)).toBeHidden()
  await expect(indicator(page)).toBeFocused()

  // A panel that opens automatically doesn't affect a menu that is open above it.
  await page.setViewportSize({ width: 1280, height: 844 })
  await service.stageResponse('GET /api/web-research/background', { hold: 'news' })
  await page.reload()
  await tools.click()
  await service.release('news')
  await expect(panel(page)).toBeVisible()
  const menu = page.getByRole('navigation', { name: 'Tools' })
  await page.mouse.click(20, 800)
  await expect(menu).toBeHidden()
  await tools.click()
  await page.keyboard.press('Escape')
  await expect(menu).toBeHidden()
  await expect(panel(page)).toBeVisible()
})
