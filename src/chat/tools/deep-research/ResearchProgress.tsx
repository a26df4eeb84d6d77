import { Check, Circle, Contrast } from 'lucide-react'
import type { ReactNode } from 'react'
import { List, NewTabLink, ProgressBar, Row, Section } from '../../../kit/ui/index.ts'
import type { DeepResearchStatus } from '../../engine/records.ts'
import {
  DEEP_RESEARCH_STEPS,
  deepResearchSourceLabel,
  deepResearchSourceTone,
  deepResearchStep,
  getSourceCheckProgress,
  getResearchStepStates,
} from './research.ts'

interface ProgressProps {
  research: DeepResearchStatus
}

/** The progress of the research, and the sources that it has checked. */
export function ResearchProgress({ research }: ProgressProps) {
  const { planned_searches: searches, source_progress: sources } = research
  return (
    <>
      <ResearchWorkflowProgress research={research} />
      <SourceCheckProgress research={research} />
      {searches.length > 0 && (
        <Section title="Search plan" collapsible="never">
          <List>
            {searches.map(({ query, page, status, result_count: leads }, index) => (
              <Row
                key={`${index} ${query} ${page}`}
                title={query}
                note={
                  <span className="qv-research-status">
                    {status}
                    {leads !== null && ` · ${leads} leads`}
                  </span>
                }
              />
            ))}
          </List>
        </Section>
      )}
      {sources.length > 0 && (
        <Section title="Sources" collapsible="never">
          <List>
            {sources.map(({ url, title, host, status, eligibility_reason: reason }, index) => (
              <Row
                key={`${index} ${url}`}
                className="qv-research-source"
                startContent={<i data-tone={deepResearchSourceTone(status)} />}
                title={
                  <NewTabLink href={url} className="qv-opener" title={reason || undefined}>
                    {title || host || url}
                  </NewTabLink>
                }
                note={
                  <span title={reason || undefined}>
                    {host || 'source'} · {deepResearchSourceLabel(status)}
                  </span>
                }
              />
            ))}
          </List>
        </Section>
      )}
      <EvidenceCoverage research={research} />
      {searches.length + sources.length === 0 && (
        <p className="qv-research-note">
          The research plan is being prepared. Source details will appear as they are checkpointed.
        </p>
      )}
    </>
  )
}

function ResearchWorkflowProgress({ research }: ProgressProps) {
  const step = deepResearchStep(research)
  const label = DEEP_RESEARCH_STEPS[step - 1]
  return (
    <ProgressSection title="Overall report workflow" end={`Step ${step} of 5`}>
      <strong>{label}</strong>
      <div
        role="img"
        className="qv-research-steps"
        aria-label={`Overall report workflow: ${label}, step ${step} of 5`}
      >
        {getResearchStepStates(research).map((state, index) => (
          <i key={index} data-state={state} title={DEEP_RESEARCH_STEPS[index]} />
        ))}
      </div>
      <small>
        Focused evidence passes are chosen from live coverage, so source timing is shown separately
        and is not presented as total completion.
      </small>
    </ProgressSection>
  )
}

function SourceCheckProgress({ research }: ProgressProps) {
  const { examined, total, percentage } = getSourceCheckProgress(research)
  const {
    eligible_source_count: eligible,
    verified_source_count: verified,
    coverage_aspect_count: aspects,
    coverage_supported_count: supported,
    coverage_partially_supported_count: partial,
  } = research
  const activity = research.current_activity?.line
  return (
    <ProgressSection
      title={`Current source pass · ${examined} of ${total} checked`}
      end={`${percentage}%`}
    >
      <ProgressBar
        label="Current source pass"
        value={percentage}
        text={`${examined} of ${total} checked`}
      />
      <small>
        {eligible} sources have no confirmed rule violation · {verified} contain relevant evidence
        {aspects > 0 && ` · ${supported} supported, ${partial} partial of ${aspects} obligations`}
      </small>
      {activity && <p>{activity}</p>}
    </ProgressSection>
  )
}

const COVERAGE = [
  ['coverage_supported', Check, 'Supported'],
  ['coverage_partially_supported', Contrast, 'Partly supported'],
  ['coverage_missing', Circle, 'Missing'],
] as const

function EvidenceCoverage({ research }: ProgressProps) {
  if (COVERAGE.every(([field]) => research[field].length === 0)) return null
  return (
    <Section title="Evidence coverage" collapsible="never">
      <ul className="qv-research-coverage">
        {COVERAGE.flatMap(([field, Sign, meaning]) =>
          research[field].map((aspect, index) => (
            <li key={`${field} ${index}`}>
              <Sign size={14} role="img" aria-label={meaning} />
              {aspect}
            </li>
          )),
        )}
      </ul>
    </Section>
  )
}

const ProgressSection = ({
  title,
  end,
  children,
}: {
  title: string
  end: string
  children: ReactNode
}) => (
  <section className="qv-research-part qv-shape-container">
    <header>
      <h3>{title}</h3>
      <span>{end}</span>
    </header>
    {children}
  </section>
)
