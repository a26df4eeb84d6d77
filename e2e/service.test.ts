import type { Page } from '@playwright/test'
import { WebSocket } from 'ws'
import { expect, test } from './app.ts'

/** Sends a message like the app, and returns the response as it was streamed. */
const ask = (page: Page, message: string, fileSize = 0) =>
  page.evaluate(
    async ([text, size]) => {
      const form = new FormData()
      form.append('message', text)
      if (size > 0) form.append('attachments[]', new File([new Uint8Array(size)], 'roof.pdf'))
      const response = await fetch('/api/v2/chat/send', {
        method: 'POST',
        body: form,
        headers: { 'X-CSRF-TOKEN': window.Quorvin?.csrfToken ?? '', Accept: 'text/event-stream' },
      })
      const reader = response.body!.pipeThrough(new TextDecoderStream()).getReader()
      let received = ''
      try {
        for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
          received += piece.value
          if (piece.value.includes('agent_status')) console.info('work has begun')
        }
      } catch {
        received += 'broken'
      }
      return received
    },
    [message, fileSize] as const,
  )

test('the local service streams answers, breaks connections and accepts large files', async ({
  page,
  service,
}) => {
  await page.goto('/')
  const begun = page.waitForEvent('console', (message) => message.text().includes('has begun'))
  const answer = ask(page, 'demo details')
  // This request runs until the test calls `finishJobs`.
  await begun
  await service.finishJobs()
  expect(await answer).toMatch(/\[DONE\]\n\n$/)
  // A reset discards what hasn't been read yet, so the received part varies.
  expect(await ask(page, 'demo reset')).toMatch(/^(?!.*\[DONE\]).*broken$/s)
  expect(await ask(page, '', 20 * 1024 * 1024)).toContain('roof.pdf')
})

test('a dropped request fails only once', async ({ page, service }) => {
  await page.goto('/')
  const folders = () =>
    page.evaluate(() =>
      fetch('/api/folders').then(
        (response) => response.status,
        () => 'unreachable',
      ),
    )
  expect(await folders()).toBe(200)
  await service.stageResponse('GET /api/folders', { drop: true })
  expect(await folders()).toBe('unreachable')
  expect(await folders()).toBe(200)
})

test('only pages on this machine can use the service, and no message can crash its sockets', async ({
  request,
  baseURL,
}) => {
  const own = baseURL!
  const routes = ['GET /api/folders', 'GET /local/log', 'POST /local/clear'].map((route) =>
    route.split(' '),
  )
  const statuses = (origin: string) =>
    Promise.all(
      routes.map(async ([method, path]) => {
        const answer = await request.fetch(path!, { method: method!, headers: { Origin: origin } })
        return answer.status()
      }),
    )
  for (const origin of [
    'https://elsewhere.example',
    'http://localhost.elsewhere.example',
    'null',
  ]) {
    expect(await statuses(origin), origin).toEqual([403, 403, 403])
    expect(await sayTo(own, origin, ''), origin).toBe('refused')
  }
  for (const origin of [own, 'https://localhost', 'capacitor://localhost'])
    expect(await statuses(origin), origin).toEqual([200, 200, 200])
  expect((await request.get('/local/clear')).status()).toBe(405)

  for (const message of ['hello', 'null', Buffer.from([0xff])])
    expect(await sayTo(own, own, message)).toBe('heard')
  expect((await request.get('/api/folders')).status()).toBe(200)
})

/**
 * Opens a realtime connection like a page of this origin, and returns whether the service accepts
 * it.
 */
function sayTo(service: string, origin: string, message: string | Buffer) {
  const socket = new WebSocket(`${service.replace('http', 'ws')}/app/key`, { origin })
  return new Promise<string>((done) => {
    socket.on('error', () => done('refused'))
    socket.on('open', () => {
      socket.send(message, { binary: false })
      socket.close()
    })
    socket.on('close', () => done('heard'))
  })
}
