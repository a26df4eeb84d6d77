import type { ReactNode } from 'react'
import { classes } from '../../kit/ui/classes.ts'
import { Section } from '../../kit/ui/index.ts'

interface SettingsCardProps {
  title: string
  /** On phones, where it folds away. */
  initiallyOpen?: boolean
  /** It concerns this account more than others. */
  isMarked?: boolean
  children: ReactNode
}

/** One subject of the settings. */
export const SettingsCard = ({
  title,
  initiallyOpen = false,
  isMarked = false,
  children,
}: SettingsCardProps) => (
  <Section
    title={title}
    folds="phone"
    family="settings"
    initiallyOpen={initiallyOpen}
    className={classes('qv-settings-card qv-shape-container', isMarked && 'qv-settings-marked')}
  >
    {children}
  </Section>
)
