import { memo, useImperativeHandle, useLayoutEffect } from 'react'
import { Field, splitWords, type NativeFieldProps } from './Field.tsx'
import { useTextHeight } from './useTextHeight.ts'
import { useTruncation } from './useTruncation.tsx'

type Area = HTMLTextAreaElement | null

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [words, { field, value, onChange, ref, ...area }] = splitWords(props)
  const truncation = useTruncation(value)
  const fitted = useTextHeight(value)
  useImperativeHandle<Area, Area>(ref, () => fitted.current, [fitted])
  const { autoFocus = false } = area
  useLayoutEffect(() => {
    // Otherwise, the browser would put the caret before the existing text.
    const end = fitted.current?.value.length ?? 0
    if (autoFocus) fitted.current?.setSelectionRange(end, end)
  }, [autoFocus, fitted])
  return (
    <Field {...words} help={truncation.note ?? words.help}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          ref={fitted}
          value={value ?? ''}
          data-panel-field={field}
          {...truncation.watch(onChange)}
        />
      )}
    </Field>
  )
})
