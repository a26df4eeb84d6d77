import { useId, type ReactNode } from 'react'
import type { DesignPage } from '../document/records.ts'

interface ArtboardClipProps {
  page: Pick<DesignPage, 'width' | 'height'>
  children: ReactNode
}

/** Hides the parts of objects that are outside of the page. */
export function ArtboardClip({ page: { width, height }, children }: ArtboardClipProps) {
  const id = `artboard-${useId()}`
  return (
    <>
      <clipPath id={id}>
        <rect width={width} height={height} />
      </clipPath>
      <g clipPath={`url(#${id})`}>{children}</g>
    </>
  )
}
