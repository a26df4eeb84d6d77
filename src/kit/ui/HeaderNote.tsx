import type { ComponentProps, ElementType } from 'react'
import { useIsPhone } from './viewport.ts'

interface HeaderNoteProps extends ComponentProps<'p'> {
  as?: ElementType
  /** Keeps the note on phones, behind an information button. */
  preserve?: boolean
  label?: string
}

/** The subtitle line of a panel's header. */
export function HeaderNote({
  as: Element = 'p',
  preserve = false,
  label: _label = 'Panel information',
  ...rest
}: HeaderNoteProps) {
  const phone = useIsPhone()
  if (phone && !preserve) return null
  return <Element {...rest} />
}
HeaderNote.displayName = 'HeaderNote'
