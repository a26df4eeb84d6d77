import { ChevronRight } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedDetails } from '../../motion/index.ts'
import { classes } from '../classes.ts'
import { Badge } from '../controls/Badge.tsx'
import { useIsPhone } from '../viewport.ts'
import './section.css'

export interface SectionProps {
  title: ReactNode
  icon?: IconChoice | undefined
  count?: number | undefined
  /** A few muted words after the title: what is inside, or what is chosen. */
  hint?: ReactNode
  /** Where it can be folded away; elsewhere the title is a heading. */
  folds?: 'always' | 'phone' | 'never'
  /** Where it doesn't fold, its content stands alone, without the title. */
  bare?: boolean
  initiallyOpen?: boolean
  /** Draws the content when it is first opened, for what is costly or loads by itself. */
  mountOnOpen?: boolean
  /** The assistant reads the fields inside as those of this section; false where it is no section of its own. */
  named?: boolean
  className?: string
  children: ReactNode
}

/** A titled part of a panel. After the first look, whether it is open is the user's own affair. */
export function Section({ folds = 'always', bare = false, ...props }: SectionProps) {
  const phone = useIsPhone()
  if (folds === 'always' || (folds === 'phone' && phone)) return <FoldedSection {...props} />
  return bare ? props.children : <OpenSection {...props} />
}

type PartProps = Omit<SectionProps, 'folds' | 'bare'>

function OpenSection({ title, icon, count, hint, named = true, className, children }: PartProps) {
  return (
    <section className={classes('qv-section', className)} data-panel-section={nameOf(title, named)}>
      <h3 className="qv-section-title">
        <Title title={title} icon={icon} count={count} hint={hint} />
      </h3>
      <div className="qv-section-body">{children}</div>
    </section>
  )
}

function FoldedSection({
  title,
  icon,
  count,
  hint,
  initiallyOpen = false,
  mountOnOpen = false,
  named = true,
  className,
  children,
}: PartProps) {
  const details = useRef<HTMLDetailsElement>(null)
  const [atFirst] = useState(initiallyOpen)
  const [mounted, setMounted] = useState(initiallyOpen || !mountOnOpen)

  // A field that turns out wrong must be seen; one that was wrong before may be folded away again.
  const hadError = useRef(false)
  useLayoutEffect(() => {
    const hasError = Boolean(details.current?.querySelector('[data-qv-field-error]'))
    if (details.current && hasError && !hadError.current) details.current.open = true
    hadError.current = hasError
  })

  return (
    <AnimatedDetails
      ref={details}
      className={classes('qv-section qv-section-folds qv-shape-container', className)}
      data-panel-section={nameOf(title, named)}
      open={atFirst}
      // Its motion measures the content, which has to be there by then.
      onClick={mounted ? undefined : () => flushSync(() => setMounted(true))}
      onToggle={(event) => event.currentTarget.open && setMounted(true)}
      onInvalidCapture={(event) => {
        event.currentTarget.open = true
      }}
    >
      <summary className="qv-section-title">
        <Title title={title} icon={icon} count={count} hint={hint} />
        <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
      </summary>
      <div className="qv-section-body">{mounted && children}</div>
    </AnimatedDetails>
  )
}

function Title({ title, icon, count, hint }: Pick<PartProps, 'title' | 'icon' | 'count' | 'hint'>) {
  return (
    <>
      {icon && drawIcon(icon)}
      <span>{title}</span>
      {count !== undefined && <Badge>{count}</Badge>}
      {hint && <small>{hint}</small>}
    </>
  )
}

const nameOf = (title: ReactNode, named: boolean) =>
  named && typeof title === 'string' ? title : undefined
