/*
 * Pages through the dashboard's modules, one at a time. The view store holds the page index, and
 * everything that changes the page goes through `goToPage`. One hook measures the rendered module
 * and supplies a pixel height for the element around it; the other reduces a touch gesture to a
 * step of 1 or -1, which is added to the page on screen.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type TouchEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { DashboardModule } from './modules/DashboardModule.tsx'
import { useViewStore } from './createDashboardViewStore.ts'

/** Minimum distance of a swipe that turns the page, in pixels. */
const SWIPE_PX = 60

/**
 * Layout of the dashboard that shows one module per page. Users can swipe or click to change the
 * page.
 */
export function SwipeableDashboardModules({ moduleNames }: { moduleNames: readonly string[] }) {
  const view = useViewStore()
  const lastPage = moduleNames.length - 1
  // Limits the index for reading only, without writing to the store. Steps start from this limited
  // value, so going back from a stored 4 with 3 modules leads from page 2 to page 1.
  const page = Math.min(
    useStore(view, (state) => state.page),
    lastPage,
  )
  const goToPage = (pageIndex: number) =>
    view.change({ page: Math.max(0, Math.min(lastPage, pageIndex)) })
  const { contentRef, height } = useMeasuredContentHeight()
  const swipe = useHorizontalSwipeHandlers((step) => goToPage(page + step))
  // The name is also the React key of the module, so turning the page mounts a fresh module and no
  // local state carries over from the previous one. The measured element around it stays mounted.
  const name = moduleNames[page]!
  return (
    <div className="qv-module-pages">
      <div {...swipe} style={{ height }}>
        <div ref={contentRef}>
          <DashboardModule key={name} name={name} variant="Card" />
        </div>
      </div>
      <nav aria-label="Dashboard modules">
        <IconButton
          icon={<ArrowLeft aria-hidden="true" />}
          label="Previous Dashboard module"
          disabled={page === 0}
          onClick={() => goToPage(page - 1)}
        />
        <div role="group" aria-label={`Dashboard module ${page + 1} of ${moduleNames.length}`}>
          {moduleNames.map((moduleName, index) => (
            <button
              key={moduleName}
              type="button"
              data-qv-shape-preserve=""
              aria-label={`Show module ${index + 1}`}
              aria-current={index === page || undefined}
              onClick={() => goToPage(index)}
            />
          ))}
        </div>
        <IconButton
          icon={<ArrowRight aria-hidden="true" />}
          label="Next Dashboard module"
          disabled={page === lastPage}
          onClick={() => goToPage(page + 1)}
        />
      </nav>
    </div>
  )
}

/** Measures the height of the content, so that the container can animate to it. */
function useMeasuredContentHeight() {
  const contentRef = useRef<HTMLDivElement>(null)
  // Undefined until the first measurement, which leaves the container at its natural height.
  const [height, setHeight] = useState<number>()
  // A layout effect runs before the browser paints, so the first measured height is applied
  // without a visible jump. The empty dependency list is enough because the observed element stays
  // the same across pages.
  useLayoutEffect(() => {
    const element = contentRef.current
    if (!element) return undefined
    // Rounds up, so that a content height of 200.2 gives 201 and the last fraction of a pixel
    // still fits.
    const updateMeasuredHeight = () => setHeight(Math.ceil(element.getBoundingClientRect().height))
    updateMeasuredHeight()
    const observer = new ResizeObserver(updateMeasuredHeight)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return { contentRef, height }
}

function useHorizontalSwipeHandlers(onSwipe: (step: 1 | -1) => void) {
  const startPoint = useRef<{ x: number; y: number } | null>(null)
  return {
    onTouchStart({ touches }: TouchEvent) {
      const touch = touches.length === 1 && touches[0]
      startPoint.current = touch ? { x: touch.clientX, y: touch.clientY } : null
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      const touch = changedTouches[0]
      // There is no start point if the gesture began with several fingers.
      if (!startPoint.current || !touch) return
      const x = touch.clientX - startPoint.current.x
      const y = touch.clientY - startPoint.current.y
      if (Math.abs(x) > SWIPE_PX && Math.abs(x) > 2 * Math.abs(y)) onSwipe(x < 0 ? 1 : -1)
    },
  }
}
