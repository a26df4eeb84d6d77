import type { ReactNode } from 'react'
import { Section } from '../../../kit/ui/index.ts'

interface ProjectSectionProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** A section of a project's page or form, which can be collapsed on phones. */
export const ProjectSection = (props: ProjectSectionProps) => (
  <Section toolGroup="planning" collapsible="phone" {...props} />
)
