import { Children, type ComponentProps, type ElementType } from 'react'
import { HelpPopover } from '../help/HelpPopover.tsx'
import { useIsPhone } from '../../page/viewport.ts'

interface HeaderNoteProps extends ComponentProps<'p'> {
  as?: ElementType
  /** Shows the note on phones as well, behind an information button. */
  isShownOnPhone?: boolean
  label?: string | undefined
}

/**
 * The text below a panel's title. On phones, it's hidden, or displayed behind an information button
 * if `isShownOnPhone` is set.
 */
export function HeaderNote({
  as: Element = 'p',
  isShownOnPhone = false,
  label = 'Panel information',
  children,
  ...rest
}: HeaderNoteProps) {
  const phone = useIsPhone()
  if (!phone) return <Element {...rest}>{children}</Element>
  if (!isShownOnPhone || Children.toArray(children).length === 0) return null
  return (
    <span className="qv-mobile-header-note">
      <HelpPopover title={label} icon="info" variant="mobile-info">
        {children}
      </HelpPopover>
    </span>
  )
}
