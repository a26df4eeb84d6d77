import type { CSSProperties } from 'react'
import './thread-source.css'

const SOURCES: Readonly<Record<string, { label: string; color: string }>> = {
  chatgpt: { label: 'GPT', color: '#10a37f' },
  claude: { label: 'Claude', color: '#ea580c' },
  gemini: { label: 'Gemini', color: '#3b82f6' },
  deepseek: { label: 'DeepSeek', color: '#8b5cf6' },
}

/**
 * Shows which app a conversation was imported from. Renders nothing for conversations that began
 * here.
 */
export function ImportSourceBadge({ source }: { source?: string | undefined }) {
  if (!source || source === 'quorvin') return null
  const knownSource = Object.hasOwn(SOURCES, source) ? SOURCES[source] : undefined
  const { label, color } = knownSource ?? { label: source, color: '#6b7280' }
  return (
    <small className="qv-thread-source" style={{ '--qv-source': color } as CSSProperties}>
      {label}
    </small>
  )
}
