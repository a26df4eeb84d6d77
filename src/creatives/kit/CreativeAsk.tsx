import { useState, type ReactNode } from 'react'
import { Button, HelpTrigger, Select, Toolbar } from '../../kit/ui/index.ts'
import { SelectWithNote } from './SelectWithNote.tsx'
import './creative-ask.css'

interface CreativeAskProps {
  /** The suggestions that the user can choose from, each with the prompt for the assistant. */
  options: readonly (readonly [suggestion: string, prompt: string])[]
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
export function CreativeAsk({ options, disabled = false, onAsk, brandControl }: CreativeAskProps) {
  const [selectedSuggestion, setSelectedSuggestion] = useState('')
  const currentOption =
    options.find(([suggestion]) => suggestion === selectedSuggestion) ?? options[0]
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
          options={options.map(([suggestion]) => suggestion)}
          value={currentOption?.[0] ?? ''}
          onChange={setSelectedSuggestion}
        />
      </SelectWithNote>
      <Button
        size="small"
        disabled={disabled}
        onClick={() => currentOption && onAsk(currentOption[1])}
      >
        Ask
      </Button>
    </Toolbar>
  )
}
