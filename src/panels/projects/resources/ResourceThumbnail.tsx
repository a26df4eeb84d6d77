import { Palette } from 'lucide-react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { ArtworkImage } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import type { BrandFile } from './brand.ts'
import type { ProjectResource } from './resources.ts'

export const isImageFile = ({ mime }: { mime: string }) => mime.startsWith('image/')

export const getFilePreviewUrl = ({ id }: Pick<BrandFile, 'id'>) => path`/api/files/${id}/preview`

/**
 * Preview image of a shared resource. It has no alternative text, because the name is displayed next
 * to it.
 */
export function ResourceThumbnail({ resource }: { resource: ProjectResource }) {
  const { kind, snapshot } = resource
  const logo = kind === 'brand' ? snapshot?.files.find(isImageFile) : undefined
  const address = logo ? getFilePreviewUrl(logo) : resource.preview_url
  if (address && (kind !== 'file' || isImageFile(resource)))
    return <ArtworkImage src={address} alt="" loading="lazy" />
  if (kind === 'brand')
    return (
      <span className="qv-resource-swatches" aria-hidden="true">
        {snapshot?.colors.slice(0, 4).map((color) => (
          <i key={color} style={{ background: color }} />
        ))}
      </span>
    )
  return kind === 'file' ? <UiIcon name="file" /> : <Palette aria-hidden="true" />
}
