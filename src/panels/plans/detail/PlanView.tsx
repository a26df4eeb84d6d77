/*
 * Shows one plan in a panel and switches between its detail view and the editor of one entry.
 * `editedEntry` decides which of the two is visible, and with it the panel's header, back button
 * and scroll key. Both views share the opened plan, the toast and the attachments provider, but
 * each has its own tracker for unsaved input. Sharing, deleting and creating a document start from
 * the options menu in the plan's header.
 */
import { use, useState } from 'react'
import {
  OpenContext,
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import {
  ErrorNotices,
  Menu,
  PanelFrame,
  useOpenDialogState,
  useToast,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { PlanAttachmentsProvider } from '../attachments/PlanAttachmentsProvider.tsx'
import { PlanEntryEditor } from '../editor/PlanEntryEditor.tsx'
import type { OpenedEntry } from '../editor/entryDraft.ts'
import { planTypeLabel } from '../kinds.ts'
import { DeletePlanDialog } from '../list/DeletePlanDialog.tsx'
import { SharePlanDialog } from '../list/SharePlanDialog.tsx'
import { type PlanFolder } from '../plans.ts'
import type { Plan } from '../records.ts'
import { useOpenedPlan } from '../useOpenedPlan.ts'
import { requestPlanDocumentInChat, getPlanDocumentPrompt } from './documents.ts'
import { PlanDetail } from './PlanDetail.tsx'

interface PlanViewProps {
  frame: PanelProps
  scrollPositions: Map<string, number>
  host: OwnHost<'plans'>
  threadId: number | null
  /**
   * The type requires loaded data, so the caller has to deal with loading and failure before it
   * renders this view.
   */
  loadedPlan: Loaded<Plan> & { data: Plan }
  folders: readonly PlanFolder[]
  onBack: () => void
  /** Reloads the list of plans, which shows some of the settings of this plan. */
  onChanged: () => void
  onDeleted: () => void
}

/** An opened plan, or the editor of one of its entries. */
export function PlanView(props: PlanViewProps) {
  const { frame, scrollPositions, host, threadId, loadedPlan, folders, onChanged, onDeleted } =
    props
  const openedPlan = useOpenedPlan(loadedPlan)
  const { plan } = openedPlan
  // Null shows the plan. An entry whose `item` is null is a new one that hasn't been added yet;
  // `onAdded` fills in the item, and the title changes from "Add" to "Edit".
  const [editedEntry, setEditedEntry] = useState<OpenedEntry | null>(null)
  const [dialog, setDialog, closeDialog] = useOpenDialogState<'share' | 'delete'>()
  const toast = useToast(5000)
  // Shared with `PlanDetail`, so an action started there also disables menu items here, and its
  // error appears in the same footer.
  const action = useActionRunner()
  const confirmLeavePlan = useConfirmLeave()
  // The detail view gets this value combined with `editedEntry === null`, so it counts as closed
  // while the editor covers it, although it stays mounted.
  const isOpen = use(OpenContext)
  // Track the input of both views separately, so that closing the editor only asks about its own.
  const detailInput = useUnsavedInputTracker()
  const editorInput = useUnsavedInputTracker()
  usePanelAdapter({
    view: editedEntry ? 'item-edit' : 'detail',
    selected: { plan_id: plan.id, item_id: editedEntry?.item?.id ?? null },
    loading: openedPlan.entries.loading,
  })

  const openEditor = (entry: OpenedEntry) => {
    // Show the top of the editor, not the scroll position of the entry that was edited before.
    scrollPositions.delete(ENTRY_VIEW_KEY)
    setEditedEntry(entry)
  }
  // Closes without asking. Callers that could lose input must first go through `editorInput`, as
  // the back button and `closeEditorAfterSave` do.
  const closeEditor = () => setEditedEntry(null)
  const closeEditorAfterSave = () => {
    // The entry editor may have other unsaved input, for example a running dictation. Ask the user
    // before it closes.
    if (!editorInput.confirmClose()) return
    // The user has agreed to close by now, so what is left is dropped before the editor unmounts.
    editorInput.discardUnsaved()
    closeEditor()
  }
  /** After a request, the user may already have opened another entry. Its editor stays open. */
  const closeEditorOf = ({ item }: OpenedEntry) =>
    setEditedEntry((current) => (current?.item?.id === item?.id ? null : current))
  // Runs as an action, which makes the menu items busy and shows a failure in the footer.
  const requestPlanDocument = () =>
    action.run('document', async () => {
      // No `item` is passed, so the request's context names no entry and the document covers the
      // whole plan.
      await requestPlanDocumentInChat(host, plan.id, { threadId }, getPlanDocumentPrompt(plan))
      // Reached only if the request succeeded. After a failure the panel stays open with the
      // error.
      frame.onClose()
    })
  const getEditorHeader = ({ item, type }: OpenedEntry) => ({
    title: `${item ? 'Edit' : 'Add'} ${ENTRY_LABELS[type] ?? 'entry'}`,
    scrollKey: ENTRY_VIEW_KEY,
    backLabel: 'Back to plan',
    // Asks about the editor's own input only, because the detail view stays mounted and keeps its
    // input. Leaving the plan uses `confirmLeavePlan` instead.
    onBack: () => editorInput.confirmLeave(closeEditor),
  })
  const planHeader = {
    title: plan.name,
    note: `${planTypeLabel(plan.plan_type)} · ${titleCaseKey(plan.status)}`,
    noteLabel: 'Plan information',
    scrollKey: `plan ${plan.id}`,
    backLabel: 'Back to Plans',
    onBack: () => confirmLeavePlan(props.onBack),
    actions: (
      <PlanOptionsMenu
        isBusy={action.busy}
        onRefresh={() => void openedPlan.reloadAll()}
        onShare={() => setDialog('share')}
        onCreateDocument={() => void requestPlanDocument()}
        onDelete={() => setDialog('delete')}
      />
    ),
  }
  // The detail view is hidden rather than removed while an entry is edited, so unsaved settings
  // and other state in it survive. The editor, in contrast, is mounted for each visit and starts
  // afresh.
  return (
    <PanelFrame
      {...frame}
      toolGroup="planning"
      label="Plans"
      icon="clipboard"
      scrollPositions={scrollPositions}
      closeLabel="Close Plans"
      {...(editedEntry ? getEditorHeader(editedEntry) : planHeader)}
      // Show the error in the footer, where it doesn't move a checkbox that the user is about to
      // click.
      footer={action.error && <ErrorNotices actionRunner={action} />}
    >
      <PlanAttachmentsProvider
        openedPlan={openedPlan}
        threadId={threadId}
        onConversation={host.openConversation}
        toast={toast}
      >
        <div className="qv-plan-detail" hidden={editedEntry !== null}>
          <OpenContext value={isOpen && editedEntry === null}>
            <UnsavedInputContext value={detailInput}>
              <PlanDetail
                openedPlan={openedPlan}
                host={host}
                threadId={threadId}
                folders={folders}
                toast={toast}
                action={action}
                onEdit={openEditor}
                onSaved={onChanged}
                onClose={frame.onClose}
              />
            </UnsavedInputContext>
          </OpenContext>
        </div>
        {editedEntry && (
          <UnsavedInputContext value={editorInput}>
            <PlanEntryEditor
              openedPlan={openedPlan}
              entry={editedEntry}
              toast={toast}
              onTypeChange={(type) => setEditedEntry({ ...editedEntry, type })}
              onAdded={(item) => setEditedEntry((now) => now && { ...now, item })}
              onSaved={closeEditorAfterSave}
              onClose={() => closeEditorOf(editedEntry)}
            />
          </UnsavedInputContext>
        )}
      </PlanAttachmentsProvider>
      {dialog === 'share' && <SharePlanDialog plan={plan} onClose={closeDialog} />}
      {dialog === 'delete' && (
        <DeletePlanDialog
          plan={plan}
          onClose={closeDialog}
          onDeleted={() => {
            // Input for a deleted plan can't be saved any more, so it is discarded before the
            // parent is told. In the opposite order, the parent could leave the plan while its
            // input still counts as unsaved.
            detailInput.discardUnsaved()
            onDeleted()
          }}
        />
      )}
    </PanelFrame>
  )
}

interface PlanOptionsMenuProps {
  /** Whether an action of the plan is running. */
  isBusy: boolean
  onRefresh: () => void
  onShare: () => void
  onCreateDocument: () => void
  onDelete: () => void
}

/**
 * Refreshing stays available while an action is running; the other items are disabled until it
 * ends.
 */
function PlanOptionsMenu(props: PlanOptionsMenuProps) {
  const { isBusy, onRefresh, onShare, onCreateDocument, onDelete } = props
  return (
    <Menu
      label="Plan options"
      items={[
        { label: 'Refresh', icon: 'refresh', onSelect: onRefresh },
        { label: 'Share by email', icon: 'mail', disabled: isBusy, onSelect: onShare },
        { label: 'Create document', icon: 'file', disabled: isBusy, onSelect: onCreateDocument },
        'line',
        {
          label: 'Delete plan',
          icon: 'delete',
          tone: 'danger',
          disabled: isBusy,
          onSelect: onDelete,
        },
      ]}
    />
  )
}

/**
 * All entries share this one scroll key, whereas the key of a plan contains its id. That is why
 * `openEditor` has to delete the stored position.
 */
const ENTRY_VIEW_KEY = 'entry'
/**
 * Types without a label here appear as "entry", so a new entry of type 'generic' gets the title
 * "Add entry", and an existing log gets "Edit log".
 */
const ENTRY_LABELS: Partial<Record<string, string>> = { note: 'note', log: 'log' }
