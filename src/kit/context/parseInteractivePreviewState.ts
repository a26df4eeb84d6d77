import { shortenText } from '../../lib/text.ts'

/** State that the page inside the preview frame reports. */
export interface InteractivePreviewState {
  text: string
  controls: string
  lastAction: string
  error: string
}

/** Parses a message from the preview frame. The caller must check that it comes from that frame. */
export function parseInteractivePreviewState(data: unknown): InteractivePreviewState | null {
  if (typeof data !== 'object' || data === null) return null
  const message = data as Record<string, unknown>
  if (message['type'] !== 'qv:interactive-preview-state') return null
  const readShortenedTextField = (name: string, limit: number) => {
    const value = message[name]
    return typeof value === 'string' ? shortenText(value, limit) : ''
  }
  return {
    text: readShortenedTextField('text', 4000),
    controls: readShortenedTextField('controls', 1200),
    lastAction: readShortenedTextField('lastAction', 160),
    error: readShortenedTextField('error', 300),
  }
}
