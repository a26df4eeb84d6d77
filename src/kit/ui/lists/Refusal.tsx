import type { ComponentProps } from 'react'
import { bringIntoView } from '../sections/useOpenRequest.ts'
import { Notice } from './Notice.tsx'

type RefusalProps = Omit<ComponentProps<typeof Notice>, 'tone' | 'ref'>

/**
 * Explains why a click didn't work, next to the control: `<Refusal>{action.error}</Refusal>`. It
 * scrolls into view, and renders nothing without a text. For permanent messages, use a `Notice`.
 */
export const Refusal = ({ children, ...rest }: RefusalProps) =>
  children ? (
    <Notice {...rest} tone="error" ref={bringIntoView}>
      {children}
    </Notice>
  ) : null
