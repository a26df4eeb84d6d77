import { useRef, useState, type ComponentProps } from 'react'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { classes } from '../classes.ts'
import { useMedia } from './useMedia.ts'
import { useSeen } from './useSeen.ts'
import './auth-image.css'

interface ArtworkImageProps extends ComponentProps<'img'> {
  src: string
  alt: string
}

const LIMIT = 24 * 1024 ** 2

/** A design or a picture of a brand, from any address that the service provides. */
export function ArtworkImage({ src, alt, className, ...rest }: ArtworkImageProps) {
  const address = resolveAssetUrl(src)
  const placeholder = useRef<HTMLSpanElement>(null)
  const seen = useSeen(placeholder)
  const artwork = useMedia(address, {
    accept: 'image/*',
    limit: LIMIT,
    when: seen || rest.loading !== 'lazy',
  })
  const [broken, setBroken] = useState('')
  const isBroken = address === '' || broken === address
  if (artwork.src && !isBroken)
    return (
      <img
        {...rest}
        className={className}
        src={artwork.src}
        alt={alt}
        onError={(event) => {
          setBroken(address)
          rest.onError?.(event)
        }}
      />
    )
  const state = isBroken || artwork.error ? 'Artwork unavailable' : 'Loading artwork…'
  return (
    <span
      ref={placeholder}
      role="img"
      className={classes('qv-image-placeholder', className)}
      aria-label={alt || state}
      title={artwork.error ?? state}
    >
      {state}
    </span>
  )
}
