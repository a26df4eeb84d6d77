import { Badge, Card, Cards, Facts } from '../../kit/ui/index.ts'
import type { PublishingProgram } from './programs.ts'
import { ProgramStatusBadge } from './ProgramStatusBadge.tsx'
import { approvalLabel, formatProgramTime, spaced, type ProgramWords } from './words.ts'
import './programs.css'

interface ProgramCardsProps {
  words: ProgramWords
  programs: readonly PublishingProgram[]
  onOpen: (program: PublishingProgram) => void
}

/**
 * The recurring plans of one channel. The panel itself renders the empty state and everything above
 * the list.
 */
export const ProgramCards = ({ words, programs, onOpen }: ProgramCardsProps) => (
  <Cards size="wide" aria-label={words.title}>
    {programs.map((program) => {
      const { next_occurrence: next, timezone, action_required_count: waiting } = program
      return (
        <Card
          key={program.id}
          className="qv-program"
          title={program.name || `Program #${program.id}`}
          end={<ProgramStatusBadge status={program.status} />}
          note={program.objective}
          onOpen={() => onOpen(program)}
        >
          <p>{[words.placeOf(program), approvalLabel(program)].filter(Boolean).join(' · ')}</p>
          {waiting > 0 && <Badge tone="error">{waiting} need attention</Badge>}
          <Facts
            facts={[
              [
                'Next',
                next
                  ? `${formatProgramTime(next.scheduled_for, timezone)} · ${spaced(next.status)}`
                  : 'No pending occurrence',
              ],
              ['Plan ends', formatProgramTime(program.authorization_expires_at, timezone)],
            ]}
          />
        </Card>
      )
    })}
  </Cards>
)
