import { createServer } from 'node:http'
import { PassThrough } from 'node:stream'
import { afterEach, expect, test, vi } from 'vitest'
import type { PreviewServer } from 'vite'
import { localServiceVitePlugin } from './plugin.ts'

afterEach(() => vi.unstubAllEnvs())

test('the service keeps running after it has rejected a connection from another website', async () => {
  // Uses a remote service, because loading the local one takes a while.
  vi.stubEnv('SERVICE_ORIGIN', 'http://127.0.0.1:9')
  const httpServer = createServer()
  const config = { root: '.', build: { outDir: 'dist' } }
  const { configurePreviewServer } = localServiceVitePlugin()
  const server = { middlewares: { use() {} }, httpServer, config } as unknown as PreviewServer
  if (typeof configurePreviewServer === 'function')
    await configurePreviewServer.call({} as never, server)

  const socket = new PassThrough()
  const headers = { origin: 'https://elsewhere.example' }
  httpServer.emit('upgrade', { url: '/app/local', headers }, socket, Buffer.alloc(0))
  expect(String(socket.read())).toMatch(/ 403 /)
  expect(() => socket.emit('error', new Error('ECONNRESET'))).not.toThrow()
})
