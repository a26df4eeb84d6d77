import { createContext, useContext, type ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { Section } from '../sections/Section.tsx'
import { useIsPhone } from '../../page/viewport.ts'
import { HelpTrigger, type HelpVariant } from './HelpTrigger.tsx'

interface HelpPopoverProps {
  title?: string
  icon?: 'help' | 'info'
  variant?: HelpVariant
  /** On phones, expands the text in its place instead of opening a dialog. */
  expandsInPlace?: boolean
  className?: string
  mobileOnly?: boolean
  desktopOnly?: boolean
  children: ReactNode
}

/** Whether the content is inside other help, which then doesn't need a second button. */
const InsideHelp = createContext(false)

/**
 * An explanation that is always visible on large screens. On phones, the user has to open it with a
 * help button.
 */
export function HelpPopover({
  title = 'More information',
  icon = 'help',
  variant = 'assistant-help',
  expandsInPlace = false,
  className,
  mobileOnly = false,
  desktopOnly = false,
  children,
}: HelpPopoverProps) {
  const phone = useIsPhone()
  const isInside = useContext(InsideHelp)
  if (phone ? desktopOnly : mobileOnly) return null
  if (!phone) return children
  if (expandsInPlace)
    return (
      <Section
        title={title}
        icon={QUESTION_MARK}
        hidesTitleFromAssistant
        className={joinClassNames('qv-section-quiet', className)}
      >
        {children}
      </Section>
    )
  if (isInside) return children
  return (
    <HelpTrigger title={title} icon={icon} variant={variant}>
      <InsideHelp value={true}>{children}</InsideHelp>
    </HelpTrigger>
  )
}

const QUESTION_MARK = (
  <span className="qv-question-mark" aria-hidden="true">
    ?
  </span>
)
