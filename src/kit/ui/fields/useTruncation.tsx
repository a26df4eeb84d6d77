import {
  useState,
  type ChangeEvent,
  type ClipboardEvent,
  type CompositionEvent,
  type InputEvent,
} from 'react'
import { cutText, formatCount, plural } from '../../../lib/text.ts'

interface Cut {
  count: number
  limit: number
  /** What is left of it; null until the browser has cut it. */
  text: string | null
}

type Control = HTMLInputElement | HTMLTextAreaElement

/**
 * Text that is longer than its field takes is cut, by the browser without a word. The `note` says how
 * much is missing, for as long as the rest stays as it is.
 */
export function useTruncation(value: string | null) {
  const [cut, setCut] = useState<Cut | null>(null)
  const insert = (field: Control, text: string) => {
    const { value: before, maxLength, selectionStart, selectionEnd } = field
    if (maxLength < 0) return
    const inserted = text.replaceAll('\r\n', '\n').trimEnd()
    const room = maxLength - before.length + (selectionEnd ?? 0) - (selectionStart ?? 0)
    const count = inserted.length - room
    setCut(count > 0 ? { count, limit: maxLength, text: room > 0 ? null : before } : null)
  }
  return {
    note: cut && (cut.text ?? value) === value && (
      <span className="qv-field-error" role="alert">
        Cut by {plural(cut.count, 'character')}: this field takes {formatCount(cut.limit)}.
      </span>
    ),

    /** Whatever comes by code: `onChange(truncation.fit(text, maxLength))`. */
    fit(text: string, limit: number): string {
      const kept = cutText(text, limit)
      const count = text.length - kept.length
      setCut(count > 0 ? { count, limit, text: kept } : null)
      return kept
    },

    /** What is typed and pasted: `<input {...truncation.watch(onChange)} />`. */
    watch: (onChange: (text: string) => void) => ({
      onPaste: ({ currentTarget, clipboardData }: ClipboardEvent<Control>) =>
        insert(currentTarget, clipboardData.getData('text')),
      /** A phone's keyboard inserts what it has copied without a paste. */
      onBeforeInput({ currentTarget, data, nativeEvent }: InputEvent<Control>) {
        if (nativeEvent.type === 'textInput' && data.length > 1) insert(currentTarget, data)
      },
      /** Words that it hears, or writes letter by letter, are cut once they are done. */
      onCompositionEnd({ currentTarget, data }: CompositionEvent<Control>) {
        const { value: text, maxLength, selectionEnd } = currentTarget
        // A press elsewhere ends the last word, too: nothing is cut then, and the caret has gone on.
        if (text.length !== maxLength || text.includes(data)) return
        const before = text.slice(0, selectionEnd ?? maxLength)
        let kept = data.length
        while (!before.endsWith(data.slice(0, kept))) kept--
        if (kept < data.length) setCut({ count: data.length - kept, limit: maxLength, text })
      },
      onChange({ currentTarget }: ChangeEvent<Control>) {
        const text = currentTarget.value
        setCut((known) => (known?.text === null ? { ...known, text } : known))
        onChange(text)
      },
    }),
  }
}
