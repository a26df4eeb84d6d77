import type { ComponentProps } from 'react'
import { HelpPopover, Section, useIsPhone } from '../../../kit/ui/index.ts'

interface MailboxSectionProps extends Omit<
  ComponentProps<typeof Section>,
  'family' | 'folds' | 'bare' | 'mountOnOpen'
> {
  /** It stands inside another. */
  compact?: boolean
}

/** A part of what concerns a mailbox: nothing in it loads before it is opened. */
export function MailboxSection({ hint, compact = false, children, ...rest }: MailboxSectionProps) {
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
      {phone && hint && (
        <HelpPopover>
          <p>{hint}</p>
        </HelpPopover>
      )}
      {children}
    </Section>
  )
}
