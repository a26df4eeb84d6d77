import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  HintText,
  rowFocusProps,
  List,
  ListOrStatus,
  RecordActions,
  Row,
} from '../../../kit/ui/index.ts'
import { joinNameParts } from '../../../lib/names.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { type RequestFilters } from '../requests.ts'
import { AddCallerAsContactForm } from './AddCallerAsContactForm.tsx'
import {
  callerMatchesSearch,
  getCallerNumber,
  describeCall,
  dismissUnknownCaller,
  getCallOutcomeBadge,
  sortCalls,
  type UnknownCall,
} from './calls.ts'

interface CallListProps {
  load: Loaded<UnknownCall[]>
  filters: RequestFilters
  onClearSearch: () => void
  onOpen: (id: number) => void
}

/** Calls from unknown callers. */
export function UnknownCallList({ load, filters, onClearSearch, onOpen }: CallListProps) {
  const action = useActionRunner()
  const confirmLeave = useConfirmLeave()
  const [addingCallId, setAddingCallId] = useState<number | null>(null)
  const allCalls = load.data ?? []
  const visibleCalls = sortCalls(
    // Keep the row in which the user is entering a name, even if its caller doesn't match the
    // search.
    allCalls.filter(
      (call) => call.id === addingCallId || callerMatchesSearch(call, filters.search),
    ),
    filters,
  )
  const removeCallFromList = (id: number) =>
    load.setData((current) => current.filter((call) => call.id !== id))
  const openAddCallerForm = ({ id }: UnknownCall) => {
    if (id !== addingCallId) confirmLeave(() => setAddingCallId(id))
  }
  const dismissCall = (call: UnknownCall) =>
    void action.run(`dismiss ${call.id}`, getCallerNumber(call), async () => {
      await dismissUnknownCaller(call.id)
      removeCallFromList(call.id)
    })
  /** If the user is adding this caller to the contacts, asks about the unsaved name first. */
  const confirmAndDismissCall = (call: UnknownCall) => {
    if (call.id === addingCallId) confirmLeave(() => dismissCall(call))
    else dismissCall(call)
  }

  return (
    <ListOrStatus
      loadState={load}
      actionRunner={action}
      count={load.data && visibleCalls.length}
      empty={
        allCalls.length > 0
          ? {
              icon: 'search',
              title: 'No matching callers in this view.',
              action: (
                <Button size="small" onClick={onClearSearch}>
                  Clear search
                </Button>
              ),
            }
          : {
              icon: 'phone',
              title: 'No unknown callers',
              text: 'Numbers from unidentified callers who didn’t engage will appear here for 4 days, then auto-clear.',
            }
      }
    >
      <HintText>
        {formatCountWithNoun(visibleCalls.length, 'unknown caller')} — from the last 7 days
      </HintText>
      <List {...rowFocusProps}>
        {visibleCalls.map((call) => {
          const number = getCallerNumber(call)
          const name = joinNameParts(call.caller_name)
          const { label, tone } = getCallOutcomeBadge(call)
          return (
            <Row
              key={call.id}
              className="qv-unknown-call-row"
              startContent="phone"
              title={
                <>
                  <strong>{number}</strong> {name && `— ${name}`}
                </>
              }
              note={
                <>
                  <Badge pill tone={tone}>
                    {label}
                  </Badge>{' '}
                  {describeCall(call)}
                </>
              }
              onOpen={() => confirmLeave(() => onOpen(call.id))}
              actions={
                <RecordActions
                  name={number}
                  actions={[
                    {
                      icon: 'add',
                      label: `Add ${number} to Contacts`,
                      title: 'Add to Contacts',
                      onSelect: () => openAddCallerForm(call),
                    },
                    {
                      icon: 'close',
                      label: `Dismiss ${number}`,
                      title: 'Dismiss',
                      busy: action.isBusy(`dismiss ${call.id}`),
                      hidesRow: true,
                      onSelect: () => confirmAndDismissCall(call),
                    },
                  ]}
                />
              }
              below={
                addingCallId === call.id && (
                  <AddCallerAsContactForm
                    call={call}
                    onClose={() => setAddingCallId(null)}
                    onAdded={() => {
                      setAddingCallId(null)
                      removeCallFromList(call.id)
                    }}
                  />
                )
              }
            />
          )
        })}
      </List>
    </ListOrStatus>
  )
}
