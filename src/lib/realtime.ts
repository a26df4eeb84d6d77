/** The functions of the realtime library that the app uses to receive events from the service. */
export interface RealtimeClient {
  subscribe(channel: string): RealtimeChannel
  unsubscribe(channel: string): void
  disconnect(): void
}

interface RealtimeChannel {
  /**
   * Calls `handler` for each event of this type. Check the event's `data`, which can be anything.
   */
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

/**
 * Connects to the service's realtime events. Returns null in browsers, because only the phone app
 * provides the library.
 */
export function connectRealtimeClient(): RealtimeClient | null {
  const { QuorvinRealtime: Client, PUSHER_APP_KEY: key, PUSHER_APP_CLUSTER: cluster } = window
  return Client && key && cluster ? new Client(key, { cluster }) : null
}
