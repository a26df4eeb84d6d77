import type { WebSocket } from 'ws'

/**
 * Server for the app's realtime connection. Clients subscribe to channels, and features publish
 * events to these channels.
 */
export type Realtime = ReturnType<typeof createRealtimeServer>

export function createRealtimeServer() {
  const listeners = new Map<string, Set<WebSocket>>()

  return {
    connect(socket: WebSocket) {
      sendSocketEvent(socket, 'pusher:connection_established', {
        socket_id: '1.1',
        activity_timeout: 120,
      })
      socket.on('message', (raw: Buffer) => {
        const { event, data } = parseSocketMessage(raw)
        if (event === 'pusher:ping') sendSocketEvent(socket, 'pusher:pong', {})
        const channel = data?.channel
        if (!channel) return
        const members = listeners.get(channel) ?? new Set()
        listeners.set(channel, members)
        if (event === 'pusher:unsubscribe') members.delete(socket)
        if (event !== 'pusher:subscribe') return
        members.add(socket)
        sendSocketEvent(socket, 'pusher_internal:subscription_succeeded', {}, channel)
      })
      socket.on('close', () => {
        for (const members of listeners.values()) members.delete(socket)
      })
    },

    publish(channel: string, event: string, data: unknown) {
      for (const socket of listeners.get(channel) ?? [])
        sendSocketEvent(socket, event, data, channel)
    },
  }
}

interface Message {
  event?: string
  data?: { channel?: string }
}

/**
 * Parses a message that a client has sent over the realtime connection. An invalid message is
 * treated as empty.
 */
function parseSocketMessage(raw: Buffer): Message {
  try {
    return (JSON.parse(raw.toString()) as Message | null) ?? {}
  } catch {
    return {}
  }
}

function sendSocketEvent(socket: WebSocket, event: string, data: unknown, channel?: string) {
  socket.send(JSON.stringify({ event, channel, data: JSON.stringify(data) }))
}
