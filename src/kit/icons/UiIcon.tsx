import { memo } from 'react'
import { ICONS, type IconName } from './icons.ts'

interface UiIconProps {
  /** Names also come from the service, which may know one that we don't draw. */
  name: IconName | (string & {})
  className?: string
}

/** Rows are full of them: an icon that stays the same isn't drawn again with its row. */
export const UiIcon = memo(function UiIcon({ name, className = '' }: UiIconProps) {
  const Icon = Object.hasOwn(ICONS, name) ? ICONS[name as IconName] : ICONS.file
  return (
    <Icon
      size={20}
      strokeWidth={1.8}
      className={`qv-ui-icon ${className}`.trimEnd()}
      aria-hidden="true"
      // Android's Back presses what leads back.
      data-qv-way-back={name === 'back' ? '' : undefined}
    />
  )
})
