import { ChevronRight } from 'lucide-react'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, type Tone } from '../../../kit/ui/index.ts'
import type { PromptCatalogEntry } from './entry.ts'

interface PromptProps {
  entry: PromptCatalogEntry
  disabled: boolean
  onSelect: () => void
}

const MODES: Record<PromptCatalogEntry['mode'], { action: string; tone: Tone }> = {
  send: { action: 'Run now', tone: 'success' },
  edit: { action: 'Edit first', tone: 'accent' },
}

export function PromptButton({ entry, disabled, onSelect }: PromptProps) {
  const { label, description, prompt, mode } = entry
  const { action, tone } = MODES[mode]
  return (
    <button
      type="button"
      className="qv-prompt"
      disabled={disabled}
      onClick={onSelect}
      data-qv-shape-preserve="prompt-library-entry"
    >
      <strong>{label}</strong>
      <Badge tone={tone}>{action}</Badge>
      <small>{description}</small>
      <q>{prompt}</q>
    </button>
  )
}

export function PhonePromptCard({ entry, disabled, onSelect }: PromptProps) {
  const { label, description, prompt, mode } = entry
  const { action } = MODES[mode]
  return (
    <article className="qv-help-prompt qv-shape-container">
      <h4>{label}</h4>
      <AnimatedDetails className="qv-help-preview">
        <summary>
          Preview prompt <ChevronRight size={16} aria-hidden="true" />
        </summary>
        <p>{description}</p>
        <blockquote>{prompt}</blockquote>
      </AnimatedDetails>
      <Button disabled={disabled} aria-label={`${action}: ${label}`} onClick={onSelect}>
        {action}
      </Button>
    </article>
  )
}
