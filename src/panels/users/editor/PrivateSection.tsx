import type { ReactNode } from 'react'
import { Badge, Section } from '../../../kit/ui/index.ts'

interface PrivateSectionProps {
  title: string
  /** Who alone sees it. */
  badge: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** A part of a user's record that the user never sees. */
export const PrivateSection = ({ badge, ...section }: PrivateSectionProps) => (
  <Section
    folds="phone"
    className="qv-user-private"
    figure={<Badge tone="error">{badge}</Badge>}
    {...section}
  />
)
