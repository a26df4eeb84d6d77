/*
 * Renders the list of routines with its filters, as a table or as cards depending on the width of
 * the panel. The filters belong to the parent: the fields report changes through `onFilter`, and
 * the parent passes in the matching `list`. What this component holds itself is which routines are
 * expanded and which action is running. It bundles both with the callbacks into `listActions`,
 * which the table, the cards and the preparations share. The actions get `list.reload`, so that
 * they can refresh the list.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  bindFields,
  useActionRunner,
  useIncrementallyRenderedList,
  useSelection,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Button,
  Cards,
  EmptyState,
  HelpPopover,
  HintText,
  LoadMoreAtListEnd,
  ListOrStatus,
  SearchField,
  Section,
  Select,
  Toolbar,
  ToolWelcome,
  useElementWidth,
  useToast,
} from '../../../kit/ui/index.ts'
import { WELCOME } from '../intro.ts'
import type { Routine, RoutineFilters, RoutineList } from '../routines.ts'
import { RoutinePreparationStatus } from './RoutinePreparationStatus.tsx'
import { RoutineCard } from './RoutineCard.tsx'
import { RoutineTable } from './RoutineTable.tsx'
import { createRoutineActions } from './routineActions.ts'
import '../routines.css'

interface MyRoutinesProps {
  list: Loaded<RoutineList>
  filters: RoutineFilters
  /** Changes some of the filters. Null resets all of them. */
  onFilter: (part: Partial<RoutineFilters> | null) => void
  personaName: string
  /**
   * Null opens the editor for a new routine, as the buttons of the empty states do.
   */
  onEdit: (id: number | null) => void
  onShowRuns: (id: number) => void
}

/** Actions and state that the table and the cards need for each routine. */
export interface RoutineListActions extends ReturnType<typeof createRoutineActions> {
  /**
   * Unlike the prop of the same name, this takes no null, because a row or card stands for an
   * existing routine.
   */
  onEdit: (id: number) => void
  onShowRuns: (id: number) => void
  isBusy: (name: string) => boolean
  /** Whether the steps of the routine are shown. */
  isExpanded: (id: number) => boolean
  toggleSteps: (id: number) => void
}

/** If the panel is narrower than this, in pixels, it shows cards instead of a table. */
const MIN_TABLE_WIDTH = 720

/**
 * The empty value means that this filter is off. It has to be falsy, because `isFiltered` tests
 * the values with `Boolean`. The same holds for the two lists below.
 */
const STATUSES = [
  { value: '', label: 'Any status' },
  { value: 'active', label: 'Active' },
  { value: 'draft', label: 'Draft' },
  { value: 'paused', label: 'Paused' },
  { value: 'archived', label: 'Archived' },
]
const TRIGGERS = [
  { value: '', label: 'Any trigger' },
  { value: 'chat', label: 'Chat' },
  { value: 'schedule', label: 'Schedule' },
  { value: 'manual', label: 'Manual' },
]
const TYPES = [
  { value: '', label: 'Any type' },
  { value: 'simple', label: 'Simple' },
  { value: 'multi', label: 'Multi-step' },
]

/** Lists the user's routines, including those that the service is still setting up. */
export function MyRoutines(props: MyRoutinesProps) {
  const { list, filters, onFilter, personaName, onEdit, onShowRuns } = props
  // Measures the component's own element, not the window, so a narrow panel on a wide screen gets
  // cards. At 719 pixels it shows cards, at 720 the table.
  const { ref, width } = useElementWidth()
  const action = useActionRunner()
  const toast = useToast()
  const expandedRoutines = useSelection<number>()
  // Until data has arrived, both lists are empty, so the code below needs no checks for missing
  // data.
  const { routines, preparations } = list.data ?? { routines: [], preparations: [] }

  const listActions: RoutineListActions = {
    ...createRoutineActions({ action, toast, reload: list.reload, personaName }),
    onEdit,
    onShowRuns,
    isBusy: action.isBusy,
    isExpanded: expandedRoutines.has,
    toggleSteps: expandedRoutines.toggle,
  }
  // Passes the ids of the expanded routines on as one text, for example "3, 8", or an empty text
  // if none is expanded.
  usePanelAdapter({ selected: { expanded_routines: expandedRoutines.ids.join(', ') } })
  // Limits only what is rendered. The count and the chat tip below still use the full `routines`.
  const renderedRoutines = useIncrementallyRenderedList(routines, filters)
  const { search, status, trigger, type, sort } = filters
  // `sort` is left out, because an order hides no routines. With only a sort set, an empty list
  // therefore still shows the welcome, while the Clear button appears because it checks `sort`
  // separately.
  const isFiltered = [search, status, trigger, type].some(Boolean)
  // Each `assistantFieldName` is agreed with the service, even if several fields have the same.
  const getFieldProps = bindFields(filters, onFilter)
  // Preparations count only without filters. With no routines and two preparations, the count is
  // 2, so the welcome stays away; with a filter it is 0, and the message about no matches appears
  // below the preparations. Since the count can be positive without any routine, the table, cards
  // and tip have their own check of `routines.length`.
  return (
    <div ref={ref} className="qv-routines">
      <Section
        title="Search & filters"
        hint={isFiltered && 'Filters applied'}
        isCollapsedOnPhone
        toolGroup="auto"
        initiallyOpen={isFiltered}
      >
        <Toolbar>
          <SearchField
            label="Search routines"
            {...getFieldProps('search')}
            assistantFieldName="value"
          />
          <Select
            aria-label="Status"
            options={STATUSES}
            {...getFieldProps('status')}
            assistantFieldName="value"
          />
          <Select
            aria-label="Trigger"
            options={TRIGGERS}
            {...getFieldProps('trigger')}
            assistantFieldName="value"
          />
          <Select
            aria-label="Type"
            options={TYPES}
            {...getFieldProps('type')}
            assistantFieldName="value"
          />
          {(isFiltered || sort) && (
            <Button tone="quiet" onClick={() => onFilter(null)}>
              Clear
            </Button>
          )}
        </Toolbar>
      </Section>
      {preparations.map((preparation) => (
        <RoutinePreparationStatus
          key={preparation.build_id}
          preparation={preparation}
          listActions={listActions}
          personaName={personaName}
        />
      ))}
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={routines.length + (isFiltered ? 0 : preparations.length)}
        empty={
          isFiltered ? (
            <EmptyState
              icon="search"
              title="No routines match these filters."
              action={
                <span className="qv-routine-tools">
                  <Button onClick={() => onFilter(null)}>Show all routines</Button>
                  <Button tone="quiet" onClick={() => onEdit(null)}>
                    Create your first one
                  </Button>
                </span>
              }
            />
          ) : (
            <ToolWelcome
              content={WELCOME}
              actions={[{ label: 'Create a routine', onClick: () => onEdit(null) }]}
            />
          )
        }
      >
        {routines.length > 0 && (
          <>
            {width < MIN_TABLE_WIDTH ? (
              <Cards size="wide" aria-label="Routines" aria-busy={list.isPreviousData}>
                {renderedRoutines.items.map((routine) => (
                  <RoutineCard key={routine.id} routine={routine} listActions={listActions} />
                ))}
              </Cards>
            ) : (
              <RoutineTable
                routines={renderedRoutines.items}
                listActions={listActions}
                sort={sort}
                onSort={(next) => onFilter({ sort: next })}
              />
            )}
            <LoadMoreAtListEnd list={renderedRoutines} />
            <ChatTriggerTip {...(routines.find(canStartFromChat) ?? ROUTINE_PLACEHOLDER)} />
          </>
        )}
      </ListOrStatus>
    </div>
  )
}

/**
 * Both conditions matter: a draft, paused or archived routine with a chat trigger would be a
 * misleading example. The tip uses the first match in the order of the list, so it can change with
 * the filters and the sort.
 */
const canStartFromChat = ({ trigger_type, status }: Routine) =>
  trigger_type === 'chat' && status === 'active'

/** Used in the tip if no routine can be started from the chat. */
const ROUTINE_PLACEHOLDER = { name: '<name>', slug: '<slug>' }

/**
 * For a routine named "Weekly quotes" with the slug "weekly-quotes", it suggests "run the Weekly
 * quotes routine" or "/weekly-quotes". The explicit space after the name is needed because JSX
 * drops the line break there.
 */
const ChatTriggerTip = ({ name, slug }: Pick<Routine, 'name' | 'slug'>) => (
  <HelpPopover expandsInPlace className="qv-auto-help">
    <HintText>
      <strong>Tip:</strong> To invoke a chat-triggered routine, say &quot;run the {name}{' '}
      routine&quot; or &quot;/{slug}&quot; in chat.
    </HintText>
  </HelpPopover>
)
