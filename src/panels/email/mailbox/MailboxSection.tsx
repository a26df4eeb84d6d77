import type { ComponentProps, ReactNode } from 'react'
import { Section, useIsPhone } from '../../../kit/ui/index.ts'
import { Help } from './Help.tsx'

interface MailboxSectionProps extends Omit<
  ComponentProps<typeof Section>,
  'family' | 'folds' | 'bare' | 'mountOnOpen'
> {
  /** Shown above the content. On phones, one "?" button shows both this and the hint. */
  help?: ReactNode
  /** The section is inside another one. */
  compact?: boolean
}

/** A section of the mailbox settings. Its content loads when it is expanded. */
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
