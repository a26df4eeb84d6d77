// Builds the phone app for native hosts, and opens the same app in this computer's browser with a
// simulated device.
import './install.mjs'

const { build, preview } = await import('vite')

/** `dist` may belong to a running `npm start`, so the local service has its own folder. */
const localService = { mode: 'app', build: { outDir: 'dist-phone-service' } }
for (const page of [{ mode: 'phone' }, { mode: 'desktop-phone' }, localService])
  await build({ ...page, logLevel: 'warn' })
// If `npm start` already runs a service on this port, use that.
await preview({ ...localService, preview: { strictPort: true } }).catch(() => {})
const server = await preview({ mode: 'desktop-phone', preview: { strictPort: true, open: true } })
server.printUrls()
console.log('  dist-phone is the bundle for native hosts.')
