import type { ReactNode } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { NewTabLink } from '../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'

interface WebLinkProps {
  /** Web address, with or without a protocol: "acme.example". */
  to: string | null | undefined
  children: ReactNode
}

/** Link to an external page. Invalid addresses are displayed as plain text. */
export const WebLink = ({ to, children }: WebLinkProps) => {
  const address = parseWebsiteUrl(to)
  if (!address) return <span>{children}</span>
  return (
    <NewTabLink className="qv-market-link" href={address}>
      {children}
      <UiIcon name="external" />
    </NewTabLink>
  )
}
