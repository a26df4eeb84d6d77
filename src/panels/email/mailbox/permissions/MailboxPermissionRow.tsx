/*
 * Renders one action of the mailbox permissions form: its mode, its destination folder if it has
 * one, and the acknowledgment of its risk. The components keep no state of their own. They read
 * and change the shared `form`, whose keys combine a prefix with the action or the folder kind,
 * such as `mode archive` or `accepts archive`. A new mode or folder also withdraws the acceptance,
 * so the row then checks again what the user still has to accept.
 */
import type { Form } from '../../../../kit/data/index.ts'
import { renderIcon } from '../../../../kit/icons/index.ts'
import { CheckboxField, HintText, Select } from '../../../../kit/ui/index.ts'
import { getMailboxActionDetails, type MailboxActionKey } from '../actions.tsx'
import { PERMISSION_MODES, type InboxFolders, type InboxSettings } from '../mailbox.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import {
  getActionFolderKind,
  getPermissionMode,
  hasAcceptedActionRisk,
  isActionBlockedByMicrosoft,
  needsRiskConsent,
  type PermissionChoices,
} from './permissions.ts'

interface MailboxPermissionRowProps {
  action: MailboxActionKey
  settings: InboxSettings
  form: Form<PermissionChoices>
  /**
   * Empty until the folders have loaded. The folder selector is disabled while `areFoldersLoading`
   * is true.
   */
  folders: InboxFolders['folders']
  areFoldersLoading: boolean
}

/** Lets the user choose whether the assistant can use an action, and in which folder. */
export function MailboxPermissionRow({
  action,
  settings,
  form,
  folders,
  areFoldersLoading,
}: MailboxPermissionRowProps) {
  const { label, icon, description } = getMailboxActionDetails(action)
  // Comes from the edited form rather than from `settings`, so the folder selector and the consent
  // appear or disappear as soon as the user picks another mode, before anything is saved.
  const mode = getPermissionMode(form.values, action)
  // The folder is stored under this kind and not under the action's name. Without a kind, the row
  // has no folder selector.
  const folderKind = getActionFolderKind(action)
  // Disables each mode except `off`, so that a blocked action can still be switched off.
  const isBlocked = isActionBlockedByMicrosoft(settings, action)
  // Passes the reset and the new choice to the form in one change. Choosing `ask` for `trash`
  // gives `{ 'accepts trash': false, 'mode trash': 'ask' }`.
  const changeAndAskForConsentAgain = (choices: Partial<PermissionChoices>) =>
    // The user has only accepted the risk of the previous mode and folder.
    form.change({ [`accepts ${action}`]: false, ...choices })

  return (
    <div className="qv-mailbox-permission">
      {renderIcon(icon)}
      <div>
        <strong>{label}</strong>
        <HintText>{description}</HintText>
        {isBlocked && (
          <HintText>Enable Microsoft mailbox actions above to use this option.</HintText>
        )}
      </div>
      <Select
        aria-label={`${label} permission`}
        assistantFieldName={`permissions.${action}`}
        value={mode}
        onChange={(newMode) => changeAndAskForConsentAgain({ [`mode ${action}`]: newMode })}
        options={PERMISSION_MODES.map((option) => ({
          ...option,
          disabled: isBlocked && option.value !== 'off',
        }))}
      />
      {folderKind && mode !== 'off' && (
        <MailFolderSelect
          label={action === 'draft' ? 'Save drafts in' : 'Destination folder'}
          aria-label={`${label} destination folder`}
          assistantFieldName={`folders.${folderKind}`}
          folders={folders}
          loading={areFoldersLoading}
          disabled={areFoldersLoading}
          value={form.values[`folder ${folderKind}`]}
          onChange={(folder) => changeAndAskForConsentAgain({ [`folder ${folderKind}`]: folder })}
        />
      )}
      {needsRiskConsent(form.values, action) && (
        <PermissionRiskConsent action={action} settings={settings} form={form} />
      )}
    </div>
  )
}

/** Asks the user to accept the risk of an action in its selected mode and folder. */
function PermissionRiskConsent({
  action,
  settings,
  form,
}: Pick<MailboxPermissionRowProps, 'action' | 'settings' | 'form'>) {
  // Runs on each render with the current form values. While it's true, the saved acknowledgment
  // replaces the warnings and the checkbox.
  if (hasAcceptedActionRisk(settings, form.values, action))
    return (
      <HintText>
        Acknowledgment saved for this inbox and setting. Choose Off to revoke permission.
      </HintText>
    )
  const { label } = getMailboxActionDetails(action)
  const mode = getPermissionMode(form.values, action)
  const modeLabel = PERMISSION_MODES.find(({ value }) => value === mode)?.label
  // Holds one text per action, plus one under `automatic` that is added for any action in that
  // mode. A missing or empty text shows no paragraph.
  const warnings = settings.consent_warnings
  return (
    <div className="qv-mailbox-consent">
      <strong className="qv-mailbox-consent-title">Before you enable {label.toLowerCase()}</strong>
      {warnings[action] && <p>{warnings[action]}</p>}
      {mode === 'automatic' && warnings['automatic'] && <p>{warnings['automatic']}</p>}
      <CheckboxField
        label={
          <>
            I understand these risks and authorize this action for this inbox in <b>{modeLabel}</b>{' '}
            mode.
          </>
        }
        value={form.values[`accepts ${action}`] ?? false}
        onChange={(isAccepted) => form.change({ [`accepts ${action}`]: isAccepted })}
      />
    </div>
  )
}
