import { memo, type MouseEvent } from 'react'
import { Button, Section } from '../../../kit/ui/index.ts'
import { HelpCommandCode } from '../elements.tsx'
import { HelpGuideIcon } from '../HelpGuideIcon.tsx'
import type { HelpGuideSubsection, HelpGuideTopic } from './catalog.ts'

interface TopicSectionProps {
  topic: HelpGuideTopic
  /** Each time this number increases, the help guide scrolls to the topic. */
  scrollRequest: number | undefined
  onScrollTop: (event: MouseEvent) => void
}

export const TopicSection = memo(function TopicSection(props: TopicSectionProps) {
  const { topic, scrollRequest, onScrollTop } = props
  const { id, title, icon, intro, subsections, notes } = topic
  return (
    <Section
      collapsible="phone"
      title={title}
      icon={<HelpGuideIcon name={icon} size="lg" accent />}
      openSignal={scrollRequest}
      className="qv-guide-topic"
    >
      <p id={id}>{intro}</p>
      <div className="qv-guide-parts">
        {subsections.map((part) => (
          <GuideSubsection key={part.heading} part={part} />
        ))}
        {notes && (
          <div className="qv-guide-notes">
            <h4>
              <HelpGuideIcon name="info" />
              {notes.heading ?? 'Notes'}
            </h4>
            <ul>
              {notes.lines.map((line) => (
                <li key={line}>{line}</li>
              ))}
            </ul>
          </div>
        )}
      </div>
      <Button tone="quiet" size="small" className="qv-guide-top" onClick={onScrollTop}>
        ↑ Back to top
      </Button>
    </Section>
  )
})

function GuideSubsection({ part }: { part: HelpGuideSubsection }) {
  const { heading, icon, commands = [], steps = [], description, examples = [] } = part
  return (
    <div className="qv-guide-part">
      <h4>
        <HelpGuideIcon name={icon} />
        {heading}
      </h4>
      {commands.length > 0 && (
        <ul className="qv-guide-commands">
          {commands.map(({ cmd, note }) => (
            <li key={cmd}>
              <HelpCommandCode>{cmd}</HelpCommandCode>
              {note && <small> — {note}</small>}
            </li>
          ))}
        </ul>
      )}
      {steps.length > 0 && (
        <ol>
          {steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      )}
      {description && <p>{description}</p>}
      {examples.length > 0 && (
        <>
          <p>Examples:</p>
          <ul className="qv-guide-examples">
            {examples.map((example) => (
              <li key={example}>{example}</li>
            ))}
          </ul>
        </>
      )}
    </div>
  )
}
