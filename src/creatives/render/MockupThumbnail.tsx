/*
 * Loads the HTML of a mockup once its container is visible and shows it as an inert page at full
 * screen width, scaled to the container. The container's measured size drives the scale, while the
 * design's id and revision identify the loaded page. Until there is data, a short message takes
 * its place.
 */
import { useEffect, useRef, useState } from 'react'
import { StaticPage } from '../../files/index.ts'
import { useLoad } from '../../kit/data/index.ts'
import { useHasBeenVisible } from '../../kit/ui/index.ts'
import { addQueryToPath } from '../../lib/http.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import type { DesignThumbnailProps } from './DesignThumbnail.tsx'
import './card-art.css'

/**
 * Width of the screen that mockups are designed for, in pixels. Thumbnails render them at this
 * width and scale them down.
 */
const SCREEN_WIDTH = 1440
const MAX_LETTERS = 2_000_000

/** A thumbnail of a clickable mockup, scaled down from the size of a screen. */
export function MockupThumbnail({ design: { id, revision, title } }: DesignThumbnailProps) {
  const container = useRef<HTMLDivElement>(null)
  const isVisible = useHasBeenVisible(container, '100px')
  const { width, height } = useElementSize(container)
  const page = useLoad(
    ['design-mockup', id, revision],
    async (signal) => {
      const address = addQueryToPath(path`designs/${id}/thumbnail`, { revision, mockup: 1 })
      const html = toTextOrEmpty(
        toObjectOrEmpty(await creativesApi(address, null, { signal }))['html'],
      )
      // Throwing for empty or very long HTML sets the load's error, which shows the unavailable
      // message instead of a page.
      if (!html || html.length > MAX_LETTERS) throw new Error('No preview available.')
      return html
    },
    { enabled: isVisible },
  )
  // Dividing the height by the scale cancels the shrinking: a container of 144 by 110 gives a
  // scale of 0.1 and a page height of 1100, which is displayed as 110.
  const scale = width / SCREEN_WIDTH
  return (
    <div
      ref={container}
      className="qv-mockup-art"
      role="img"
      aria-label={`${title} mockup preview`}
    >
      {page.data ? (
        <div inert style={{ width: SCREEN_WIDTH, height: height / scale, scale: `${scale}` }}>
          <StaticPage html={page.data} title={`${title} thumbnail`} />
        </div>
      ) : (
        <span>{page.error ? 'Preview unavailable' : 'Loading preview…'}</span>
      )}
    </div>
  )
}

function useElementSize(container: React.RefObject<HTMLElement | null>) {
  const [size, setSize] = useState({ width: 144, height: 110 })
  useEffect(() => {
    const element = container.current
    if (!element) return undefined
    // A hidden element measures 0, which would make the scale 0 and the page height invalid, so
    // both sides are at least 1.
    const watcher = new ResizeObserver(() =>
      setSize({
        width: Math.max(1, element.clientWidth),
        height: Math.max(1, element.clientHeight),
      }),
    )
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [container])
  return size
}
