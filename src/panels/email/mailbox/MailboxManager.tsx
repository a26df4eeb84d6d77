import { formatDateTime } from '../../../lib/time.ts'
import { useEffect, useEffectEvent, useState, type ComponentProps } from 'react'
import { useActionRunner, useLoad, usePoll, useProviderSignIn } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  HintText,
  List,
  Notice,
  PanelTabs,
  RecordStates,
  ActionError,
  Row,
  Toolbar,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import { onAppEvent } from '../../../lib/events.ts'
import { list, record, text, textId, type Read } from '../../../lib/read.ts'
import { isWebAddress, path } from '../../../lib/urls.ts'
import { useRequestQueue } from '../useRequestQueue.ts'
import '../email.css'
import { ACTION_ICONS } from './actions.tsx'
import { FolderCleanup } from './cleanup/FolderCleanup.tsx'
import { Help } from './Help.tsx'
import {
  loadInboxControls,
  loadOlderMailboxActivity,
  requestMailbox,
  getMailboxActionStatusLabel,
  type InboxControls,
  type MailboxAction,
  type ReplyFollowup,
} from './mailbox.ts'
import { MailboxActionCard } from './MailboxActionCard.tsx'
import { MailboxSection } from './MailboxSection.tsx'
import { PermissionGuide, MailboxPermissionsForm } from './permissions/MailboxPermissionsForm.tsx'
import { EmailRules } from './rules/EmailRules.tsx'

const readInbox = record({ uuid: textId, label: text })

const MISSING_INBOX_MESSAGE = 'This inbox is no longer available. Refresh your connected accounts.'

/**
 * Settings of one mailbox: what the assistant can do there, what it has done, and what the user
 * still has to approve.
 */
export default function MailboxManager({ connectionUuid }: { connectionUuid: string }) {
  const inbox = useLoad(['managed inbox', connectionUuid], async (signal) => {
    const { inboxes } = await requestMailbox('', {
      signal,
      read: record({ inboxes: list(readInbox) }),
    })
    const found = inboxes.find(({ uuid }) => uuid === connectionUuid)
    if (!found) throw new Error(MISSING_INBOX_MESSAGE)
    return found
  })
  return (
    <div className="qv-mailbox-panel" {...usePhoneStylingAttribute('communications')}>
      <RecordStates load={inbox} shape="rows">
        {(settings) => <InboxAssistantControls key={settings.uuid} inbox={settings} />}
      </RecordStates>
    </div>
  )
}

function InboxAssistantControls({ inbox }: { inbox: Read<typeof readInbox> }) {
  const { uuid, label } = inbox
  const controls = useLoad<InboxControls>(['inbox controls', uuid], async (signal, previous) => {
    const fresh = await loadInboxControls(uuid, signal)
    // Newer actions can move older ones off the first page. Keep those that are already displayed.
    return previous
      ? {
          ...fresh,
          actions: appendOlderActions(fresh.actions, previous.actions),
          next_before: previous.next_before,
        }
      : fresh
  })
  const reloadControls = useEffectEvent(() => {
    if (!document.hidden) void controls.reload()
  })
  useEffect(() => onAppEvent('quorvin:email-preferences-updated', () => reloadControls()), [])
  usePoll(() => controls.reload(), { everyMs: 15_000 })

  /**
   * Shows the new state of an assistant's action immediately, in each list that contains the
   * action.
   */
  const replaceAction = (updatedAction: MailboxAction) => {
    const replaceUpdatedAction = (actions: readonly MailboxAction[]) =>
      actions.map((action) => (action.id === updatedAction.id ? updatedAction : action))
    controls.change((current) => ({
      ...current,
      pending: replaceUpdatedAction(current.pending),
      actions: replaceUpdatedAction(current.actions),
    }))
  }
  const showOlderActivity = async () => {
    const { next_before: before } = await controls.current()
    const older = await loadOlderMailboxActivity(uuid, before)
    controls.change((current) => ({
      ...current,
      actions: appendOlderActions(current.actions, older.actions),
      next_before: older.next_before,
    }))
  }
  const cardProps = { onChange: replaceAction }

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
      <RecordStates load={controls} shape="rows">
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
                  controls.change((current) => ({
                    ...current,
                    settings: { ...saved, connection_uuid: uuid },
                  }))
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
              <PendingMailboxActions pending={pending} actions={actions} {...cardProps} />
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
                onOlder={showOlderActivity}
                {...cardProps}
              />
            </MailboxSection>
          </>
        )}
      </RecordStates>
    </>
  )
}

interface ActionsProps extends Pick<ComponentProps<typeof MailboxActionCard>, 'onChange'> {
  actions: readonly MailboxAction[]
}

/**
 * Lists the assistant's actions in a mailbox that the user has to approve or dismiss. After that,
 * they stay in the list to show their result.
 */
function PendingMailboxActions({
  pending,
  actions,
  onChange,
}: ActionsProps & Pick<InboxControls, 'pending'>) {
  const [decidedIds, setDecidedIds] = useState<ReadonlySet<MailboxAction['id']>>(new Set())
  const pendingIds = new Set(pending.map(({ id }) => id))
  const decidedActions = actions.filter(({ id }) => decidedIds.has(id) && !pendingIds.has(id))
  const visibleActions = [...pending, ...decidedActions]
  if (visibleActions.length === 0)
    return (
      <EmptyState
        icon={ACTION_ICONS.draft}
        title="You're all caught up"
        text="Open an email in Inbox Triage and choose Mailbox actions, or ask Quorvin: “Draft a reply to this email.” Your draft will appear here."
      />
    )
  return visibleActions.map((action) => (
    <MailboxActionCard
      key={action.id}
      action={action}
      onChange={(next) => {
        setDecidedIds((current) => new Set(current).add(next.id))
        return onChange(next)
      }}
    />
  ))
}

interface ActivityProps extends ActionsProps {
  hasOlder: boolean
  onOlder: () => Promise<void>
}

function EmailActivity({ actions, hasOlder, onOlder, ...card }: ActivityProps) {
  const older = useActionRunner()
  if (actions.length === 0)
    return (
      <EmptyState
        icon="clipboard"
        title="Your email activity, in one place"
        text="Moves, saved drafts and other actions appear here. Open an entry to see the result or what needs your attention."
      />
    )
  return (
    <>
      {actions.map((action) => (
        <MailboxSection
          key={action.id}
          compact
          icon={action.action === 'draft' ? ACTION_ICONS.draft : 'clipboard'}
          title={action.summary || action.subject || 'Email action'}
          hint={[getMailboxActionStatusLabel(action.status), formatDateTime(action.updated_at)]
            .filter(Boolean)
            .join(' · ')}
        >
          <MailboxActionCard action={action} {...card} />
        </MailboxSection>
      ))}
      <ErrorNotices action={older} />
      {hasOlder && (
        <Toolbar>
          <Button busy={older.busy} onClick={() => void older.run('older', onOlder)}>
            Older activity
          </Button>
        </Toolbar>
      )}
    </>
  )
}

const appendOlderActions = (newer: readonly MailboxAction[], older: readonly MailboxAction[]) => {
  const newerIds = new Set(newer.map(({ id }) => id))
  return [...newer, ...older.filter(({ id }) => !newerIds.has(id))]
}

interface MicrosoftAccessProps {
  inboxUuid: string
  onReturn: () => unknown
}

/**
 * Asks the user to allow the app to change emails in Outlook. Connecting the inbox only gave the
 * app read access.
 */
function MicrosoftAccessRequest({ inboxUuid, onReturn }: MicrosoftAccessProps) {
  const [isSigningIn, setSigningIn] = useState(false)
  const { run, busy, error } = useActionRunner()
  const signIn = useProviderSignIn(() => {
    setSigningIn(false)
    return onReturn()
  })
  const requestMailboxAccess = () =>
    void run('connect', async () => {
      const { url } = await requestMailbox(path`/inbox/${inboxUuid}/connect`, {
        method: 'POST',
        read: record({ url: text }),
      })
      if (!isWebAddress(url)) throw new Error('That link cannot be opened securely.')
      await signIn(url)
      setSigningIn(true)
    })
  const isOpening = busy || isSigningIn
  return (
    <div className="qv-mailbox-consent">
      <strong className="qv-mailbox-consent-title">Enable Microsoft mailbox actions</strong>
      <p>
        This inbox currently has read-only access. Authorize mailbox changes with Microsoft, then
        choose what Quorvin may do below. Your calendar and OneDrive connection stay available.
      </p>
      <p>
        Microsoft’s permission covers reading and changing mail. Quorvin applies your separate Off /
        Ask me first / Automatic choices. Work or school administrators may need to approve access.
      </p>
      <Toolbar>
        <Button tone="primary" icon="shield" busy={isOpening} onClick={requestMailboxAccess}>
          {isOpening ? 'Opening Microsoft…' : 'Continue to Microsoft'}
        </Button>
      </Toolbar>
      <ActionError>{error}</ActionError>
    </div>
  )
}

const DIRECTIONS = [
  { value: 'needs_my_reply', label: 'Needs my reply' },
  { value: 'waiting', label: 'Waiting for a reply' },
]

interface FollowupsProps {
  followups: readonly ReplyFollowup[]
  onDone: () => Promise<unknown>
}

function ReplyFollowups({ followups, onDone }: FollowupsProps) {
  const action = useActionRunner()
  const runInSequence = useRequestQueue()
  const markFollowupDone = ({ id, subject }: ReplyFollowup) =>
    void action.run(`finish ${id}`, subject, async () => {
      await runInSequence(() =>
        requestMailbox(path`/followups/${id}`, { method: 'PATCH', json: { status: 'done' } }),
      )
      await onDone()
    })
  const [direction, setDirection] = useState('needs_my_reply')
  const visibleFollowups = followups.filter((followup) => followup.direction === direction)
  const countFollowupsWithDirection = (value: string) =>
    followups.filter((followup) => followup.direction === value).length
  return (
    <>
      <PanelTabs
        label="Follow-up type"
        value={direction}
        onChange={setDirection}
        options={DIRECTIONS.map((option) => ({
          ...option,
          count: countFollowupsWithDirection(option.value),
        }))}
      />
      <ErrorNotices action={action} />
      {visibleFollowups.length === 0 ? (
        <EmptyState
          icon="clock"
          title={direction === 'waiting' ? 'No replies to chase' : 'No replies on your list'}
          text="In Inbox Triage, open an email, choose Follow up and set a reminder. Quorvin keeps track here."
        />
      ) : (
        <List>
          {visibleFollowups.map((followup) => (
            <Row
              key={followup.id}
              startContent="clock"
              title={followup.subject}
              note={[
                followup.correspondent,
                followup.due_at && `Reminder: ${formatDateTime(followup.due_at)}`,
              ]
                .filter(Boolean)
                .join(' · ')}
              actions={
                <Button
                  size="small"
                  icon="check"
                  busy={action.isBusy(`finish ${followup.id}`)}
                  removesRow
                  onClick={() => markFollowupDone(followup)}
                >
                  Mark done
                </Button>
              }
            />
          ))}
        </List>
      )}
    </>
  )
}
