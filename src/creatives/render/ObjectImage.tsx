/*
 * Draws a picture at its natural proportions, enlarged or reduced for its box and clipped to the
 * rounded corners. An allowed embedded address comes first, then the preview of the stored file.
 * The natural size comes from the document or is measured in the browser; until then, the box's
 * own size stands in. A failed load leaves a message in the box.
 */
import { useEffect, useId, useState } from 'react'
import { useMediaFile } from '../../kit/ui/media/useMediaFile.ts'
import { path, resolveAssetUrl } from '../../lib/urls.ts'
import type { ImageElement } from '../document/records.ts'

const LIMIT = 24 * 1024 ** 2
/**
 * Only allow embedded pictures and paths of the service, so that a design can't load anything from
 * another site.
 */
const ALLOWED_ADDRESS = /^(data:image\/|\/(?![/\\]))/i

/** Renders a picture in a design, cropped to its box. */
export function ObjectImage({ object }: { object: ImageElement }) {
  const { width, height, radius, image, file_id, image_fit } = object
  const { crop_x = 0.5, crop_y = 0.5, crop_zoom } = object
  const preview = file_id ? path`/api/creatives/artwork/${file_id}/preview` : ''
  const address = image && ALLOWED_ADDRESS.test(image.data_uri) ? image.data_uri : preview
  const artwork = useMediaFile(resolveAssetUrl(address), { accept: 'image/*', limit: LIMIT })
  const naturalSize = useImageNaturalSize(artwork.src ?? '', image)
  const clip = useId()
  const [brokenSrc, setBrokenSrc] = useState<string | null>(null)
  // The broken address is remembered rather than a flag, so a different picture gets a new
  // attempt.
  const isMissing = Boolean(artwork.error) || (brokenSrc !== null && brokenSrc === artwork.src)
  const originalSize = naturalSize ?? { width, height }
  const scales = [width / originalSize.width, height / originalSize.height]
  // For a 400 by 400 picture in a box of 200 by 100, the scales are 0.5 and 0.25. Covering takes
  // 0.5 and gives 200 by 200; otherwise 0.25 gives 100 by 100.
  const fitScale = image_fit === 'cover' ? Math.max(...scales) : Math.min(...scales)
  const scale = fitScale * (crop_zoom || 1)
  // The crop position shares out the difference to the box: with a height of 200 in a box of 100,
  // 0.5 gives a y of -50, which cuts off both sides equally.
  const scaledSize = { width: originalSize.width * scale, height: originalSize.height * scale }
  return (
    <>
      <clipPath id={clip}>
        <rect width={width} height={height} rx={radius} />
      </clipPath>
      <g clipPath={`url(#${clip})`}>
        {artwork.src && !isMissing && (
          <image
            href={artwork.src}
            x={(width - scaledSize.width) * crop_x}
            y={(height - scaledSize.height) * crop_y}
            {...scaledSize}
            preserveAspectRatio="none"
            onError={() => setBrokenSrc(artwork.src ?? null)}
          />
        )}
        {isMissing && (
          <text x={4} y={20} fontSize={14}>
            Artwork unavailable
          </text>
        )}
      </g>
    </>
  )
}

interface Size {
  width: number
  height: number
}

/** Returns the original size of the picture, or null until it is known. */
function useImageNaturalSize(
  src: string,
  storedSize: Partial<Size> | null | undefined,
): Size | null {
  const [measured, setMeasured] = useState<(Size & { src: string }) | null>(null)
  const isKnown = Boolean(storedSize?.width && storedSize.height)
  useEffect(() => {
    if (isKnown || !src) return undefined
    const picture = new Image()
    picture.addEventListener('load', () => {
      const { naturalWidth: width, naturalHeight: height } = picture
      // A size of 0 is ignored, because the scales divide by it.
      if (width && height) setMeasured({ src, width, height })
    })
    picture.src = src
    return () => {
      picture.src = ''
    }
  }, [src, isKnown])
  if (storedSize?.width && storedSize.height)
    return { width: storedSize.width, height: storedSize.height }
  // A size measured for the previous address must not be applied to the new one.
  return measured?.src === src ? measured : null
}
