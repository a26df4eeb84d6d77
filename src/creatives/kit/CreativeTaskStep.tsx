import type { ReactNode } from 'react'
import { Section } from '../../kit/ui/index.ts'
import './task-step.css'

interface CreativeTaskStepProps {
  /** Position among the steps. Leave it out for optional parts. */
  number?: number
  title: string
  hint?: ReactNode
  /** Whether the step is expanded at first. */
  open?: boolean
  children: ReactNode
}

/** One step of a task, as a collapsible section. */
export const CreativeTaskStep = (props: CreativeTaskStepProps) => {
  const { number, title, hint, open = false, children } = props
  return (
    <Section
      className="qv-task-step"
      icon={number ? <b>{number}</b> : undefined}
      title={title}
      hint={hint}
      initiallyOpen={open}
    >
      {children}
    </Section>
  )
}
