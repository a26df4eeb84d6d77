import type { ReactNode } from 'react'
import { Section } from '../../../kit/ui/index.ts'
import { WorkflowIcon } from './WorkflowIcon.tsx'

interface ProcessCardProps {
  icon: string
  title: string
  description: string
  /** Its switch, or a word on how it stands. */
  end: ReactNode
  /** Why the last press here didn't work. */
  refusal?: ReactNode
  children: ReactNode
}

/** One automated process: what it does, and its settings and figures behind a fold. */
export function ProcessCard(props: ProcessCardProps) {
  const { icon, title, description, end, refusal, children } = props
  return (
    <article className="qv-process qv-shape-container" aria-label={title}>
      <header>
        <WorkflowIcon name={icon} />
        <div>
          <h3>{title}</h3>
          <p>{description}</p>
        </div>
        {end}
      </header>
      {refusal}
      <Section family="auto" title="Settings & activity" mountOnOpen>
        {children}
      </Section>
    </article>
  )
}
