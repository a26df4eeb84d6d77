/*
 * Checks the local service itself: streamed chat answers, broken connections, large uploads,
 * staged failures, origin checks and realtime messages. Chat messages and most folder requests run
 * as fetch calls inside the loaded page, like those of the app. The origin test uses Playwright's
 * request context and a Node WebSocket instead, because page scripts can't choose their Origin
 * header.
 */
import type { Page } from '@playwright/test'
import { WebSocket } from 'ws'
import { expect, test } from './app.ts'

/** Sends a message like the app, and returns the response as it was streamed. */
const sendChatMessage = (page: Page, message: string, fileSize = 0) =>
  page.evaluate(
    async ([text, size]) => {
      const form = new FormData()
      form.append('message', text)
      // With the default size of 0, no attachment is sent. Otherwise the file holds that many zero
      // bytes.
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
          // The return value arrives only when the stream has ended, so the console tells the test
          // earlier that the answer is under way.
          if (piece.value.includes('agent_status')) console.info('work has begun')
        }
      } catch {
        // A reset connection makes `read` reject. The marker follows the text received so far, so
        // callers can tell a broken stream from a finished one.
        received += 'broken'
      }
      return received
    },
    [message, fileSize] as const,
  )

test('the local service can stream answers, break off connections and receive large files', async ({
  page,
  service,
}) => {
  await page.goto('/')
  // The wait starts before the message is sent, because an earlier console event would be missed.
  const begun = page.waitForEvent('console', (message) => message.text().includes('has begun'))
  const answer = sendChatMessage(page, 'demo details')
  // This request runs until the test calls `finishJobs`.
  await begun
  await service.finishJobs()
  expect(await answer).toMatch(/\[DONE\]\n\n$/)
  // Resetting the connection discards data that hasn't been read yet, so the length of the received
  // text varies.
  expect(await sendChatMessage(page, 'demo reset')).toMatch(/^(?!.*\[DONE\]).*broken$/s)
  expect(await sendChatMessage(page, '', 20 * 1024 * 1024)).toContain('roof.pdf')
})

test('a test can make a single request to the local service fail without affecting later requests', async ({
  page,
  service,
}) => {
  await page.goto('/')
  // `fetch` rejects on network failures but not on error statuses, so a dropped connection gives
  // 'unreachable' and an answer gives its number.
  const requestFolders = () =>
    page.evaluate(() =>
      fetch('/api/folders').then(
        (response) => response.status,
        () => 'unreachable',
      ),
    )
  expect(await requestFolders()).toBe(200)
  await service.stageResponse('GET /api/folders', { drop: true })
  expect(await requestFolders()).toBe('unreachable')
  expect(await requestFolders()).toBe(200)
})

test('the local service rejects requests from other websites, and invalid messages don’t crash its realtime connections', async ({
  request,
  baseURL,
}) => {
  const own = baseURL!
  const routes = ['GET /api/folders', 'GET /local/log', 'POST /local/clear'].map((route) =>
    route.split(' '),
  )
  const getStatuses = (origin: string) =>
    Promise.all(
      routes.map(async ([method, path]) => {
        const answer = await request.fetch(path!, { method: method!, headers: { Origin: origin } })
        return answer.status()
      }),
    )
  // The second origin begins like a local one, so comparing only the start would accept it.
  // Browsers send 'null' for opaque origins, such as sandboxed frames.
  for (const origin of [
    'https://elsewhere.example',
    'http://localhost.elsewhere.example',
    'null',
  ]) {
    expect(await getStatuses(origin), origin).toEqual([403, 403, 403])
    expect(await sendRealtimeMessage(own, origin, ''), origin).toBe('refused')
  }
  for (const origin of [own, 'https://localhost', 'capacitor://localhost'])
    expect(await getStatuses(origin), origin).toEqual([200, 200, 200])
  expect((await request.get('/local/clear')).status()).toBe(405)

  // These are text that isn't JSON, JSON that isn't an object, and a byte that is invalid in
  // UTF-8.
  for (const message of ['hello', 'null', Buffer.from([0xff])])
    expect(await sendRealtimeMessage(own, own, message)).toBe('heard')
  expect((await request.get('/api/folders')).status()).toBe(200)
})

/**
 * Opens a realtime connection from a page of this origin and sends a message. Returns whether the
 * service has accepted the connection.
 */
function sendRealtimeMessage(service: string, origin: string, message: string | Buffer) {
  // Only the first match is replaced, so http becomes ws and https becomes wss.
  const socket = new WebSocket(`${service.replace('http', 'ws')}/app/key`, { origin })
  return new Promise<string>((done) => {
    // A refused handshake emits 'error' and then 'close'. The promise keeps its first result, so
    // 'refused' stays.
    socket.on('error', () => done('refused'))
    socket.on('open', () => {
      // Sent as a text frame even if the message is a Buffer, so the receiver has to treat the
      // bytes as UTF-8.
      socket.send(message, { binary: false })
      socket.close()
    })
    socket.on('close', () => done('heard'))
  })
}
