/*
 * Lists the saved theme templates and lets the user create, load, update, rename and delete them.
 * Loading only copies a template into the settings form. The other actions go through one wrapper
 * that awaits the request, passes the new list to `onChange` and shows a toast. The component
 * doesn't store the list itself, so the parent has to pass the updated `templates` back in. Action
 * names contain the template ID, which is how each card knows whether it is the one being changed.
 */
import { useActionRunner, useFailureAlertAfterLeaving } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  confirmAction,
  promptUser,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { SettingsFormActions } from '../../account/useSettingsFormActions.ts'
import type { InterfaceFont } from '../theme/themeVariables.ts'
import {
  deleteTemplate,
  describeAppearance,
  getAppearanceSettingsWithDefaults,
  renameTemplate,
  replaceTemplate,
  saveThemeTemplate,
  type ThemeTemplate,
} from './templates.ts'
import type { TemplateNameInput } from './useTemplateNameInput.ts'

/**
 * The parent owns the list, the name being typed and the toast, so none of them depend on state in
 * this component.
 */
interface ThemeTemplatesProps {
  templates: readonly ThemeTemplate[]
  fonts: Readonly<Record<string, InterfaceFont>>
  formActions: SettingsFormActions
  nameInput: TemplateNameInput
  onChange: (templates: readonly ThemeTemplate[]) => void
  toast: ShowToast
}

/**
 * List of appearances that the user has saved as templates. They can be loaded, updated, renamed
 * and deleted.
 */
export const ThemeTemplates = (props: ThemeTemplatesProps) => {
  const { templates, fonts, formActions, nameInput, onChange, toast } = props
  const action = useActionRunner()
  const alertIfLeft = useFailureAlertAfterLeaving()

  // `work` returns the complete new list, or null if there is none to pass on. In the latter case
  // `onChange` is skipped, but the success message still appears.
  const runTemplateActionWithToast = (
    actionName: string,
    work: () => Promise<readonly ThemeTemplate[] | null>,
    successMessage: string,
  ) =>
    action.run(actionName, async () => {
      try {
        const updatedTemplates = await work()
        if (updatedTemplates) onChange(updatedTemplates)
        toast(successMessage)
      } catch (failure) {
        const reason = getErrorMessage(failure)
        // Reports whether the alert was shown. The toast is used only if it wasn't, which avoids
        // telling the user twice.
        const wasAlerted = alertIfLeft(reason)
        if (!wasAlerted) toast(reason, 'error')
        // Makes the run count as failed. Otherwise saving a template would clear the name field
        // even though nothing was saved.
        throw failure
      }
    })

  const handleSaveTemplate = async () => {
    // “ Ocean ” is saved as “Ocean”, and a name of only spaces counts as empty and sends no
    // request.
    const trimmedName = nameInput.value.trim()
    if (!trimmedName) return toast('Enter a name for this theme template.', 'error')
    // Reads the form's values when saving starts, so the template includes edits that aren't saved
    // to the account yet.
    const saveAppearanceAsTemplate = () =>
      saveThemeTemplate(trimmedName, getAppearanceSettingsWithDefaults(formActions.getValues()))
    const isSaved = await runTemplateActionWithToast(
      'create',
      saveAppearanceAsTemplate,
      `Saved “${trimmedName}”.`,
    )
    // Clear the field, unless the user has already typed the next name.
    if (isSaved) nameInput.setValue((name) => (name.trim() === trimmedName ? '' : name))
  }
  // Changes only the form, without a request. The user still has to save the settings before the
  // account uses this appearance.
  const applyTemplateToEditor = (template: ThemeTemplate) => {
    const { theme_preset, theme_overrides, interface_shape, chrome_bars } =
      getAppearanceSettingsWithDefaults(template)
    // The overrides are copied so that the form and the template in the list don't share one
    // object. A template without overrides sets null, which clears those in the form instead of
    // mixing both designs.
    formActions.change({
      theme_preset: theme_preset ?? 'classic',
      theme_overrides: theme_overrides ? { ...theme_overrides } : null,
      interface_shape: interface_shape ?? 'rounded',
      chrome_bars: chrome_bars ?? 'solid',
    })
    toast(`Loaded “${template.name}”. Click Save Changes to apply it account-wide.`)
  }
  // Uses the same action name as renaming, `change` plus the ID, because both occupy the card in
  // the same way. The name of the template is kept; only its appearance is replaced.
  const confirmAndReplaceTemplate = ({ id, name: oldName }: ThemeTemplate) => {
    if (confirmAction(`Replace “${oldName}” with the appearance currently in the editor?`))
      void runTemplateActionWithToast(
        `change ${id}`,
        () => replaceTemplate(id, getAppearanceSettingsWithDefaults(formActions.getValues())),
        `Updated “${oldName}”.`,
      )
  }
  // No answer, a blank one or the old name ends here without a request. Since the comparison uses
  // the trimmed text, adding spaces around the old name doesn't count as renaming.
  const promptAndRenameTemplate = ({ id, name: oldName }: ThemeTemplate) => {
    const trimmedName = promptUser('Theme template name', oldName)?.trim()
    if (trimmedName && trimmedName !== oldName)
      void runTemplateActionWithToast(
        `change ${id}`,
        () => renameTemplate(id, trimmedName),
        `Renamed template to “${trimmedName}”.`,
      )
  }
  const confirmAndDeleteTemplate = ({ id, name: oldName }: ThemeTemplate) => {
    const question = `Delete the saved theme “${oldName}”? This does not change the active account theme.`
    // Fallback for when the deletion returns no list: with the templates a, b, c, deleting b
    // leaves a, c. It filters the list as it was when the user clicked.
    const getOtherTemplates = () => templates.filter((other) => other.id !== id)
    if (confirmAction(question))
      void runTemplateActionWithToast(
        `delete ${id}`,
        async () => (await deleteTemplate(id)) ?? getOtherTemplates(),
        `Deleted “${oldName}”.`,
      )
  }

  return (
    <>
      <h4>Your saved theme templates</h4>
      <p>
        Optional: save additional named themes when you want several reusable designs. Your active
        User Theme is saved normally with Save Changes and does not need a template name.
      </p>
      <div className="qv-settings-add">
        <TextField
          label="Theme template name"
          hideLabel
          placeholder="Template name"
          maxLength={80}
          assistantFieldName="templateName"
          readOnly={action.isBusy('create')}
          value={nameInput.value}
          onChange={nameInput.setValue}
          onKeyDown={(event) => {
            // Other keys must keep their normal behavior, or typing in the field would be blocked.
            if (event.key !== 'Enter') return
            // Prevent Enter from submitting the surrounding form, which would save all settings.
            event.preventDefault()
            void handleSaveTemplate()
          }}
        />
        <Button
          busy={action.isBusy('create')}
          disabled={action.busy}
          onClick={() => void handleSaveTemplate()}
        >
          {action.isBusy('create') ? 'Saving…' : 'Save current as template'}
        </Button>
      </div>
      {templates.length === 0 && <p>No saved theme templates yet.</p>}
      <Cards size="wide">
        {templates.map((template) => {
          // Kept apart from `busy` so that the Delete button shows progress only for a deletion.
          // While `change 7` runs, card 7 has all its buttons disabled and reads “Working…”, but
          // this stays false. The other cards remain enabled.
          const isDeleting = action.isBusy(`delete ${template.id}`)
          const busy = isDeleting || action.isBusy(`change ${template.id}`)
          return (
            <Card
              key={template.id}
              title={<span title={template.name}>{template.name}</span>}
              note={describeAppearance(template, fonts)}
              actions={
                <>
                  <Button
                    size="small"
                    disabled={busy}
                    onClick={() => applyTemplateToEditor(template)}
                  >
                    Load
                  </Button>
                  <Button
                    size="small"
                    tone="quiet"
                    disabled={busy}
                    onClick={() => confirmAndReplaceTemplate(template)}
                  >
                    Update
                  </Button>
                  <Button
                    size="small"
                    tone="quiet"
                    disabled={busy}
                    onClick={() => promptAndRenameTemplate(template)}
                  >
                    Rename
                  </Button>
                  <Button
                    size="small"
                    tone="danger"
                    busy={isDeleting}
                    hidesRow
                    disabled={busy}
                    onClick={() => confirmAndDeleteTemplate(template)}
                  >
                    {busy ? 'Working…' : 'Delete'}
                  </Button>
                </>
              }
            />
          )
        })}
      </Cards>
    </>
  )
}
