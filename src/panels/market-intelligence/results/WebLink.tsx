import type { ReactNode } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { OutsideLink } from '../../../kit/ui/index.ts'
import { webAddress } from '../../../lib/urls.ts'

interface WebLinkProps {
  /** As somebody wrote it: "acme.example" too. */
  to: string | null | undefined
  children: ReactNode
}

/** A link to a page outside; mere words where there is no such address. */
export const WebLink = ({ to, children }: WebLinkProps) => {
  const address = webAddress(to)
  if (!address) return <span>{children}</span>
  return (
    <OutsideLink className="qv-market-link" href={address}>
      {children}
      <UiIcon name="external" />
    </OutsideLink>
  )
}
