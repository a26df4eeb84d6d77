import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { sendMessage } from './user.ts'

const getPanel = (page: Page) => page.getByRole('region', { name: 'Deep Research', exact: true })
const getProgressIndicator = (page: Page) =>
  page.getByRole('button', { name: 'Open Deep Research progress' })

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
  await expect(getPanel(page)).toContainText('Overall report workflow')
  await expect(getPanel(page)).toContainText('asphalt shingle prices')
  await expect(getPanel(page).getByRole('tab', { name: 'Report' })).toBeDisabled()
  await getPanel(page).getByRole('button', { name: 'Close Deep Research panel' }).click()
  await expect(getPanel(page)).toBeHidden()
  const countStatusRequests = async () =>
    (await service.getRequests('GET /api/web-research/background')).length
  const before = await countStatusRequests()
  await expect.poll(countStatusRequests).toBeGreaterThan(before)
  await expect(getPanel(page)).toBeHidden()
  await getProgressIndicator(page).press('Enter')
  await expect(getPanel(page).getByRole('button', { name: /^Close/ })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(getPanel(page)).toBeHidden()
  await expect(getProgressIndicator(page)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(getPanel(page)).toBeVisible()

  await service.finishJobs()
  await expect(getPanel(page)).toContainText('Deep Research complete')
  await expect(getPanel(page)).toContainText('Order now.')
  await expect(getProgressIndicator(page)).toBeHidden()
  const save = getPanel(page).getByRole('button', { name: 'Save PDF to Files' })
  const failure = { status: 507, body: { error: 'Your Files are full.' } }
  await service.stageResponse('POST /api/web-research/background/*', failure)
  await save.click()
  await expect(getPanel(page).getByRole('alert')).toHaveText('Your Files are full.')
  await save.click()
  const download = page.waitForEvent('download')
  await getPanel(page).getByRole('link', { name: 'Download PDF' }).click()
  expect((await download).suggestedFilename()).toBe('research-report.pdf')
  await getPanel(page).getByRole('button', { name: 'Open in Files' }).click()
  await expect(getPanel(page)).toBeHidden()
  await expect(page.getByText('research-report.pdf').first()).toBeVisible()

  // Wait for this response, because it could open the report again.
  const listResponse = page.waitForResponse(/\/api\/web-research\/background\?/)
  await page.reload()
  await (await listResponse).finished()
  const card = page.getByRole('region', { name: 'Deep Research report' })
  await expect(card).toContainText('Completed with verified research receipts')
  await expect(getPanel(page)).toBeHidden()
  const details = 'GET /api/web-research/background/*'
  await service.stageResponse(details, { status: 500, body: {} })
  await card.getByRole('button', { name: 'Open research panel' }).click()
  await expect(getPanel(page)).toContainText('Deep Research details are unavailable.')
  await getPanel(page).getByRole('button', { name: 'Try again' }).click()
  await expect(getPanel(page)).toContainText('Order now.')
})

test('stopping Deep Research asks for confirmation and shows a summary of what was found so far', async ({
  page,
  service,
}) => {
  await startResearch(page)
  const stop = getPanel(page).getByRole('button', { name: 'Cancel research' })
  await stop.click()
  await expect(getPanel(page)).toContainText('The work already completed cannot be unspent.')
  await page.keyboard.press('Escape')
  await expect(stop).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await expect(getPanel(page).getByRole('button', { name: 'Stop requested' })).toBeFocused()
  await expect(getPanel(page)).toContainText('Deep Research stopping')
  const getStopRequests = () => service.getRequests('POST /api/web-research/background/*/cancel')
  await expect.poll(getStopRequests).toHaveLength(1)
  // `finishJobs` only completes jobs that have already started, so try again.
  await expect(async () => {
    await service.finishJobs()
    await expect(getPanel(page)).toContainText('So far, two of three suppliers', { timeout: 1000 })
  }).toPass()
  await expect(getPanel(page)).toContainText('Deep Research stopped')

  // If the research is stopped without a summary, the conversation gets no message about the end.
  await sendMessage(page, 'demo research')
  await stop.click()
  await getPanel(page).getByRole('button', { name: 'Stop without summary' }).click()
  await expect(getPanel(page)).toContainText('Deep Research stopping')
  await expect.poll(getStopRequests).toHaveLength(2)
  await expect(async () => {
    await service.finishJobs()
    await expect(getPanel(page)).toContainText('No final report was produced', { timeout: 1000 })
  }).toPass()
  await expect(getPanel(page)).toContainText('Deep Research stopped')
  await expect(getProgressIndicator(page)).toBeHidden()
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
  await expect(getProgressIndicator(page)).toBeVisible()
  await page.keyboard.type('gutters?')
  await expect(field).toHaveValue('And the gutters?')
  await expect(getPanel(page)).toBeHidden()
  await getProgressIndicator(page).click()
  await expect(getPanel(page)).toContainText('Overall report workflow')
  const tools = page.getByRole('button', { name: 'Open tools and settings' })
  await expect(getPanel(page).getByRole('button', { name: /^Close/ })).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(getPanel(page).locator(':focus')).toHaveCount(1)
  await page.keyboard.press('Escape')
  await expect(getPanel(page)).toBeHidden()
  await expect(getProgressIndicator(page)).toBeFocused()

  // If the panel opens automatically behind an open menu, clicks and Escape still close only the
  // menu.
  await page.setViewportSize({ width: 1280, height: 844 })
  await service.stageResponse('GET /api/web-research/background', { hold: 'news' })
  await page.reload()
  await tools.click()
  await service.release('news')
  await expect(getPanel(page)).toBeVisible()
  const menu = page.getByRole('navigation', { name: 'Tools' })
  await page.mouse.click(20, 800)
  await expect(menu).toBeHidden()
  await tools.click()
  await page.keyboard.press('Escape')
  await expect(menu).toBeHidden()
  await expect(getPanel(page)).toBeVisible()
})
