import { createContext, useMemo, useState, type ReactNode } from 'react'
import { useActionRunner, useStableCallback } from '../../../kit/data/index.ts'
import { confirmAction, ErrorNotices } from '../../../kit/ui/index.ts'
import { FilePreview } from '../../../files/index.ts'
import { resourceDisplayName } from '../plans.ts'
import type { LinkedFile, PlanResource } from '../linkedRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { PlanAttachmentDialog } from './PlanAttachmentDialog.tsx'
import { EditAttachmentDialog } from './EditAttachmentDialog.tsx'
import { unlinkPlanResource, type PlanAttachTarget } from './requests.ts'

interface PreviewedFile extends LinkedFile {
  id: number
}

export interface AttachmentActions {
  attach: (target: PlanAttachTarget) => void
  preview: (file: PreviewedFile) => void
  edit: (resource: PlanResource) => void
  unlink: (resource: PlanResource) => void
  openConversation: (threadId: number) => void
}

/** Actions for the files and web pages that are attached to a plan or its entries. */
export const AttachmentsContext = createContext<AttachmentActions | null>(null)

interface AttachmentsProps {
  openedPlan: OpenedPlan
  threadId: number | null
  onConversation: (threadId: number) => void
  toast: (text: string) => void
  children: ReactNode
}

/**
 * Provides the actions for attachments of a plan to all components inside it, and renders the
 * dialogs of these actions.
 */
export function PlanAttachmentsProvider(props: AttachmentsProps) {
  const { openedPlan, threadId, onConversation, toast, children } = props
  const { plan, resources } = openedPlan
  const [attachTarget, setAttachTarget] = useState<PlanAttachTarget | null>(null)
  const [editedResource, setEditedResource] = useState<PlanResource | null>(null)
  const [previewedFile, setPreviewedFile] = useState<PreviewedFile | null>(null)
  const action = useActionRunner()
  const unlink = useStableCallback((resource: PlanResource) => {
    const name = resourceDisplayName(resource)
    if (!confirmAction(`Unlink “${name}” from this plan? The file itself will not be deleted.`))
      return
    void action.run(`unlink ${resource.id}`, name, async () => {
      await unlinkPlanResource(plan.id, resource, threadId)
      toast('Unlinked the resource. The underlying file was not deleted.')
      await resources.reload()
    })
  })
  const openConversation = useStableCallback(onConversation)
  const actions = useMemo(
    () => ({
      attach: setAttachTarget,
      preview: setPreviewedFile,
      edit: setEditedResource,
      unlink,
      openConversation,
    }),
    [unlink, openConversation],
  )
  return (
    <AttachmentsContext value={actions}>
      <ErrorNotices actionRunner={action} />
      {children}
      {attachTarget && (
        <PlanAttachmentDialog
          openedPlan={openedPlan}
          target={attachTarget}
          threadId={threadId}
          onClose={() => setAttachTarget(null)}
          toast={toast}
        />
      )}
      {editedResource && (
        <EditAttachmentDialog
          openedPlan={openedPlan}
          resource={editedResource}
          threadId={threadId}
          onClose={() => setEditedResource(null)}
          toast={toast}
        />
      )}
      {previewedFile && <FilePreview file={previewedFile} onClose={() => setPreviewedFile(null)} />}
    </AttachmentsContext>
  )
}
