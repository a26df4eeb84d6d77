import { useId, type ComponentProps, type CSSProperties, type ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import './choice.css'
import './field.css'

export interface CheckboxOrRadioProps extends Omit<
  ComponentProps<'input'>,
  'id' | 'checked' | 'value' | 'onChange'
> {
  type: 'checkbox' | 'radio'
  label: ReactNode
  help?: ReactNode
  /** Error message for the value. A collapsed section around it expands to show it. */
  error?: string | null | undefined
  value: boolean
  onChange: (value: boolean) => void
  /**
   * An icon on a colored tile. Meant for a `ToggleRow`, where it is at the opposite end of the row
   * from the switch.
   */
  icon?: IconChoice | undefined
  /** Colors of the tile behind the icon, to distinguish several switches. */
  iconColor?: 'accent' | CategoryColor | undefined
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
}

type CategoryColor = 'emerald' | 'teal' | 'indigo' | 'green' | 'blue' | 'yellow' | 'purple' | 'pink'

/** A checkbox or radio button with its label. */
export function CheckboxOrRadio(props: CheckboxOrRadioProps) {
  const {
    label,
    help,
    error,
    value,
    onChange,
    icon,
    iconColor,
    assistantFieldName,
    className,
    ...input
  } = props
  const id = useId()
  // Screen readers use only the label as the name. The help text and the error are the description.
  const hasDescription = Boolean(help || error)
  return (
    <label className={joinClassNames('qv-checkbox', className)}>
      <input
        {...input}
        aria-disabled={input.readOnly || undefined}
        checked={value}
        data-panel-field={assistantFieldName}
        aria-invalid={error ? true : undefined}
        aria-labelledby={hasDescription ? `${id}-label` : undefined}
        aria-describedby={hasDescription ? `${id}-words` : undefined}
        onChange={(event) => onChange(event.target.checked)}
      />
      {hasDescription ? (
        <span>
          <span id={`${id}-label`}>{label}</span>
          <small id={`${id}-words`}>
            {error && (
              <span className="qv-field-error" data-qv-field-error="">
                {error}
              </span>
            )}
            {help}
          </small>
        </span>
      ) : (
        <span>{label}</span>
      )}
      {icon && (
        <i className="qv-toggle-icon" style={iconColor && getIconTileColors(iconColor)}>
          {renderIcon(icon)}
        </i>
      )}
    </label>
  )
}

const getIconTileColors = (color: 'accent' | CategoryColor) =>
  (color === 'accent'
    ? { '--qv-tile': 'var(--qv-accent-text)', '--qv-tile-bg': 'var(--qv-accent-tint)' }
    : {
        '--qv-tile': `var(--qv-cat-${color})`,
        '--qv-tile-bg': `var(--qv-cat-${color}-bg)`,
      }) as CSSProperties
