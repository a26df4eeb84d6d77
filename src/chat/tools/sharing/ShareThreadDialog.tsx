import { useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import { alertAfterTyping, Button, HeaderNote, ModalDialog } from '../../../kit/ui/index.ts'
import { useChatStore } from '../../useChatState.tsx'
import { SharePeoplePicker } from './SharePeoplePicker.tsx'
import { loadPeopleAndShares, saveChatSharing } from './requests.ts'
import { SharingFooter } from './SharingFooter.tsx'

/** Selects who else can read a conversation. */
export default function ShareThreadDialog({ dialog, onClose }: DialogProps<'share_thread'>) {
  const { threadId } = dialog
  const title = dialog.title || 'Untitled conversation'
  const { threads } = useChatStore()
  const sharing = useLoad(['thread-shares', threadId], (signal) =>
    loadPeopleAndShares(threadId, signal),
  )
  const [editedSelection, setEditedSelection] = useState<readonly number[]>()
  const selectedIds = editedSelection ?? sharing.data?.sharedWith ?? []
  const { run, busy, getError } = useActionRunner()
  const errorMessage = sharing.error ?? getError('save')

  const shareWithSelectedPeople = () =>
    run('save', title, async () => {
      const warning = await saveChatSharing(threadId, selectedIds)
      await threads.load()
      onClose()
      if (warning) alertAfterTyping(warning)
    })

  return (
    <ModalDialog
      title="Share this thread"
      note={
        <HeaderNote isShownOnPhone label="Panel details">
          {title}
        </HeaderNote>
      }
      className="qv-share-thread"
      toolGroup="planning"
      closeLabel="Close sharing dialog"
      backdropCloses={false}
      busy={busy}
      onClose={onClose}
    >
      <p>
        Selected people can read the conversation and add new messages. Quorvin still uses each
        person’s own permissions, connected tools, and private memory when they participate.
      </p>
      <SharePeoplePicker
        people={sharing.data?.people}
        isLoading={sharing.loading}
        selectedIds={selectedIds}
        isSending={busy}
        onChange={setEditedSelection}
      />
      <SharingFooter
        count={selectedIds.length}
        errorMessage={errorMessage}
        onRetry={() => void (sharing.error ? sharing.reload() : shareWithSelectedPeople())}
        busy={busy}
        onCancel={onClose}
      >
        {/* Disabled until the list of people with access has loaded, because saving replaces the
            whole list. */}
        <Button
          tone="primary"
          busy={busy}
          disabled={!sharing.data || Boolean(errorMessage)}
          onClick={shareWithSelectedPeople}
        >
          {busy ? 'Saving…' : 'Save sharing'}
        </Button>
      </SharingFooter>
    </ModalDialog>
  )
}
