import { ChevronRight } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { AnimatedCollapse, getScrollBehavior } from '../../../kit/motion/index.ts'
import { findScrollContainer } from '../../../kit/ui/index.ts'
import { useChatState } from '../../useChatState.tsx'
import { WorkbenchContent } from './WorkbenchContent.ts'
import { WorkbenchIcon } from './WorkbenchIcon.tsx'
import './workbench-accordion.css'

interface WorkbenchAccordionProps {
  /** Whether the section is expanded and its panel is open. */
  isWorkbenchOpen: boolean
  onToggleWorkbench: () => void
}

/** Duration of the expanding animation. Scrolling has to wait for its end. */
const EXPAND_MS = 260
/**
 * Longest time that scrolling to the section can take. The section's position is checked again
 * afterwards.
 */
const MAX_SCROLL_MS = 600

/** The workbench as the last section of a project's panel. */
export function WorkbenchAccordion(props: WorkbenchAccordionProps) {
  const { isWorkbenchOpen: isOpen, onToggleWorkbench } = props
  const threadId = useChatState((state) => state.threadId)
  const section = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!isOpen) return undefined
    let stopKeepingInView = () => {}
    const timer = setTimeout(
      () => (stopKeepingInView = keepSectionInView(section.current)),
      EXPAND_MS,
    )
    return () => {
      clearTimeout(timer)
      stopKeepingInView()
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
 * Keeps the workbench section in view while its content or the content above it is loading. Stops
 * as soon as the user interacts with the page.
 */
function keepSectionInView(section: HTMLElement | null): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const scrollToSectionIfNeeded = () => {
    clearTimeout(timer)
    // Check again after the scrolling: content that has grown in the meantime may have moved the
    // section away without triggering the observer.
    if (scrollToSection(section)) timer = setTimeout(scrollToSectionIfNeeded, MAX_SCROLL_MS)
  }
  const watcher = new IntersectionObserver(scrollToSectionIfNeeded, { threshold: [0, 1] })
  if (section) watcher.observe(section)
  const stopKeepingSectionInView = () => {
    clearTimeout(timer)
    watcher.disconnect()
  }
  for (const type of ['pointerdown', 'keydown', 'wheel'])
    window.addEventListener(type, stopKeepingSectionInView, { once: true, capture: true })
  return stopKeepingSectionInView
}

/**
 * Scrolls the panel to the section. Doesn't scroll the page, because the panel may still be sliding
 * into view. Returns false if there is nothing to scroll.
 */
function scrollToSection(section: HTMLElement | null): boolean {
  const panel = findScrollContainer(section)
  if (!section || !panel) return false
  const distance = section.getBoundingClientRect().top - panel.getBoundingClientRect().top
  const top = Math.min(distance, panel.scrollHeight - panel.clientHeight - panel.scrollTop)
  if (Math.abs(top) < 1) return false
  panel.scrollBy({ top, behavior: getScrollBehavior() })
  return true
}
