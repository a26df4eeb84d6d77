/*
 * Draws the current page as SVG and turns presses, keys and double clicks on it into edits.
 * `Canvas` reads the page and scale from the design session, reports back the scale that fits the
 * available width, and hands presses to `pressCanvas`, whose drag is then followed by
 * `trackPointer`. During a drag, `CanvasObject` shows the live version of an object in place of
 * the stored one. Selection and path marks go into a second SVG of the same size, outside the
 * `ArtboardClip`.
 */
import {
  memo,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  type PointerEvent,
  type ReactNode,
} from 'react'
import { usePan } from '../../../kit/ui/pan/usePan.ts'
import type { DesignElement } from '../../document/records.ts'
import { editorSettings } from '../../geometry/guides.ts'
import { useFitWidth } from '../../kit/useFitWidth.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { ArtboardClip } from '../../render/ArtboardClip.tsx'
import { CreativeObject, groupProps } from '../../render/CreativeObject.tsx'
import { scaleOf } from '../session/createDesignSession.ts'
import { shownPage } from '../session/objects.ts'
import { editWords } from './actions.ts'
import { GuideLines, ThirdsGrid } from './GuideLines.tsx'
import { HitArea } from './HitArea.tsx'
import { pressKey } from './keys.ts'
import { trackPointer, pointerOf } from './press.ts'
import { RULER, RulerFrame } from './RulerFrame.tsx'
import { SelectionFrame } from './SelectionFrame.tsx'
import { DrawnLine, PathNodes } from './SketchMarks.tsx'
import { pressCanvas } from './tools.ts'
import { useCanvasClipboard } from './useCanvasClipboard.ts'
import './canvas.css'

/** The editing canvas: shows the current page at the selected zoom. */
export function Canvas() {
  const studio = useStudio()
  const { design } = studio
  const page = useDesign(shownPage)
  const scale = useDesign(scaleOf)
  const title = useDesign(({ document }) => document?.title)
  const { tool, fits } = useDesign((open) => ({ tool: open.tool, fits: open.zoom === 'fit' }))
  // The elements are kept in state and not in refs, so that attaching them renders again and the
  // hooks below receive them.
  const [area, setArea] = useState<HTMLElement | null>(null)
  const [svg, setSvg] = useState<SVGSVGElement | null>(null)
  const [width, height] = [page?.width ?? 1, page?.height ?? 1]
  const ruler = page && editorSettings(page).rulers ? RULER : 0
  const box = useMemo(() => ({ current: area }), [area])
  const fit = useFitWidth(box, width, height)
  // The ruler takes its share of the width first. Without rulers, a fit width of 540 for a page
  // 1080 wide gives a scale of 0.5.
  useLayoutEffect(() => {
    // The canvas is hidden and has no size while all pages are displayed.
    if (fit !== null) design.setFitScale((fit - ruler) / width)
  }, [design, fit, width, ruler])
  usePan(area, { zoom: scale, drags: false })
  useCanvasClipboard(svg)
  // The hooks have to run before this return, since React needs them in the same order on every
  // render.
  if (!page) return null

  const press = (event: PointerEvent) => {
    // Reads the state at the moment of the press, which can be newer than the one last rendered.
    const open = design.getState()
    const target = event.target as Element
    // A second finger, another mouse button or a press during a running gesture must not start a
    // new one.
    const isFirst = event.button === 0 && event.isPrimary && !open.gesture
    if (!area || !svg || !isFirst || open.readOnly || isOnScrollbar(area, event)) return
    // Keys only reach `pressKey` while the focus is in the SVG. `preventScroll` keeps the view
    // from jumping under the pointer.
    svg.focus({ preventScroll: true })
    // The hand also works on the empty area around the page. With the select tool, a press there
    // clears the selection; other tools ignore it.
    if (target.closest('svg') || tool === 'hand') {
      const pressed = {
        studio,
        page,
        scale,
        target,
        area,
        svg,
        ...pointerOf({ svg, page }, event.nativeEvent),
      }
      const drag = pressCanvas(pressed)
      if (drag) trackPointer(pressed, event.pointerId, drag)
    } else if (tool === 'select') design.select([])
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- The page inside handles the keys.
    <div
      ref={setArea}
      className="qv-canvas-area"
      data-tool={tool}
      data-fits={fits ? (fit === null ? 'soon' : 'now') : undefined}
      onPointerDown={press}
      onDoubleClick={() => tool === 'select' && editWords(design)}
      // The browser would move the focus away from the canvas and start selecting text.
      onMouseDown={(event) => event.target !== area && event.preventDefault()}
    >
      <Pushed area={area}>
        <RulerFrame page={page} scale={scale}>
          {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- Its role is application. */}
          <svg
            ref={setSvg}
            viewBox={`0 0 ${width} ${height}`}
            width={width * scale}
            height={height * scale}
            // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keys move the selected objects.
            tabIndex={0}
            role="application"
            data-qv-canvas=""
            aria-label={title}
            onKeyDown={(event) => pressKey(studio, event)}
          >
            <ArtboardClip page={page}>
              <rect width={width} height={height} fill={page.background} />
              {page.elements.map((object) => (
                <CanvasObject key={object.id} object={object} />
              ))}
              <ThirdsGrid page={page} />
            </ArtboardClip>
            <GuideLines page={page} />
          </svg>
          <svg
            className="qv-canvas-marks"
            viewBox={`0 0 ${width} ${height}`}
            width={width * scale}
            height={height * scale}
          >
            <SelectionFrame />
            <DrawnLine />
            <PathNodes />
          </svg>
        </RulerFrame>
      </Pushed>
    </div>
  )
}

/**
 * Presses on a scrollbar have the area itself as their target, and `clientWidth` leaves the
 * scrollbar out. With the area at x = 100 and a `clientWidth` of 800, a press at 908 is 808 from
 * the left edge and counts as on the scrollbar.
 */
const isOnScrollbar = (area: HTMLElement, { target, clientX, clientY }: PointerEvent): boolean => {
  if (target !== area) return false
  const { left, top } = area.getBoundingClientRect()
  return clientX - left > area.clientWidth || clientY - top > area.clientHeight
}

/** Moves the page by the distance that it was panned. */
function Pushed({ area, children }: { area: HTMLElement | null; children: ReactNode }) {
  const { design } = useStudio()
  const pan = useDesign((open) => open.pan)
  // A pan of zero outside a gesture is treated as a reset, which also undoes scrolling. During a
  // gesture the pan may just pass through zero, so the scroll position is left alone.
  useEffect(() => {
    if (pan.x === 0 && pan.y === 0 && !design.getState().gesture) area?.scrollTo(0, 0)
  }, [design, area, pan])
  const { x, y } = pan
  // The rulers stay in view, however far the page was panned.
  const rulers = { '--qv-canvas-left': `${-x}px`, '--qv-canvas-top': `${-y}px` }
  return <div style={{ translate: `${x}px ${y}px`, ...rulers }}>{children}</div>
}

/**
 * Subscribes to the live state of its own object, so that a drag only re-renders the dragged
 * objects.
 */
const CanvasObject = memo(({ object }: { object: DesignElement }) => {
  // Objects that have no entry in `live` fall back to the stored version from the page.
  const shown = useDesign(({ live }) => live.get(object.id)) ?? object
  return (
    <g {...groupProps(shown)} data-object={shown.id} data-locked={shown.locked || undefined}>
      <title>{shown.name}</title>
      <HitArea object={shown} />
      <CreativeObject object={shown} />
    </g>
  )
})
CanvasObject.displayName = 'CanvasObject'
