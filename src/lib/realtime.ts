/** The part of the realtime client that the app uses. */
export interface RealtimeClient {
  subscribe(channel: string): RealtimeChannel
  unsubscribe(channel: string): void
  disconnect(): void
}

interface RealtimeChannel {
  /** Calls `handler` for each event. Check its `data`, which can be anything. */
  bind(event: string, handler: (data: unknown) => void): unknown
  unbind_all(): unknown
}

declare global {
  interface Window {
    PUSHER_APP_KEY?: string
    PUSHER_APP_CLUSTER?: string
    QuorvinRealtime?: new (key: string, options: { cluster: string }) => RealtimeClient
  }
}

/** Only the phone shell provides a realtime client. In browsers, this returns null. */
export function connectRealtime(): RealtimeClient | null {
  const { QuorvinRealtime: Client, PUSHER_APP_KEY: key, PUSHER_APP_CLUSTER: cluster } = window
  return Client && key && cluster ? new Client(key, { cluster }) : null
}
