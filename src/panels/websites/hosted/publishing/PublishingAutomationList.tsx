/*
 * Lists a site's publishing automations, lets the user pause active ones, and offers the form for
 * creating another. One request to the 'programs' section supplies both the automations and their
 * upcoming and recent publications. Pausing and creating both end with a reload of that list, so
 * the rows, badges and publications are updated together.
 */
import { useRunWithAlertAfterLeaving } from '../../../../kit/data/index.ts'
import {
  Button,
  HintText,
  List,
  ListOrStatus,
  ActionError,
  Row,
  Section,
} from '../../../../kit/ui/index.ts'
import { anyId, idAsIs, list, object, text } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import { ContentStatusBadge } from '../workspace/ContentStatusBadge.tsx'
import { SectionPager } from '../workspace/SectionPager.tsx'
import type { SectionProps } from '../workspace/sections.ts'
import {
  LIST_FIELDS,
  ROW_FIELDS,
  getSiteRecordTitle,
  useSiteSectionRows,
  type SiteRow,
} from '../workspace/siteRows.ts'
import { NewAutomationForm } from './NewAutomationForm.tsx'

/**
 * `id` follows the spread, so `idAsIs` replaces the reader for IDs in `ROW_FIELDS`. The
 * occurrences are a separate list beside the paged items.
 */
const readAutomations = object({
  ...LIST_FIELDS,
  items: list(object({ ...ROW_FIELDS, id: idAsIs, authorization_expires_at: text })),
  occurrences: list(
    object({ id: anyId, topic: text, scheduled_for: text, status: text, error_message: text }),
  ),
})

interface AutomationsProps extends SectionProps {
  /**
   * Preselects the kind in the creation form. It isn't used to filter the list.
   */
  kind: 'blog' | 'event'
}

/** Automations that write and publish content every week. */
export function PublishingAutomationList({ kind, ...props }: AutomationsProps) {
  const { connection, action, toast, forms } = props
  const automations = useSiteSectionRows(props, 'programs', readAutomations)
  // Taken from the last response rather than from the collected items. It is empty until the first
  // response arrives.
  const occurrences = automations.data?.lastResponse.occurrences ?? []
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  // Pauses one automation. The row's ID is in the action name, so the error and the busy state
  // appear in that row.
  const pauseAutomation = (row: SiteRow) =>
    action.run(`pause ${row.id}`, async () => {
      await runWithAlertAfterLeaving(getSiteRecordTitle(row), () =>
        connection.update('program-pause', { program_id: row.id }, ignoreResponseData),
      )
      // A paused automation can't be resumed, so let the user create it again with the same values.
      forms.lastCreatedAutomations.clear()
      toast('Schedule paused.')
      // Awaited, unlike the reload after a creation, so the action stays busy until the reload has
      // finished and the row's outdated Pause button can't be clicked again meanwhile.
      await automations.reload()
    })
  // The creation section waits for the first data because `initiallyOpen` depends on the number of
  // automations. Rendered earlier, it would see an empty list and open even for a site that has
  // some. In the publications below, underscores in a status become spaces: 'needs_review' is
  // shown as 'needs review'.
  return (
    <>
      <ListOrStatus
        loadState={automations}
        count={automations.items.length}
        empty={{ icon: 'calendar', title: 'No publishing automations to show.' }}
      >
        <List
          aria-label="Publishing automations"
          aria-busy={automations.isPreviousData || automations.loadingMore}
        >
          {automations.items.map((row) => {
            const actionName = `pause ${row.id}`
            // A failed pause takes precedence over the error that the site stored for the
            // automation.
            const error = action.getError(actionName) ?? row.error_message
            // The button exists only for active automations. `isBusy` marks the row being paused,
            // while `action.busy` disables the buttons of all rows during any action of the shared
            // runner.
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
        <SectionPager label="Publishing automations" list={automations} />
      </ListOrStatus>
      {automations.data && (
        <Section
          title="Create a publishing automation"
          hidesTitleFromAssistant
          initiallyOpen={automations.items.length === 0}
        >
          <NewAutomationForm
            connection={connection}
            toast={toast}
            forms={forms}
            kind={kind}
            onCreated={automations.reload}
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
