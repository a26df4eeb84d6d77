import { memo, useEffect, useRef } from 'react'
import type { DesignElement } from '../../document/records.ts'
import { useFitWidth } from '../../kit/useFitWidth.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { ArtboardClip } from '../../render/ArtboardClip.tsx'
import { CreativeObject, placeOf } from '../../render/CreativeObject.tsx'
import { scaleOf } from '../session/createDesignSession.ts'
import { shownPage } from '../session/objects.ts'
import './canvas.css'

/** The page on view, as large as it is zoomed. */
export function Canvas() {
  const { design } = useStudio()
  const page = useDesign(shownPage)
  const scale = useDesign(scaleOf)
  const title = useDesign(({ document }) => document?.title)
  const box = useRef<HTMLDivElement>(null)
  const [width, height] = [page?.width ?? 1, page?.height ?? 1]
  const fit = useFitWidth(box, width, height)
  useEffect(() => design.fitTo((fit ?? width) / width), [design, fit, width])
  if (!page) return null
  return (
    <div ref={box} className="qv-canvas-area">
      <svg
        viewBox={`0 0 ${width} ${height}`}
        width={width * scale}
        height={height * scale}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keys move what is selected.
        tabIndex={0}
        role="application"
        data-qv-canvas=""
        aria-label={title}
      >
        <ArtboardClip page={page}>
          <rect width={width} height={height} fill={page.background} />
          {page.elements.map((object) => (
            <CanvasObject key={object.id} object={object} />
          ))}
        </ArtboardClip>
      </svg>
    </div>
  )
}

/** Follows its own entry of a gesture, so that a drag draws what is dragged and nothing else. */
const CanvasObject = memo(({ object }: { object: DesignElement }) => {
  const { design } = useStudio()
  const shown = useDesign(({ live }) => live.get(object.id)) ?? object
  return (
    <g {...placeOf(shown)} data-object={shown.id} onPointerDown={() => design.select([shown.id])}>
      <title>{shown.name}</title>
      <CreativeObject object={shown} />
    </g>
  )
})
CanvasObject.displayName = 'CanvasObject'
