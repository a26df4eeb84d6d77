import { useCallback, useEffect, useState, type RefObject } from 'react'
import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'

const request = createClient({ fallback: 'The image could not be loaded.' })

interface StoredImage {
  key: string
  url?: string
  failed?: boolean
}

/** Fetches an image once: at once, or as soon as its placeholder comes into view. */
export function useStoredImage(
  fileId: number,
  variant: string,
  lazy: boolean,
  placeholder: RefObject<HTMLElement | null>,
) {
  const key = `${fileId}:${variant}`
  const [image, setImage] = useState<StoredImage>({ key })
  const fail = useCallback(() => setImage({ key, failed: true }), [key])

  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    let url: string | undefined
    const show = (blob: Blob) => {
      if (signal.aborted) return
      url = URL.createObjectURL(blob)
      setImage({ key, url })
    }
    const load = () => {
      fetchImage(fileId, variant, signal).then(show, () => signal.aborted || fail())
    }
    const stopWaiting = lazy ? whenInView(placeholder.current, load) : load()
    return () => {
      stopWaiting?.()
      controller.abort()
      if (url) URL.revokeObjectURL(url)
      setImage({ key })
    }
  }, [fileId, variant, lazy, key, placeholder, fail])

  const current = image.key === key ? image : { key }
  return { url: current.url, failed: current.failed ?? false, fail }
}

async function fetchImage(fileId: number, variant: string, signal: AbortSignal): Promise<Blob> {
  if (!Number.isSafeInteger(fileId) || fileId <= 0) throw new Error('This is no stored file.')
  const blob = await request<Blob>(path`/api/files/${fileId}/${variant}`, {
    read: 'blob',
    headers: { Accept: 'image/*' },
    signal,
  })
  if (!/^image\//i.test(blob.type) || blob.size === 0) throw new Error('This is no image.')
  return blob
}

function whenInView(element: HTMLElement | null, callback: () => void): (() => void) | undefined {
  if (!element || !('IntersectionObserver' in window)) {
    callback()
    return undefined
  }
  const watcher = new IntersectionObserver((entries) => {
    if (!entries.some((entry) => entry.isIntersecting)) return
    watcher.disconnect()
    callback()
  })
  watcher.observe(element)
  return () => watcher.disconnect()
}
