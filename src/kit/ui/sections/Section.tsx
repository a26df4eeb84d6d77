import { Receipt, SlidersHorizontal, TextAlignStart } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import type { IconChoice } from '../../icons/index.ts'
import { useIsPhone } from '../../page/viewport.ts'
import { CollapsibleSection } from './CollapsibleSection.tsx'
import { getSectionAttributes, SectionBody, SectionTitle } from './SectionParts.tsx'
import { useOpenSectionOnRequest } from './useOpenSectionOnRequest.ts'

export interface SectionProps {
  title: ReactNode
  icon?: IconChoice | undefined
  count?: number | undefined
  /** Muted text after the title: what the section contains, or what is selected. */
  hint?: ReactNode
  /** Displayed at the end of the section's title line, such as a total or a date. */
  endContent?: ReactNode
  /** On which devices the section can be collapsed. On others, its title is a heading. */
  collapsible?: 'always' | 'phone' | 'never'
  /**
   * Whether the section's content is less important than what is around it. Phones then collapse
   * it, and larger screens display only its content, without a title.
   */
  isCollapsedOnPhone?: boolean
  /**
   * Whether the section is expanded by default. The user can then expand or collapse it, until this
   * value changes.
   */
  initiallyOpen?: boolean
  /** Increase this number to expand the section and those around it, and to scroll it into view. */
  openSignal?: number | undefined
  /** Called each time the section is expanded. */
  onOpen?: (() => void) | undefined
  onClose?: (() => void) | undefined
  /**
   * Mounts the content only when the section is first expanded. Use it for content that is
   * expensive or loads data.
   */
  mountOnOpen?: boolean
  /**
   * Whether to leave the section's title out of what the assistant reads. By default, it reads the
   * title, to distinguish fields of different sections.
   */
  hidesTitleFromAssistant?: boolean
  /**
   * The group of tools that the section belongs to, such as "sales". Used in class names for the
   * service's own style sheets: `qv-sales-section`.
   */
  toolGroup?: string
  className?: string
  children: ReactNode
}

/** A part of a panel with a title, which can usually be collapsed. */
export function Section({
  isCollapsedOnPhone = false,
  collapsible = isCollapsedOnPhone ? 'phone' : 'always',
  ...props
}: SectionProps) {
  const isPhone = useIsPhone()
  const isCollapsible = collapsible === 'always' || (collapsible === 'phone' && isPhone)
  if (isCollapsedOnPhone) {
    // Where it can't be collapsed, such a section is only its content.
    if (!isCollapsible) return props.children
    return <CollapsibleSection {...COLLAPSED_ON_PHONE_DEFAULTS[props.toolGroup ?? '']} {...props} />
  }
  return isCollapsible ? <CollapsibleSection {...props} /> : <AlwaysOpenSection {...props} />
}

/** Default props of `isCollapsedOnPhone` sections for each `toolGroup`. */
const COLLAPSED_ON_PHONE_DEFAULTS: Record<
  string,
  Pick<SectionProps, 'icon' | 'hidesTitleFromAssistant'>
> = {
  auto: { icon: <SlidersHorizontal /> },
  comm: { icon: <SlidersHorizontal /> },
  pf: { icon: <SlidersHorizontal /> },
  sales: { icon: <SlidersHorizontal /> },
  pub: { icon: <TextAlignStart /> },
  people: { icon: <TextAlignStart />, hidesTitleFromAssistant: true },
  work: { icon: <TextAlignStart />, hidesTitleFromAssistant: true },
  expense: { icon: <Receipt />, hidesTitleFromAssistant: true },
  'phone-service': { icon: 'info' },
}

function AlwaysOpenSection(props: Omit<SectionProps, 'collapsible' | 'isCollapsedOnPhone'>) {
  const { openSignal, toolGroup, children } = props
  const section = useRef<HTMLElement>(null)
  useOpenSectionOnRequest(openSignal, section, () => {})
  return (
    <section ref={section} {...getSectionAttributes(props, 'qv-section')}>
      <h3 className="qv-section-title" tabIndex={openSignal ? -1 : undefined}>
        <SectionTitle {...props} />
      </h3>
      <SectionBody sectionRef={section} toolGroup={toolGroup}>
        {children}
      </SectionBody>
    </section>
  )
}
