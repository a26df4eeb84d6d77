import { Gem } from 'lucide-react'
import { useState } from 'react'
import { ArtworkImage } from '../../kit/ui/index.ts'
import { addQueryToPath } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import type { BrandThumbnail } from '../items/records.ts'

interface BrandKitLogoProps {
  logo: BrandThumbnail | null | undefined
  /** Name of the brand kit. */
  name: string
}

export function BrandKitLogo({ logo, name }: BrandKitLogoProps) {
  const [brokenUrl, setBrokenUrl] = useState('')
  const src = getLogoUrl(logo)
  if (!src) return <Gem size={40} strokeWidth={1.4} aria-hidden="true" />
  if (brokenUrl === src) return <span>Logo preview unavailable</span>
  return (
    <ArtworkImage src={src} alt={`${name} logo`} loading="lazy" onError={() => setBrokenUrl(src)} />
  )
}

function getLogoUrl(logo: BrandThumbnail | null | undefined): string | null {
  const { file_id, design_id, revision } = logo ?? {}
  if (file_id) return path`/api/creatives/artwork/${file_id}/preview`
  if (!design_id) return null
  return addQueryToPath(path`/api/creatives/designs/${design_id}/thumbnail`, {
    revision: revision ?? 1,
  })
}
