import type { ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { PhoneInfoButton } from '../help/PhoneInfoButton.tsx'
import './tool-welcome.css'

interface ToolWelcomeProps {
  icon: IconChoice
  /** The tool's short name. */
  label: string
  /** What it promises, in one line. */
  title: string
  description: string
  steps: readonly { title: string; text: string }[]
  /** Requests to the assistant to start with. */
  examples?: readonly string[]
  note?: string
  /** Buttons that begin; the first is the primary one. */
  actions?: ReactNode
}

/** Stands in the place of a tool's first record. Phones show its details behind a button. */
export function ToolWelcome({ icon, label, title, actions, ...details }: ToolWelcomeProps) {
  return (
    <section className="qv-tool-welcome" aria-label={`${label} introduction`}>
      <span className="qv-welcome-icon" aria-hidden="true">
        {drawIcon(icon)}
      </span>
      <small className="qv-welcome-eyebrow">{label}</small>
      <h2>{title}</h2>
      <PhoneInfoButton help label={`About ${label}`}>
        <Details {...details} />
      </PhoneInfoButton>
      {actions && <div className="qv-welcome-actions">{actions}</div>}
    </section>
  )
}

type DetailsProps = Pick<ToolWelcomeProps, 'description' | 'steps' | 'examples' | 'note'>

function Details({ description, steps, examples, note }: DetailsProps) {
  return (
    <div className="qv-welcome-details">
      <p>{description}</p>
      <ol className="qv-welcome-steps">
        {steps.map((step) => (
          <li key={step.title}>
            <h3>{step.title}</h3>
            <p>{step.text}</p>
          </li>
        ))}
      </ol>
      {examples && (
        <>
          <h3>Ideas to start with</h3>
          <ul className="qv-welcome-examples">
            {examples.map((example) => (
              <li key={example}>{example}</li>
            ))}
          </ul>
        </>
      )}
      {note && <small className="qv-welcome-note">{note}</small>}
    </div>
  )
}
