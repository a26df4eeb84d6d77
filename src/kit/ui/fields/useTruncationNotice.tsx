import {
  useState,
  type ChangeEvent,
  type ClipboardEvent,
  type CompositionEvent,
  type InputEvent,
} from 'react'
import { shortenText, formatCount, formatCountWithNoun } from '../../../lib/text.ts'

interface Truncation {
  count: number
  limit: number
  /**
   * The part of the text that is still in the field, or null until the browser has cut the text.
   */
  text: string | null
}

type Control = HTMLInputElement | HTMLTextAreaElement

/**
 * Browsers cut text that is too long for a field without telling the user. This returns a `note`
 * that says how much was cut off, until the text in the field is changed.
 */
export function useTruncationNotice(value: string | null) {
  const [truncation, setTruncation] = useState<Truncation | null>(null)
  const showNoticeIfTruncated = (field: Control, textToInsert: string) => {
    const { value: before, maxLength, selectionStart, selectionEnd } = field
    if (maxLength < 0) return
    const inserted = textToInsert.replaceAll('\r\n', '\n').trimEnd()
    const freeCharacters = maxLength - before.length + (selectionEnd ?? 0) - (selectionStart ?? 0)
    const count = inserted.length - freeCharacters
    setTruncation(
      count > 0 ? { count, limit: maxLength, text: freeCharacters > 0 ? null : before } : null,
    )
  }
  return {
    note: truncation && (truncation.text ?? value) === value && (
      <span className="qv-field-error" role="alert">
        Text shortened by {formatCountWithNoun(truncation.count, 'character')}. The limit is{' '}
        {formatCount(truncation.limit)}.
      </span>
    ),

    /**
     * Shortens a text that the app inserts into the field, and shows the note if something was cut
     * off: `onChange(truncation.truncate(text, maxLength))`.
     */
    truncate(text: string, limit: number): string {
      const remainingText = shortenText(text, limit)
      const count = text.length - remainingText.length
      setTruncation(count > 0 ? { count, limit, text: remainingText } : null)
      return remainingText
    },

    /**
     * Returns props for a text field that update `note` if pasted or dictated text is cut off:
     * `<input {...truncation.bindInput(onChange)} />`.
     */
    bindInput: (onChange: (text: string) => void) => ({
      onPaste: ({ currentTarget, clipboardData }: ClipboardEvent<Control>) =>
        showNoticeIfTruncated(currentTarget, clipboardData.getData('text')),
      /** A phone's keyboard can insert copied text without a `paste` event. */
      onBeforeInput({ currentTarget, data, nativeEvent }: InputEvent<Control>) {
        if (nativeEvent.type === 'textInput' && data.length > 1)
          showNoticeIfTruncated(currentTarget, data)
      },
      /**
       * Shows the notice for text from dictation or an input method, which is only cut at the end
       * of the composition.
       */
      onCompositionEnd({ currentTarget, data }: CompositionEvent<Control>) {
        const { value: text, maxLength, selectionEnd } = currentTarget
        // If the field contains all of the composed text, nothing was cut. Search the whole field
        // for it, because a click elsewhere also ends the composition, and moves the caret.
        if (text.length !== maxLength || text.includes(data)) return
        const before = text.slice(0, selectionEnd ?? maxLength)
        let keptLength = data.length
        while (!before.endsWith(data.slice(0, keptLength))) keptLength--
        if (keptLength < data.length)
          setTruncation({ count: data.length - keptLength, limit: maxLength, text })
      },
      onChange({ currentTarget }: ChangeEvent<Control>) {
        const text = currentTarget.value
        setTruncation((current) => (current?.text === null ? { ...current, text } : current))
        onChange(text)
      },
    }),
  }
}
