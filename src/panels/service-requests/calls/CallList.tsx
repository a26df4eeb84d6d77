import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { useAction, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Hint,
  keepsRowFocus,
  List,
  ListStates,
  RecordActions,
  Row,
} from '../../../kit/ui/index.ts'
import { joinNames } from '../../../lib/names.ts'
import { plural } from '../../../lib/text.ts'
import { type RequestFilters } from '../requests.ts'
import { AddCaller } from './AddCaller.tsx'
import {
  callerMatchesSearch,
  callerNumber,
  callFacts,
  dismissCaller,
  dispositionOf,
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
  const [added, setAdded] = useState<number | null>(null)
  const all = load.data ?? []
  const found = sortCalls(
    // Keep the row in which the user is entering a name.
    all.filter((call) => call.id === added || callerMatchesSearch(call, filters.search)),
    filters,
  )
  const drop = (id: number) => load.change((known) => known.filter((call) => call.id !== id))
  const add = ({ id }: UnknownCall) => {
    if (id !== added) confirmLeave(() => setAdded(id))
  }
  const dismiss = (call: UnknownCall) => {
    const { id } = call
    const go = () =>
      void action.run(`dismiss ${id}`, callerNumber(call), async () => {
        await dismissCaller(id)
        drop(id)
      })
    if (id === added) confirmLeave(go)
    else go()
  }

  return (
    <ListStates
      load={load}
      action={action}
      count={load.data && found.length}
      empty={
        all.length > 0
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
      <Hint>{plural(found.length, 'unknown caller')} — from the last 7 days</Hint>
      <List {...keepsRowFocus}>
        {found.map((call) => {
          const number = callerNumber(call)
          const name = joinNames(call.caller_name)
          const { label, tone } = dispositionOf(call)
          return (
            <Row
              key={call.id}
              className="qv-unknown-call-row"
              lead="phone"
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
                  {callFacts(call)}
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
                      onSelect: () => add(call),
                    },
                    {
                      icon: 'close',
                      label: `Dismiss ${number}`,
                      title: 'Dismiss',
                      busy: action.isBusy(`dismiss ${call.id}`),
                      leaves: true,
                      onSelect: () => dismiss(call),
                    },
                  ]}
                />
              }
              below={
                added === call.id && (
                  <AddCaller
                    call={call}
                    onClose={() => setAdded(null)}
                    onAdded={() => {
                      setAdded(null)
                      drop(call.id)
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
