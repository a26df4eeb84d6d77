import { ChevronRight } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { AnimatedCollapse, scrollMotion } from '../../../kit/motion/index.ts'
import { scrollerOf } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'
import { WorkbenchContent } from './WorkbenchContent.ts'
import { WorkbenchIcon } from './WorkbenchIcon.tsx'
import './workbench-accordion.css'

interface WorkbenchAccordionProps {
  /** Whether the section is expanded and its panel is open. */
  isWorkbenchOpen: boolean
  onToggleWorkbench: () => void
}

/** Duration of the expanding animation. Scrolling has to wait for its end. */
const UNFOLDED_MS = 260
/** Scrolling to the section takes no longer than this. */
const LED_MS = 600

/** The workbench as the last section of a project's panel. */
export function WorkbenchAccordion(props: WorkbenchAccordionProps) {
  const { isWorkbenchOpen: isOpen, onToggleWorkbench } = props
  const threadId = useChat((state) => state.threadId)
  const section = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!isOpen) return undefined
    let letGo = () => {}
    const timer = setTimeout(() => (letGo = keepInView(section.current)), UNFOLDED_MS)
    return () => {
      clearTimeout(timer)
      letGo()
    }
  }, [isOpen])
  if (!threadId) return null
  return (
    <section
      ref={section}
      className="qv-workbench-accordion qv-section-folds qv-shape-container"
      aria-label="Workbench"
    >
      <h3>
        <button type="button" aria-expanded={isOpen} onClick={onToggleWorkbench}>
          <WorkbenchIcon />
          Workbench
          <ChevronRight aria-hidden="true" />
        </button>
      </h3>
      <AnimatedCollapse open={isOpen} keepMounted>
        <WorkbenchContent threadId={threadId} isActive={isOpen} />
      </AnimatedCollapse>
    </section>
  )
}

/**
 * Keeps the section in view while its content or the content above it is loading. Stops as soon as
 * the user interacts with the page.
 */
function keepInView(section: HTMLElement | null): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    clearTimeout(timer)
    // Content that grows during the scrolling may move the section away without triggering the
    // observer.
    if (leadTo(section)) timer = setTimeout(look, LED_MS)
  }
  const watcher = new IntersectionObserver(look, { threshold: [0, 1] })
  if (section) watcher.observe(section)
  const letGo = () => {
    clearTimeout(timer)
    watcher.disconnect()
  }
  for (const type of ['pointerdown', 'keydown', 'wheel'])
    window.addEventListener(type, letGo, { once: true, capture: true })
  return letGo
}

/**
 * Scrolls to the section within its panel, but not the page, because the panel may still be sliding
 * into view. Returns false if there is nothing to scroll.
 */
function leadTo(section: HTMLElement | null): boolean {
  const panel = scrollerOf(section)
  if (!section || !panel) return false
  const way = section.getBoundingClientRect().top - panel.getBoundingClientRect().top
  const top = Math.min(way, panel.scrollHeight - panel.clientHeight - panel.scrollTop)
  if (Math.abs(top) < 1) return false
  panel.scrollBy({ top, behavior: scrollMotion() })
  return true
}
