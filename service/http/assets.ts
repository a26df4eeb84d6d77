import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { Connect } from 'vite'

const compress = promisify(gzip)
const TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css' }

/**
 * Serves the app's built files like a production server: compressed, and with headers that let
 * browsers cache them permanently.
 */
export function createAssetsMiddleware(folder: string): Connect.NextHandleFunction {
  const compressed = new Map<string, Promise<Buffer>>()
  return (incoming, outgoing, next) => {
    const [, name = '', extension = ''] =
      /^\/assets\/([\w.-]+\.(\w+))$/.exec(incoming.url ?? '') ?? []
    if (!name) return next()
    const file = join(folder, 'assets', name)
    const sendCompressedAsset = async () => {
      const text = TYPES[extension] && (compressed.get(file) ?? readFile(file).then(compress))
      if (text) compressed.set(file, text)
      const body = await text
      outgoing.setHeader('Cache-Control', 'public, max-age=31536000, immutable')
      if (!body) return next()
      outgoing.setHeader('Content-Type', `${TYPES[extension]}; charset=utf-8`)
      outgoing.setHeader('Content-Encoding', 'gzip')
      outgoing.end(body)
    }
    // Don't cache that a file is missing, because the next build may create it.
    sendCompressedAsset().catch(() => {
      compressed.delete(file)
      next()
    })
  }
}
