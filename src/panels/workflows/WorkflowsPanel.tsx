/*
 * Loads the workflow overview and shows it in a panel frame, with a button that runs the workflows
 * on the intake inbox. The loaded state is handed down to `WorkflowSections`, whose cards reload
 * or patch it after a change. A card asks for its subscribers to be edited by passing up a slug,
 * which opens the dialog here. Running the inbox and changing subscribers both end in a reload, so
 * that the cards show the new state.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import type { OwnHost, PanelProps, SectionFocus } from '../../kit/panels/index.ts'
import {
  Button,
  confirmAction,
  PanelFrame,
  RecordOrStatus,
  ActionError,
  useIsPhone,
  useToast,
} from '../../kit/ui/index.ts'
import { WorkflowSubscribersDialog } from './subscribers/WorkflowSubscribersDialog.tsx'
import { WorkflowSections } from './WorkflowSections.tsx'
import { loadWorkflowsOverview, runWorkflowsOnInbox } from './workflows.ts'
import './workflows.css'

interface WorkflowsPanelProps extends PanelProps {
  host: OwnHost<'workflows'>
  /** The section of the company settings to open. */
  focus: SectionFocus | null
}

/** All automated processes of the company. */
export default function WorkflowsPanel({ host, focus, ...frame }: WorkflowsPanelProps) {
  const isPhone = useIsPhone()
  const load = useLoad(['workflows'], loadWorkflowsOverview, { reloadOnPageReturn: true })
  const toast = useToast(4000)
  const action = useActionRunner()
  // The slug is also the open state of the subscribers dialog: null means closed. The view
  // reported to the panel adapter follows it.
  const [editedSlug, setEditedSlug] = useState<string | null>(null)
  usePanelAdapter({
    view: editedSlug ? 'workflow:subscribers' : 'workflows',
    selected: { workflow: editedSlug },
    loading: load.loading,
  })

  // Nothing runs unless the user confirms, since the run may send replies. The counts are shown
  // before the reload, so they appear even if the reload fails. If the run itself fails, both the
  // message and the reload are skipped.
  const confirmAndRunWorkflowsOnInbox = () => {
    const question =
      'Check this account’s Quorvin intake inbox now? Matching active workflows may send replies and create requests.'
    if (!confirmAction(question)) return
    void action.run('inbox', async () => {
      const { checked, matched, executed } = await runWorkflowsOnInbox()
      toast(`Checked: ${checked} | Matched: ${matched} | Executed: ${executed}`)
      await load.reload()
    })
  }

  // The run button stays disabled while there is no overview or while it is being refreshed.
  // Errors of a run appear above the sections, separately from the load state.
  return (
    <PanelFrame
      {...frame}
      toolGroup="automation"
      icon="bolt"
      title={isPhone ? 'Workflows' : 'Automated Workflows'}
      note="Configure and monitor automated business processes"
      closeLabel="Close"
      actions={
        <Button
          size="small"
          icon="refresh"
          busy={action.busy}
          disabled={!load.data || load.refreshing}
          onClick={confirmAndRunWorkflowsOnInbox}
        >
          {isPhone ? 'Run' : 'Run Now'}
        </Button>
      }
    >
      <ActionError>{action.error}</ActionError>
      <RecordOrStatus loadState={load} shape="rows">
        {(overview) => (
          <WorkflowSections
            overview={overview}
            load={load}
            host={host}
            focus={focus}
            toast={toast}
            onEditSubscribers={setEditedSlug}
          />
        )}
      </RecordOrStatus>
      {editedSlug && (
        <WorkflowSubscribersDialog
          slug={editedSlug}
          onClose={() => setEditedSlug(null)}
          onSubscribersChanged={() => {
            toast('Subscribers updated')
            void load.reload()
          }}
        />
      )}
    </PanelFrame>
  )
}
