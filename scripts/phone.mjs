// Builds the phone app for native hosts, and opens the same shell in this computer's browser, on a
// device that the browser plays.
import './ready.mjs'

const { build, preview } = await import('vite')

/** The local service and its page: those of a running `npm start` lie in `dist`. */
const service = { mode: 'app', build: { outDir: 'dist-phone-service' } }
for (const page of [{ mode: 'phone' }, { mode: 'desktop-phone' }, service])
  await build({ ...page, logLevel: 'warn' })
// A service that already runs there (`npm start`) does as well.
await preview({ ...service, preview: { strictPort: true } }).catch(() => {})
const server = await preview({ mode: 'desktop-phone', preview: { strictPort: true, open: true } })
server.printUrls()
console.log('  dist-phone is the bundle for native hosts.')
