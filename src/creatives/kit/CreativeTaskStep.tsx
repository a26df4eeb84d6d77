import type { ReactNode } from 'react'
import { Section } from '../../kit/ui/index.ts'
import './task-step.css'

interface CreativeTaskStepProps {
  /**
   * Number that is displayed before the title, such as 1 for the first step. Leave it out for
   * optional steps.
   */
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
