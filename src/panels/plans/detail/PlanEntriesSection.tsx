import { use, useMemo } from 'react'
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
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import { CardsContext, type CardActions } from '../cards/context.ts'
import { FlatPlanEntryList } from '../cards/FlatPlanEntryList.tsx'
import { PlanTreeLevel } from '../cards/PlanTreeLevel.tsx'
import { getEntryType } from '../editor/draft.ts'
import { isCompletedEntryStatus } from '../kinds.ts'
import { changeNodeInTree, nearestLogAncestorId, updateTree } from '../nodes.ts'
import type { PlanItem, PlanNode } from '../records.ts'
import { getPlanTree } from '../useOpenedPlan.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import { getEntryStatusRequestBuilder } from '../writes/canonical.ts'
import { getPlanEntryPdfPrompt, requestPlanDocumentInChat } from './documents.ts'
import type { PlanDetailProps } from './PlanDetail.tsx'
import { PlanEntryDialogs, type PlanEntryDialog } from './PlanEntryDialogs.tsx'
import { reorderFlatPlan, reorderPlanTree } from './reorderEntries.ts'
import { useStableActionCallbacks } from './useStableActionCallbacks.ts'

/** Shows the entries of a plan, which the user can check off, reorder and add. */
export function PlanEntriesSection(props: PlanDetailProps) {
  const { openedPlan, host, threadId, toast, onEdit, onClose } = props
  const { plan, capabilities, entries, resources, send } = openedPlan
  const { isEditable, isTree, isSourceOnly, isUnsupported, mode } = capabilities
  const [activeDialog, setActiveDialog, closeDialog] = useOpenDialogState<PlanEntryDialog>()
  const attachments = use(AttachmentsContext)
  const action = useActionRunner()
  const shoppingActions = usePlanShoppingActions(openedPlan, toast)
  const items = entries.data?.items ?? []
  const tree = getPlanTree(openedPlan)

  const getEditableItemOfNode = (node: PlanNode): PlanItem => {
    const found = items.find(
      ({ id, node_uuid }) => id === node.projected_item_id || node_uuid === node.id,
    )
    if (found) return found
    throw new Error('This entry cannot be edited yet. Refresh the plan and try again.')
  }
  const openEntryEditor = (node: PlanNode, addsComponent = false) =>
    void action.run('edit', () => {
      const item = getEditableItemOfNode(node)
      onEdit({
        item,
        parentId: node.parent_id ?? '',
        type: getEntryType(item, node),
        addsComponent,
      })
    })
  const openNewEntryEditor = (parentId = '', type = 'generic') =>
    onEdit({ item: null, parentId, type })

  const actions = useStableActionCallbacks<CardActions>({
    edit: (node) =>
      node.kind === 'section' ? setActiveDialog({ type: 'section', node }) : openEntryEditor(node),
    addComponent: (node) => openEntryEditor(node, true),
    addEntryInside(node) {
      if (node.entry_type === 'log_entry')
        openNewEntryEditor(nearestLogAncestorId(tree, node), 'log_entry')
      else openNewEntryEditor(node.id, node.default_child_type || 'generic')
    },
    move: (node) => setActiveDialog({ type: 'move', node }),
    remove: (node) => setActiveDialog({ type: 'delete', node }),
    async toggleStatus({ id, title, status: currentStatus }) {
      const status = isCompletedEntryStatus(currentStatus) ? 'pending' : 'completed'
      await entries.changeOptimistically(
        () =>
          send({
            sets: ['status', id, status],
            buildRequest: getEntryStatusRequestBuilder(id, status),
            errorMessage: 'Failed to update this entry’s status.',
            conflictMessage:
              'This plan changed elsewhere. Quorvin refreshed it; please try the status change again.',
          }),
        (current) => updateTree(current, (nodes) => changeNodeInTree(nodes, id, { status })),
        title,
      )
      toast(status === 'completed' ? `Marked “${title}” complete.` : `Reopened “${title}”.`)
    },
    sendToShopping: shoppingActions.sendNodeToShopping,
    fetchComponent: (node, component) =>
      shoppingActions.fetchIngredients(getEditableItemOfNode(node), component),
    editItem: (item) => onEdit({ item, parentId: '', type: getEntryType(item, null) }),
    attachComponent: (item) => setActiveDialog({ type: 'component', item }),
    sendItemToShopping: (item) => shoppingActions.sendItemToShopping(item),
    fetchItem: (item) => shoppingActions.fetchIngredients(item),
    async writeDocument(item) {
      await requestPlanDocumentInChat(
        host,
        plan.id,
        { threadId, item },
        getPlanEntryPdfPrompt(plan, item),
      )
      onClose()
    },
    attach: (target) => attachments?.attach(target),
  })
  const cards = useMemo(
    () => ({
      actions,
      planType: plan.plan_type,
      isEditable,
      canAttach: resources.data?.available ?? false,
      resources: resources.data?.node_resources ?? {},
    }),
    [actions, plan.plan_type, isEditable, resources.data],
  )

  const handleEntryDrop = (drop: SortDrop) =>
    void action.run(`order ${drop.id}`, () =>
      isTree ? reorderPlanTree(openedPlan, drop, toast) : reorderFlatPlan(openedPlan, drop),
    )

  const noEntriesMessage = (
    <EmptyState
      title={isTree ? 'No entries yet. Use Add to start.' : 'No items yet.'}
      text={!isTree && 'Add one above, or ask Quorvin in chat to build this plan out.'}
    />
  )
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
              { label: 'Add entry', onSelect: () => openNewEntryEditor() },
              mode === 'canonical_v2' && {
                label: 'Add log',
                onSelect: () => openNewEntryEditor('', 'log'),
              },
              mode === 'canonical_v2' && {
                label: 'Add section',
                onSelect: () => setActiveDialog({ type: 'section', node: null }),
              },
              {
                label: 'Add existing entry',
                onSelect: () => setActiveDialog({ type: 'existing' }),
              },
            ]}
          />
        )}
      </header>
      <ErrorNotices load={entries} action={action} />
      {!entries.data && !entries.error && <Skeleton />}
      {entries.data && isUnsupported && (
        <Notice tone="error">
          This plan cannot be rendered safely. Its stored content has not been treated as an empty
          item list.
        </Notice>
      )}
      {entries.data && isSourceOnly && <SourceText text={capabilities.sourceText} />}
      {entries.data && !isSourceOnly && !isUnsupported && (
        <CardsContext value={cards}>
          <DragSortArea onDrop={handleEntryDrop}>
            {(isTree ? tree : items).length === 0 && noEntriesMessage}
            {isTree && tree.length > 0 && <PlanTreeLevel nodes={tree} label="Entries" />}
            {!isTree && items.length > 0 && <FlatPlanEntryList items={items} />}
          </DragSortArea>
        </CardsContext>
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

const SourceText = ({ text }: { text: string }) => (
  <>
    <HintText>
      Source preserved. This content has not yet been converted into editable sections and items.
    </HintText>
    <pre className="qv-plan-source">{text || 'No preserved source text is available.'}</pre>
  </>
)
