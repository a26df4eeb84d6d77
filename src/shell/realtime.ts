import Pusher, { type Options } from 'pusher-js'
import { replaceThemeCss } from '../kit/styles/replaceThemeCss.ts'
import { getSession } from '../lib/session.ts'
import { serviceOrigin } from './settings.ts'

/**
 * Host and port of a self-hosted server for realtime events. If they aren't set, the configured
 * cluster determines the server.
 */
const hostOptions = getRealtimeHostOptions(import.meta.env.VITE_REALTIME_HOST as string | undefined)

/**
 * Makes the realtime client available to the web app, and updates the theme when the account's
 * theme changes.
 */
export function startRealtimeClient(): void {
  const { mobile, accountId } = getSession()
  const key = mobile?.pusherKey ?? ''
  const cluster = mobile?.pusherCluster ?? ''
  window.PUSHER_APP_KEY = key
  window.PUSHER_APP_CLUSTER = cluster
  window.QuorvinRealtime = RealtimeClient
  if (!key || !accountId) return
  new RealtimeClient(key, { cluster })
    .subscribe(`account.${accountId}`)
    .bind('theme-changed', () => void refreshTheme().catch(() => {}))
}

class RealtimeClient extends Pusher {
  constructor(key: string, options: Options) {
    super(key, { ...options, ...hostOptions })
  }
}

async function refreshTheme(): Promise<void> {
  const response = await window.fetch('/api/account-settings/theme-css', { cache: 'no-store' })
  if (!response.ok) throw new Error('Theme refresh failed')
  replaceThemeCss(await response.text())
}

/** `address` has no protocol, for example "localhost:8080". Its server uses that of the service. */
function getRealtimeHostOptions(address = ''): Partial<Options> {
  if (!address) return {}
  const { protocol } = new URL(serviceOrigin)
  const { hostname, port } = new URL(`${protocol}//${address}`)
  const isSecure = protocol === 'https:'
  return {
    wsHost: hostname,
    forceTLS: isSecure,
    enabledTransports: ['ws', 'wss'],
    ...(port && { wsPort: Number(port), wssPort: Number(port) }),
  }
}
