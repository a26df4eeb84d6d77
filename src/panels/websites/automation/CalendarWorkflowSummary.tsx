import { AuthImage, Button, DetailList, HelpTrigger, Section } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { readImageOptions } from '../../../publishing/index.ts'
import { resolveDisplayZone } from '../times/times.ts'
import {
  formatWorkflowSchedule,
  getUnparsedPolicy,
  type CalendarAutomationStatus,
  type CalendarWorkflow,
} from './automation.ts'

const SOURCE_LABELS = {
  gmail: 'Google Calendar',
  outlook: 'Outlook Calendar',
  feed: 'Published calendar feed',
}
const IMAGE_LABELS = {
  none: 'No image',
  library: 'Reuse a saved image',
  generate_shared: 'One image per recurring series',
  generate_each: 'Different artwork for each date',
}
const FORMAT_LABELS = { png: 'PNG', original: 'Original', jpeg: 'JPG' }

interface CalendarWorkflowSummaryProps {
  workflow: CalendarWorkflow
  connections: CalendarAutomationStatus['connections']
  disabled: boolean
  onRestart: () => void
}

/** Settings of a cancelled workflow, with a button to restart it. */
export function CalendarWorkflowSummary(props: CalendarWorkflowSummaryProps) {
  const { workflow, connections, disabled, onRestart } = props
  const { policy, source_kind: source, connection_uuid: uuid, calendar_id: calendar } = workflow
  // The parsed `policy` doesn't contain the image options.
  const imageOptions = readImageOptions(getUnparsedPolicy(workflow))
  const account = connections.find((connection) => connection.uuid === uuid)
  const accountName =
    account?.label ||
    account?.email_address ||
    (source === 'feed' ? 'Published feed' : 'Saved connected account')
  return (
    <Section title="View workflow" className="qv-section-quiet" hidesTitleFromAssistant>
      <DetailList
        details={[
          ['Calendar source', SOURCE_LABELS[source]],
          ['Schedule', formatWorkflowSchedule(workflow)],
          [
            'Publication',
            policy.approval_mode === 'auto' ? 'Publish automatically' : 'Prepare for approval',
          ],
          [
            'Event description',
            policy.copy_mode === 'polish'
              ? 'Quorvin rewrites the calendar description'
              : 'Use the exact calendar description',
          ],
          ['Images', IMAGE_LABELS[policy.image_mode]],
          ['Timezone', resolveDisplayZone(workflow.timezone).replaceAll('_', ' ')],
        ]}
      />
      <Section
        title="Source and advanced settings"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <DetailList
          details={[
            ['Connected account', accountName],
            ...(calendar ? [['Calendar', policy.calendar_name || calendar] as const] : []),
            ['Image format', FORMAT_LABELS[imageOptions.image_format]],
            [
              'Brand style',
              policy.image_brand.name ||
                (imageOptions.image_use_brand ? 'Automatic' : 'No Brand Kit'),
            ],
            [
              'Source cancellations',
              policy.cancellation_policy === 'unpublish'
                ? 'Move linked events to draft'
                : 'Ask before unpublishing',
            ],
          ]}
        />
      </Section>
      {imageOptions.image_style && (
        <p className="qv-automation-text">
          <strong>Saved image guidance</strong>
          <br />
          {imageOptions.image_style}
        </p>
      )}
      <div className="qv-automation-pictures">
        {imageOptions.image_reference_ids.map((fileId) => (
          <AuthImage
            key={fileId}
            fileId={fileId}
            src={path`/api/files/${fileId}/preview`}
            alt="Saved inspiration image"
          />
        ))}
        {policy.image_file_id && (
          <AuthImage
            fileId={policy.image_file_id}
            src={path`/api/files/${policy.image_file_id}/preview`}
            alt="Saved event image"
          />
        )}
      </div>
      {!policy.dismissed_at && (
        <div className="qv-automation-buttons">
          <Button size="small" disabled={disabled} onClick={onRestart}>
            Restart workflow
          </Button>
          <HelpTrigger variant="assistant-help" title="Restart workflow">
            Restarts the saved schedule for new work. Previously cancelled occurrences stay
            cancelled. You can edit settings after restarting.
          </HelpTrigger>
        </div>
      )}
    </Section>
  )
}
