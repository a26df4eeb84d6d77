import type { ComponentProps } from 'react'
import { expandAncestorsAndScroll } from '../sections/useOpenSectionOnRequest.ts'
import { Notice } from './Notice.tsx'

type ActionErrorProps = Omit<ComponentProps<typeof Notice>, 'tone' | 'ref'>

/**
 * Explains why a click didn't work, next to the control:
 * `<ActionError>{action.error}</ActionError>`. It scrolls into view, and renders nothing without a
 * text. For permanent messages, use a `Notice`.
 */
export const ActionError = ({ children, ...rest }: ActionErrorProps) =>
  children ? (
    <Notice {...rest} tone="error" ref={expandAncestorsAndScroll}>
      {children}
    </Notice>
  ) : null
