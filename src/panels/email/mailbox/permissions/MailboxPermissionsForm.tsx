import { useState } from 'react'
import { useForm, useLoad, type Form } from '../../../../kit/data/index.ts'
import { renderIcon } from '../../../../kit/icons/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  Notice,
  ActionError,
  Select,
  TextAreaField,
  Toolbar,
  useToast,
} from '../../../../kit/ui/index.ts'
import {
  getSupportedMailboxActions,
  getMailboxActionDetails,
  type MailboxActionKey,
} from '../actions.tsx'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import {
  loadInboxFolders,
  PERMISSION_MODES,
  type InboxFolders,
  type InboxSettings,
} from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import { ReplyStyle } from '../style/ReplyStyle.tsx'
import {
  getInitialPermissionChoices,
  hasAcceptedActionRisk,
  hasUnsavedFolderSuggestions,
  isActionBlockedByMicrosoft,
  getActionFolderKind,
  findMissingPermissionChoices,
  needsRiskConsent,
  saveMailboxPermissions,
  type PermissionChoices,
} from './permissions.ts'

interface PermissionsFormProps {
  settings: InboxSettings
  /** Called with the settings that the service has stored. */
  onSaved: (settings: InboxSettings) => unknown
}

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
  const { connection_uuid: uuid, version } = settings
  const folders = useLoad(['inbox folders', uuid], (signal) => loadInboxFolders(uuid, signal))
  const toast = useToast()
  /** Version of the settings on which the unsaved changes are based. */
  const [editedVersion, setEditedVersion] = useState(version)
  const defaults = folders.data?.defaults
  const form = useForm(getInitialPermissionChoices(settings, defaults), async (choices) => {
    const saved = await saveMailboxPermissions(settings, choices)
    setEditedVersion(saved.version)
    toast('Saved. Mailbox permissions are up to date.')
    await onSaved(saved)
    return getInitialPermissionChoices(saved, defaults)
  })
  if (!form.dirty && editedVersion !== version) setEditedVersion(version)
  const isUnsaved = form.dirty || hasUnsavedFolderSuggestions(settings, defaults)
  const missing = findMissingPermissionChoices(settings, form.values)
  const allowed = getSupportedMailboxActions(settings.allowed_actions)
  const rowProps = {
    form,
    settings,
    folders: folders.data?.folders ?? [],
    loading: folders.loading,
  }

  return (
    <div className="qv-mailbox-stack">
      {form.dirty && version > editedVersion && (
        <Notice tone="warning">
          Settings changed elsewhere.{' '}
          <button
            type="button"
            className="qv-mailbox-text-link"
            onClick={() => {
              form.discard()
              toast('Loaded saved settings.')
            }}
          >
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
        const supportedActions = actions.filter((action) => allowed.includes(action))
        return (
          supportedActions.length > 0 && (
            <section key={title}>
              <h5 className="qv-mailbox-group">{title}</h5>
              {supportedActions.map((action) => (
                <MailboxPermissionRow key={action} {...rowProps} action={action} />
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
          folders={rowProps.folders}
          loading={folders.loading}
          disabled={folders.loading}
          value={form.values['folder sent']}
          onChange={(sent) => form.change({ 'folder sent': sent })}
        />
        <ReplyStyle
          inboxUuid={uuid}
          settingsVersion={version}
          hasUnsavedSettings={isUnsaved}
          onApplied={async (saved) => {
            setEditedVersion(saved.version)
            toast('Reply style saved.')
            await onSaved(saved)
          }}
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

const MODE_GUIDE = [
  ['Off', "Don't use this action."],
  ['Ask me first', 'Review before it runs.'],
  ['Automatic', 'Run when requested or matched by a rule.'],
] as const

export const PermissionGuide = () => (
  <dl className="qv-mailbox-modes" aria-label="Permission options">
    {MODE_GUIDE.map(([name, meaning]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{meaning}</dd>
      </div>
    ))}
  </dl>
)

interface ActionRowProps {
  action: MailboxActionKey
  settings: InboxSettings
  form: Form<PermissionChoices>
  folders: InboxFolders['folders']
  loading: boolean
}

function MailboxPermissionRow({ action, settings, form, folders, loading }: ActionRowProps) {
  const { label, icon, description } = getMailboxActionDetails(action)
  const mode = form.values[`mode ${action}`] ?? 'off'
  const kind = getActionFolderKind(action)
  const blocked = isActionBlockedByMicrosoft(settings, action)
  const changePermissionAndResetConsent = (choices: Partial<PermissionChoices>) =>
    // The user has only accepted the risk of the previous setting, so ask again.
    form.change({ [`accepts ${action}`]: false, ...choices })

  return (
    <div className="qv-mailbox-permission">
      {renderIcon(icon)}
      <div>
        <strong>{label}</strong>
        <HintText>{description}</HintText>
        {blocked && <HintText>Enable Microsoft mailbox actions above to use this option.</HintText>}
      </div>
      <Select
        aria-label={`${label} permission`}
        assistantFieldName={`permissions.${action}`}
        value={mode}
        onChange={(next) => changePermissionAndResetConsent({ [`mode ${action}`]: next })}
        options={PERMISSION_MODES.map((option) => ({
          ...option,
          disabled: blocked && option.value !== 'off',
        }))}
      />
      {kind && mode !== 'off' && (
        <MailFolderSelect
          label={action === 'draft' ? 'Save drafts in' : 'Destination folder'}
          aria-label={`${label} destination folder`}
          assistantFieldName={`folders.${kind}`}
          folders={folders}
          loading={loading}
          disabled={loading}
          value={form.values[`folder ${kind}`]}
          onChange={(folder) => changePermissionAndResetConsent({ [`folder ${kind}`]: folder })}
        />
      )}
      {needsRiskConsent(form.values, action) && (
        <PermissionRiskConsent action={action} settings={settings} form={form} />
      )}
    </div>
  )
}

function PermissionRiskConsent({
  action,
  settings,
  form,
}: Pick<ActionRowProps, 'action' | 'settings' | 'form'>) {
  const { label } = getMailboxActionDetails(action)
  const mode = form.values[`mode ${action}`] ?? 'off'
  const warnings = settings.consent_warnings
  const name = PERMISSION_MODES.find(({ value }) => value === mode)?.label
  if (hasAcceptedActionRisk(settings, form.values, action))
    return (
      <HintText>
        Acknowledgment saved for this inbox and setting. Choose Off to revoke permission.
      </HintText>
    )
  return (
    <div className="qv-mailbox-consent">
      <strong className="qv-mailbox-consent-title">Before you enable {label.toLowerCase()}</strong>
      {warnings[action] && <p>{warnings[action]}</p>}
      {mode === 'automatic' && warnings['automatic'] && <p>{warnings['automatic']}</p>}
      <CheckboxField
        label={
          <>
            I understand these risks and authorize this action for this inbox in <b>{name}</b> mode.
          </>
        }
        value={form.values[`accepts ${action}`] ?? false}
        onChange={(isGiven) => form.change({ [`accepts ${action}`]: isGiven })}
      />
    </div>
  )
}
