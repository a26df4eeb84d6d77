import { memo } from 'react'
import {
  useIncrementallyRenderedList,
  useStableCallback,
  type Loaded,
} from '../../../kit/data/index.ts'
import { UiIcon, type IconName } from '../../../kit/icons/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  EmptyState,
  IconButton,
  LoadMoreAtListEnd,
  ListOrStatus,
  Menu,
  SearchField,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useOpenDialogState,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { formatPlanDate } from '../dates.ts'
import { HINT, WELCOME } from '../intro.ts'
import { getPlanStatusTone, planTypeLabel } from '../kinds.ts'
import { LINKED_GROUPS, type LinkedGroup } from '../linkedRecords.ts'
import type { ListedPlan } from '../records.ts'
import { DeletePlanDialog } from './DeletePlanDialog.tsx'
import { withoutPlan, type PlanListing } from './planListing.ts'
import { SharePlanDialog } from './SharePlanDialog.tsx'

interface PlansListProps {
  list: Loaded<PlanListing>
  visiblePlans: ListedPlan[]
  /** Id of the plan that was clicked and is still loading. */
  openingId: number | null
  search: string
  onSearch: (search: string) => void
  onOpen: (id: number) => void
  onCreate: () => void
  toast: (text: string) => void
}

/** All plans with the selected status. */
export function PlansList(props: PlansListProps) {
  const { list, visiblePlans, openingId, search, onSearch, onOpen, onCreate, toast } = props
  const [dialog, setDialog, close] = useOpenDialogState<{
    about: 'share' | 'delete'
    plan: ListedPlan
  }>()
  const renderedPlans = useIncrementallyRenderedList(visiblePlans, search)
  const openShareDialog = useStableCallback((plan: ListedPlan) =>
    setDialog({ about: 'share', plan }),
  )
  const openDeleteDialog = useStableCallback((plan: ListedPlan) =>
    setDialog({ about: 'delete', plan }),
  )
  return (
    <>
      <Toolbar>
        <ToolHint content={HINT} />
        <SearchField
          label="Search by name, type, or tag"
          value={search}
          onChange={onSearch}
          debounceMs={0}
          assistantFieldName="searchQuery"
        />
      </Toolbar>
      <ListOrStatus
        loadState={list}
        count={visiblePlans.length}
        empty={
          <EmptyPlansList
            hasSearch={search !== ''}
            hasOtherPlans={list.data?.hasRecords}
            onClearSearch={() => onSearch('')}
            onCreate={onCreate}
          />
        }
      >
        <Cards className="qv-plan-list" aria-busy={list.isPreviousData}>
          {renderedPlans.items.map((plan) => (
            <PlanCard
              key={plan.id}
              plan={plan}
              isOpening={plan.id === openingId}
              onOpen={onOpen}
              onShare={openShareDialog}
              onDelete={openDeleteDialog}
            />
          ))}
        </Cards>
        <LoadMoreAtListEnd list={renderedPlans} />
      </ListOrStatus>
      {dialog?.about === 'share' && <SharePlanDialog plan={dialog.plan} onClose={close} />}
      {dialog?.about === 'delete' && (
        <DeletePlanDialog
          plan={dialog.plan}
          onClose={close}
          onDeleted={() => {
            close()
            toast(`“${dialog.plan.name}” is deleted.`)
            list.setData(withoutPlan(dialog.plan.id))
            void list.reload()
          }}
        />
      )}
    </>
  )
}

interface EmptyPlansListProps {
  hasSearch: boolean
  /** Whether the user has any plans, even if their status isn't selected. */
  hasOtherPlans: boolean | undefined
  onClearSearch: () => void
  onCreate: () => void
}

function EmptyPlansList(props: EmptyPlansListProps) {
  const { hasSearch, hasOtherPlans, onClearSearch, onCreate } = props
  if (hasSearch)
    return (
      <EmptyState
        icon="search"
        title="No plans match your search."
        action={<Button onClick={onClearSearch}>Clear search</Button>}
      />
    )
  // There are plans, but none with the selected status.
  if (hasOtherPlans)
    return (
      <EmptyState
        icon="clipboard"
        title="No plans yet."
        text="Describe a plan in chat, or create one here. Use notes for information and logs for ongoing records."
        action={
          <Button tone="primary" onClick={onCreate}>
            Create a plan
          </Button>
        }
      />
    )
  return <ToolWelcome content={WELCOME} actions={[{ label: 'Create a plan', onClick: onCreate }]} />
}

interface PlanCardProps {
  plan: ListedPlan
  isOpening: boolean
  onOpen: (id: number) => void
  onShare: (plan: ListedPlan) => void
  onDelete: (plan: ListedPlan) => void
}

const PlanCard = memo(function PlanCard(props: PlanCardProps) {
  const { plan, isOpening, onOpen, onShare, onDelete } = props
  const { id, name, plan_type, status, structure_mode, item_count, linked_counts } = plan
  const structureBadge = STRUCTURE_BADGES[structure_mode]
  const dates = [plan.start_date, plan.end_date].filter(Boolean).map(formatPlanDate).join(' → ')
  const facts = [
    planTypeLabel(plan_type),
    item_count !== null && formatCountWithNoun(item_count, 'item'),
    dates,
  ].filter(Boolean)
  return (
    <Card
      data-qv-record={`plan ${id}`}
      title={name}
      selected={isOpening}
      onOpen={() => onOpen(id)}
      endContent={
        <span className="qv-plan-card-actions">
          <IconButton
            icon="edit"
            label={`Edit plan: ${name}`}
            title="Edit plan"
            onClick={() => onOpen(id)}
          />
          <Menu
            label={`Options for ${name}`}
            closesOnScroll
            items={[
              { label: 'Share via email', icon: 'mail', onSelect: () => onShare(plan) },
              {
                label: 'Delete plan',
                icon: 'delete',
                tone: 'danger',
                onSelect: () => onDelete(plan),
              },
            ]}
          />
        </span>
      }
    >
      <div className="qv-plan-facts">
        <Badge tone={getPlanStatusTone(status)}>{titleCaseKey(status)}</Badge>
        <span>{facts.join(' · ')}</span>
        {isOpening && (
          <span role="status" className="qv-plan-opening">
            Opening…
          </span>
        )}
        {structureBadge && (
          <Badge tone="warning" title={structureBadge.title}>
            {structureBadge.label}
          </Badge>
        )}
        {LINKED_GROUPS.filter((group) => linked_counts[group] > 0).map((group) => (
          <span key={group} title={LINKED_LABELS[group].title}>
            <UiIcon name={LINKED_LABELS[group].icon} />
            <span className="qv-hidden-text">{LINKED_LABELS[group].title}: </span>
            {linked_counts[group]}
          </span>
        ))}
      </div>
    </Card>
  )
})

/** Badges for plans whose format can't be edited yet, by `structure_mode`. */
const STRUCTURE_BADGES: Partial<Record<string, { label: string; title: string }>> = {
  source_only: {
    label: 'Unstructured',
    title: 'Source text is preserved, but this plan is not yet structured into editable items.',
  },
  canonical_v1: {
    label: 'Migration required',
    title:
      'This earlier canonical document is readable but requires migration before rich editing.',
  },
}

const LINKED_LABELS: Record<LinkedGroup, { icon: IconName; title: string }> = {
  calendar: { icon: 'calendar', title: 'Linked calendar events' },
  reminders: { icon: 'bell', title: 'Linked reminders' },
  supplies: { icon: 'clipboard', title: 'Linked supply items' },
  documents: { icon: 'file', title: 'Linked documents' },
}
