import { useMemo } from 'react'
import {
  useActionRunner,
  useStableCallback,
  type Loaded,
  type useIncrementallyRenderedList,
} from '../../../kit/data/index.ts'
import type { RequestView } from '../../../kit/panels/index.ts'
import {
  Button,
  confirmAction,
  EmptyPicture,
  rowFocusProps,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
} from '../../../kit/ui/index.ts'
import { displayNameOrNotAvailable } from '../../../lib/names.ts'
import {
  markServiceRequestAs,
  CONFIRM_QUESTIONS,
  type MarkAction,
  type RequestList as Requests,
  type ServiceRequest,
} from '../requests.ts'
import { mapAlertsByRequestId, type ReceptionAlert } from '../settings.ts'
import { RequestRow } from './RequestRow.tsx'
import type { ClaimAlert } from './RequestResponseStatus.tsx'

interface RequestListProps {
  view: RequestView
  list: Loaded<Requests>
  /**
   * The part of the list that has been rendered so far. It is kept while a request is open, so that
   * the user returns to the same position.
   */
  renderedRequests: ReturnType<typeof useIncrementallyRenderedList<ServiceRequest>>
  alerts: readonly ReceptionAlert[] | undefined
  /** Called when a request no longer belongs in this view. */
  onRemoved: (id: number) => void
  /** Clears the search and the "Urgent" filter. Null if neither is set. */
  onClearFilters: (() => void) | null
  onOpen: (id: number) => void
  onClaim: ClaimAlert
}

export function ServiceRequestList(props: RequestListProps) {
  const { view, list, renderedRequests, alerts, onRemoved, onClearFilters, onOpen, onClaim } = props
  const action = useActionRunner()
  const alertsByRequestId = useMemo(() => mapAlertsByRequestId(alerts), [alerts])

  const confirmAndMarkRequest = (request: ServiceRequest, markAction: MarkAction) => {
    const question = CONFIRM_QUESTIONS[markAction]
    if (question && !confirmAction(question)) return
    void action.run(
      `${markAction} ${request.id}`,
      displayNameOrNotAvailable(request.client_name),
      async () => {
        await markServiceRequestAs(request.id, markAction)
        onRemoved(request.id)
      },
    )
  }

  // The name of each action ends with the id of its request.
  const isBeingMarked = ({ id }: ServiceRequest) =>
    action.running.some((name) => name.endsWith(` ${id}`))

  const handleMark = useStableCallback(confirmAndMarkRequest)
  const handleOpen = useStableCallback(onOpen)
  const handleClaim = useStableCallback(onClaim)

  return (
    <ListOrStatus
      loadState={list}
      actionRunner={action}
      count={list.data?.requests.length}
      empty={
        onClearFilters
          ? {
              icon: 'search',
              title: 'No matching requests in this view.',
              action: (
                <Button size="small" onClick={onClearFilters}>
                  Clear search and Urgent filter
                </Button>
              ),
            }
          : { icon: <EmptyPicture size={200} />, title: 'No service requests found' }
      }
    >
      <List {...rowFocusProps}>
        {renderedRequests.items.map((request) => (
          <RequestRow
            key={request.id}
            request={request}
            alert={alertsByRequestId.get(request.id) ?? request.reception}
            view={view === 'spam' || view === 'unread' ? view : 'other'}
            onOpen={handleOpen}
            isRemovalPending={isBeingMarked(request)}
            onMark={handleMark}
            onClaim={handleClaim}
          />
        ))}
      </List>
      <LoadMoreAtListEnd list={renderedRequests} />
    </ListOrStatus>
  )
}
