import { memo, useImperativeHandle, useLayoutEffect } from 'react'
import { Field, splitLabelAndControlProps, type NativeFieldProps } from './Field.tsx'
import { useTextAreaAutoHeight } from './useTextAreaAutoHeight.ts'
import { useTruncationNotice } from './useTruncationNotice.tsx'

type TextAreaOrNull = HTMLTextAreaElement | null

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [labelProps, { assistantFieldName, value, onChange, ref, ...area }] =
    splitLabelAndControlProps(props)
  const truncation = useTruncationNotice(value)
  const areaRef = useTextAreaAutoHeight(value)
  // Also pass the element to the caller's `ref`.
  useImperativeHandle<TextAreaOrNull, TextAreaOrNull>(ref, () => areaRef.current, [areaRef])
  const { autoFocus = false } = area
  useLayoutEffect(() => {
    // Put the caret at the end of the existing text. By default, browsers put it at the start.
    const end = areaRef.current?.value.length ?? 0
    if (autoFocus) areaRef.current?.setSelectionRange(end, end)
  }, [autoFocus, areaRef])
  return (
    <Field {...labelProps} help={truncation.note ?? labelProps.help}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          ref={areaRef}
          value={value ?? ''}
          data-panel-field={assistantFieldName}
          {...truncation.bindInput(onChange)}
        />
      )}
    </Field>
  )
})
