import type { Page } from '@playwright/test'
import { expect, test, type ServiceControl } from './app.ts'

const answers = (page: Page) => page.locator('[data-qv-chat-role="assistant"]')

async function say(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Message' }).fill(text)
  await page.getByRole('textbox', { name: 'Message' }).press('Enter')
}

/** Lets the assistant say exactly this. */
async function ask(page: Page, service: ServiceControl, answer: string) {
  const pieces = answer.match(/.{1,400}/gs) ?? []
  const frames = [...pieces.map((content) => JSON.stringify({ content })), '[DONE]']
  await service.stage('POST /api/v2/chat/send', {
    with: { turn_control: null },
    body: frames.map((frame) => `data: ${frame}\n\n`).join(''),
  })
  await say(page, 'Say it')
  await expect(page.getByRole('button', { name: 'Stop current response' })).toBeHidden()
}

/** Fills with the addresses that the page really asks for at a foreign host. */
async function watchLeaks(page: Page): Promise<string[]> {
  const leaks: string[] = []
  await page.route(/evil\.example/, (route) => {
    leaks.push(route.request().url())
    return route.abort()
  })
  return leaks
}

test('long code opens beside the conversation while it is written, and can be taken along', async ({
  page,
  context,
  service,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/')
  await say(page, 'demo code')
  const view = page.getByRole('region', { name: /^python/ })
  await expect(view.getByText(/^1\d lines$/)).toBeVisible()
  await expect(answers(page)).toContainText('timesheet.csv')
  await expect(view.getByRole('heading')).toHaveText('python python')
  await expect(view.locator('.qv-code-lines')).toHaveText(/^1\n[^]*\n21$/)
  await expect(view.locator('.qv-code-keyword').first()).toHaveText('import')

  await view.getByRole('button', { name: 'Copy' }).click()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^import csv\n[^]*\)$/)
  const download = page.waitForEvent('download')
  await view.getByRole('button', { name: 'Download' }).click()
  expect((await download).suggestedFilename()).toBe('python.python')
  await view.getByRole('button', { name: 'Save to Files' }).click()
  await expect(view.getByTitle('Saved!')).toBeVisible()
  const [saved] = await service.log('POST /api/files/save-content')
  expect(saved?.body).toMatchObject({
    language: 'python',
    title: 'import csv from collections import defaultdict def hours',
  })

  await page.keyboard.press('Escape')
  await expect(view).toBeHidden()
  await page.getByRole('button', { name: /python.*21 lines/ }).click()
  await expect(view.getByRole('heading')).toHaveText('python (21 lines) python')
})

test('a page from an answer is shown, but does nothing', async ({ page, service }) => {
  const leaks = await watchLeaks(page)
  await page.goto('/')
  await ask(
    page,
    service,
    `\`\`\`html
<!DOCTYPE html>
<html><head><meta http-equiv="refresh" content="0;url=https://evil.example/a">
<link rel="stylesheet" href="https://evil.example/b"><style>@import 'https://evil.example/c'</style>
${'<p>Roofs</p>\n'.repeat(12)}<img src="https://evil.example/d" onerror="top.document.title = 'e'">
<iframe src="https://evil.example/f"></iframe><script>top.document.title = 'g'</script>
</html>
\`\`\``,
  )
  const view = page.getByRole('region', { name: 'Preview' })
  await expect(view.frameLocator('iframe').getByText('Roofs').first()).toBeVisible()
  await expect(page).toHaveTitle('Quorvin')
  expect(leaks).toEqual([])
  await view.getByRole('button', { name: 'Close preview' }).click()
  await expect(view).toBeHidden()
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

test('a finished answer stands where its last words came', async ({ page, service }) => {
  await page.goto('/')
  await ask(page, service, 'Warm')
  await page.evaluate(() => {
    const places = (body: Element) =>
      [...body.querySelectorAll('*:not(.qv-stream-arrival, code *)')].map((element) => {
        const { x, y, width, height } = element.getBoundingClientRect()
        const { y: top } = body.getBoundingClientRect()
        return [element.tagName, ...[x, y - top, width, height].map(Math.round)].join(' ')
      })
    const seen: { last?: string[]; finished?: string[] } = {}
    Object.assign(window, { seen })
    new MutationObserver(() => {
      const growing = document.querySelector('.qv-stream-body')
      if (growing) seen.last = places(growing)
      const answer = [...document.querySelectorAll('.qv-md:not(.qv-stream-body)')].at(-1)
      if (!growing && answer?.textContent.includes('The end.')) seen.finished ??= places(answer)
    }).observe(document.body, { childList: true, subtree: true, characterData: true })
  })
  await ask(page, service, EVERYTHING)
  const seen = await page.evaluate(
    () => (window as unknown as { seen: Record<string, string[]> }).seen,
  )
  expect(seen['last']?.length).toBeGreaterThan(30)
  expect(seen['finished']).toEqual(seen['last'])
})
