import type { Loaded } from '../../kit/data/index.ts'
import {
  Button,
  DetailList,
  List,
  RecordOrStatus,
  ActionError,
  Row,
  Section,
} from '../../kit/ui/index.ts'
import { formatTimeZoneName } from '../../lib/time.ts'
import type {
  OpenProgram,
  ProgramOccurrence,
  ProgramStatus,
  PublishingProgram,
} from './programs.ts'
import { ProgramStatusBadge } from './ProgramStatusBadge.tsx'
import { usePublishingProgramActions } from './usePublishingProgramActions.ts'
import {
  formatClockTime,
  formatProgramDateTime,
  getApprovalModeLabel,
  replaceUnderscores,
} from './formatting.ts'
import type { ProgramKind } from './programKinds.ts'
import './programs.css'

interface ProgramDetailProps {
  programKind: ProgramKind
  /** The result of `useProgram`. */
  load: Loaded<OpenProgram>
  /** Called when the program's status has changed, so that the list can be reloaded. */
  onChanged: () => unknown
  /** Called when the program was removed, so that the panel can return to the list. */
  onRemoved: () => unknown
  /** False hides the buttons for changing the program's status. */
  canWork?: boolean
  /**
   * Called with a message about the program that the user can send to the assistant. If omitted,
   * the button for this is hidden.
   */
  onAsk?: ((text: string) => void) | undefined
}

/** Shows a recurring plan with its status, its planned issues and its activity. */
export const ProgramDetail = (props: ProgramDetailProps) => (
  <RecordOrStatus loadState={props.load}>
    {(loadedProgram) => (
      <ProgramContent {...props} key={loadedProgram.program.id} loadedProgram={loadedProgram} />
    )}
  </RecordOrStatus>
)

function ProgramContent(props: ProgramDetailProps & { loadedProgram: OpenProgram }) {
  const { programKind, loadedProgram, load, canWork = true, onAsk, onChanged, onRemoved } = props
  const { program, occurrences, events } = loadedProgram
  const { action, changeStatus, remove } = usePublishingProgramActions(programKind, program, {
    onChanged: () => Promise.all([load.reload(), onChanged()]),
    onRemoved,
  })
  const isEnded = program.status === 'completed'
  return (
    <>
      <section className="qv-program-about" aria-label={program.name}>
        <header>
          <ProgramStatusBadge status={program.status} />
          <p>{program.objective}</p>
        </header>
        <DetailList
          details={[
            [programKind.destinationLabel, programKind.getDestinationName(program)],
            ['Approval', getApprovalModeLabel(program)],
            ['Cadence', formatCadence(program)],
            [
              'Plan ends',
              formatProgramDateTime(
                program.authorization_expires_at,
                programKind.usesProgramTimeZone ? program.timezone : undefined,
              ),
            ],
          ]}
        />
        <ActionError onDismiss={action.clearError}>{action.error}</ActionError>
        <footer>
          {program.can_manage &&
            canWork &&
            getStatusActions(program).map(([label, status]) => (
              <Button
                key={status}
                busy={action.isBusy(status)}
                disabled={action.busy}
                onClick={() => void changeStatus(status)}
              >
                {label}
              </Button>
            ))}
          {onAsk && (
            <Button icon="chat" onClick={() => onAsk(programKind.getDiscussMessage(program))}>
              Discuss with Quorvin
            </Button>
          )}
          {isEnded && program.can_manage && (
            <Button tone="danger" busy={action.isBusy('remove')} onClick={() => void remove()}>
              Remove stopped schedule
            </Button>
          )}
        </footer>
      </section>
      <Section
        title={programKind.occurrencesTitle}
        toolGroup="pub"
        collapsible={programKind.collapsible}
        initiallyOpen={
          programKind.collapsible === 'phone' && occurrences.some(hasErrorOrInputRequest)
        }
      >
        {occurrences.length === 0 ? (
          <p>No occurrences have been planned yet.</p>
        ) : (
          <List>
            {occurrences.map((occurrence) => (
              <ProgramOccurrenceRow key={occurrence.id} {...occurrence} />
            ))}
          </List>
        )}
      </Section>
      <Section
        title={programKind.activityTitle}
        toolGroup="pub"
        collapsible={programKind.collapsible}
      >
        {events.length === 0 ? (
          <p>No proactive events yet.</p>
        ) : (
          <List>
            {events.map(({ id, title, created_at: time, message }) => (
              <Row
                key={id}
                title={title}
                note={message.replaceAll('**', '')}
                endContent={formatProgramDateTime(time)}
              />
            ))}
          </List>
        )}
      </Section>
    </>
  )
}

function formatCadence({ cadence, timezone }: PublishingProgram): string {
  const text = `${cadence.frequency || '—'} at ${formatClockTime(cadence.time)}`
  // Include the plan's time zone, because other times are in the user's own time zone.
  return timezone ? `${text} (${formatTimeZoneName(timezone)})` : text
}

function getStatusActions({ status }: PublishingProgram): (readonly [string, ProgramStatus])[] {
  const steps: (readonly [string, ProgramStatus])[] = []
  if (status === 'active') steps.push(['Pause', 'paused'])
  if (status === 'paused') steps.push(['Resume', 'active'])
  if (status !== 'completed') steps.push(['End', 'completed'])
  return steps
}

const hasErrorOrInputRequest = ({
  error_message: error,
  input_request: request,
}: ProgramOccurrence) => Boolean(error || request)

function ProgramOccurrenceRow(occurrence: ProgramOccurrence) {
  const { performance, provider_status: status, provider_verified_at: verified } = occurrence
  return (
    <Row
      className="qv-program-occurrence"
      title={`#${occurrence.sequence_no} ${occurrence.topic}`}
      note={
        <>
          {[
            formatProgramDateTime(occurrence.scheduled_for),
            replaceUnderscores(occurrence.topic_mode),
          ]
            .filter(Boolean)
            .join(' · ')}
          {status && (
            <span>
              WordPress: {replaceUnderscores(status)}
              {verified && ` · verified ${formatProgramDateTime(verified)}`}
            </span>
          )}
          {performance && (
            <span>
              Open {performance.open_rate}% · Click {performance.click_rate}% · Unsubs{' '}
              {performance.unsubscribes}
            </span>
          )}
          {occurrence.input_request && <span data-tone="warning">{occurrence.input_request}</span>}
          {occurrence.error_message && <span data-tone="error">{occurrence.error_message}</span>}
        </>
      }
      endContent={<ProgramStatusBadge status={occurrence.status} />}
    />
  )
}
