import { ArtworkImage } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'

interface ReferencePictureProps {
  file: number
  alt: string
}

export const ReferencePicture = ({ file, alt }: ReferencePictureProps) => (
  <ArtworkImage
    className="qv-print-picture"
    src={path`/api/creatives/artwork/${file}/preview`}
    alt={alt}
  />
)
