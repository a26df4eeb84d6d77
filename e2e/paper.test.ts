import type { Page } from '@playwright/test'
import { engine } from '../browser.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { getAssistantAnswers, openToolFromMenu, getUserMessages } from './user.ts'

/** Opens a conversation with this number of questions, each with an answer. */
async function openConversation(
  page: Page,
  service: ServiceControl,
  count: number,
  endOf = (_index: number) => '',
) {
  const messages = Array.from({ length: 2 * count }, (_, index) => ({
    id: index + 1,
    role: index % 2 ? 'assistant' : 'user',
    message: `Number ${index}. ${'Slate lasts. '.repeat(40)}${endOf(index)}`,
    created_at: '2026-12-01T08:00:00Z',
  }))
  const body = { thread: { id: 1 }, messages, feedback: {}, followup_runs: [] }
  await service.stageResponse('GET /api/chat/history', { times: 9, body })
  await page.goto('/v2/chat?thread=1')
  await expect(getAssistantAnswers(page).last()).toBeInViewport()
}

const skipUnlessChromium = () =>
  test.skip(engine !== 'chromium', 'Only Chromium can print in tests.')

/**
 * The page starts listening for `beforeprint` shortly after its content has appeared. A test could
 * print before that, but a user can't.
 */
const waitUntilPrintable = (page: Page) =>
  expect
    .poll(() =>
      page.evaluate(() => {
        window.dispatchEvent(new Event('beforeprint'))
        const isPrepared = document.querySelector('[data-qv-printed]') !== null
        window.dispatchEvent(new Event('afterprint'))
        return isPrepared
      }),
    )
    .toBe(true)

/** Simulates what the browser does before and after printing. `checkPage` runs in between. */
async function simulatePrint(page: Page, checkPage: () => Promise<void>) {
  await waitUntilPrintable(page)
  await page.emulateMedia({ media: 'print' })
  await page.evaluate(() => window.dispatchEvent(new Event('beforeprint')))
  await checkPage()
  await page.emulateMedia({ media: null })
  await page.evaluate(() => window.dispatchEvent(new Event('afterprint')))
}

async function countPrintedPages(page: Page): Promise<number> {
  await waitUntilPrintable(page)
  const edge = '1cm'
  const margin = { top: edge, right: edge, bottom: edge, left: edge }
  const paper = (await page.pdf({ margin })).toString('latin1')
  return paper.match(/\/Type\s*\/Page\b/g)?.length ?? 0
}

test('searching with Ctrl+F finds all messages of a conversation without moving the visible ones', async ({
  page,
  service,
}) => {
  await openConversation(page, service, 40)
  await page.getByRole('region', { name: 'Messages' }).press('PageUp')
  const read = getAssistantAnswers(page).getByText('Number 77.')
  // `hover` waits until the list has stopped scrolling.
  await read.hover()
  expect(await getUserMessages(page).count()).toBeLessThan(10)
  const place = await read.boundingBox()
  // Simulate Ctrl+F on a Russian keyboard, where this key is “а”.
  await page.evaluate(() => {
    const keys = { key: 'а', code: 'KeyF', ctrlKey: true, bubbles: true }
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', keys))
  })
  await expect(getUserMessages(page)).toHaveCount(40)
  expect((await read.boundingBox())!.y).toBeCloseTo(place!.y, 0)
})

test('a conversation is printed completely, in dark text on white', async ({ page, service }) => {
  skipUnlessChromium()
  await openConversation(page, service, 40)
  const list = page.getByRole('region', { name: 'Messages' })
  await simulatePrint(page, async () => {
    await expect(getUserMessages(page)).toHaveCount(40)
    await expect(page.getByRole('textbox', { name: 'Message' })).toBeHidden()
    await expect(getAssistantAnswers(page).first()).toHaveCSS('color', 'rgb(31, 41, 55)')
    // In Safari, rows that are skipped on the screen would be blank on paper.
    await expect(page.locator('.qv-thread-row').first()).toHaveCSS('content-visibility', 'visible')
    const { height, whole } = await list.evaluate((element) => ({
      height: element.clientHeight,
      whole: document.documentElement.scrollHeight,
    }))
    expect(height).toBeGreaterThan(5000)
    expect(whole).toBeCloseTo(height, -2)
  })
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible()
  expect(await getUserMessages(page).count()).toBeLessThan(10)
})

test('printing a conversation doesn’t scroll the messages on the screen', async ({
  page,
  service,
}) => {
  skipUnlessChromium()
  await openConversation(page, service, 40)
  // The message is above the viewport, so `hover` scrolls to it.
  const read = getAssistantAnswers(page).getByText('Number 75.')
  await expect(read).not.toBeInViewport()
  await read.hover()
  const place = await read.boundingBox()
  expect(await countPrintedPages(page)).toBeGreaterThan(5)
  expect(await read.boundingBox()).toEqual(place)
})

test('a panel is printed without the page behind it', async ({ page }) => {
  skipUnlessChromium()
  await page.goto('/')
  await openToolFromMenu(page, 'MY WORKSPACE', 'Daily Tasks')
  const tasks = page.getByRole('complementary', { name: 'Daily Tasks' })
  const task = tasks.getByText('Call Dana about the Harbor Street roof')
  await expect(task).toBeVisible()
  await simulatePrint(page, async () => {
    await expect(task).toBeVisible()
    await expect(page.getByRole('main')).toBeHidden()
    await expect(tasks.getByRole('textbox')).toBeHidden()
  })
})

test('a long list is printed completely, or with a note that more entries exist', async ({
  page,
  service,
}) => {
  skipUnlessChromium()
  const meetings = Array.from({ length: 300 }, (_, id) => ({ id, title: `Meeting ${id}` }))
  await service.stageResponse('GET /api/meetings', { body: { meetings } })
  await page.goto('/?openMeetingNotes=1')
  const rows = page.getByRole('button', { name: /^Meeting \d+$/ })
  await expect(rows.first()).toBeVisible()
  const goesOn = page.getByText('This printout doesn’t include every item.')
  await waitUntilPrintable(page)
  // Browsers print right after this event, without waiting for later renders.
  await page.evaluate(() =>
    window.addEventListener('beforeprint', () => {
      const { length } = document.querySelectorAll('[data-qv-record^="meeting "]')
      document.body.dataset['rows'] = String(length)
    }),
  )
  await simulatePrint(page, () => expect(goesOn).toHaveCount(0))
  await expect(page.locator('body')).toHaveAttribute('data-rows', '300')
  expect(await rows.count()).toBeLessThan(100)

  const data = Array.from({ length: 50 }, (_, id) => ({ id, project_name: `Roof ${id}` }))
  const body = { data, meta: { has_more: true, total: 60, stats: {} } }
  await service.stageResponse('GET /api/projects/list', { body })
  await service.stageResponse('GET /api/projects/list', { hold: 'more' })
  await page.goto('/?openProjectManager=1')
  await expect(page.getByText('Roof 1', { exact: true }).first()).toBeVisible()
  await expect(goesOn).toBeHidden()
  await simulatePrint(page, () => expect(goesOn).toBeVisible())
})

test('a PDF file with one page is printed on one sheet', async ({ page }) => {
  skipUnlessChromium()
  await page.goto('/?openMyFiles=1')
  await page.getByRole('button', { name: 'Open preview of permit-scan.pdf' }).click()
  await expect(page.getByRole('group', { name: 'Page 1' })).toContainText('Permit 771')
  expect(await countPrintedPages(page)).toBe(1)
})

test('Ctrl+P also prints document pages that weren’t rendered yet', async ({ page }) => {
  await page.goto('/')
  await openToolFromMenu(page, 'CLIENT & PROJECT WORK', 'Document Review')
  await page.getByText('Subcontract for Harbor Street').first().click()
  const sheets = page.getByRole('group', { name: /^Page \d+$/ })
  await expect(sheets.locator('canvas').first()).toBeVisible()
  expect(await sheets.locator('canvas').count()).toBeLessThan(await sheets.count())
  await page.evaluate(() => {
    const print = () => {
      const { length } = document.querySelectorAll('[aria-label^="Page "]:empty')
      document.body.dataset['empty'] = String(length)
    }
    // In Safari, `print` returns first, and the page is printed afterwards.
    window.print = () => void setTimeout(print, 100)
  })
  await page.keyboard.press('ControlOrMeta+P')
  await expect(page.locator('body')).toHaveAttribute('data-empty', '0')
  await expect(sheets.last().locator('canvas')).toHaveCount(0)
})

test('Ctrl+P also prints images of a conversation that weren’t loaded yet', async ({
  page,
  service,
}) => {
  const { files } = await service.request<{ files: { id: number; name: string }[] }>(
    'GET /api/files',
  )
  const photo = files.find(({ name }) => name === 'chimney.png')?.id
  const createImageMarkdown = (index: number) =>
    `\n\n![Slates](/api/files/${photo}/preview?at=${index})`
  await openConversation(page, service, 40, createImageMarkdown)
  await page.evaluate(() => {
    window.print = () => {
      const pictures = [...document.querySelectorAll<HTMLImageElement>('[alt="Slates"]')]
      const seen = pictures.filter(({ naturalWidth }) => naturalWidth > 0)
      document.body.dataset['seen'] ??= `${seen.length} of ${pictures.length}`
    }
  })
  await expect(async () => {
    // The listener for this shortcut is loaded shortly after the page, so try again.
    await page.keyboard.press('ControlOrMeta+P')
    await expect(page.locator('body')).toHaveAttribute('data-seen', /./, { timeout: 6000 })
  }).toPass()
  await expect(page.locator('body')).toHaveAttribute('data-seen', '40 of 40')
})
