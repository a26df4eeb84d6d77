// Builds the phone app for native hosts, and opens the same shell in this computer's browser, on a
// device that the browser plays.
import './ready.mjs'

const { build, preview } = await import('vite')

for (const mode of ['phone', 'desktop-phone', 'app']) await build({ mode, logLevel: 'warn' })
// A service that already runs there (`npm start`) does as well.
await preview({ mode: 'app', preview: { strictPort: true } }).catch(() => {})
const server = await preview({ mode: 'desktop-phone', preview: { strictPort: true, open: true } })
server.printUrls()
console.log('  dist-phone is the bundle for native hosts.')
