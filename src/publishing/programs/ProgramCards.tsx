import { Badge, Cards, DetailList } from '../../kit/ui/index.ts'
import type { PublishingProgram } from './programs.ts'
import { ProgramStatusBadge } from './ProgramStatusBadge.tsx'
import { PublicationCard } from './PublicationCard.tsx'
import { formatProgramDateTime, getApprovalModeLabel, replaceUnderscores } from './formatting.ts'
import type { ProgramKind } from './programKinds.ts'

interface ProgramCardsProps {
  programKind: ProgramKind
  programs: readonly PublishingProgram[]
  onOpen: (program: PublishingProgram) => void
}

/**
 * List of the recurring plans for newsletters or for articles. If there are none, the panel that
 * uses this list has to say so.
 */
export const ProgramCards = ({ programKind, programs, onOpen }: ProgramCardsProps) => (
  <Cards size="wide" aria-label={programKind.title}>
    {programs.map((program) => {
      const {
        next_occurrence: nextOccurrence,
        timezone,
        action_required_count: attentionCount,
      } = program
      return (
        <PublicationCard
          key={program.id}
          title={program.name || `Program #${program.id}`}
          endContent={<ProgramStatusBadge status={program.status} />}
          note={program.objective}
          onOpen={() => onOpen(program)}
        >
          <p>
            {[programKind.getDestinationName(program), getApprovalModeLabel(program)]
              .filter(Boolean)
              .join(' · ')}
          </p>
          {attentionCount > 0 && (
            <Badge pill tone="error">
              {attentionCount} need attention
            </Badge>
          )}
          <DetailList
            details={[
              [
                'Next',
                nextOccurrence
                  ? `${formatProgramDateTime(nextOccurrence.scheduled_for, timezone)} · ${replaceUnderscores(nextOccurrence.status)}`
                  : 'No pending occurrence',
              ],
              ['Plan ends', formatProgramDateTime(program.authorization_expires_at, timezone)],
            ]}
          />
        </PublicationCard>
      )
    })}
  </Cards>
)
