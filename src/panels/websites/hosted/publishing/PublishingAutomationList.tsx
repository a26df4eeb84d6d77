import { useRunWithAlertAfterLeaving } from '../../../../kit/data/index.ts'
import {
  Button,
  HintText,
  List,
  ListStatusMessages,
  ActionError,
  Row,
  Section,
} from '../../../../kit/ui/index.ts'
import { anyId, idAsIs, list, object, text } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteApiClient.ts'
import { ContentStatusBadge } from '../workspace/ContentStatusBadge.tsx'
import { SectionPager } from '../workspace/SectionPager.tsx'
import {
  LIST_FIELDS,
  ROW_FIELDS,
  getSiteRecordTitle,
  useSiteSectionRows,
  type SectionProps,
  type SiteRow,
} from '../workspace/sections.ts'
import { allowResubmittingAutomation, NewAutomationForm } from './NewAutomationForm.tsx'

const readPrograms = object({
  ...LIST_FIELDS,
  items: list(object({ ...ROW_FIELDS, id: idAsIs, authorization_expires_at: text })),
  occurrences: list(
    object({ id: anyId, topic: text, scheduled_for: text, status: text, error_message: text }),
  ),
})

interface AutomationsProps extends SectionProps {
  kind: 'blog' | 'event'
}

/** Automations that write and publish content every week. */
export function PublishingAutomationList({ kind, ...props }: AutomationsProps) {
  const { connection, action, toast, forms } = props
  const programs = useSiteSectionRows(props, 'programs', readPrograms)
  const occurrences = programs.data?.lastResponse.occurrences ?? []
  const runWithAlert = useRunWithAlertAfterLeaving()
  const pauseAutomation = (row: SiteRow) =>
    action.run(`pause ${row.id}`, async () => {
      await runWithAlert(getSiteRecordTitle(row), () =>
        connection.update('program-pause', { program_id: row.id }, ignoreResponseData),
      )
      allowResubmittingAutomation(forms)
      toast('Schedule paused.')
      await programs.reload()
    })
  return (
    <>
      <ListStatusMessages
        loadState={programs}
        count={programs.items.length}
        empty={{ icon: 'calendar', title: 'No publishing automations to show.' }}
      >
        <List
          aria-label="Publishing automations"
          aria-busy={programs.isPreviousData || programs.loadingMore}
        >
          {programs.items.map((row) => {
            const actionName = `pause ${row.id}`
            const error = action.getError(actionName) ?? row.error_message
            return (
              <Row
                key={row.id}
                title={getSiteRecordTitle(row)}
                note={[
                  row.created_at,
                  row.authorization_expires_at &&
                    `Authorized until ${row.authorization_expires_at}`,
                ]
                  .filter(Boolean)
                  .join(' · ')}
                endContent={<ContentStatusBadge {...row} />}
                actions={
                  row.status === 'active' && (
                    <Button
                      tone="quiet"
                      size="small"
                      busy={action.isBusy(actionName)}
                      disabled={action.busy}
                      onClick={() => void pauseAutomation(row)}
                    >
                      Pause
                    </Button>
                  )
                }
                below={error && <ActionError>{error}</ActionError>}
              />
            )
          })}
        </List>
        <SectionPager label="Publishing automations" list={programs} />
      </ListStatusMessages>
      {programs.data && (
        <Section
          title="Create a publishing automation"
          hidesTitleFromAssistant
          initiallyOpen={programs.items.length === 0}
        >
          <NewAutomationForm
            connection={connection}
            toast={toast}
            forms={forms}
            kind={kind}
            onCreated={programs.reload}
          />
        </Section>
      )}
      {occurrences.length > 0 && (
        <Section title="Upcoming and recent publications" collapsible="never">
          <List>
            {occurrences.map(({ id: key, topic, scheduled_for, status, error_message }) => (
              <Row
                key={key}
                title={topic}
                note={`${scheduled_for} UTC · ${status.replaceAll('_', ' ')}`}
                below={error_message && <HintText>{error_message}</HintText>}
              />
            ))}
          </List>
        </Section>
      )}
    </>
  )
}
