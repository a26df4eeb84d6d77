/*
 * Renders a button that shows just an icon, so `label` names it for screen readers and in the
 * tooltip.
 */
import type { ComponentProps } from 'react'
import type { IconName } from './icons.ts'
import { UiIcon } from './UiIcon.tsx'

interface IconActionButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: IconName | (string & {})
  label: string
}

/**
 * A caller can override `type`, but not `aria-label` or `title`, because these follow `rest`.
 */
export function IconActionButton({ icon, label, className = '', ...rest }: IconActionButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={`qv-icon-action ${className}`.trimEnd()}
      aria-label={label}
      title={label}
    >
      <UiIcon name={icon} />
    </button>
  )
}
