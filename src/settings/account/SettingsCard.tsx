import type { ReactNode } from 'react'
import { joinClassNames } from '../../kit/ui/joinClassNames.ts'
import { Section } from '../../kit/ui/index.ts'

interface SettingsCardProps {
  title: string
  /** Whether the card is initially expanded. Cards can only be collapsed on phones. */
  initiallyOpen?: boolean
  /** Whether to highlight the card, because it is especially relevant for this account. */
  isHighlighted?: boolean
  children: ReactNode
}

/** Card with related settings. */
export const SettingsCard = ({
  title,
  initiallyOpen = false,
  isHighlighted = false,
  children,
}: SettingsCardProps) => (
  <Section
    title={title}
    collapsible="phone"
    toolGroup="settings"
    initiallyOpen={initiallyOpen}
    className={joinClassNames(
      'qv-settings-card qv-shape-container',
      isHighlighted && 'qv-settings-marked',
    )}
  >
    {children}
  </Section>
)
