import type { ReactNode } from 'react'
import { Section } from '../../kit/ui/index.ts'
import './task-step.css'

interface CreativeTaskStepProps {
  /** Its place among the steps; none for what can be passed over. */
  number?: number
  title: string
  hint?: ReactNode
  /** At first. */
  open?: boolean
  children: ReactNode
}

/** One thing after the other: a part of a task that can be folded away. */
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
