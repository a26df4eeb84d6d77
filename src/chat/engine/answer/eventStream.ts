/** Received text of an event stream that hasn't been parsed yet. */
export interface EventBuffer {
  text: string
}

/** Removes all complete events from the buffer and yields their data. */
export function* parseSseEvents(buffer: EventBuffer): Generator<string, void, undefined> {
  for (;;) {
    const end = buffer.text.indexOf('\n\n')
    if (end < 0) return
    const lines = buffer.text.slice(0, end).split('\n')
    buffer.text = buffer.text.slice(end + 2)
    const data = lines.filter((line) => line.startsWith('data:'))
    if (data.length > 0)
      yield data
        .map((line) => line.slice(5).replace(/^\s/, ''))
        .join('\n')
        .trim()
  }
}
