import { useState } from 'react'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../../kit/context/index.ts'
import {
  reloadAndFindItem,
  useRunWithAlertAfterLeaving,
  useStore,
} from '../../../../kit/data/index.ts'
import { Button, List, ListOrStatus, ActionError, Toolbar } from '../../../../kit/ui/index.ts'
import { idAsIs, optional, object, type Reader } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import { SectionPager } from '../workspace/SectionPager.tsx'
import type { SpamLabel } from '../workspace/sectionForms.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { useSiteSectionRows } from '../workspace/siteRows.ts'
import { FormMessageCard } from './FormMessageCard.tsx'
import {
  getLeadCaptureMessage,
  readMessages,
  readScreeningResult,
  getReviewRequestMessage,
  type SiteMessage,
} from './messages.ts'
import { MessageScreeningSettings } from './MessageScreeningSettings.tsx'
import './forms.css'

const readLabeledMessage = object({
  record: optional(object({ id: idAsIs, moderation: readScreeningResult })),
})

interface MessageLabel {
  id: string | number
  /** The site rejects the label if the message has a newer revision. */
  revision: string | number | null | undefined
  status: string
  reason: string
}

/** Messages that visitors have sent through the site's forms, with settings for screening them. */
export function FormSubmissionsSection(props: SectionProps) {
  const { connection, action, toast, forms } = props
  const lastSpamLabel = useStore(forms.lastSpamLabel, ({ label }) => label)
  const [openId, setOpenId] = useState<string | number | null>(null)
  const list = useSiteSectionRows(props, 'forms', readMessages)
  const lastResponse = list.data?.lastResponse
  const unsavedFeedback = useUnsavedInputTracker()
  const runWithAlert = useRunWithAlertAfterLeaving()

  const sendLabel = <Data,>(label: MessageLabel, read: Reader<Data>) =>
    connection.update('forms-moderate', label, read, { changedItem: label.id })

  const labelMessage = async (message: SiteMessage, status: string, reason: string) => {
    const { record: labeledMessage } = await sendLabel(
      { id: message.id, revision: message.moderation?.revision, status, reason },
      readLabeledMessage,
    )
    if (status === 'spam' && labeledMessage) {
      const { id, moderation } = labeledMessage
      forms.lastSpamLabel.setState({ label: { messageId: id, revision: moderation.revision } })
    }
    toast('Review saved on the site and reflected in QV.')
    await list.reload()
  }
  const undoSpamLabel = ({ messageId, revision }: SpamLabel) =>
    action.run('undo', async () => {
      const reason = 'Corrected mistaken spam label'
      await runWithAlert('Undo last spam mark', () =>
        sendLabel({ id: messageId, revision, status: 'legitimate', reason }, ignoreResponseData),
      )
      forms.lastSpamLabel.setState({ label: null })
      toast('Message restored to inbox.')
      await list.reload()
    })
  const requestQuorvinReview = async ({ id }: SiteMessage) => {
    toast(await connection.create('forms-review', { id }, getReviewRequestMessage))
    await list.reload()
  }
  const addToLeadTracker = async ({ id }: SiteMessage) => {
    toast(await connection.create('forms-lead', { id }, getLeadCaptureMessage))
    await list.reload()
  }

  return (
    <>
      {lastSpamLabel && (
        <Toolbar>
          <Button
            size="small"
            busy={action.isBusy('undo')}
            disabled={action.busy}
            onClick={() => void undoSpamLabel(lastSpamLabel)}
          >
            Undo last spam mark
          </Button>
        </Toolbar>
      )}
      <ActionError>{action.getError('undo')}</ActionError>
      {lastResponse && (
        <MessageScreeningSettings
          {...props}
          response={lastResponse}
          loadLatestSettings={() =>
            reloadAndFindItem(list, (data) => data.lastResponse.settings ?? undefined)
          }
          onSaved={async () => {
            toast('Form settings saved.')
            await list.reload()
          }}
        />
      )}
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={{ icon: 'mail', title: 'No form submissions to show.' }}
      >
        <UnsavedInputContext value={unsavedFeedback}>
          <List aria-label="Form submissions" aria-busy={list.isPreviousData || list.loadingMore}>
            {list.items.map((message) => (
              <FormMessageCard
                key={message.id}
                message={message}
                isOpen={message.id === openId}
                onOpen={() => setOpenId(message.id === openId ? null : message.id)}
                canLabel={lastResponse?.upgrade_required !== true}
                action={action}
                onLabel={(status, reason) => labelMessage(message, status, reason)}
                onRequestQuorvinReview={() => requestQuorvinReview(message)}
                onLead={() => addToLeadTracker(message)}
              />
            ))}
          </List>
        </UnsavedInputContext>
        <SectionPager
          label="Form submissions"
          list={{
            ...list,
            goTo: (page) =>
              unsavedFeedback.confirmLeave(() => list.goTo(page), 'Discard unsaved changes?'),
          }}
        />
      </ListOrStatus>
    </>
  )
}
