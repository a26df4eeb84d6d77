import { ArtworkImage } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'

interface ReferencePictureProps {
  fileId: number
  alt: string
}

export const ReferencePicture = ({ fileId, alt }: ReferencePictureProps) => (
  <ArtworkImage
    className="qv-print-picture"
    src={path`/api/creatives/artwork/${fileId}/preview`}
    alt={alt}
  />
)
