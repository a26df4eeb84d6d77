import { useState } from 'react'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { BrandLogo } from './BrandLogo.tsx'
import './header-logo.css'

interface HeaderLogoProps {
  logoUrl?: string | undefined
  displayName?: string | undefined
}

/**
 * Default display name of accounts. If an account hasn't chosen its own, the header shows the
 * product's brand instead of this text.
 */
const PRODUCT = 'Quorvin AI'

/** The account's own logo or name, or the product's brand if it has neither. */
export function HeaderLogo({ logoUrl, displayName }: HeaderLogoProps) {
  const address = resolveAssetUrl(logoUrl)
  const [failedAddress, setFailedAddress] = useState('')
  const ownName = displayName === PRODUCT ? '' : displayName

  if (address && address !== failedAddress)
    return (
      <div className="qv-header-logo">
        <img
          src={address}
          alt={displayName || 'Account logo'}
          height="32"
          onError={() => setFailedAddress(address)}
        />
      </div>
    )
  if (ownName)
    return (
      <div className="qv-header-logo">
        <strong>{ownName}</strong>
      </div>
    )
  return (
    <div className="qv-header-logo">
      <strong className="qv-header-default-text">
        Quorvin <span>AI</span>
      </strong>
      <BrandLogo className="qv-header-default-icon" />
    </div>
  )
}
