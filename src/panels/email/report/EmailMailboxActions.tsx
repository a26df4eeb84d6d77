import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  HintText,
  RecordOrStatus,
  Section,
  SelectField,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import {
  ACTION_KEYS,
  getSupportedMailboxActions,
  getMailboxActionDetails,
  type MailboxActionKey,
} from '../mailbox/actions.tsx'
import { loadMessageDetailsAndTargets, getPendingEmailAction } from './messageActions.ts'
import type { EmailReference } from './emailChanges.ts'
import { FollowupReminderForm } from './FollowupReminderForm.tsx'
import { MailboxActionForm, type ActionFormProps } from './MailboxActionForm.tsx'

/**
 * Section with the actions that the assistant can run for a single email. The actions load when the
 * section is expanded.
 */
export function EmailMailboxActions({ emailReference }: { emailReference: EmailReference }) {
  // If an action that was requested earlier isn't finished yet, the section is expanded from the
  // start.
  const [hasPendingAction] = useState(() =>
    ACTION_KEYS.some((action) => getPendingEmailAction(emailReference, action)),
  )
  const [shouldLoad, setShouldLoad] = useState(hasPendingAction)
  const details = useLoad(
    ['mailbox actions', emailReference.reviewUuid, emailReference.emailId],
    (signal) => loadMessageDetailsAndTargets(emailReference, signal),
    { enabled: shouldLoad },
  )
  return (
    <div {...usePhoneStylingAttribute('communications')}>
      <Section
        className="qv-section-quiet"
        icon="mail"
        title="Mailbox actions & follow-up"
        hidesTitleFromAssistant
        initiallyOpen={hasPendingAction}
        onOpen={() => setShouldLoad(true)}
      >
        <RecordOrStatus loadState={details}>
          {(loadedDetails) => (
            <>
              <MailboxActionChooser
                emailReference={emailReference}
                details={loadedDetails}
                refreshing={details.refreshing}
                onRefresh={() => void details.reload()}
              />
              <FollowupReminderForm emailReference={emailReference} />
            </>
          )}
        </RecordOrStatus>
      </Section>
    </div>
  )
}

/** These actions come first for an email. The others follow in the order of the permissions. */
const FIRST_ACTIONS: readonly MailboxActionKey[] = ['mark_read', 'mark_unread', 'draft']
const ACTION_ORDER = [
  ...FIRST_ACTIONS,
  ...ACTION_KEYS.filter((action) => !FIRST_ACTIONS.includes(action)),
]

function MailboxActionChooser(props: Omit<ActionFormProps, 'actionKey'>) {
  const supportedActions = getSupportedMailboxActions(props.details.settings.allowed_actions)
  const actions = ACTION_ORDER.filter((action) => supportedActions.includes(action))
  const [earlierActions, setEarlierActions] = useState<readonly MailboxActionKey[]>([])
  const [preferredAction, setPreferredAction] = useState<MailboxActionKey>(
    () => actions.find((action) => getPendingEmailAction(props.emailReference, action)) ?? 'draft',
  )
  // The inbox may not support the preferred action.
  const selectedAction = actions.includes(preferredAction) ? preferredAction : actions[0]
  if (!selectedAction) return <HintText>No actions are available for this inbox.</HintText>
  // The forms of earlier selected actions stay mounted, so that each keeps its own input and result.
  const mountedActions = [...new Set([...earlierActions, selectedAction])]
  return (
    <>
      <SelectField
        label="What would you like to do?"
        assistantFieldName="mailboxAction"
        value={selectedAction}
        onChange={(action) => {
          setEarlierActions([...earlierActions, selectedAction])
          setPreferredAction(action)
        }}
        options={actions.map((action) => ({
          value: action,
          label: getMailboxActionDetails(action).singleEmailLabel,
        }))}
      />
      {mountedActions.map((action) => (
        <div key={action} hidden={action !== selectedAction} className="qv-mailbox-stack">
          <MailboxActionForm {...props} actionKey={action} />
        </div>
      ))}
    </>
  )
}
