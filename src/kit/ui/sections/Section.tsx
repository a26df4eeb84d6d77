import { ChevronRight, Receipt, SlidersHorizontal, TextAlignStart } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { SectionContext } from '../../context/useUnsavedInput.ts'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedDetails } from '../../motion/index.ts'
import { classes } from '../classes.ts'
import { Badge } from '../controls/Badge.tsx'
import { useIsPhone } from '../../page/viewport.ts'
import { useOpenRequest } from './useOpenRequest.ts'
import './section.css'

export interface SectionProps {
  title: ReactNode
  icon?: IconChoice | undefined
  count?: number | undefined
  /** A few muted words after the title: what is inside, or what is chosen. */
  hint?: ReactNode
  /** At the end of the title: a sum, a date. */
  figure?: ReactNode
  /** Where it can be folded away; elsewhere the title is a heading. */
  folds?: 'always' | 'phone' | 'never'
  /** Secondary: phones fold it away, and elsewhere its content stands alone, without the title. */
  bare?: boolean
  /** Whether it is open at first. Then that is the user's own affair, until this changes. */
  initiallyOpen?: boolean
  /** Opens it, and the folds around it, and brings it into view each time this grows. */
  openRequest?: number | undefined
  /** Runs each time it opens. */
  onOpen?: (() => void) | undefined
  onClose?: (() => void) | undefined
  /** Draws the content when it is first opened, for what is costly or loads by itself. */
  mountOnOpen?: boolean
  /** The assistant reads the fields inside as those of this section; false where it is no section of its own. */
  named?: boolean
  /** The tools that it belongs to: styles from outside know its parts as `qv-<family>-section`. */
  family?: string
  className?: string
  children: ReactNode
}

/** How the folds of some families look that are bare elsewhere. */
const BARE_FOLDS: Record<string, Pick<SectionProps, 'icon' | 'named'>> = {
  auto: { icon: <SlidersHorizontal /> },
  comm: { icon: <SlidersHorizontal /> },
  pf: { icon: <SlidersHorizontal /> },
  sales: { icon: <SlidersHorizontal /> },
  pub: { icon: <TextAlignStart /> },
  people: { icon: <TextAlignStart />, named: false },
  work: { icon: <TextAlignStart />, named: false },
  expense: { icon: <Receipt />, named: false },
  'phone-service': { icon: 'info' },
}

/** A titled part of a panel. */
export function Section({
  bare = false,
  folds = bare ? 'phone' : 'always',
  ...props
}: SectionProps) {
  const phone = useIsPhone()
  if (folds === 'always' || (folds === 'phone' && phone))
    return <FoldedSection {...(bare && BARE_FOLDS[props.family ?? ''])} {...props} />
  return bare ? props.children : <OpenSection {...props} />
}

type PartProps = Omit<SectionProps, 'folds' | 'bare'>

function OpenSection({ openRequest, named, family, className, children, ...heading }: PartProps) {
  const section = useRef<HTMLElement>(null)
  useOpenRequest(openRequest, section, () => {})
  return (
    <section
      ref={section}
      className={classes('qv-section', nameIn(family, 'section'), className)}
      data-panel-section={readName(heading.title, named)}
    >
      <h3 className="qv-section-title" tabIndex={openRequest ? -1 : undefined}>
        <Title {...heading} />
      </h3>
      <div className={classes('qv-section-body', nameIn(family, 'section-body'))}>
        <SectionContext value={section}>{children}</SectionContext>
      </div>
    </section>
  )
}

function FoldedSection(props: PartProps) {
  const { initiallyOpen = false, mountOnOpen = false, family, className, children } = props
  const details = useRef<HTMLDetailsElement>(null)
  const [atFirst] = useState(initiallyOpen)
  const [mounted, setMounted] = useState(initiallyOpen || !mountOnOpen)

  const setOpen = (open: boolean) => {
    if (details.current) details.current.open = open
  }
  useEffect(() => setOpen(initiallyOpen), [initiallyOpen])
  useOpenRequest(props.openRequest, details, () => setOpen(true))

  // A field that turns out wrong must be seen; one that was wrong before may be folded away again.
  const hadError = useRef(false)
  useLayoutEffect(() => {
    const hasError = Boolean(details.current?.querySelector('[data-qv-field-error]'))
    if (hasError && !hadError.current) setOpen(true)
    hadError.current = hasError
  })

  return (
    <AnimatedDetails
      ref={details}
      className={classes(
        'qv-section qv-section-folds qv-shape-container',
        nameIn(family, 'section'),
        className,
      )}
      data-panel-section={readName(props.title, props.named)}
      open={atFirst}
      // Its motion measures the content, which has to be there by then.
      onClick={mounted ? undefined : () => flushSync(() => setMounted(true))}
      onToggle={(event) => {
        if (!event.currentTarget.open) return props.onClose?.()
        setMounted(true)
        props.onOpen?.()
      }}
      onInvalidCapture={({ currentTarget }) => {
        setOpen(true)
        // Safari gives the focus only to a field that is laid out by then.
        currentTarget.getBoundingClientRect()
      }}
    >
      <summary className="qv-section-title">
        <Title {...props} />
        <ChevronRight
          className={nameIn(family, 'chevron')}
          size={16}
          strokeWidth={1.8}
          aria-hidden="true"
        />
      </summary>
      <div className={classes('qv-section-body', nameIn(family, 'section-body'))}>
        <SectionContext value={details}>{mounted && children}</SectionContext>
      </div>
    </AnimatedDetails>
  )
}

type TitleProps = Pick<PartProps, 'title' | 'icon' | 'count' | 'hint' | 'figure'>

function Title({ title, icon, count, hint, figure }: TitleProps) {
  return (
    <>
      {icon && drawIcon(icon)}
      <span>{title}</span>
      {Boolean(count) && <Badge pill>{count}</Badge>}
      {hint && <small>{hint}</small>}
      {figure && <b className="qv-section-figure">{figure}</b>}
    </>
  )
}

const nameIn = (family: string | undefined, part: string) => family && `qv-${family}-${part}`

const readName = (title: ReactNode, named = true) =>
  named && typeof title === 'string' ? title : undefined
