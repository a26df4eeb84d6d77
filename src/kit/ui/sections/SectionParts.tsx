/*
 * Supplies what collapsible and always open sections have in common: the attributes of the outer
 * element, the content of the title line, and the body. Both kinds put the title into their own
 * `<summary>` or `<h3>`, and hand the ref of their outer element to the body, which provides it to
 * the content as context.
 */
import type { ReactNode, RefObject } from 'react'
import { SectionContext } from '../../context/useUnsavedInputWarning.ts'
import { renderIcon } from '../../icons/index.ts'
import { Badge } from '../controls/Badge.tsx'
import { joinClassNames } from '../joinClassNames.ts'
import type { SectionProps } from './Section.tsx'
import './section.css'

/** Returns the attributes of the element that contains the whole section. */
export const getSectionAttributes = (
  {
    title,
    toolGroup,
    className,
    hidesTitleFromAssistant = false,
  }: Pick<SectionProps, 'title' | 'toolGroup' | 'className' | 'hidesTitleFromAssistant'>,
  baseClassName: string,
) => ({
  className: joinClassNames(baseClassName, getToolClassName(toolGroup, 'section'), className),
  'data-panel-section': !hidesTitleFromAssistant && typeof title === 'string' ? title : undefined,
})

/** Returns a class name such as "qv-sales-section", for the service's own style sheets. */
export const getToolClassName = (toolGroup: string | undefined, part: string) =>
  toolGroup && `qv-${toolGroup}-${part}`

type SectionTitleProps = Pick<SectionProps, 'title' | 'icon' | 'count' | 'hint' | 'endContent'>

/**
 * A count of 0 shows no badge. `Boolean` is needed because React would otherwise render the 0
 * itself.
 */
export const SectionTitle = ({ title, icon, count, hint, endContent }: SectionTitleProps) => (
  <>
    {icon && renderIcon(icon)}
    <span>{title}</span>
    {Boolean(count) && <Badge pill>{count}</Badge>}
    {hint && <small>{hint}</small>}
    {endContent && <b className="qv-section-figure">{endContent}</b>}
  </>
)

interface SectionBodyProps {
  /**
   * Passed as a ref because the outer element doesn't exist yet during the first render, when
   * `current` is still null.
   */
  sectionRef: RefObject<HTMLElement | null>
  toolGroup: string | undefined
  children: ReactNode
}

export const SectionBody = ({ sectionRef, toolGroup, children }: SectionBodyProps) => (
  <div className={joinClassNames('qv-section-body', getToolClassName(toolGroup, 'section-body'))}>
    <SectionContext value={sectionRef}>{children}</SectionContext>
  </div>
)
