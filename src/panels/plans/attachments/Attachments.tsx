import { createContext, useMemo, useState, type ReactNode } from 'react'
import { useAction, useSteady } from '../../../kit/data/index.ts'
import { confirmAction, Failures } from '../../../kit/ui/index.ts'
import { FilePreview } from '../../../files/index.ts'
import { resourceDisplayName } from '../plans.ts'
import type { LinkedFile, PlanResource } from '../records.ts'
import type { OpenPlan } from '../usePlan.ts'
import { AttachmentDialog } from './AttachmentDialog.tsx'
import { unlinkResource, type PlanAttachTarget } from './requests.ts'

export interface AttachmentActions {
  attach: (target: PlanAttachTarget) => void
  preview: (file: LinkedFile) => void
  edit: (resource: PlanResource) => void
  unlink: (resource: PlanResource) => void
  openConversation: (threadId: number) => void
}

/** What can be done with the links of a plan, wherever they stand in it. */
export const AttachmentsContext = createContext<AttachmentActions | null>(null)

interface AttachmentsProps {
  open: OpenPlan
  threadId: number | null
  onConversation: (threadId: number) => void
  tell: (text: string) => void
  children: ReactNode
}

/** Holds the dialogs that attach, name and show what belongs to a plan. */
export function Attachments(props: AttachmentsProps) {
  const { open, threadId, onConversation, tell, children } = props
  const { plan, resources } = open
  const [subject, setSubject] = useState<PlanAttachTarget | PlanResource | null>(null)
  const [previewed, setPreviewed] = useState<LinkedFile | null>(null)
  const action = useAction()
  const unlink = useSteady((resource: PlanResource) => {
    const name = resourceDisplayName(resource)
    if (!confirmAction(`Unlink “${name}” from this plan? The file itself will not be deleted.`))
      return
    void action.run(`unlink ${resource.id}`, async () => {
      await unlinkResource(plan.id, resource, threadId)
      await resources.reload()
      tell('Unlinked the resource. The underlying file was not deleted.')
    })
  })
  const openConversation = useSteady(onConversation)
  const actions = useMemo(
    () => ({
      attach: setSubject,
      preview: setPreviewed,
      edit: setSubject,
      unlink,
      openConversation,
    }),
    [unlink, openConversation],
  )
  return (
    <AttachmentsContext value={actions}>
      <Failures action={action} />
      {children}
      {subject && (
        <AttachmentDialog
          open={open}
          subject={subject}
          threadId={threadId}
          onClose={() => setSubject(null)}
          tell={tell}
        />
      )}
      {previewed && <FilePreview file={previewed} onClose={() => setPreviewed(null)} />}
    </AttachmentsContext>
  )
}
