import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './chip.css'

interface ChipProps extends Omit<ComponentProps<'button'>, 'children'> {
  label: string
  pressed?: boolean
  /**
   * Called when the user removes the chip with its button "×". Without it, there is no such button.
   */
  onRemove?: (() => void) | undefined
}

/** One of several short options. Without `onClick`, it is only a label, which can be removed. */
export function Chip({ label, pressed = false, onRemove, className, ...button }: ChipProps) {
  return (
    <span
      className={joinClassNames('qv-chip qv-shape-button', className)}
      data-pressed={pressed || undefined}
    >
      {button.onClick ? (
        <button type="button" aria-pressed={pressed} data-qv-shape-preserve="" {...button}>
          {label}
        </button>
      ) : (
        <span>{label}</span>
      )}
      {onRemove && (
        <button
          type="button"
          aria-label={`Remove ${label}`}
          title="Remove"
          disabled={button.disabled}
          data-qv-shape-preserve=""
          onClick={() => onRemove()}
        >
          <X aria-hidden="true" />
        </button>
      )}
    </span>
  )
}

/** Related chips, which wrap if there isn't enough room. */
export const Chips = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div {...rest} className={joinClassNames('qv-chips', className)} />
)
