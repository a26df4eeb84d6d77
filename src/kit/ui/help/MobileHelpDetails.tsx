import type { ComponentProps, ElementType } from 'react'
import { useIsPhone } from '../viewport.ts'

interface MobileHelpDetailsProps extends ComponentProps<'details'> {
  as?: ElementType
}

/** Marks a help text for the phone's styles. */
export function MobileHelpDetails({ as: Element = 'details', ...rest }: MobileHelpDetailsProps) {
  return <Element {...rest} data-qv-mobile-help={useIsPhone() ? 'true' : undefined} />
}
