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
  /** The remaining text, or null until the browser has cut it. */
  text: string | null
}

type Control = HTMLInputElement | HTMLTextAreaElement

/**
 * Browsers cut text that is too long for a field without telling the user. The `note` says how much
 * is missing, until the remaining text is changed.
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

    /** For text that is inserted by code: `onChange(truncation.fit(text, maxLength))`. */
    fit(text: string, limit: number): string {
      const kept = cutText(text, limit)
      const count = text.length - kept.length
      setCut(count > 0 ? { count, limit, text: kept } : null)
      return kept
    },

    /** For text that is typed or pasted: `<input {...truncation.watch(onChange)} />`. */
    watch: (onChange: (text: string) => void) => ({
      onPaste: ({ currentTarget, clipboardData }: ClipboardEvent<Control>) =>
        insert(currentTarget, clipboardData.getData('text')),
      /** A phone's keyboard can insert copied text without a `paste` event. */
      onBeforeInput({ currentTarget, data, nativeEvent }: InputEvent<Control>) {
        if (nativeEvent.type === 'textInput' && data.length > 1) insert(currentTarget, data)
      },
      /** Text from dictation or an input method is cut at the end of the composition. */
      onCompositionEnd({ currentTarget, data }: CompositionEvent<Control>) {
        const { value: text, maxLength, selectionEnd } = currentTarget
        // A click elsewhere also ends the composition. Nothing was cut then, and the caret moved.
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
