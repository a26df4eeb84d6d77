import { memo, useImperativeHandle, useLayoutEffect } from 'react'
import { Field, splitFieldProps, type NativeFieldProps } from './Field.tsx'
import { useAutoHeight } from './useAutoHeight.ts'
import { useTruncation } from './useTruncation.tsx'

type Area = HTMLTextAreaElement | null

export const TextAreaField = memo(function TextAreaField(props: NativeFieldProps<'textarea'>) {
  const [texts, { field, value, onChange, ref, ...area }] = splitFieldProps(props)
  const truncation = useTruncation(value)
  const areaRef = useAutoHeight(value)
  useImperativeHandle<Area, Area>(ref, () => areaRef.current, [areaRef])
  const { autoFocus = false } = area
  useLayoutEffect(() => {
    // Put the caret after the existing text. By default, the browser puts it before that.
    const end = areaRef.current?.value.length ?? 0
    if (autoFocus) areaRef.current?.setSelectionRange(end, end)
  }, [autoFocus, areaRef])
  return (
    <Field {...texts} help={truncation.note ?? texts.help}>
      {(control) => (
        <textarea
          rows={3}
          {...area}
          {...control}
          ref={areaRef}
          value={value ?? ''}
          data-panel-field={field}
          {...truncation.bindInput(onChange)}
        />
      )}
    </Field>
  )
})
