import { ChevronRight } from 'lucide-react'
import { useEffect, useRef, type ReactNode, type RefObject } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import { scrollIntoViewWhileAnimating } from './scrollIntoViewWhileAnimating.ts'
import type { PhoneSectionName } from './useExpandedPhoneSection.ts'

interface PhoneSectionProps {
  name: PhoneSectionName
  title: string
  open: boolean
  onToggle: () => void
  children: ReactNode
}

/**
 * Section of a business's details on phones. Its children are mounted when it's first expanded, and
 * then stay mounted.
 */
export function PhoneSection({ name, title, open, onToggle, children }: PhoneSectionProps) {
  const hasBeenOpen = useHasEverBeenTrue(open)
  const heading = useRef<HTMLElement>(null)
  useScrollIntoViewOnExpand(heading, open)
  return (
    <ControlledDetails
      className="qv-section qv-section-folds qv-shape-container"
      data-mi-section={name}
      open={open}
    >
      <summary
        ref={heading}
        className="qv-section-title"
        onClick={(event) => {
          event.preventDefault()
          onToggle()
        }}
      >
        <span>{title}</span>
        <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
      </summary>
      <div className="qv-section-body">{hasBeenOpen && children}</div>
    </ControlledDetails>
  )
}

/**
 * Scrolls to the heading of a section when it expands. At the same time, another section above it
 * may collapse, which would move this one out of view.
 */
function useScrollIntoViewOnExpand(heading: RefObject<HTMLElement | null>, open: boolean) {
  const isFirstEffect = useRef(true)
  useEffect(() => {
    // A section that is already expanded when it mounts doesn't scroll.
    const hasJustMounted = isFirstEffect.current
    isFirstEffect.current = false
    if (!open || hasJustMounted) return undefined
    const sectionList = heading.current?.closest('.qv-market-phone-business')
    return scrollIntoViewWhileAnimating(heading.current, [...(sectionList?.children ?? [])])
  }, [heading, open])
}
