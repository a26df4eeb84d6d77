import {
  memo,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  type PointerEvent,
  type ReactNode,
} from 'react'
import { usePanAndZoom } from '../../../kit/ui/pan/usePanAndZoom.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import { editorSettings } from '../../geometry/guides.ts'
import { useFitWidth } from '../../kit/useFitWidth.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { ArtboardClip } from '../../render/ArtboardClip.tsx'
import { CreativeObject, getSvgGroupProps } from '../../render/CreativeObject.tsx'
import { getCanvasScale } from '../session/createDesignSession.ts'
import { getCurrentPage } from '../session/objects.ts'
import { focusFieldForSelectedText } from './actions.ts'
import { GuideLines, ThirdsGrid } from './GuideLines.tsx'
import { ObjectHitArea } from './ObjectHitArea.tsx'
import { handleCanvasKeyDown } from './keys.ts'
import { trackPointerDuringDrag, getPointerOnPage } from './press.ts'
import { RULER_SIZE, RulerFrame } from './RulerFrame.tsx'
import { SelectionFrame } from './SelectionFrame.tsx'
import { UnfinishedPathPreview, PathPointHandles } from './PathOverlays.tsx'
import { startCanvasDrag } from './tools.ts'
import { useCanvasClipboard } from './useCanvasClipboard.ts'
import './canvas.css'

/** The editing canvas: shows the current page at the selected zoom. */
export function DesignCanvas() {
  const studio = useStudio()
  const { design } = studio
  const page = useOpenDesignState(getCurrentPage)
  const scale = useOpenDesignState(getCanvasScale)
  const title = useOpenDesignState(({ document }) => document?.title)
  const { tool, isFitZoom } = useOpenDesignState((state) => ({
    tool: state.tool,
    isFitZoom: state.zoom === 'fit',
  }))
  const [area, setArea] = useState<HTMLElement | null>(null)
  const [svg, setSvg] = useState<SVGSVGElement | null>(null)
  const { isFitScaleKnown } = useUpdateFitScale(area, page)
  usePanAndZoom(area, { zoom: scale, isDraggable: false })
  useCanvasClipboard(svg)
  if (!page) return null

  const { width, height } = page
  // The page is hidden while this is "soon", so that it doesn't jump to its fitting size.
  const fitStatus = isFitScaleKnown ? 'now' : 'soon'
  const handlePointerDown = (event: PointerEvent) => {
    const state = design.getState()
    const target = event.target as Element
    // Ignore other mouse buttons, and touches by further fingers.
    const canStartGesture = event.button === 0 && event.isPrimary && !state.gesture
    if (!area || !svg || !canStartGesture || state.readOnly || isOnScrollbar(area, event)) return
    svg.focus({ preventScroll: true })
    const isOnPageOrRuler = target.closest('svg') !== null
    if (isOnPageOrRuler || tool === 'hand') {
      const pointer = getPointerOnPage({ svg, page }, event.nativeEvent)
      const canvasPress = { studio, page, scale, target, area, svg, ...pointer }
      const drag = startCanvasDrag(canvasPress)
      if (drag) trackPointerDuringDrag(canvasPress, event.pointerId, drag)
    } else if (tool === 'select') design.select([])
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- The page inside handles the keys.
    <div
      ref={setArea}
      className="qv-canvas-area"
      data-tool={tool}
      data-fits={isFitZoom ? fitStatus : undefined}
      onPointerDown={handlePointerDown}
      onDoubleClick={() => {
        if (tool === 'select') focusFieldForSelectedText(design)
      }}
      // Prevent the browser from moving the focus away from the canvas and from selecting text.
      onMouseDown={(event) => {
        if (event.target !== area) event.preventDefault()
      }}
    >
      <PannedPage area={area}>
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
            onKeyDown={(event) => handleCanvasKeyDown(studio, event)}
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
            <UnfinishedPathPreview />
            <PathPointHandles />
          </svg>
        </RulerFrame>
      </PannedPage>
    </div>
  )
}

/**
 * Keeps the scale of the zoom "Fit" up to date, which depends on the size of the canvas. It isn't
 * known while all pages are displayed in place of the canvas.
 */
function useUpdateFitScale(area: HTMLElement | null, page: DesignPage | null) {
  const { design } = useStudio()
  const [width, height] = [page?.width ?? 1, page?.height ?? 1]
  const rulerSize = page && editorSettings(page).rulers ? RULER_SIZE : 0
  // The canvas is only rendered while there is a page. A new ref makes `useFitWidth` measure the new
  // element.
  const areaRef = useMemo(() => ({ current: area }), [area])
  const fitWidth = useFitWidth(areaRef, width, height)
  useLayoutEffect(() => {
    if (fitWidth !== null) design.setFitScale((fitWidth - rulerSize) / width)
  }, [design, fitWidth, width, rulerSize])
  return { isFitScaleKnown: fitWidth !== null }
}

const isOnScrollbar = (area: HTMLElement, { target, clientX, clientY }: PointerEvent): boolean => {
  if (target !== area) return false
  const { left, top } = area.getBoundingClientRect()
  return clientX - left > area.clientWidth || clientY - top > area.clientHeight
}

/** Moves the page on the canvas by the distance that the user has panned it. */
function PannedPage({ area, children }: { area: HTMLElement | null; children: ReactNode }) {
  const { design } = useStudio()
  const pan = useOpenDesignState((state) => state.pan)
  // "Fit" sets `pan` to a new object with 0 and 0, even if the page wasn't panned before. Reset the
  // scroll position, too, but not while the user is panning.
  useEffect(() => {
    const isReset = pan.x === 0 && pan.y === 0 && !design.getState().gesture
    if (isReset) area?.scrollTo(0, 0)
  }, [design, area, pan])
  const { x, y } = pan
  // Shift the rulers in the opposite direction, so that they stay in view when the page is panned.
  const rulers = { '--qv-canvas-left': `${-x}px`, '--qv-canvas-top': `${-y}px` }
  return <div style={{ translate: `${x}px ${y}px`, ...rulers }}>{children}</div>
}

/**
 * An object on the canvas. It only subscribes to its own changes, so that a drag doesn't re-render
 * other objects.
 */
const CanvasObject = memo(({ object }: { object: DesignElement }) => {
  const liveObject = useOpenDesignState(({ liveObjects }) => liveObjects.get(object.id)) ?? object
  return (
    <g
      {...getSvgGroupProps(liveObject)}
      data-object={liveObject.id}
      data-locked={liveObject.locked || undefined}
    >
      <title>{liveObject.name}</title>
      <ObjectHitArea object={liveObject} />
      <CreativeObject object={liveObject} />
    </g>
  )
})
CanvasObject.displayName = 'CanvasObject'
