import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button, FieldGroup } from '../../../../kit/ui/index.ts'
import { isDocumentColor } from '../vocabulary.ts'

interface ColorFieldProps {
  label: string
  value: string | undefined
  /** Called with the chosen color, or with undefined to use the company's default color. */
  onChange: (color: string | undefined) => void
  swatches?: readonly string[]
  transparent?: boolean
  disabled?: boolean
}

/** Field for a color of the document. If it is cleared, the company's default color is used. */
export function ColorField(props: ColorFieldProps) {
  const { label, value, onChange, swatches = [], transparent = false, disabled } = props
  const validSwatches = [...new Set(swatches.filter(isDocumentColor))]
  return (
    <FieldGroup label={label} disabled={disabled} className="qv-color-field">
      <ColorPicker label={label} value={value} onChange={onChange} />
      <HexColorField label={label} value={value} onChange={onChange} transparent={transparent} />
      {validSwatches.map((color) => (
        <button
          key={color}
          type="button"
          className="qv-color-swatch"
          style={{ background: color }}
          title={color}
          aria-label={`${label} ${color}`}
          data-qv-shape-preserve=""
          onClick={() => onChange(color)}
        />
      ))}
      {transparent && (
        <Button tone="quiet" size="small" onClick={() => onChange('transparent')}>
          Transparent
        </Button>
      )}
      <Button
        tone="quiet"
        size="small"
        aria-label={`${label}: default`}
        onClick={() => onChange(undefined)}
      >
        Default
      </Button>
    </FieldGroup>
  )
}

function HexColorField(
  props: Pick<ColorFieldProps, 'label' | 'value' | 'onChange' | 'transparent'>,
) {
  const { label, value = '', onChange, transparent } = props
  const [input, setInput] = useState<string | null>(null)
  const applyColorInput = () => {
    const text = input?.trim() ?? value
    setInput(null)
    if (text === value) return
    if (!text) onChange(undefined)
    else if (isDocumentColor(text) || (transparent && text === 'transparent')) onChange(text)
  }
  return (
    <input
      aria-label={`${label} hex`}
      placeholder="Company default"
      maxLength={11}
      value={input ?? value}
      onChange={({ target }) => setInput(target.value)}
      onBlur={applyColorInput}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        applyColorInput()
      }}
    />
  )
}

interface ColorPickerProps {
  /**
   * The id of the color input, for an existing label. Without it, `label` is the accessible name.
   */
  id?: string
  label?: string
  value: string | undefined
  onChange: (color: string) => void
}

/**
 * The browser's color picker. Calls `onChange` when a color is chosen, but not while the pointer
 * moves across the palette. This requires the native `change` event, which React doesn't support.
 */
export function ColorPicker({ id, label, value, onChange }: ColorPickerProps) {
  const picker = useRef<HTMLInputElement>(null)
  const displayedColor = isDocumentColor(value) ? value.toLowerCase() : '#ffffff'
  const reportColor = useEffectEvent((color: string) => {
    if (color !== displayedColor || !value) onChange(color)
  })
  useEffect(() => {
    if (picker.current) picker.current.value = displayedColor
  }, [displayedColor])
  useEffect(() => {
    const input = picker.current
    const handleColorInputChange = () => input && reportColor(input.value)
    input?.addEventListener('change', handleColorInputChange)
    return () => input?.removeEventListener('change', handleColorInputChange)
  }, [])
  return (
    <input ref={picker} id={id} type="color" aria-label={label} defaultValue={displayedColor} />
  )
}
