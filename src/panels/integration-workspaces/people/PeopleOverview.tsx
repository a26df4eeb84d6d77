import { Button, EmptyState, List, Notice, Row, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTimeOrMissing, formatRecordDate } from '../workspace/dates.ts'
import { getRecordName, type Snapshot } from '../workspace/records.ts'
import { getPeopleViewLabel } from './people.ts'
import type { InitialListState } from './PeopleList.tsx'

interface PeopleOverviewProps {
  viewIds: readonly string[]
  snapshots: Record<string, Snapshot>
  isUpdating: boolean
  onRefresh: () => void
  onOpen: (tab: string, initialListState?: InitialListState) => void
  onAsk: (text: string) => void
}

const MAX_PENDING = 5

const ONBOARDING_PROMPT =
  'Help me plan onboarding using my permitted Zoho People directory and existing Quorvin plans and tasks. Ask for the employee if unclear; show the plan before assigning or sending anything.'

/** Shows when each list from Zoho People was last saved, and the pending requests for time off. */
export function PeopleOverview(props: PeopleOverviewProps) {
  const { viewIds, snapshots, isUpdating, onRefresh, onOpen, onAsk } = props
  const leave = snapshots['leave']
  const pendingTimeOffRequests = (leave?.records ?? [])
    .filter(({ status }) => status.toLowerCase() === 'pending')
    .slice(0, MAX_PENDING)
  return (
    <>
      {viewIds.includes('leave') && (
        <section className="qv-workspace-part" aria-label="Pending time off">
          <header>
            <h3>Pending time off</h3>
            <Button
              size="small"
              tone="quiet"
              onClick={() => onOpen('leave', { initialStatus: 'Pending' })}
            >
              View requests
            </Button>
          </header>
          {pendingTimeOffRequests.length === 0 ? (
            <EmptyState
              title={
                leave?.synced_at
                  ? 'No pending requests in the saved window.'
                  : 'Refresh time off to check requests.'
              }
            />
          ) : (
            <List>
              {pendingTimeOffRequests.map((request) => (
                <Row
                  key={request.id}
                  title={getRecordName(request)}
                  note={`${formatRecordDate(request['from_date'])} – ${formatRecordDate(request['to_date'])}`}
                  endContent={
                    <Button
                      size="small"
                      tone="quiet"
                      aria-label={`Details of ${getRecordName(request)}`}
                      onClick={() => onOpen('leave', { recordIdToReveal: request.id })}
                    >
                      Details
                    </Button>
                  }
                />
              ))}
            </List>
          )}
        </section>
      )}
      <section className="qv-workspace-part" aria-label="Team snapshot">
        <header>
          <h3>Team snapshot</h3>
          <Button size="small" tone="quiet" disabled={isUpdating} onClick={onRefresh}>
            Refresh all
          </Button>
        </header>
        <List>
          {viewIds.map((viewId) => {
            const snapshot = snapshots[viewId]
            const syncedAt = snapshot?.synced_at
            return (
              <Row
                key={viewId}
                title={getPeopleViewLabel(viewId)}
                note={
                  syncedAt
                    ? `${formatCountWithNoun(snapshot.saved_count ?? snapshot.records.length, 'saved record')} · ${formatDateTimeOrMissing(syncedAt)}`
                    : 'Not checked yet. Choose Refresh to check this view.'
                }
                endContent={
                  <Button size="small" tone="quiet" onClick={() => onOpen(viewId)}>
                    View {getPeopleViewLabel(viewId).toLowerCase()}
                  </Button>
                }
              >
                {snapshot?.error_code && (
                  <Notice tone="warning">
                    Last refresh could not finish. Check this view for details.
                  </Notice>
                )}
              </Row>
            )
          })}
        </List>
      </section>
      <Toolbar>
        <Button icon="sparkles" onClick={() => onAsk(ONBOARDING_PROMPT)}>
          Plan onboarding with QV
        </Button>
        <Button icon="settings" onClick={() => onOpen('settings')}>
          Set up updates
        </Button>
      </Toolbar>
    </>
  )
}
