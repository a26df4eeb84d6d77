import type { ReactNode } from 'react'
import { Section } from '../../../kit/ui/index.ts'

interface ProjectSectionProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

/** A part of a project's page or form; phones fold it away. */
export const ProjectSection = (props: ProjectSectionProps) => (
  <Section family="planning" folds="phone" {...props} />
)
