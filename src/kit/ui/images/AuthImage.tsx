import { useRef, type ComponentProps } from 'react'
import { isNativeShell } from '../../../lib/session.ts'
import { UiIcon } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { useStoredImage } from './useStoredImage.ts'
import './auth-image.css'

interface AuthImageProps extends ComponentProps<'img'> {
  fileId: number
  variant?: string
}

/**
 * An image of a stored file. The phone shell signs its requests itself, which an image element
 * can't, so there the file is fetched first.
 */
export function AuthImage({ fileId, variant = 'preview', ...image }: AuthImageProps) {
  const { alt = '', loading = 'eager', ...rest } = image
  if (!isNativeShell()) return <img {...rest} alt={alt} loading={loading} />
  return <FetchedImage {...image} alt={alt} loading={loading} fileId={fileId} variant={variant} />
}

function FetchedImage({ fileId, variant = 'preview', ...image }: AuthImageProps) {
  const { loading, onError, className, ...rest } = image
  const placeholder = useRef<HTMLSpanElement>(null)
  const { url, failed, fail } = useStoredImage(fileId, variant, loading === 'lazy', placeholder)
  if (url && !failed)
    return (
      <img
        {...rest}
        className={className}
        src={url}
        alt={rest.alt}
        onError={(event) => {
          fail()
          onError?.(event)
        }}
      />
    )
  const state = failed ? 'Image preview unavailable' : 'Loading image preview'
  return (
    <span
      ref={placeholder}
      role="img"
      className={classes('qv-image-placeholder', className)}
      aria-label={state}
      title={state}
    >
      <UiIcon name="image" />
    </span>
  )
}
