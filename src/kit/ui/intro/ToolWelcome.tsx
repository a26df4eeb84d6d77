import { ArrowRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { shellAssetUrl } from '../../../lib/urls.ts'
import { Button } from '../controls/Button.tsx'
import { PhoneInfoButton } from '../help/PhoneInfoButton.tsx'
import { useIsPhone } from '../viewport.ts'
import { TOOL_HERO_IMAGES } from './heroImages.ts'
import { TOOL_WELCOME_CONTENT, type WelcomeContent, type WelcomeTool } from './welcomeContent.ts'
import './tool-welcome.css'

interface ToolWelcomeProps {
  tool: WelcomeTool
  /** Ways to begin; the first is the one to take. */
  actions?: readonly { label: string; onClick: () => void; disabled?: boolean }[]
  /** One that is no mere press, such as the choice of a file. */
  otherWay?: ReactNode
  children?: ReactNode
}

/** Stands in the place of a tool's first record. Phones show its details behind a button. */
export function ToolWelcome({ tool, actions = [], otherWay, children }: ToolWelcomeProps) {
  const phone = useIsPhone()
  const { label, title, description, ...rest }: WelcomeContent = TOOL_WELCOME_CONTENT[tool]
  const details = <Details {...rest} steps={tool === 'service' ? [] : rest.steps} />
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
          <PhoneInfoButton help label={`About ${label}`}>
            <p>{description}</p>
            {phone && details}
          </PhoneInfoButton>
          {(actions.length > 0 || otherWay) && (
            <div className="qv-welcome-actions">
              {actions.map((action, place) => (
                <Button
                  key={action.label}
                  tone={place === 0 ? 'primary' : 'secondary'}
                  className={place === 0 ? 'qv-welcome-primary' : undefined}
                  disabled={action.disabled}
                  onClick={action.onClick}
                >
                  {action.label}
                  <ArrowRight aria-hidden="true" />
                </Button>
              ))}
              {otherWay}
            </div>
          )}
        </div>
        <img
          className="qv-welcome-hero-image"
          src={shellAssetUrl(TOOL_HERO_IMAGES[tool])}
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

const Details = ({
  steps,
  examples,
  note,
}: Pick<WelcomeContent, 'steps' | 'examples' | 'note'>) => (
  <div className="qv-welcome-details">
    {steps.length > 0 && (
      <div className="qv-welcome-steps">
        {steps.map(([title, text], place) => (
          <article key={title}>
            <span className="qv-welcome-step-number" aria-hidden="true">
              {place + 1}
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
