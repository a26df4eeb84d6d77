import type { ComponentProps } from 'react'
import { bringIntoView } from '../sections/useOpenRequest.ts'
import { Notice } from './Notice.tsx'

type RefusalProps = Omit<ComponentProps<typeof Notice>, 'tone' | 'ref'>

/**
 * Why a press didn't work, where it was: `<Refusal>{action.error}</Refusal>`. It brings itself into
 * view, and without words it isn't there. What holds in any case is a `Notice`.
 */
export const Refusal = ({ children, ...rest }: RefusalProps) =>
  children ? (
    <Notice {...rest} tone="error" ref={bringIntoView}>
      {children}
    </Notice>
  ) : null
