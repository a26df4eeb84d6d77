import { ChevronRight } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState, type FormEvent, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { AnimatedDetails } from '../../motion/index.ts'
import type { SectionProps } from './Section.tsx'
import {
  getSectionAttributes,
  getToolClassName,
  SectionBody,
  SectionTitle,
} from './SectionParts.tsx'
import { useOpenSectionOnRequest } from './useOpenSectionOnRequest.ts'

/**
 * A section that the user can expand and collapse. Whether it is expanded is only stored in the `open`
 * attribute of its `<details>` element, because the browser also changes it, for example when the
 * user searches the page.
 */
export function CollapsibleSection(
  props: Omit<SectionProps, 'collapsible' | 'isCollapsedOnPhone'>,
) {
  const { initiallyOpen = false, mountOnOpen = false, openSignal, toolGroup, children } = props
  const details = useRef<HTMLDetailsElement>(null)
  // The `open` prop of the element must not change after it was mounted, because React would then
  // overwrite what the user has done.
  const [wasOpenOnMount] = useState(initiallyOpen)
  useOpenSectionAutomatically(details, initiallyOpen, openSignal)

  const [isContentMounted, setContentMounted] = useState(initiallyOpen || !mountOnOpen)
  // Mount the content before the section expands, because the animation measures it.
  const mountContentBeforeOpening = () => flushSync(() => setContentMounted(true))

  return (
    <AnimatedDetails
      ref={details}
      {...getSectionAttributes(props, 'qv-section qv-section-folds qv-shape-container')}
      open={wasOpenOnMount}
      onClick={isContentMounted ? undefined : mountContentBeforeOpening}
      onToggle={(event) => {
        if (!event.currentTarget.open) return props.onClose?.()
        // If the section wasn't opened by a click, its content isn't mounted yet.
        setContentMounted(true)
        props.onOpen?.()
      }}
      onInvalidCapture={showInvalidField}
    >
      <summary className="qv-section-title">
        <SectionTitle {...props} />
        <ChevronRight
          className={getToolClassName(toolGroup, 'chevron')}
          size={16}
          strokeWidth={1.8}
          aria-hidden="true"
        />
      </summary>
      <SectionBody sectionRef={details} toolGroup={toolGroup}>
        {isContentMounted && children}
      </SectionBody>
    </AnimatedDetails>
  )
}

/** Expands the section, because the browser is about to focus an invalid field in it. */
function showInvalidField({ currentTarget }: FormEvent<HTMLDetailsElement>) {
  currentTarget.open = true
  // Force a layout of the expanded section, because Safari only focuses fields that already have one.
  currentTarget.getBoundingClientRect()
}

/**
 * Expands the section if `initiallyOpen` becomes true, if `openSignal` increases, and if one of its
 * fields gets an error. Collapses it if `initiallyOpen` becomes false.
 */
function useOpenSectionAutomatically(
  details: RefObject<HTMLDetailsElement | null>,
  initiallyOpen: boolean,
  openSignal: number | undefined,
) {
  // If the default changes, for example while the user filters a list, it replaces what the user has
  // chosen.
  useEffect(() => setOpen(details.current, initiallyOpen), [details, initiallyOpen])
  const open = () => setOpen(details.current, true)
  useOpenSectionOnRequest(openSignal, details, open)
  useOpenSectionOnFieldError(details, open)
}

function setOpen(details: HTMLDetailsElement | null, isOpen: boolean) {
  if (details) details.open = isOpen
}

/**
 * Expands a section when one of its fields becomes invalid, to show the error. If the field was
 * already invalid, the user can collapse the section again.
 */
function useOpenSectionOnFieldError(
  sectionElement: RefObject<HTMLElement | null>,
  open: () => void,
) {
  const hadError = useRef(false)
  useLayoutEffect(() => {
    const hasError = Boolean(sectionElement.current?.querySelector('[data-qv-field-error]'))
    if (hasError && !hadError.current) open()
    hadError.current = hasError
  })
}
