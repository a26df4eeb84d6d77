/*
 * Shows a stored image in one of two ways. In browsers, a plain `<img>` uses the caller's `src`
 * and leaves lazy loading to the browser. In the phone app, the address is built from the file's
 * id, and `LazilyFetchedImage` shows a placeholder until the download has produced a source.
 */
import { useRef, useState, type ComponentProps } from 'react'
import { isNativeApp } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import { UiIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useMediaFile } from './useMediaFile.ts'
import { useHasBeenVisible } from './useHasBeenVisible.ts'
import './auth-image.css'

interface AuthImageProps extends ComponentProps<'img'> {
  fileId: number
  variant?: string
}

/**
 * Displays the image of a stored file. Browsers load it from `src`; the phone app requests it by
 * the file's id.
 */
export function AuthImage({ fileId, variant = 'preview', ...image }: AuthImageProps) {
  const { alt = '', loading = 'eager', ...rest } = image
  if (!isNativeApp()) return <img {...rest} alt={alt} loading={loading} />
  const address = isFileId(fileId) ? path`/api/files/${fileId}/${variant}` : ''
  // The key remounts the component when the address changes, which clears `isBroken` for the next
  // file. `src` comes after the spread so that it replaces the caller's `src`.
  return <LazilyFetchedImage key={address} {...image} alt={alt} loading={loading} src={address} />
}

/**
 * An id such as 0, -1 or 1.5 gives an empty address, so no request is made.
 */
const isFileId = (id: number) => Number.isSafeInteger(id) && id > 0

function LazilyFetchedImage({
  src = '',
  loading,
  onError,
  className,
  ...rest
}: ComponentProps<'img'>) {
  const placeholder = useRef<HTMLSpanElement>(null)
  const hasBeenVisible = useHasBeenVisible(placeholder)
  const image = useMediaFile(src, {
    accept: 'image/*',
    enabled: hasBeenVisible || loading !== 'lazy',
  })
  // An empty address counts as broken from the first render; otherwise the placeholder would say
  // "Loading" forever.
  const [isBroken, setBroken] = useState(src === '')
  const failed = isBroken || image.error !== null
  if (image.src && !failed)
    return (
      <img
        {...rest}
        className={className}
        src={image.src}
        alt={rest.alt}
        onError={(event) => {
          setBroken(true)
          onError?.(event)
        }}
      />
    )
  const state = failed ? 'Image preview unavailable' : 'Loading image preview'
  return (
    <span
      ref={placeholder}
      role="img"
      className={joinClassNames('qv-image-placeholder', className)}
      aria-label={state}
      title={state}
    >
      <UiIcon name="image" />
    </span>
  )
}
