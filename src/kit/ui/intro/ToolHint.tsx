import { ChevronDown, CircleHelp, MessageCircle } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { UiIcon } from '../../icons/index.ts'
import { AnimatedCollapse, AnimatedDetails } from '../../motion/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useIsPhone } from '../../page/viewport.ts'
import './tool-hint.css'

/** A tool's answer to "How does this work?": the `HINT` in its `intro.ts`. */
export interface HintContent {
  /** Name of the tool in the question: "How does time tracking work?" is about "time-tracking". */
  tool: string
  /** Text below "What is this?", which says what the tool is. */
  what: string
  how: string
  /** An example of a question for the assistant. */
  ask: string
  /** How to create the credentials that the tool needs. */
  setup?: readonly { vendor: string; steps: readonly string[] }[]
}

interface ToolHintProps {
  content: HintContent
  className?: string
  /** Help text of the panel itself, which is shown before the tool's `content`. */
  intro?: ReactNode
  /** Set this within another help text. The hint is then always open and has no button. */
  embedded?: boolean
  /**
   * Whether there is no room for the button's text next to other controls. The button then only shows
   * its icon, unless the panel is so narrow that the button has its own line.
   */
  isIconOnly?: boolean
}

const QUESTION = 'How does this work?'

/** The collapsed help text "How does this work?" below the header of a panel. */
export function ToolHint(props: ToolHintProps) {
  const { content, className, intro, embedded = false, isIconOnly = false } = props
  const [open, setOpen] = useState(false)
  const phone = useIsPhone()
  const body = useId()
  return (
    <div
      className={joinClassNames('qv-tool-hint', className)}
      data-qv-tool-hint=""
      data-qv-mobile-help={phone ? 'true' : undefined}
      data-icon-only={isIconOnly || undefined}
    >
      {!embedded && (
        <button
          type="button"
          aria-expanded={open}
          aria-controls={body}
          title={isIconOnly ? QUESTION : undefined}
          onClick={() => setOpen(!open)}
        >
          {phone ? <UiIcon name="help" /> : <CircleHelp aria-hidden="true" />}
          {QUESTION}
          {!phone && <ChevronDown className="qv-tool-hint-chevron" aria-hidden="true" />}
        </button>
      )}
      <AnimatedCollapse id={body} open={open || embedded}>
        <div className="qv-tool-hint-body" data-embedded={embedded || undefined}>
          {intro}
          <HintSections {...content} />
        </div>
      </AnimatedCollapse>
    </div>
  )
}

const HintSections = ({ what, how, ask, setup = [] }: HintContent) => (
  <>
    <section>
      <h3>What is this?</h3>
      <p>{what}</p>
    </section>
    <section>
      <h3>How to use it</h3>
      <p>{how}</p>
    </section>
    {setup.map(({ vendor, steps }) => (
      <AnimatedDetails key={vendor}>
        <summary>{vendor} setup</summary>
        <ul className="qv-tool-hint-steps">
          {steps.map((step, index) => (
            <li key={step}>
              {index + 1}. {step}
            </li>
          ))}
        </ul>
      </AnimatedDetails>
    ))}
    <p className="qv-tool-hint-ask qv-shape-container">
      <MessageCircle aria-hidden="true" />
      {ask}
    </p>
  </>
)
