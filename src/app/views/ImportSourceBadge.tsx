import type { CSSProperties } from 'react'
import './thread-source.css'

const SOURCES: Readonly<Record<string, { label: string; colour: string }>> = {
  chatgpt: { label: 'GPT', colour: '#10a37f' },
  claude: { label: 'Claude', colour: '#ea580c' },
  gemini: { label: 'Gemini', colour: '#3b82f6' },
  deepseek: { label: 'DeepSeek', colour: '#8b5cf6' },
}

/**
 * Shows which app a conversation was imported from. Renders nothing for conversations that began
 * here.
 */
export function ImportSourceBadge({ source }: { source?: string | undefined }) {
  if (!source || source === 'quorvin') return null
  const knownSource = Object.hasOwn(SOURCES, source) ? SOURCES[source] : undefined
  const { label, colour } = knownSource ?? { label: source, colour: '#6b7280' }
  return (
    <small className="qv-thread-source" style={{ '--qv-source': colour } as CSSProperties}>
      {label}
    </small>
  )
}
