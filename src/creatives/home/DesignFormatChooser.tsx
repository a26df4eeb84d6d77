import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import {
  Button,
  TextAreaWithDictation,
  HintText,
  ActionError,
  SelectField,
  Toolbar,
} from '../../kit/ui/index.ts'
import { DESIGN_FORMATS, findDesignFormatInBrief } from '../document/formats.ts'
import { useTextKeptInStudio } from '../panel/useTextKeptInStudio.ts'
import {
  createDesignPrompt,
  describeDesignFormat,
  FORMAT_OPTIONS,
  getDesignFormat,
} from './designFormatOptions.ts'
import './format-chooser.css'

const SUBMIT_FAILED =
  'Chat could not start this request. Finish the current response or reload, then try again. Your brief is kept.'

interface DesignFormatChooserProps {
  /** True while the open design has unsaved changes, which have to be saved or discarded first. */
  disabled: boolean
  /**
   * Sends the request for a new design to the assistant. Rejects if the conversation can't accept
   * it.
   */
  onSubmit: (text: string) => Promise<void>
  /** Shows the templates for this design format. */
  onTemplates: (format: string) => void
}

/** Lets the user describe a new design and choose its format. */
export function DesignFormatChooser({ disabled, onSubmit, onTemplates }: DesignFormatChooserProps) {
  const [brief, setBrief, clearSentBrief] = useTextKeptInStudio('design brief')
  const [pickedKey, setPickedKey] = useState<string>()
  const [isDictating, setDictating] = useState(false)
  const { run, busy, error } = useActionRunner()
  const chosenFormat =
    pickedKey === undefined
      ? (findDesignFormatInBrief(brief) ?? DESIGN_FORMATS[0])
      : getDesignFormat(pickedKey)
  const submitBrief = () =>
    run('send', async () => {
      await onSubmit(createDesignPrompt(chosenFormat, brief)).catch(() => {
        throw new Error(SUBMIT_FAILED)
      })
      clearSentBrief()
    })
  return (
    <section className="qv-format-chooser" aria-label="Choose a design format">
      <TextAreaWithDictation
        label="What are we making?"
        hideLabel
        placeholder="A welcoming flyer for our open house…"
        rows={2}
        maxLength={4000}
        dictation={{ onBusy: setDictating }}
        value={brief}
        disabled={disabled}
        onChange={setBrief}
      />
      <Toolbar>
        <SelectField
          label="Format"
          value={chosenFormat.key}
          disabled={disabled}
          onChange={setPickedKey}
          options={FORMAT_OPTIONS}
        />
        <Button
          tone="primary"
          disabled={disabled || isDictating || !brief.trim()}
          busy={busy}
          onClick={() => void submitBrief()}
        >
          {busy ? 'Sending…' : 'Create with Quorvin'}
        </Button>
        <Button tone="quiet" disabled={disabled} onClick={() => onTemplates(chosenFormat.key)}>
          Browse templates
        </Button>
        <HintText>{describeDesignFormat(chosenFormat)}</HintText>
      </Toolbar>
      <ActionError>{error}</ActionError>
    </section>
  )
}
