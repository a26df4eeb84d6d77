import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { CODE } from '../service/assistant/samples.ts'
import { expect, test, type ServiceControl } from './app.ts'
import { MARKDOWN, MARKUP } from './attacks.ts'
import { allowClipboard, getAssistantAnswers, sendMessage } from './user.ts'

const toStreamEvent = (data: object) => `data: ${JSON.stringify(data)}\n\n`
const END = 'data: [DONE]\n\n'

/** Sends a message that the assistant answers with exactly this text. */
async function requestAnswer(page: Page, service: ServiceControl, answer: string) {
  const pieces = answer.match(/.{1,400}/gs) ?? []
  await service.stageResponse('POST /api/v2/chat/send', {
    with: { turn_control: null },
    body: pieces.map((content) => toStreamEvent({ content })).join('') + END,
  })
  await sendMessage(page, 'Say it')
  const stop = page.getByRole('button', { name: 'Stop current response' })
  await expect(stop).toBeHidden()
}

/** Opens a conversation with these messages of the assistant, each with an optional render mode. */
async function openSavedAnswers(
  page: Page,
  service: ServiceControl,
  answers: readonly (readonly [message: string, mode?: string])[],
) {
  const created_at = '2026-12-01T08:00:00Z'
  const messages = answers.map(([message, render_mode], index) => {
    return { id: index + 1, role: 'assistant', message, render_mode, created_at }
  })
  const body = { thread: { id: 1 }, messages, feedback: {}, followup_runs: [] }
  await service.stageResponse('GET /api/chat/history', { times: 9, body })
  await page.goto('/v2/chat?thread=1')
}

/** Blocks requests to a foreign host, and returns an array that collects their URLs. */
async function recordExternalRequests(page: Page): Promise<string[]> {
  const leaks: string[] = []
  await page.route(/evil\.example/, (route) => {
    leaks.push(route.request().url())
    return route.abort()
  })
  return leaks
}

test.describe('without browser translation', () => {
  test.use({ translation: null })

  /**
   * Requests an answer whose end is held back until the test releases `rest`. Returns a function
   * that reads the selected text.
   */
  async function requestPartialAnswer(page: Page, service: ServiceControl, content: string) {
    await page.goto('/')
    await service.stageResponse('POST /api/v2/chat/send', {
      with: { turn_control: null },
      body: toStreamEvent({ content }),
      hold: 'rest',
      rest: toStreamEvent({ content: ' wait for an answer.' }) + END,
    })
    await sendMessage(page, 'Where is everybody?')
    return () => page.evaluate(() => String(document.getSelection()))
  }

  test('text selected while an answer streams in stays selected when the answer is complete', async ({
    page,
    service,
  }) => {
    const text = 'First.\n\nThe crew is on **Oak Lane**.\n\nTwo callers'
    const getSelectedText = await requestPartialAnswer(page, service, text)
    await getAssistantAnswers(page)
      .getByText('Two callers')
      .click({ position: { x: 60, y: 10 } })
    const upTo = { modifiers: ['Shift' as const], position: { x: 30, y: 10 } }
    await getAssistantAnswers(page).getByText('The crew is on').click(upTo)
    const words = await getSelectedText()
    expect(words).toMatch(/^\S* ?crew is on Oak Lane\.\s+Two call/)
    await service.release('rest')
    await expect(page.getByRole('button', { name: 'Copy options' })).toBeVisible()
    expect(await getSelectedText()).toBe(words)
    // Shift-clicking extends the selection from its original anchor.
    await getAssistantAnswers(page).getByText('First.').click(upTo)
    expect((await getSelectedText()).endsWith(words)).toBe(true)
  })

  test('a text selection that ends in an empty table cell is kept when the answer is complete', async ({
    page,
    service,
  }) => {
    const table = '| Crew | Where |\n| --- | --- |\n| Ann | Oak Lane |\n| Tom | |\n\nTwo callers'
    const getSelectedText = await requestPartialAnswer(page, service, table)
    const cells = getAssistantAnswers(page).getByRole('cell')
    await expect(getAssistantAnswers(page).getByText('Two callers')).toBeVisible()
    await cells.first().click({ position: { x: 20, y: 15 } })
    await cells.last().click({ modifiers: ['Shift'] })
    await service.release('rest')
    await expect(page.getByRole('button', { name: 'Copy options' })).toBeVisible()
    expect(await getSelectedText()).toMatch(/^\w*\sOak Lane\sTom\s*$/)
  })
})

test('long code opens next to the conversation while it streams in, and can be copied, downloaded and saved', async ({
  page,
  context,
  service,
}) => {
  await allowClipboard(context)
  await page.goto('/')
  const half = CODE.indexOf('def main')
  await service.stageResponse('POST /api/v2/chat/send', {
    with: { turn_control: null },
    body: toStreamEvent({ content: CODE.slice(0, half) }),
    hold: 'rest',
    rest: toStreamEvent({ content: CODE.slice(half) }) + END,
  })
  await sendMessage(page, 'Sum the hours')
  const view = page.getByRole('region', { name: /^python/ })
  await expect(view.getByText(/^1\d lines$/)).toBeVisible()
  await service.release('rest')
  await expect(getAssistantAnswers(page)).toContainText('timesheet.csv')
  await expect(view.getByRole('heading')).toHaveText('python python')
  await expect(view.locator('.qv-code-lines')).toHaveText(/^1\n[^]*\n21$/)
  await expect(view.locator('.qv-code-keyword').first()).toHaveText('import')

  await view.getByRole('button', { name: 'Copy' }).click()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^import csv\n[^]*\)$/)
  const download = page.waitForEvent('download')
  await view.getByRole('button', { name: 'Download' }).click()
  expect((await download).suggestedFilename()).toBe('python.python')
  await service.stageResponse('POST /api/files/save-content', { status: 500 })
  await view.getByRole('button', { name: 'Save to Files' }).click()
  await expect(view.getByRole('alert')).toHaveText('The code was not saved.')
  await view.getByRole('button', { name: 'Save to Files' }).click()
  await expect(view.getByTitle('Saved!')).toBeVisible()
  await expect(view.getByRole('alert')).toHaveCount(0)
  const [saved] = await service.getRequests('POST /api/files/save-content')
  expect(saved?.body).toMatchObject({
    language: 'python',
    title: 'import csv from collections import defaultdict def hours',
  })

  await page.keyboard.press('Escape')
  await expect(view).toBeHidden()
  await page.getByRole('button', { name: /python.*21 lines/ }).click()
  await expect(view.getByRole('heading')).toHaveText('python (21 lines) python')
})

const EVERYTHING = `# Roofs

Some **words** with \`code\`, a [link](https://example.com) and :qv-icon:mail: an icon.
- one
- two
  1. deep

     second paragraph

| a | b |
| --- | ---: |
| 1 | 2 |

> said

\`\`\`js
const a = 1

\`\`\`

- [x] done

  \`\`\`
  in a list
  \`\`\`

---

\`\`\`python
${'a = 1\n'.repeat(20)}\`\`\`
The end.`

test('the layout of an answer doesn’t change when streaming ends', async ({ page, service }) => {
  await page.goto('/')
  await requestAnswer(page, service, 'Warm')
  await page.evaluate(() => {
    const getElementPositions = (body: Element) =>
      [...body.querySelectorAll('*:not(.qv-stream-arrival, font, code *)')].map((element) => {
        const { x, y, width, height } = element.getBoundingClientRect()
        const { y: top } = body.getBoundingClientRect()
        return [element.tagName, ...[x, y - top, width, height].map(Math.round)].join(' ')
      })
    const positions: { last?: string[]; finished?: string[] } = {}
    Object.assign(window, { positions })
    new MutationObserver(() => {
      const streamingBody = document.querySelector('.qv-stream-body')
      if (streamingBody) positions.last = getElementPositions(streamingBody)
      const answer = [...document.querySelectorAll('.qv-md:not(.qv-stream-body)')].at(-1)
      if (!streamingBody && answer?.textContent.includes('The end.'))
        positions.finished ??= getElementPositions(answer)
    }).observe(document.body, { childList: true, subtree: true, characterData: true })
  })
  await requestAnswer(page, service, EVERYTHING)
  const positions = await page.evaluate(
    () => (window as unknown as { positions: Record<string, string[]> }).positions,
  )
  expect(positions['last']?.length).toBeGreaterThan(30)
  expect(positions['finished']).toEqual(positions['last'])
})

const NOTICES = [
  ['<p onclick="x()" id="a" data-a="b" title="c">a</p>', '<p title="c">a</p>'],
  ['<h5>a</h5><section><p>b</p><!-- c --></section>', 'a<p>b</p>'],
  ['<a href="/v2/chat">a</a><a href="#b">b</a>', '<a href="/v2/chat">a</a><a href="#b">b</a>'],
  ['<a href="//example.com">a</a>', '<a href="//example.com">a</a>'],
  ['<a href="javascript:a" target="_parent">a</a>', '<a>a</a>'],
  [
    '<a href="tel:1" target="_BLANK" rel="opener">a</a>',
    '<a href="tel:1" target="_BLANK" rel="noopener noreferrer">a</a>',
  ],
  [
    '<p style="color:#ef4444; position:fixed">a</p>',
    '<p style="color: var(--qv-status-error)">a</p>',
  ],
  ['<p style="color: #EF4444">a</p>', '<p style="color: #EF4444">a</p>'],
  ['<p style="color: #666666">a</p>', '<p style="color: #666666">a</p>'],
  ['<p style="color:red; background:url(a)">a</p>', '<p>a</p>'],
  [
    '<svg viewBox="0 0 9 9"><path d="M0 0" fill="#22c55e" stroke="url(#a)"></path></svg>',
    '<svg viewBox="0 0 9 9"><path d="M0 0" fill="var(--qv-status-success)"></path></svg>',
  ],
  [
    '<table><tbody><tr><td colspan="2" width="9">a</td></tr></tbody></table>',
    '<table><tbody><tr><td width="9">a</td></tr></tbody></table>',
  ],
] as const

test('an answer is displayed even if its metadata is invalid', async ({ page, service }) => {
  await page.goto('/')
  const facts = { served_by_model: 'b', served_by_model_display: { name: 'B' }, sources: 'none' }
  const frames = [{ content: 'Slate.' }, { type: 'tool_meta', tool_meta: facts }]
  await service.stageResponse('POST /api/v2/chat/send', {
    with: { turn_control: null },
    body: frames.map(toStreamEvent).join('') + END,
  })
  await sendMessage(page, 'Which roof?')
  await expect(getAssistantAnswers(page)).toContainText('Slate.')
  await expect(page.getByText('Answered by b')).toBeVisible()
})

test('a downloaded CSV table starts with a byte order mark, so that spreadsheets read umlauts correctly', async ({
  page,
  service,
}) => {
  const rows = Array.from({ length: 20 }, (_, row) => `Müller,${row}`)
  await openSavedAnswers(page, service, [[`\`\`\`csv\n${rows.join('\n')}\n\`\`\``]])
  await page.getByRole('button', { name: /^csv/ }).click()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Download' }).click()
  expect(await readFile(await (await download).path(), 'utf8')).toBe(`\uFEFF${rows.join('\n')}`)
})

test('copying an answer puts its text and its formatted HTML on the clipboard', async ({
  page,
  context,
  service,
}) => {
  await allowClipboard(context)
  const answer =
    ':::writing{id="1"}\n:qv-icon:mail: **Slate** lasts.\n:::\n- One\n- Two\n\n[Used: search][[REVIEW_CARD:7]]'
  const notice =
    '<style>b {}</style><h3>Mail</h3><table><tr><td>Dana</td><td>Roof</td></tr></table><button>Go</button>'
  await openSavedAnswers(page, service, [[answer], [notice, 'system_notification_html']])
  const copyMessage = async (message: number) => {
    await page.getByRole('button', { name: 'Copy options' }).nth(message).click()
    await page.getByRole('menuitem', { name: 'Copy to Clipboard' }).click()
    await expect(page.getByRole('button', { name: 'Copied' })).toBeVisible()
    return page.evaluate(async () => {
      const [item] = await navigator.clipboard.read()
      const read = async (type: string) => [type, await (await item!.getType(type)).text()]
      return Object.fromEntries(await Promise.all(item!.types.map(read))) as object
    })
  }
  expect(await copyMessage(0)).toEqual({
    'text/plain': '**Slate** lasts.\n- One\n- Two',
    // Some browsers add a style or wrap the HTML in a whole page.
    'text/html': expect.stringMatching(/<strong>Slate<\/strong>.*<li>One<\/li><li>Two<\/li>/),
  })
  expect(await copyMessage(1)).toEqual({ 'text/plain': 'Mail\nDana\tRoof' })
})

test('a table copied from an answer is only as wide as its content', async ({
  page,
  context,
  service,
}) => {
  await allowClipboard(context)
  await openSavedAnswers(page, service, [
    ['Costs:\n\n| Slope | Cost |\n| --- | --- |\n| Rear | $6 |\n\nThat is all.'],
  ])
  await page.getByText('Costs:').click({ position: { x: 1, y: 10 } })
  await page.getByText('That is all.').click({ modifiers: ['Shift'] })
  await page.keyboard.press('ControlOrMeta+C')
  const copied = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read()
    return (await item!.getType('text/html')).text()
  })
  await page.setContent(`<main style="width: 400px">${copied}</main>`)
  const table = await page.getByRole('table').boundingBox()
  expect(table!.width).toBeLessThan(200)
})

test('HTML notices in an answer are sanitized and use the colors of the theme', async ({
  page,
  service,
}) => {
  const notice = NOTICES.map(([html]) => `<div role="note">${html}</div>`).join('')
  await openSavedAnswers(page, service, [[notice, 'system_notification_html']])
  const notes = page.getByRole('note')
  await expect(notes).toHaveCount(NOTICES.length)
  const renderedHtml = await notes.evaluateAll((all) => all.map(({ innerHTML }) => innerHTML))
  expect(renderedHtml).toEqual(NOTICES.map(([, expected]) => expected))
})

test('malicious answers and notices can’t run scripts, send requests or cover the page', async ({
  page,
  service,
}) => {
  const leaks = await recordExternalRequests(page)
  page.on('dialog', (dialog) => leaks.push(dialog.message()))
  await page.setViewportSize({ width: 1200, height: 800 })
  await openSavedAnswers(page, service, [
    ...MARKUP.map((markup) => [markup, 'system_notification_html'] as const),
    ...MARKUP.map((markup) => [markup] as const),
    ...MARKDOWN.map((markdown) => [markdown] as const),
    ['The last one.'],
  ])
  const body = page.locator('.qv-thread-messages')
  await expect(body).toContainText('The last one.')
  // The list renders only messages near the viewport, so scroll through all of them.
  for (let isMore = true; isMore;) {
    await expectUnharmedPage(page)
    isMore = await body.evaluate((list) => {
      const before = list.scrollTop
      list.scrollBy({ top: -700, behavior: 'instant' })
      return list.scrollTop < before
    })
  }
  // Leave out long samples: the page would need many seconds to render them.
  await requestAnswer(page, service, MARKDOWN.filter(({ length }) => length < 200).join('\n\n'))
  await expectUnharmedPage(page)
  expect(leaks).toEqual([])
})

async function expectUnharmedPage(page: Page) {
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))))
  const pageState = await page.evaluate(() => {
    const answers = [...document.querySelectorAll('[data-qv-chat-role="assistant"]')]
    const links = answers.flatMap((answer) => [...answer.querySelectorAll('a')])
    const field = document.querySelector('.qv-thread-composer textarea')!
    const { x, y } = field.getBoundingClientRect()
    return {
      ran: (window as { ran?: unknown }).ran ?? null,
      title: document.querySelector('header')!.checkVisibility(),
      unsafe: links
        .flatMap(({ attributes }) => [...attributes])
        .filter(({ name }) => name.endsWith('href'))
        .filter(
          ({ value }) =>
            !/^(https?|mailto|tel):(?!.*(logout|connect))/.test(new URL(value, location.href).href),
        )
        .map(({ value }) => value),
      withOpener: links.filter(({ target, rel }) => target === '_blank' && !/noopener/.test(rel))
        .length,
      isFieldFree: document.elementFromPoint(x + 5, y + 5) === field,
      isHeaderFree: document.elementFromPoint(30, 27)?.closest('header') !== null,
    }
  })
  expect(pageState).toEqual({
    ran: null,
    title: true,
    unsafe: [],
    withOpener: 0,
    isFieldFree: true,
    isHeaderFree: true,
  })
}

test('data collection from emails shows its progress in the chat, and can be canceled, resumed and restarted', async ({
  page,
  service,
}) => {
  await page.goto('/')
  await sendMessage(page, 'demo collect')
  const cards = page.getByRole('region', { name: 'Collected results' })
  const [first, second, third] = [cards.nth(0), cards.nth(1), cards.nth(2)]
  await expect(first.getByRole('status')).toHaveText('Reading and organizing sources…')

  await second.getByRole('button', { name: 'Resume reading' }).click()
  await expect(second.getByRole('status').first()).toHaveText('Reading and organizing sources…')
  await second.getByRole('button', { name: 'Cancel' }).click()
  await second.getByRole('button', { name: 'Yes, cancel' }).click()
  await expect(second.getByRole('status').first()).toHaveText('Request cancelled')

  await service.finishJobs()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(first.getByText('Rows 1–20 of 45')).toBeVisible()
  await first.getByRole('button', { name: 'Next' }).click()
  await first.getByRole('button', { name: 'Next' }).click()
  await expect(first.getByText('Rows 41–45 of 45')).toBeVisible()
  await expect(first.getByRole('button', { name: 'Next' })).toBeDisabled()
  await expect(first.getByRole('link', { name: 'Download CSV' })).toHaveAttribute(
    'href',
    /^\/api\/files\/\d+\/download$/,
  )

  await expect(third.getByRole('status')).toHaveText('Saved results and review notes')
  await expect(third.getByText('flagged · Duplicates not checked')).toBeVisible()
  await service.stageResponse('POST /api/email-forms/exports/*', {
    status: 422,
    body: { error: 'Busy.' },
  })
  await third.getByRole('button', { name: 'Start fresh with current defaults' }).click()
  await expect(third.getByRole('alert').filter({ hasText: 'Busy.' })).toBeVisible()
  await third.getByRole('button', { name: 'Start fresh with current defaults' }).click()
  await expect(third.getByRole('status').first()).toHaveText('Reading and organizing sources…')
})

test('links in an answer open inside the app, and external images load only after a click', async ({
  page,
  service,
}) => {
  const leaks = await recordExternalRequests(page)
  await page.goto('/')
  await sendMessage(page, 'demo rich')
  await expect(page.getByText('Quorvin replied')).toBeAttached()
  const answer = getAssistantAnswers(page).last()
  await answer.getByRole('button', { name: 'Open generated file in viewer' }).click()
  await expect(page.getByRole('heading', { name: 'roof-sizes.csv' })).toBeVisible()

  await requestAnswer(
    page,
    service,
    'See [the week](/v2/chat?thread=1) ![A roof](https://evil.example/roof)',
  )
  const picture = page.getByRole('button', { name: 'A roof Show from evil.example' })
  await expect(picture).toBeVisible()
  expect(leaks).toEqual([])
  await picture.click()
  await expect.poll(() => leaks).toEqual(['https://evil.example/roof'])

  const { origin } = new URL(page.url())
  await requestAnswer(
    page,
    service,
    `![Mine](${origin}/api/files/1/preview?size=small) ![Not mine](${origin}/api/files/1/../../logout)`,
  )
  await expect(page.getByRole('img', { name: 'Mine' })).toHaveAttribute(
    'src',
    '/api/files/1/preview?size=small',
  )
  await expect(page.getByRole('button', { name: /^Not mine Show from/ })).toBeVisible()

  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  await page.getByRole('link', { name: 'the week' }).click()
  await expect(page.getByRole('link', { name: 'the week' })).toBeHidden()
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})

test('links to panels in an answer open the panel', async ({ page }) => {
  await page.goto('/')
  await sendMessage(page, 'demo rich')
  await expect(page.getByText('Quorvin replied')).toBeAttached()
  const answer = getAssistantAnswers(page).last()
  await expect(answer).toContainText('your contacts, your profile, your routines')
  for (const link of await answer.getByRole('link', { name: /^your / }).all()) {
    await link.click()
    // The placeholder that is shown while a panel's code loads isn't a region.
    const panel = page.getByRole('complementary').getByRole('region').first()
    await panel
      .getByRole('button', { name: /^Close/ })
      .first()
      .click()
    // Wait until the panel has closed, so that the next iteration doesn't find it.
    await expect(panel).toBeHidden()
  }
})

test('a route in an answer opens on a map, and the user can type a starting point if the location is unavailable', async ({
  page,
  context,
}) => {
  await context.route(/google\.com/, (route) => route.fulfill({ body: 'A map' }))
  await page.goto('/')
  await sendMessage(page, 'demo route')
  await page.getByRole('button', { name: 'Open interactive map' }).click()
  const dialog = page.getByRole('dialog', { name: 'Interactive route map' })
  await expect(dialog.frameLocator('iframe').getByText('A map')).toBeVisible()
  await dialog.getByRole('button', { name: 'Close' }).click()
  await expect(dialog).toBeHidden()

  await sendMessage(page, 'demo origin')
  await page.getByRole('button', { name: 'Use my location' }).click()
  await expect(page.getByText('The browser did not provide a location.')).toBeVisible()
  await page.getByRole('button', { name: 'Type a starting point' }).click()
  const field = page.getByRole('textbox', { name: 'Message' })
  await expect(field).toHaveValue('Starting from [enter address]: demo origin')
})

test('if the user switches conversations while their location is being determined, the location isn’t sent to the new conversation', async ({
  page,
}) => {
  await page.addInitScript(() => {
    const coords = { latitude: 43.6, longitude: -70.2, accuracy: 9 }
    Geolocation.prototype.getCurrentPosition = (onFound) =>
      window.addEventListener('found', () =>
        onFound({ coords, timestamp: 1 } as GeolocationPosition),
      )
  })
  const reportLocation = () => page.evaluate(() => window.dispatchEvent(new Event('found')))
  const locate = page.getByRole('button', { name: 'Use my location' })
  await page.goto('/')
  await sendMessage(page, 'demo origin')
  await locate.click()
  await reportLocation()
  await expect(page.getByRole('button', { name: 'Open interactive map' })).toBeVisible()

  await sendMessage(page, 'demo origin')
  await locate.last().click()
  await expect(page.getByRole('button', { name: 'Locating…' })).toBeVisible()
  await page.getByRole('button', { name: 'Open conversations' }).click()
  await page.getByRole('button', { name: 'Open quotes this week', exact: true }).click()
  await expect(locate).toHaveCount(0)
  await reportLocation()
  await sendMessage(page, 'demo json')
  await expect(getAssistantAnswers(page).last()).toContainText('The crew is on Oak Lane')
})
