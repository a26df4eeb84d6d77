/** A response that is sent in parts, as server-sent events. */
export interface EventStream {
  send(data: unknown): void
  /** Sends text unchanged, to simulate broken events. */
  sendRaw(text: string): void
  /** Ends the response normally. */
  close(): void
  /** Closes the connection in the middle of the response. */
  destroy(): void
  /** Whether the stream has ended or the client has disconnected. */
  readonly closed: boolean
}

export function createEventStreamResponse(
  writeEvents: (stream: EventStream) => void | Promise<void>,
): Response {
  const encoder = new TextEncoder()
  let closed = false
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      const stream: EventStream = {
        sendRaw(text) {
          if (!closed) controller.enqueue(encoder.encode(text))
        },
        send: (data) =>
          stream.sendRaw(`data: ${typeof data === 'string' ? data : JSON.stringify(data)}\n\n`),
        close() {
          if (!closed) controller.close()
          closed = true
        },
        destroy() {
          if (!closed) controller.error(new Error('The connection was cut.'))
          closed = true
        },
        get closed() {
          return closed
        },
      }
      void Promise.resolve(writeEvents(stream)).then(stream.close, stream.destroy)
    },
    cancel() {
      closed = true
    },
  })
  return new Response(body, {
    headers: { 'Content-Type': 'text/event-stream; charset=utf-8', 'Cache-Control': 'no-store' },
  })
}

/**
 * An event stream that ignores everything. It is used to compute a response without streaming it.
 */
export const SILENT_STREAM: EventStream = {
  send() {},
  sendRaw() {},
  close() {},
  destroy() {},
  closed: false,
}

export const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
