import type { ReactNode } from 'react'
import { Badge, Section } from '../../../kit/ui/index.ts'

interface PrivateSectionProps {
  title: string
  /** Text that says who can see the section. */
  badge: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** A section of the user editor with a badge that marks it as private, such as "ADMIN ONLY". */
export const PrivateSection = ({ badge, ...section }: PrivateSectionProps) => (
  <Section
    collapsible="phone"
    className="qv-user-private"
    endContent={<Badge tone="error">{badge}</Badge>}
    {...section}
  />
)
