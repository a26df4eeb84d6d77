/*
 * Shows a plan's entries as a tree or a flat list, or else the preserved source text or a notice
 * if the plan can't be shown as entries. New entries and logs open the editor through `onEdit`,
 * while sections and existing entries use a dialog that is held in state here. The cards get their
 * actions and settings through `CardContext`. Card actions and reordering share one action runner,
 * whose errors appear above the list.
 */
import { useMemo } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  HintText,
  Menu,
  Notice,
  Skeleton,
  DragSortArea,
  useOpenDialogState,
  type SortDrop,
} from '../../../kit/ui/index.ts'
import { CardContext } from '../cards/context.ts'
import { FlatPlanEntryList } from '../cards/FlatPlanEntryList.tsx'
import { PlanTreeLevel } from '../cards/PlanTreeLevel.tsx'
import { getPlanTree } from '../useOpenedPlan.ts'
import type { PlanDetailProps } from './PlanDetail.tsx'
import { PlanEntryDialogs, type PlanEntryDialog } from './PlanEntryDialogs.tsx'
import { reorderFlatPlan, reorderPlanTree } from './reorderEntries.ts'
import { usePlanEntryActions } from './usePlanEntryActions.ts'

/** Shows the entries of a plan, which the user can check off, reorder and add. */
export function PlanEntriesSection(props: PlanDetailProps) {
  const { openedPlan, toast, onEdit } = props
  const { plan, capabilities, entries, resources } = openedPlan
  const { isEditable, isTree, isSourceOnly, isUnsupported } = capabilities
  // Holds a single dialog, so opening another replaces the current one. The setter also goes to
  // `usePlanEntryActions`, which lets card actions open dialogs here.
  const [activeDialog, setActiveDialog, closeDialog] = useOpenDialogState<PlanEntryDialog>()
  const actionRunner = useActionRunner()
  // The fallback also applies before loading has finished. This doesn't show the message for empty
  // plans too early, because the list is rendered only when `entries.data` exists.
  const items = entries.data?.items ?? []
  const tree = getPlanTree(openedPlan)
  // Has to look at the same source that is rendered below: the tree for tree plans, the items for
  // flat ones.
  const isEmpty = isTree ? tree.length === 0 : items.length === 0

  const actions = usePlanEntryActions(props, actionRunner, setActiveDialog)
  // Memoized because a new object on each render would re-render all cards that read the context.
  // This only works as long as `actions` keeps its identity between renders. Until the resources
  // have loaded, cards can't attach anything and get no resources.
  const cardContext = useMemo(
    () => ({
      actions,
      planType: plan.plan_type,
      isEditable,
      canAttach: resources.data?.available ?? false,
      resources: resources.data?.node_resources ?? {},
    }),
    [actions, plan.plan_type, isEditable, resources.data],
  )

  // `item: null` marks the entry as new, and the empty `parentId` means that it isn't placed
  // within another entry.
  const openNewEntryForm = (type: string) => onEdit({ item: null, parentId: '', type })
  // The entry's id is part of the action's name, such as "order 12" for entry 12, which tells the
  // moves of different entries apart. Trees and flat plans are reordered by different functions,
  // and only the one for trees gets `toast`.
  const handleEntryDrop = (drop: SortDrop) =>
    void actionRunner.run(`order ${drop.id}`, () =>
      isTree ? reorderPlanTree(openedPlan, drop, toast) : reorderFlatPlan(openedPlan, drop),
    )

  // The skeleton appears only while there is neither data nor an error. Unsupported plans get a
  // notice instead of an empty list, so that nobody takes their content for missing. Cards and
  // drag and drop require a plan that is neither unsupported nor source-only.
  return (
    <section className="qv-plan-entries" aria-label="Entries">
      <header>
        <h3>{isSourceOnly ? 'Preserved Source' : 'Entries'}</h3>
        {isEditable && (
          <Menu
            label="Add to this plan"
            trigger={(trigger) => (
              <Button {...trigger} size="small" icon="add">
                Add
              </Button>
            )}
            items={[
              { label: 'Add entry', onSelect: () => openNewEntryForm('generic') },
              isTree && { label: 'Add log', onSelect: () => openNewEntryForm('log') },
              isTree && {
                label: 'Add section',
                // Without a `node`, the dialog is for a new section.
                onSelect: () => setActiveDialog({ type: 'section', node: null }),
              },
              {
                label: 'Add existing entry',
                // Offered for flat plans as well, unlike logs and sections, which need a tree.
                onSelect: () => setActiveDialog({ type: 'existing' }),
              },
            ]}
          />
        )}
      </header>
      <ErrorNotices loadState={entries} actionRunner={actionRunner} />
      {!entries.data && !entries.error && <Skeleton />}
      {entries.data && (
        <>
          {isUnsupported && (
            <Notice tone="error">
              This plan cannot be rendered safely. Its stored content has not been treated as an
              empty item list.
            </Notice>
          )}
          {isSourceOnly && <SourceText text={capabilities.sourceText} />}
          {!isUnsupported && !isSourceOnly && (
            <CardContext value={cardContext}>
              <DragSortArea onDrop={handleEntryDrop}>
                {isEmpty && <NoEntriesMessage isTree={isTree} />}
                {!isEmpty && isTree && <PlanTreeLevel nodes={tree} label="Entries" />}
                {!isEmpty && !isTree && <FlatPlanEntryList items={items} />}
              </DragSortArea>
            </CardContext>
          )}
        </>
      )}
      {activeDialog && (
        <PlanEntryDialogs
          activeDialog={activeDialog}
          openedPlan={openedPlan}
          toast={toast}
          onClose={closeDialog}
        />
      )}
    </section>
  )
}

/**
 * For trees, the title already says what to do, so `text` is false and only flat plans get the
 * second sentence.
 */
const NoEntriesMessage = ({ isTree }: { isTree: boolean }) => (
  <EmptyState
    title={isTree ? 'No entries yet. Use Add to start.' : 'No items yet.'}
    text={!isTree && 'Add one above, or ask Quorvin in chat to build this plan out.'}
  />
)

/** The text of a plan that hasn't been converted into entries yet. */
const SourceText = ({ text }: { text: string }) => (
  <>
    <HintText>
      Source preserved. This content has not yet been converted into editable sections and items.
    </HintText>
    <pre className="qv-plan-source">{text || 'No preserved source text is available.'}</pre>
  </>
)
