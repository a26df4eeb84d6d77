/*
 * Offers a choice of formats and hands the chosen one to the caller, which does the copying. Only
 * the key of the format is kept in state; the description and the object for onCopy are looked up
 * from it on each render. For an unsaved design, the copy button is disabled and a save button
 * appears beside it.
 */
import { useState } from 'react'
import { Button, HintText, SelectField, Toolbar } from '../../kit/ui/index.ts'
import { DESIGN_FORMATS } from '../document/formats.ts'
import { SaveButton } from '../kit/SaveButton.tsx'
import { describeDesignFormat, FORMAT_OPTIONS, getDesignFormat } from './designFormatOptions.ts'
import './format-chooser.css'

interface ResizedCopyFormProps {
  /**
   * Blocks the format field and the copy button, and makes the save button appear busy.
   */
  disabled: boolean
  /** Whether the design is saved. Only saved designs can be copied to another format. */
  isSaved: boolean
  onSave: () => void
  onCopy: (format: { name: string; width: number; height: number }) => void
}

/** Lets the user copy a design to another format. */
export function ResizedCopyForm({ disabled, isSaved, onSave, onCopy }: ResizedCopyFormProps) {
  const [formatKey, setFormatKey] = useState<string>(DESIGN_FORMATS[0].key)
  // An unknown key gives the first format, so there is a format to describe and copy in any case.
  const chosenFormat = getDesignFormat(formatKey)
  return (
    <section className="qv-format-chooser" aria-label="Choose a design format">
      <SelectField
        label="Copy format"
        value={formatKey}
        disabled={disabled}
        onChange={setFormatKey}
        options={FORMAT_OPTIONS}
      />
      <HintText>{describeDesignFormat(chosenFormat)}</HintText>
      {isSaved ? (
        <HintText>
          Your original stays unchanged. Review text wrapping and image crops in the new draft.
        </HintText>
      ) : (
        <HintText>Save this design before creating a separate copy.</HintText>
      )}
      <Toolbar>
        <Button
          tone={isSaved ? 'primary' : 'secondary'}
          disabled={disabled || !isSaved}
          onClick={() => onCopy(chosenFormat)}
        >
          Create a copy in this format
        </Button>
        {!isSaved && (
          <SaveButton busy={disabled} onClick={onSave}>
            Save design
          </SaveButton>
        )}
      </Toolbar>
    </section>
  )
}
