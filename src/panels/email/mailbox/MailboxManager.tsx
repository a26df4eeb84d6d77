/*
 * Loads one connected inbox and shows the panel where the user controls what the assistant does in
 * it. The outer component finds the inbox by its UUID in the list of all inboxes, and only then
 * mounts the inner one, which loads the controls for that inbox. That single load feeds the
 * sections below: permissions, cleanup, pending actions, rules, follow-ups and activity. Changes
 * come back in two ways: a changed action is swapped in through one shared callback, while saved
 * permissions, rules and finished follow-ups reload the controls.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { useLoad } from '../../../kit/data/index.ts'
import {
  HintText,
  Notice,
  RecordOrStatus,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import { list, object, text, textId, type Read } from '../../../lib/read.ts'
import '../email.css'
import { ACTION_ICONS } from './actions.tsx'
import { FolderCleanup } from './cleanup/FolderCleanup.tsx'
import { Help } from './Help.tsx'
import { requestMailbox } from './mailbox.ts'
import { MailboxSection } from './MailboxSection.tsx'
import { MailboxPermissionsForm } from './permissions/MailboxPermissionsForm.tsx'
import { PermissionGuide } from './permissions/PermissionGuide.tsx'
import { EmailRules } from './rules/EmailRules.tsx'
import { useInboxControls } from './useInboxControls.ts'
import { PendingMailboxActions } from './PendingMailboxActions.tsx'
import { EmailActivity } from './EmailActivity.tsx'
import { MicrosoftAccessRequest } from './MicrosoftAccessRequest.tsx'
import { ReplyFollowups } from './ReplyFollowups.tsx'

/**
 * The fields of an inbox that this panel needs. The props of InboxAssistantControls take their
 * type from this reader, so a field added here becomes available there too.
 */
const readInbox = object({ uuid: textId, label: text })

/**
 * Shown when the list loads correctly but doesn't contain the inbox, which is a different case
 * from a failed request.
 */
const MISSING_INBOX_MESSAGE = 'This inbox is no longer available. Refresh your connected accounts.'

/**
 * Settings of one mailbox: what the assistant can do there, what it has done, and what the user
 * still has to approve.
 */
export default function MailboxManager({ connectionUuid }: { connectionUuid: string }) {
  // The UUID is part of the key, so that each connection has its own entry and one inbox is never
  // shown under the key of another.
  const inbox = useLoad(['managed inbox', connectionUuid], async (signal) => {
    // The request returns the inboxes as a list, not the one that is wanted, so the choice happens
    // here. The signal is passed on so that the request can be cancelled.
    const { inboxes } = await requestMailbox('', {
      signal,
      read: object({ inboxes: list(readInbox) }),
    })
    // The comparison is exact. With inboxes "a" and "b" and the connection "b", this finds the
    // second one; with the connection "c", it finds nothing and the next line throws.
    const found = inboxes.find(({ uuid }) => uuid === connectionUuid)
    // Throwing turns a missing inbox into a failed load. It also means that a loaded value is
    // always an inbox, so the render function below can read its UUID without a check.
    if (!found) throw new Error(MISSING_INBOX_MESSAGE)
    return found
  })
  // The key on the inner component remounts it when the inbox changes. Without it, state inside
  // the sections, such as the chosen follow-up tab or the list of changed actions, would carry
  // over to another inbox.
  return (
    <div className="qv-mailbox-panel" {...usePhoneStylingAttribute('communications')}>
      <RecordOrStatus loadState={inbox} shape="rows">
        {(loadedInbox) => <InboxAssistantControls key={loadedInbox.uuid} inbox={loadedInbox} />}
      </RecordOrStatus>
    </div>
  )
}

/**
 * Mounted only once the inbox has loaded, so the hook for the controls always starts with the UUID
 * of an inbox that was found.
 */
function InboxAssistantControls({ inbox }: { inbox: Read<typeof readInbox> }) {
  const { uuid, label } = inbox
  // The pending list and the activity list both get replaceAction, so an action that changes in
  // one section is handled the same way as in the other. The other sections call the reload
  // function of the controls instead.
  const { controls, replaceAction, showOlderActivity } = useInboxControls(uuid)

  // The counts in the section headings come from the loaded controls, so they don't depend on a
  // section being open. The request for Microsoft access appears only for an Outlook inbox without
  // mailbox access, and goes away once a reload reports that access. An empty next_before means
  // that there is no older activity to load.
  return (
    <>
      <div className="qv-mailbox-about">
        <h4 className="qv-mailbox-heading">
          Controls for this inbox <b>{label}</b>
        </h4>
        <Help>
          Permissions, drafts and follow-ups apply to this inbox. Each rule can apply here or to all
          your inboxes.
        </Help>
      </div>
      <RecordOrStatus loadState={controls} shape="rows">
        {({ settings, pending, rules, followups, actions, next_before }) => (
          <>
            {settings.provider === 'outlook' && !settings.can_manage_mailbox && (
              <MicrosoftAccessRequest inboxUuid={uuid} onReturn={controls.reload} />
            )}
            {settings.last_error && <Notice tone="error">{settings.last_error}</Notice>}
            <MailboxSection
              icon="shield"
              title="What Quorvin can do"
              hint="Set permissions for this inbox."
              help={<PermissionGuide />}
            >
              <MailboxPermissionsForm
                settings={settings}
                onSaved={(saved) => {
                  // The form needs the version of the saved settings for its next save, even if
                  // reloading fails.
                  controls.setData((current) => ({
                    ...current,
                    settings: { ...saved, connection_uuid: uuid },
                  }))
                  // Returned so that the form can wait for the reload. The saved settings are
                  // already in place by then, with the UUID of this inbox written last so that it
                  // wins over any value in the response.
                  return controls.reload()
                }}
              />
            </MailboxSection>
            <MailboxSection
              icon="folder"
              title="Clean up older emails"
              hint="Scan, review and organize a large folder in approved batches."
              help="Scan your folder, review the groups, then approve the messages to move."
            >
              <FolderCleanup
                inboxUuid={uuid}
                permissions={settings.permissions}
                configuredFolders={settings.folders}
              />
            </MailboxSection>
            <MailboxSection
              icon={ACTION_ICONS.draft}
              title="Review & drafts"
              hint="Review changes and reply drafts before they run."
              count={pending.length}
            >
              <PendingMailboxActions pending={pending} actions={actions} onChange={replaceAction} />
            </MailboxSection>
            <MailboxSection
              icon="settings"
              title="Email rules & content preferences"
              hint="Choose what happens when matching emails arrive."
              count={rules.length}
            >
              <EmailRules
                inboxUuid={uuid}
                rules={rules}
                allowedActions={settings.allowed_actions}
                onSaved={controls.reload}
              />
            </MailboxSection>
            <MailboxSection
              icon="clock"
              title="Reply follow-ups"
              hint="Remember your replies and the ones you're waiting for."
              count={followups.length}
            >
              <ReplyFollowups followups={followups} onDone={controls.reload} />
              <HintText>
                A matched reply clears its reminder. You can also mark it done here.
                {settings.last_checked_at &&
                  ` Last checked ${formatDateTime(settings.last_checked_at)}.`}
              </HintText>
            </MailboxSection>
            <MailboxSection
              icon="clipboard"
              title="Email activity"
              hint="See completed actions and anything needing attention."
            >
              <EmailActivity
                actions={actions}
                hasOlder={Boolean(next_before)}
                onLoadOlder={showOlderActivity}
                onChange={replaceAction}
              />
            </MailboxSection>
          </>
        )}
      </RecordOrStatus>
    </>
  )
}
