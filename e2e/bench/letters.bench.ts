import { expect, test, type Page } from '@playwright/test'
import { openToolFromMenu, clickButton } from '../user.ts'
import { getAppOrigin } from './getAppOrigin.ts'

interface Place {
  tool: string
  section: string
  /** Button that has to be clicked before the field appears. */
  add?: string
  field: string
}

/** The tools that a typical company uses all day, and a text field in each. */
const PLACES: readonly Place[] = [
  { tool: 'Daily Tasks', section: 'MY WORKSPACE', field: 'New task' },
  { tool: 'Email Inbox', section: 'MY WORKSPACE', field: 'Search saved reviews' },
  { tool: 'Calendar', section: 'MY WORKSPACE', field: 'Search events' },
  { tool: 'Reminders', section: 'MY WORKSPACE', add: 'Add reminder', field: 'Remind me to' },
  { tool: 'Contacts', section: 'MY WORKSPACE', field: 'Search contacts' },
  { tool: 'Files', section: 'MY WORKSPACE', field: 'Search files' },
  { tool: 'Project Manager', section: 'CLIENT & PROJECT WORK', field: 'Search projects' },
  {
    tool: 'Time Tracking',
    section: 'CLIENT & PROJECT WORK',
    add: 'Log hours',
    field: 'Description (optional)',
  },
  { tool: 'Lead Tracker', section: 'SALES & MARKETING', field: 'Search leads' },
  {
    tool: 'Expense Tracker',
    section: 'FINANCE & COMMERCE',
    add: 'Add',
    field: 'Vendor / Payee',
  },
]

/**
 * Letters that are typed while the performance is measured. The first letter of the word, "r", is
 * typed before that.
 */
const LETTERS = 'oofing'

test.use({
  viewport: { width: 1400, height: 900 },
  contextOptions: { reducedMotion: 'reduce' },
  actionTimeout: 30_000,
})

test('typing a letter restyles few elements, on the start page and in the panels', async ({
  page,
  baseURL,
}) => {
  test.setTimeout(300_000)
  const start = `${getAppOrigin(baseURL)}/v2/chat`
  console.log('\na letter')
  await page.goto(start)
  await measureTypingPerformance(page, 'on the start page', 'Message')

  for (const { tool, section, add, field } of PLACES) {
    await page.goto(start)
    await page.getByRole('textbox', { name: 'Message' }).waitFor()
    const panel = page.locator('[data-shown=true]')
    const opening = await measureActionPerformance(page, async () => {
      await openToolFromMenu(page, section, tool)
      await panel.waitFor()
    })
    if (add) await clickButton(panel, add)
    await measureTypingPerformance(
      page,
      `in ${tool}, which opened in ${opening.time.toFixed()} ms`,
      field,
    )
  }
})

async function measureTypingPerformance(page: Page, placeDescription: string, fieldLabel: string) {
  const named = page.getByLabel(fieldLabel, { exact: true })
  await named.and(page.locator('input, textarea')).focus()
  // The first letter also makes buttons appear below the text, so it isn't measured.
  await page.keyboard.press('r')
  await waitOneSecondForSearch(page)
  const all = await measureActionPerformance(page, () =>
    page.keyboard.type(LETTERS, { delay: 100 }),
  )
  const time = all.time / LETTERS.length
  const restyled = Math.round(all.restyled / LETTERS.length)
  const elements = await page.locator('*').count()
  console.log(
    `${time.toFixed(1).padStart(5)} ms, ${restyled} of ${elements} restyled, ${placeDescription}`,
  )
  expect
    .soft(restyled, `elements restyled per letter, ${placeDescription}`)
    .toBeLessThan(elements / 10)
}

const WORK = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration']

/**
 * Measures an action until the page is idle again: the processing time in ms, and the number of
 * restyled elements.
 */
async function measureActionPerformance(page: Page, action: () => Promise<unknown>) {
  const browser = page.context().browser()!
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable')
  const getProcessingTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    const parts = metrics.filter(({ name }) => WORK.includes(name))
    return parts.reduce((sum, { value }) => sum + 1000 * value, 0)
  }
  await browser.startTracing(page, { categories: ['devtools.timeline'] })
  const before = await getProcessingTime()
  await action()
  await waitOneSecondForSearch(page)
  const processingTime = (await getProcessingTime()) - before
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as Trace
  await devtools.detach()
  const restyled = traceEvents.reduce((sum, { args }) => sum + (args.elementCount ?? 0), 0)
  return { time: processingTime, restyled }
}

interface Trace {
  traceEvents: { args: { elementCount?: number } }[]
}

/** Waits for the debounce of a search and for its response. */
const waitOneSecondForSearch = (page: Page) => page.waitForTimeout(1000)
