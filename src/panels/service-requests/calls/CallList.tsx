import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { useAction, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Hint,
  rowFocusProps,
  List,
  ListStates,
  RecordActions,
  Row,
} from '../../../kit/ui/index.ts'
import { joinNames } from '../../../lib/names.ts'
import { plural } from '../../../lib/text.ts'
import { type RequestFilters } from '../requests.ts'
import { AddCallerForm } from './AddCallerForm.tsx'
import {
  callerMatchesSearch,
  getCallerNumber,
  describeCall,
  dismissCaller,
  getCallOutcome,
  sortCalls,
  type UnknownCall,
} from './calls.ts'

interface CallListProps {
  load: Loaded<UnknownCall[]>
  filters: RequestFilters
  onClear: () => void
  onOpen: (id: number) => void
}

/** Calls from unknown callers. */
export function CallList({ load, filters, onClear, onOpen }: CallListProps) {
  const action = useAction()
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
  const removeCall = (id: number) => load.change((known) => known.filter((call) => call.id !== id))
  const openAddForm = ({ id }: UnknownCall) => {
    if (id !== addingCallId) confirmLeave(() => setAddingCallId(id))
  }
  const dismissCall = (call: UnknownCall) => {
    const { id } = call
    const sendDismissal = () =>
      void action.run(`dismiss ${id}`, getCallerNumber(call), async () => {
        await dismissCaller(id)
        removeCall(id)
      })
    if (id === addingCallId) confirmLeave(sendDismissal)
    else sendDismissal()
  }

  return (
    <ListStates
      load={load}
      action={action}
      count={load.data && visibleCalls.length}
      empty={
        allCalls.length > 0
          ? {
              icon: 'search',
              title: 'No matching callers in this view.',
              action: (
                <Button size="small" onClick={onClear}>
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
      <Hint>{plural(visibleCalls.length, 'unknown caller')} — from the last 7 days</Hint>
      <List {...rowFocusProps}>
        {visibleCalls.map((call) => {
          const number = getCallerNumber(call)
          const name = joinNames(call.caller_name)
          const { label, tone } = getCallOutcome(call)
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
                      onSelect: () => openAddForm(call),
                    },
                    {
                      icon: 'close',
                      label: `Dismiss ${number}`,
                      title: 'Dismiss',
                      busy: action.isBusy(`dismiss ${call.id}`),
                      removesRow: true,
                      onSelect: () => dismissCall(call),
                    },
                  ]}
                />
              }
              below={
                addingCallId === call.id && (
                  <AddCallerForm
                    call={call}
                    onClose={() => setAddingCallId(null)}
                    onAdded={() => {
                      setAddingCallId(null)
                      removeCall(call.id)
                    }}
                  />
                )
              }
            />
          )
        })}
      </List>
    </ListStates>
  )
}
