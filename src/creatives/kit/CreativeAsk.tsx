import { useState, type ReactNode } from 'react'
import { Button, HelpTrigger, Select, Toolbar } from '../../kit/ui/index.ts'
import { SelectWithNote } from './SelectWithNote.tsx'
import './creative-ask.css'

export interface PromptSuggestion {
  label: string
  /** The text that is sent to the assistant. */
  prompt: string
}

interface CreativeAskProps {
  suggestions: readonly PromptSuggestion[]
  /**
   * Disables the "Ask" button. Set this while there are unsaved changes, because the assistant
   * can't see them.
   */
  disabled?: boolean
  onAsk: (prompt: string) => void
  /** The button for changing the brand kit. */
  brandControl?: ReactNode
}

/** Lets the user choose and send a suggested prompt about the open design to the assistant. */
export function CreativeAsk({
  suggestions,
  disabled = false,
  onAsk,
  brandControl,
}: CreativeAskProps) {
  const [selectedLabel, setSelectedLabel] = useState('')
  const suggestion = suggestions.find(({ label }) => label === selectedLabel) ?? suggestions[0]
  return (
    <Toolbar className="qv-creative-ask">
      <strong>Make it yours</strong>
      <HelpTrigger variant="assistant-help" title="Make it yours">
        <p>
          Select an item on the canvas to edit it. Save your draft before asking Quorvin to work on
          that version. Choose a suggestion here and press Ask to continue in chat.
        </p>
      </HelpTrigger>
      {brandControl}
      <span>Ask Quorvin</span>
      <SelectWithNote note={disabled && 'Save changes to ask'}>
        <Select
          aria-label="Ask Quorvin suggestion"
          options={suggestions.map(({ label }) => label)}
          value={suggestion?.label ?? ''}
          onChange={setSelectedLabel}
        />
      </SelectWithNote>
      <Button
        size="small"
        disabled={disabled}
        onClick={() => suggestion && onAsk(suggestion.prompt)}
      >
        Ask
      </Button>
    </Toolbar>
  )
}
