/*
 * Resolves an address and shows its picture, or a labelled placeholder instead. The placeholder
 * carries the ref that `useHasBeenVisible` watches, so with lazy loading in the phone app, its
 * coming into view starts the download. In browsers, `useMediaFile` returns the address itself,
 * and the `<img>` is rendered without that wait.
 */
import { useRef, useState, type ComponentProps } from 'react'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useMediaFile } from './useMediaFile.ts'
import { useHasBeenVisible } from './useHasBeenVisible.ts'
import './auth-image.css'

interface ArtworkImageProps extends ComponentProps<'img'> {
  src: string
  alt: string
}

/**
 * In bytes, 24 × 1,048,576 = 25,165,824. It applies where `useMediaFile` downloads the file.
 */
const LIMIT = 24 * 1024 ** 2

/**
 * Displays an image from any address that the service provides. Shows a placeholder while the image
 * is loading, or if it is unavailable.
 */
export function ArtworkImage({ src, alt, className, ...rest }: ArtworkImageProps) {
  const address = resolveAssetUrl(src)
  const placeholder = useRef<HTMLSpanElement>(null)
  const hasBeenVisible = useHasBeenVisible(placeholder)
  const artwork = useMediaFile(address, {
    accept: 'image/*',
    limit: LIMIT,
    enabled: hasBeenVisible || rest.loading !== 'lazy',
  })
  // Holds the address that failed rather than a flag, so a new `src` gets its own attempt without
  // a reset.
  const [failedAddress, setFailedAddress] = useState('')
  const isBroken = address === '' || failedAddress === address
  if (artwork.src && !isBroken)
    return (
      <img
        {...rest}
        className={className}
        src={artwork.src}
        alt={alt}
        onError={(event) => {
          setFailedAddress(address)
          rest.onError?.(event)
        }}
      />
    )
  const state = isBroken || artwork.error ? 'Artwork unavailable' : 'Loading artwork…'
  return (
    <span
      ref={placeholder}
      role="img"
      className={joinClassNames('qv-image-placeholder', className)}
      aria-label={alt || state}
      title={artwork.error ?? state}
    >
      {state}
    </span>
  )
}
