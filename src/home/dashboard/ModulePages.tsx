/*
 * Renders one dashboard module with arrow buttons and a row of numbered buttons below it. The
 * shown index lives in the shared view store, and arrows, numbered buttons and swipes all change
 * it through `turnTo`, which limits it to the modules that exist. The module sits in two nested
 * elements: the inner one is measured, and the outer one takes the swipe handlers and receives the
 * measured height.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type TouchEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { DashboardModule } from './modules/DashboardModule.tsx'
import { useViewStore } from './view.ts'

/** Minimum distance of a swipe that turns the page, in pixels. */
const SWIPE_PX = 60

/** Shows one module at a time. */
export function ModulePages({ names }: { names: readonly string[] }) {
  const view = useViewStore()
  const last = names.length - 1
  // The stored page can be too high once `names` gets shorter. With 3 names and a stored 4, `last`
  // is 2, so page 2 is shown while the store still holds 4.
  const page = Math.min(
    useStore(view, (state) => state.page),
    last,
  )
  const turnTo = (next: number) => view.change({ page: Math.max(0, Math.min(last, next)) })
  const { box, height } = useHeightOfContent()
  const swipe = useSwipe((step) => turnTo(page + step))
  const name = names[page]!
  return (
    <div className="qv-module-pages">
      <div {...swipe} style={{ height }}>
        <div ref={box}>
          <DashboardModule key={name} name={name} form="Card" />
        </div>
      </div>
      <nav aria-label="Dashboard modules">
        <IconButton
          icon={<ArrowLeft aria-hidden="true" />}
          label="Previous Dashboard module"
          disabled={page === 0}
          onClick={() => turnTo(page - 1)}
        />
        <div role="group" aria-label={`Dashboard module ${page + 1} of ${names.length}`}>
          {names.map((other, index) => (
            <button
              key={other}
              type="button"
              data-qv-shape-preserve=""
              aria-label={`Show module ${index + 1}`}
              aria-current={index === page || undefined}
              onClick={() => turnTo(index)}
            />
          ))}
        </div>
        <IconButton
          icon={<ArrowRight aria-hidden="true" />}
          label="Next Dashboard module"
          disabled={page === last}
          onClick={() => turnTo(page + 1)}
        />
      </nav>
    </div>
  )
}

/** Measures the height of the content, so that the container can animate to it. */
function useHeightOfContent() {
  const box = useRef<HTMLDivElement>(null)
  const [height, setHeight] = useState<number>()
  useLayoutEffect(() => {
    // The measured element must be the inner one. The outer element has its height set from the
    // result, so measuring that would only return the old value.
    const element = box.current
    if (!element) return undefined
    const measure = () => setHeight(Math.ceil(element.getBoundingClientRect().height))
    measure()
    const watcher = new ResizeObserver(measure)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])
  return { box, height }
}

function useSwipe(turn: (step: 1 | -1) => void) {
  const start = useRef<{ x: number; y: number } | null>(null)
  return {
    onTouchStart({ touches }: TouchEvent) {
      const finger = touches.length === 1 && touches[0]
      // A second finger clears the start point, so a pinch does not turn the page.
      start.current = finger ? { x: finger.clientX, y: finger.clientY } : null
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      const finger = changedTouches[0]
      if (!start.current || !finger) return
      const x = finger.clientX - start.current.x
      const y = finger.clientY - start.current.y
      // Sideways movement must also be more than twice the vertical movement, so that scrolling
      // does not turn the page. With x = -80 and y = 30, 80 exceeds both 60 and 60, and the step
      // is 1 (next page); with y = 40 nothing happens.
      if (Math.abs(x) > SWIPE_PX && Math.abs(x) > 2 * Math.abs(y)) turn(x < 0 ? 1 : -1)
    },
  }
}
