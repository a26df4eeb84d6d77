import { useRef } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { Field, splitLabelAndControlProps, type NativeFieldProps } from './Field.tsx'
import './range-field.css'

type RangeFieldProps = Omit<
  NativeFieldProps<'input'>,
  'type' | 'value' | 'onChange' | 'required' | 'min' | 'max'
> & {
  value: number
  onChange: (value: number) => void
  min: number
  max: number
  /** Formats the value next to the label: `(value) => `${value}%``. */
  format?: (value: number) => string
}

/** A slider, for values that are estimated rather than counted. */
export function RangeField({ format = String, className, ...props }: RangeFieldProps) {
  const [labelProps, { assistantFieldName, value, onChange, ...input }] =
    splitLabelAndControlProps(props)
  const valueBefore = useRef(value)
  return (
    <Field {...labelProps} className={joinClassNames('qv-range-field', className)}>
      {(control) => (
        <>
          {/* Turn off `aria-live`, because screen readers already announce the value of the slider. */}
          <output htmlFor={control.id} aria-live="off">
            {format(value)}
          </output>
          <input
            {...input}
            {...control}
            type="range"
            value={value}
            aria-valuetext={format(value)}
            data-panel-field={assistantFieldName}
            onPointerDown={() => {
              valueBefore.current = value
            }}
            // The touch turned out to scroll the page, so restore the value.
            onPointerCancel={() => {
              if (value !== valueBefore.current) onChange(valueBefore.current)
            }}
            onChange={({ target }) => onChange(target.valueAsNumber)}
          />
        </>
      )}
    </Field>
  )
}
