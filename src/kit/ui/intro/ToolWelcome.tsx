import { ArrowRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { shellAssetUrl } from '../../../lib/urls.ts'
import { Button } from '../controls/Button.tsx'
import { HelpPopover } from '../help/HelpPopover.tsx'
import { useIsPhone } from '../../page/viewport.ts'
import './tool-welcome.css'

/** What a tool shows before it has any records: the `WELCOME` in its `intro.ts`. */
export interface WelcomeContent {
  /** Name of the tool in the service's own style sheets. */
  tool: string
  /** URL of the picture: 640 × 448 pixels, in a file that ends in `-hero.png`. */
  picture: string
  /** The tool's short name. */
  label: string
  /** The benefit of the tool, in one line. */
  title: string
  description: string
  /** Three steps, each with a title and a text. */
  steps?: readonly (readonly [title: string, text: string])[]
  /** Example requests for the assistant. */
  examples?: readonly string[]
  note?: string
}

interface ToolWelcomeProps {
  content: WelcomeContent
  /** Buttons to get started. The first one is the main action. */
  actions?: readonly { label: string; onClick: () => void; disabled?: boolean }[]
  /** Another way to get started, if it isn't a plain button, such as selecting a file. */
  otherAction?: ReactNode
  children?: ReactNode
}

/** Introduces a tool that has no records yet. On phones, the details are behind a button. */
export function ToolWelcome({ content, actions = [], otherAction, children }: ToolWelcomeProps) {
  const phone = useIsPhone()
  const { tool, picture, label, title, description } = content
  const details = <WelcomeDetails {...content} />
  return (
    <section
      className="qv-tool-welcome"
      data-qv-welcome-tool={tool}
      aria-label={`${label} introduction`}
    >
      <div className="qv-welcome-hero">
        <div className="qv-welcome-copy">
          <small className="qv-welcome-eyebrow">{label}</small>
          <h2>{title}</h2>
          <HelpPopover variant="mobile-info" title={`About ${label}`}>
            <p>{description}</p>
            {phone && details}
          </HelpPopover>
          {(actions.length > 0 || otherAction) && (
            <div className="qv-welcome-actions">
              {actions.map((action, index) => (
                <Button
                  key={action.label}
                  tone={index === 0 ? 'primary' : 'secondary'}
                  className={index === 0 ? 'qv-welcome-primary' : undefined}
                  disabled={action.disabled}
                  onClick={action.onClick}
                >
                  {action.label}
                  <ArrowRight aria-hidden="true" />
                </Button>
              ))}
              {otherAction}
            </div>
          )}
        </div>
        <img
          className="qv-welcome-hero-image"
          src={shellAssetUrl(picture)}
          width="320"
          height="224"
          alt=""
          aria-hidden="true"
        />
      </div>
      {!phone && details}
      {children}
    </section>
  )
}

const WelcomeDetails = ({ steps = [], examples, note }: WelcomeContent) => (
  <div className="qv-welcome-details">
    {steps.length > 0 && (
      <div className="qv-welcome-steps">
        {steps.map(([title, text], index) => (
          <article key={title}>
            <span className="qv-welcome-step-number" aria-hidden="true">
              {index + 1}
            </span>
            <h3>{title}</h3>
            <p>{text}</p>
          </article>
        ))}
      </div>
    )}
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
    {note && <p className="qv-welcome-note">{note}</p>}
  </div>
)
