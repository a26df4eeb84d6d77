import type { ReactNode } from 'react'
import { Section } from '../../../kit/ui/index.ts'
import { WorkflowIcon } from './WorkflowIcon.tsx'

interface ProcessCardProps {
  icon: string
  title: string
  description: string
  /** Displayed at the end of the header: a switch or a status text. */
  end: ReactNode
  /** Why the last action on this card failed. */
  error?: ReactNode
  children: ReactNode
}

/** An automated process. Its settings and statistics are in a collapsed section. */
export function WorkflowCardFrame(props: ProcessCardProps) {
  const { icon, title, description, end, error, children } = props
  return (
    <article className="qv-process" aria-label={title}>
      <header>
        <WorkflowIcon name={icon} />
        <div>
          <h3>{title}</h3>
          <p>{description}</p>
        </div>
        {end}
      </header>
      {error}
      <Section
        toolGroup="auto"
        title="Settings & activity"
        className="qv-section-quiet"
        mountOnOpen
      >
        {children}
      </Section>
    </article>
  )
}
