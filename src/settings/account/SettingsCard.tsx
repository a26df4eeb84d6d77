import type { ReactNode } from 'react'
import { classes } from '../../kit/ui/classes.ts'
import { Section } from '../../kit/ui/index.ts'

interface SettingsCardProps {
  title: string
  /** Whether the card is expanded at first. Only applies to phones, where it can be collapsed. */
  initiallyOpen?: boolean
  /** Highlights the card, because it is especially relevant for this account. */
  isHighlighted?: boolean
  children: ReactNode
}

/** Card with the settings for one subject. */
export const SettingsCard = ({
  title,
  initiallyOpen = false,
  isHighlighted = false,
  children,
}: SettingsCardProps) => (
  <Section
    title={title}
    collapsible="phone"
    family="settings"
    initiallyOpen={initiallyOpen}
    className={classes(
      'qv-settings-card qv-shape-container',
      isHighlighted && 'qv-settings-marked',
    )}
  >
    {children}
  </Section>
)
