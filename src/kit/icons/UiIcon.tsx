import { memo } from 'react'
import { ICONS, type IconName } from './icons.ts'

interface UiIconProps {
  /**
   * Name of the icon. The service can also send names that don't exist here. They are displayed as
   * a file icon.
   */
  name: IconName | (string & {})
  className?: string
}

/** Memoized, because lists contain many icons, and most don't change when their row re-renders. */
export const UiIcon = memo(function UiIcon({ name, className = '' }: UiIconProps) {
  const Icon = Object.hasOwn(ICONS, name) ? ICONS[name as IconName] : ICONS.file
  return (
    <Icon
      size={20}
      strokeWidth={1.8}
      className={`qv-ui-icon ${className}`.trimEnd()}
      aria-hidden="true"
      // Android's Back button clicks elements with this attribute.
      data-qv-way-back={name === 'back' ? '' : undefined}
    />
  )
})
