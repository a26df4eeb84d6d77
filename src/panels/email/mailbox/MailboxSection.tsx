import type { ComponentProps, ReactNode } from 'react'
import { Section, useIsPhone } from '../../../kit/ui/index.ts'
import { Help } from './Help.tsx'

interface MailboxSectionProps extends Omit<
  ComponentProps<typeof Section>,
  'toolGroup' | 'collapsible' | 'isCollapsedOnPhone' | 'mountOnOpen'
> {
  /**
   * Help text above the section's content. On phones, one "?" button shows both this text and the
   * hint.
   */
  help?: ReactNode
  /** Whether the section is inside another one, and therefore needs less space. */
  compact?: boolean
}

/** A section of the mailbox settings. Its content loads when it is expanded. */
export function MailboxSection(props: MailboxSectionProps) {
  const { hint, help, compact = false, children, ...rest } = props
  const isPhone = useIsPhone()
  return (
    <Section
      icon="mail"
      {...rest}
      toolGroup="mailbox"
      className={compact ? 'qv-mailbox-section-compact' : ''}
      hint={isPhone ? undefined : hint}
      mountOnOpen
    >
      {(help || (isPhone && hint)) && (
        <Help>
          {isPhone && hint && <p>{hint}</p>}
          {help}
        </Help>
      )}
      {children}
    </Section>
  )
}
