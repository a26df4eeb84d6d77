import { FileText } from 'lucide-react'
import { useState } from 'react'
import { ArtworkImage } from '../../kit/ui/index.ts'
import { addQueryToPath } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import { isBrandImageFile, type ResolvedBrandAsset } from '../document/brand.ts'

/**
 * Shows a preview of a brand asset, or its file type if it has no picture or the picture can't be
 * loaded.
 */
export function BrandAssetPicture({ asset }: { asset: ResolvedBrandAsset }) {
  const [brokenUrl, setBrokenUrl] = useState('')
  const src = getBrandAssetPictureUrl(asset)
  if (src && brokenUrl !== src)
    return (
      <ArtworkImage
        className="qv-brand-asset"
        src={src}
        alt={asset.design_id ? 'Saved design' : asset.title}
        loading="lazy"
        onError={() => setBrokenUrl(src)}
      />
    )
  return (
    <span className="qv-brand-asset">
      <FileText size={28} strokeWidth={1.5} aria-hidden="true" />
      <small>{asset.mime?.split('/')[0] || 'File'}</small>
    </span>
  )
}

function getBrandAssetPictureUrl(asset: ResolvedBrandAsset): string | null {
  const { file_id, preview_file_id, design_id, revision } = asset
  if (design_id)
    return addQueryToPath(path`/api/creatives/designs/${design_id}/thumbnail`, {
      revision: revision ?? 1,
    })
  const pictureId = preview_file_id || (isBrandImageFile(asset) && file_id)
  return pictureId ? path`/api/creatives/artwork/${pictureId}/preview` : null
}
