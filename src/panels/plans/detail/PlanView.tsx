import { use, useState } from 'react'
import {
  OpenContext,
  UnsavedInputContext,
  useConfirmLeave,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useAction, type Loaded } from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import { Failures, Menu, PanelFrame, useOpenDialog, useToast } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { Attachments } from '../attachments/Attachments.tsx'
import { EntryEditor } from '../editor/EntryEditor.tsx'
import type { OpenedEntry } from '../editor/draft.ts'
import { planTypeLabel } from '../kinds.ts'
import { DeletePlanDialog } from '../list/DeletePlanDialog.tsx'
import { SharePlanDialog } from '../list/SharePlanDialog.tsx'
import { type PlanFolder } from '../plans.ts'
import type { Plan } from '../records.ts'
import { usePlan } from '../usePlan.ts'
import { makeDocument, planDocumentRequest } from './documents.ts'
import { PlanDetail } from './PlanDetail.tsx'

interface PlanViewProps {
  frame: PanelProps
  places: Map<string, number>
  host: OwnHost<'plans'>
  threadId: number | null
  record: Loaded<Plan> & { data: Plan }
  folders: readonly PlanFolder[]
  onBack: () => void
  /** Reloads the list, which shows some of the plan's settings. */
  onChanged: () => void
  onDeleted: () => void
}

/** An opened plan, or the editor of one of its entries. */
export function PlanView(props: PlanViewProps) {
  const { frame, places, host, threadId, record, folders, onChanged, onDeleted } = props
  const open = usePlan(record)
  const { plan } = open
  const [edited, setEdited] = useState<OpenedEntry | null>(null)
  const [asked, setAsked, closeDialog] = useOpenDialog<'share' | 'delete'>()
  const toast = useToast(5000)
  const action = useAction()
  const confirmLeave = useConfirmLeave()
  const isOpen = use(OpenContext)
  const detail = useUnsavedInputTracker()
  const editor = useUnsavedInputTracker()
  usePanelAdapter({
    view: edited ? 'item-edit' : 'detail',
    selected: { plan_id: plan.id, item_id: edited?.item?.id ?? null },
    loading: open.entries.loading,
  })

  const edit = (entry: OpenedEntry) => {
    places.delete(ENTRY)
    setEdited(entry)
  }
  const close = () => setEdited(null)
  const writeDocument = () =>
    action.run('document', async () => {
      await makeDocument(host, plan.id, { threadId }, planDocumentRequest(plan))
      frame.onClose()
    })
  const isBusy = action.busy
  return (
    <PanelFrame
      {...frame}
      family="planning"
      label="Plans"
      icon="clipboard"
      scrollPositions={places}
      closeLabel="Close Plans"
      {...(edited
        ? {
            title: `${edited.item ? 'Edit' : 'Add'} ${ENTRY_WORDS[edited.type] ?? 'entry'}`,
            subject: ENTRY,
            backLabel: 'Back to plan',
            onBack: () => editor.confirmLeave(close),
          }
        : {
            title: plan.name,
            note: `${planTypeLabel(plan.plan_type)} · ${titleCaseKey(plan.status)}`,
            noteLabel: 'Plan information',
            subject: `plan ${plan.id}`,
            backLabel: 'Back to Plans',
            onBack: () => confirmLeave(props.onBack),
            actions: (
              <Menu
                label="Plan options"
                items={[
                  { label: 'Refresh', icon: 'refresh', onSelect: () => void open.reloadAll() },
                  {
                    label: 'Share by email',
                    icon: 'mail',
                    disabled: isBusy,
                    onSelect: () => setAsked('share'),
                  },
                  {
                    label: 'Create document',
                    icon: 'file',
                    disabled: isBusy,
                    onSelect: () => void writeDocument(),
                  },
                  'line',
                  {
                    label: 'Delete plan',
                    icon: 'delete',
                    tone: 'danger',
                    disabled: isBusy,
                    onSelect: () => setAsked('delete'),
                  },
                ]}
              />
            ),
          })}
      // Show the error in the footer, where it doesn't move a checkbox that the user is about to
      // click.
      footer={action.error && <Failures action={action} />}
    >
      <Attachments
        open={open}
        threadId={threadId}
        onConversation={host.openConversation}
        toast={toast}
      >
        <div className="qv-plan-detail" hidden={edited !== null}>
          <OpenContext value={isOpen && edited === null}>
            <UnsavedInputContext value={detail}>
              <PlanDetail
                open={open}
                host={host}
                threadId={threadId}
                folders={folders}
                toast={toast}
                action={action}
                onEdit={edit}
                onSaved={onChanged}
                onClose={frame.onClose}
              />
            </UnsavedInputContext>
          </OpenContext>
        </div>
        {edited && (
          <UnsavedInputContext value={editor}>
            <EntryEditor
              open={open}
              entry={edited}
              toast={toast}
              onType={(type) => setEdited({ ...edited, type })}
              onAdded={(item) => setEdited((now) => now && { ...now, item })}
              onSaved={() => {
                // Something else may be unsaved, for example a dictation that is still running.
                if (!editor.confirmClose()) return
                editor.discard()
                close()
              }}
              // The user may have opened another entry while this one was being deleted.
              onClose={() => setEdited((now) => (now?.item?.id === edited.item?.id ? null : now))}
            />
          </UnsavedInputContext>
        )}
      </Attachments>
      {asked === 'share' && <SharePlanDialog plan={plan} onClose={closeDialog} />}
      {asked === 'delete' && (
        <DeletePlanDialog
          plan={plan}
          onClose={closeDialog}
          onDeleted={() => {
            detail.discard()
            onDeleted()
          }}
        />
      )}
    </PanelFrame>
  )
}

const ENTRY = 'entry'
const ENTRY_WORDS: Partial<Record<string, string>> = { note: 'note', log: 'log' }
