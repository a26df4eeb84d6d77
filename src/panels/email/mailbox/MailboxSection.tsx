import type { ComponentProps, ReactNode } from 'react'
import { Section, useIsPhone } from '../../../kit/ui/index.ts'
import { Help } from './Help.tsx'

interface MailboxSectionProps extends Omit<
  ComponentProps<typeof Section>,
  'family' | 'folds' | 'bare' | 'mountOnOpen'
> {
  /** Stands above the content; phones have one "?" for this and the hint. */
  help?: ReactNode
  /** It stands inside another. */
  compact?: boolean
}

/** A part of what concerns a mailbox: nothing in it loads before it is opened. */
export function MailboxSection(props: MailboxSectionProps) {
  const { hint, help, compact = false, children, ...rest } = props
  const phone = useIsPhone()
  return (
    <Section
      icon="mail"
      {...rest}
      family="mailbox"
      className={compact ? 'qv-mailbox-section-compact' : ''}
      hint={phone ? undefined : hint}
      mountOnOpen
    >
      {(help || (phone && hint)) && (
        <Help>
          {phone && hint && <p>{hint}</p>}
          {help}
        </Help>
      )}
      {children}
    </Section>
  )
}
