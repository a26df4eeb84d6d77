/*
 * Lets the user edit and save the permissions, folders and reply style of one inbox.
 * `useMailboxPermissionsForm` holds the edits, which the permission rows, the text fields and the
 * save button share through `form`. The folder list is loaded separately: it fills the folder
 * selectors, and its defaults go to the form as suggestions. On each render, the settings and the
 * edits are checked for missing consents and folders, and saving stays disabled until there are
 * none.
 */
import { useLoad } from '../../../../kit/data/index.ts'
import {
  ActionError,
  Button,
  CheckboxField,
  HintText,
  Notice,
  TextAreaField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { getSupportedMailboxActions, type MailboxActionKey } from '../actions.tsx'
import { loadInboxFolders, type InboxSettings } from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import { ReplyStyle } from '../style/ReplyStyle.tsx'
import { MailboxPermissionRow } from './MailboxPermissionRow.tsx'
import { findMissingPermissionChoices } from './permissions.ts'
import { useMailboxPermissionsForm } from './useMailboxPermissionsForm.ts'

interface PermissionsFormProps {
  /**
   * The stored settings. Unsaved edits are only in the form, so both are needed to find out what
   * has changed or is missing.
   */
  settings: InboxSettings
  /** Called with the settings that the service has stored. */
  onSaved: (settings: InboxSettings) => unknown
}

/**
 * Sets the order of the sections and of the rows in them. An action that's in neither group gets
 * no row, even if the inbox supports it.
 */
const GROUPS: readonly { title: string; actions: readonly MailboxActionKey[] }[] = [
  {
    title: 'Organize my inbox',
    actions: ['move', 'archive', 'junk', 'trash', 'mark_read', 'mark_unread'],
  },
  {
    title: 'Prepare replies & save work',
    actions: ['draft', 'save_attachment', 'task', 'service_request'],
  },
]

/**
 * Form that defines what the assistant can do in a mailbox. Each action is set to "Off", "Ask me
 * first" or "Automatic".
 */
export function MailboxPermissionsForm({ settings, onSaved }: PermissionsFormProps) {
  // `version` is passed on to `ReplyStyle`, and also decides which text the save bar shows when
  // there are no unsaved changes.
  const { connection_uuid: uuid, version } = settings
  // The key contains the inbox, so that another inbox loads its own folders. If loading fails, the
  // rest of the form is still displayed, with a notice that offers to reload the folders.
  const folders = useLoad(['inbox folders', uuid], (signal) => loadInboxFolders(uuid, signal))
  // `suggestedFolders` is undefined until the folders have loaded. `handleSaved` is also called by
  // `ReplyStyle`, because applying a style returns changed settings without going through this
  // form's save button.
  const { form, isUnsaved, wasChangedElsewhere, discardEdits, handleSaved } =
    useMailboxPermissionsForm({ settings, suggestedFolders: folders.data?.defaults, onSaved })
  // Has two lists of names, which the notices above the save button join into a sentence. One
  // missing consent and no missing folder make 1 + 0 > 0, which is enough to disable the button.
  const missing = findMissingPermissionChoices(settings, form.values)
  const supportedActions = getSupportedMailboxActions(settings.allowed_actions)

  // In the save bar, unsaved changes take precedence over `version`. Without any, a version of 0
  // asks the user to choose permissions, and a version such as 3 says that they are saved. The
  // option to restart monitoring is only offered if `last_error` isn't empty, and is unchecked
  // until the user selects it.
  return (
    <div className="qv-mailbox-stack">
      {wasChangedElsewhere && (
        <Notice tone="warning">
          Settings changed elsewhere.{' '}
          <button type="button" className="qv-mailbox-text-link" onClick={discardEdits}>
            Reload saved settings and discard my edits
          </button>
        </Notice>
      )}
      {folders.error && (
        <Notice
          tone="error"
          retryLabel="Reload mailbox folders"
          retrying={folders.refreshing}
          onRetry={() => void folders.reload()}
        >
          {folders.error}
        </Notice>
      )}
      {GROUPS.map(({ title, actions }) => {
        // Filters the group's own list rather than `supportedActions`, which keeps the rows in the
        // order defined in `GROUPS`.
        const displayedActions = actions.filter((action) => supportedActions.includes(action))
        // If the inbox supports none of the group's actions, this is `false`, for which React
        // renders nothing. Otherwise, a title without rows would remain.
        return (
          displayedActions.length > 0 && (
            <section key={title}>
              <h5 className="qv-mailbox-group">{title}</h5>
              {displayedActions.map((action) => (
                <MailboxPermissionRow
                  key={action}
                  action={action}
                  settings={settings}
                  form={form}
                  folders={folders.data?.folders ?? []}
                  areFoldersLoading={folders.loading}
                />
              ))}
            </section>
          )
        )
      })}
      <MailboxSection
        compact
        icon="edit"
        title="Reply style & follow-up setup"
        hint="Your writing style and Sent folder."
      >
        <TextAreaField
          label="How should your replies sound?"
          help="Used when Quorvin prepares a reply draft."
          placeholder="Warm and brief. Use plain language and sign off with my first name."
          maxLength={2000}
          {...form.field('writing_style')}
        />
        <MailFolderSelect
          label="Sent folder"
          help="Lets Quorvin recognize your replies and update follow-ups. Selecting this folder alone does not learn your writing style."
          emptyLabel="Choose your Sent folder"
          folders={folders.data?.folders ?? []}
          loading={folders.loading}
          disabled={folders.loading}
          value={form.values['folder sent']}
          onChange={(sent) => form.change({ 'folder sent': sent })}
        />
        <ReplyStyle
          inboxUuid={uuid}
          settingsVersion={version}
          hasUnsavedSettings={isUnsaved}
          onApplied={(savedSettings) => handleSaved(savedSettings, 'Reply style saved.')}
        />
        <Toolbar>
          <Button
            size="small"
            icon="refresh"
            busy={folders.refreshing}
            onClick={() => void folders.reload()}
          >
            {folders.refreshing ? 'Loading…' : 'Refresh folder list'}
          </Button>
        </Toolbar>
      </MailboxSection>
      {settings.last_error && (
        <MailboxSection compact icon="info" title="Monitoring help">
          <HintText>
            If your provider rebuilt the inbox, restart from new messages. Older emails will not be
            processed again.
          </HintText>
          <CheckboxField
            label="Restart monitoring when I save"
            value={form.values.restart_monitoring ?? false}
            onChange={(restart_monitoring) => form.change({ restart_monitoring })}
          />
        </MailboxSection>
      )}
      {missing.consents.length > 0 && (
        <Notice>Review and acknowledge the warnings for: {missing.consents.join(', ')}.</Notice>
      )}
      {missing.folders.length > 0 && (
        <Notice>Choose a folder above for: {missing.folders.join(', ')}.</Notice>
      )}
      <ActionError>{form.error}</ActionError>
      <div className="qv-mailbox-savebar">
        <span role="status" data-unsaved={isUnsaved || undefined}>
          {isUnsaved
            ? 'Unsaved mailbox changes'
            : version
              ? 'Mailbox permissions saved'
              : 'Choose your permissions, then save.'}
        </span>
        <Button
          type="submit"
          tone="primary"
          icon="check"
          busy={form.saving}
          disabled={missing.consents.length + missing.folders.length > 0}
          onClick={() => void form.submit()}
        >
          {form.saving ? 'Saving…' : 'Save mailbox permissions'}
        </Button>
      </div>
      <HintText>
        Reply drafts are saved, never sent. Ordinary automatic rules pause after five moves in ten
        minutes. Older-email cleanup uses its own explicitly approved, bounded batch.
      </HintText>
    </div>
  )
}
