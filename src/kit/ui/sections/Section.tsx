import { ChevronRight, Receipt, SlidersHorizontal, TextAlignStart } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { SectionContext } from '../../context/useUnsavedInputWarning.ts'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedDetails } from '../../motion/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { Badge } from '../controls/Badge.tsx'
import { useIsPhone } from '../../page/viewport.ts'
import { useOpenSectionOnRequest } from './useOpenSectionOnRequest.ts'
import './section.css'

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
   * Whether the section's content is secondary. The section is then collapsed on phones, and has no
   * title on larger screens.
   */
  isCollapsedOnPhone?: boolean
  /**
   * Whether the section is expanded at first. The user can then expand or collapse it, until this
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
   * Whether the assistant isn't told the section's title. By default it is, so that it can tell the
   * fields of different sections apart.
   */
  hidesTitleFromAssistant?: boolean
  /**
   * The group of tools that the section belongs to, such as "sales". Used in class names for
   * external style sheets: `qv-<toolGroup>-section`.
   */
  toolGroup?: string
  className?: string
  children: ReactNode
}

/**
 * Default props of `isCollapsedOnPhone` sections on phones, where they can be collapsed. The keys are
 * values of `toolGroup`.
 */
const SECONDARY_DEFAULTS: Record<string, Pick<SectionProps, 'icon' | 'hidesTitleFromAssistant'>> = {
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

/** A part of a panel with a title, which can usually be collapsed. */
export function Section({
  isCollapsedOnPhone = false,
  collapsible = isCollapsedOnPhone ? 'phone' : 'always',
  ...props
}: SectionProps) {
  const phone = useIsPhone()
  if (collapsible === 'always' || (collapsible === 'phone' && phone))
    return (
      <SectionWithCollapsibleContent
        {...(isCollapsedOnPhone && SECONDARY_DEFAULTS[props.toolGroup ?? ''])}
        {...props}
      />
    )
  return isCollapsedOnPhone ? props.children : <AlwaysOpenSection {...props} />
}

type PartProps = Omit<SectionProps, 'collapsible' | 'isCollapsedOnPhone'>

function AlwaysOpenSection({
  openSignal,
  hidesTitleFromAssistant,
  toolGroup,
  className,
  children,
  ...heading
}: PartProps) {
  const section = useRef<HTMLElement>(null)
  useOpenSectionOnRequest(openSignal, section, () => {})
  return (
    <section
      ref={section}
      className={joinClassNames(
        'qv-section',
        getClassNameWithPrefix(toolGroup, 'section'),
        className,
      )}
      data-panel-section={getTitleForAssistant(heading.title, hidesTitleFromAssistant)}
    >
      <h3 className="qv-section-title" tabIndex={openSignal ? -1 : undefined}>
        <SectionTitle {...heading} />
      </h3>
      <div
        className={joinClassNames(
          'qv-section-body',
          getClassNameWithPrefix(toolGroup, 'section-body'),
        )}
      >
        <SectionContext value={section}>{children}</SectionContext>
      </div>
    </section>
  )
}

function SectionWithCollapsibleContent(props: PartProps) {
  const { initiallyOpen = false, mountOnOpen = false, toolGroup, className, children } = props
  const details = useRef<HTMLDetailsElement>(null)
  // Only render the initial state. Later, the user and the effect below change it in the DOM.
  const [initialOpen] = useState(initiallyOpen)
  const [isMounted, setMounted] = useState(initiallyOpen || !mountOnOpen)

  const setSectionOpen = (open: boolean) => {
    if (details.current) details.current.open = open
  }
  useEffect(() => setSectionOpen(initiallyOpen), [initiallyOpen])
  useOpenSectionOnRequest(props.openSignal, details, () => setSectionOpen(true))

  // Expand the section if one of its fields becomes invalid, to show the error. If the field was
  // already invalid, the user can collapse the section again.
  const hadError = useRef(false)
  useLayoutEffect(() => {
    const hasError = Boolean(details.current?.querySelector('[data-qv-field-error]'))
    if (hasError && !hadError.current) setSectionOpen(true)
    hadError.current = hasError
  })

  return (
    <AnimatedDetails
      ref={details}
      className={joinClassNames(
        'qv-section qv-section-folds qv-shape-container',
        getClassNameWithPrefix(toolGroup, 'section'),
        className,
      )}
      data-panel-section={getTitleForAssistant(props.title, props.hidesTitleFromAssistant)}
      open={initialOpen}
      // Mount the content before the section expands, because the animation measures it.
      onClick={isMounted ? undefined : () => flushSync(() => setMounted(true))}
      onToggle={(event) => {
        if (!event.currentTarget.open) return props.onClose?.()
        setMounted(true)
        props.onOpen?.()
      }}
      onInvalidCapture={({ currentTarget }) => {
        setSectionOpen(true)
        // Force a layout of the expanded section, because Safari only focuses fields that already
        // have one.
        currentTarget.getBoundingClientRect()
      }}
    >
      <summary className="qv-section-title">
        <SectionTitle {...props} />
        <ChevronRight
          className={getClassNameWithPrefix(toolGroup, 'chevron')}
          size={16}
          strokeWidth={1.8}
          aria-hidden="true"
        />
      </summary>
      <div
        className={joinClassNames(
          'qv-section-body',
          getClassNameWithPrefix(toolGroup, 'section-body'),
        )}
      >
        <SectionContext value={details}>{isMounted && children}</SectionContext>
      </div>
    </AnimatedDetails>
  )
}

type TitleProps = Pick<PartProps, 'title' | 'icon' | 'count' | 'hint' | 'endContent'>

function SectionTitle({ title, icon, count, hint, endContent }: TitleProps) {
  return (
    <>
      {icon && renderIcon(icon)}
      <span>{title}</span>
      {Boolean(count) && <Badge pill>{count}</Badge>}
      {hint && <small>{hint}</small>}
      {endContent && <b className="qv-section-figure">{endContent}</b>}
    </>
  )
}

const getClassNameWithPrefix = (prefix: string | undefined, part: string) =>
  prefix && `qv-${prefix}-${part}`

const getTitleForAssistant = (title: ReactNode, isHidden = false) =>
  !isHidden && typeof title === 'string' ? title : undefined
