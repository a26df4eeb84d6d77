import { useAction, useAlertIfLeft } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  confirmAction,
  promptUser,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import type { Edits } from '../../account/useEdits.ts'
import type { InterfaceFont } from '../theme/themeVariables.ts'
import {
  deleteTemplate,
  describeLook,
  lookIn,
  renameTemplate,
  replaceTemplate,
  saveTemplate,
  type ThemeTemplate,
} from './templates.ts'
import type { TemplateName } from './useTemplateName.ts'

interface ThemeTemplatesProps {
  templates: readonly ThemeTemplate[]
  fonts: Readonly<Record<string, InterfaceFont>>
  edits: Edits
  newName: TemplateName
  onChange: (templates: readonly ThemeTemplate[]) => void
  toast: ShowToast
}

/** Saved appearances that can be loaded again. The active one doesn't need to be saved here. */
export const ThemeTemplates = (props: ThemeTemplatesProps) => {
  const { templates, fonts, edits, newName, onChange, toast } = props
  const action = useAction()
  const tellIfLeft = useAlertIfLeft()

  const run = (what: string, work: () => Promise<readonly ThemeTemplate[] | null>, done: string) =>
    action.run(what, async () => {
      try {
        const changed = await work()
        if (changed) onChange(changed)
        toast(done)
      } catch (failure) {
        const reason = messageOf(failure)
        if (!tellIfLeft(reason)) toast(reason, 'error')
        throw failure
      }
    })

  const save = async () => {
    const given = newName.name.trim()
    if (!given) return toast('Enter a name for this theme template.', 'error')
    const work = () => saveTemplate(given, lookIn(edits.now()))
    const isSaved = await run('create', work, `Saved “${given}”.`)
    // The user may already have typed the next name.
    if (isSaved) newName.type((name) => (name.trim() === given ? '' : name))
  }
  const load = (template: ThemeTemplate) => {
    const { theme_preset, theme_overrides, interface_shape, chrome_bars } = lookIn(template)
    edits.change({
      theme_preset: theme_preset ?? 'classic',
      theme_overrides: theme_overrides ? { ...theme_overrides } : null,
      interface_shape: interface_shape ?? 'rounded',
      chrome_bars: chrome_bars ?? 'solid',
    })
    toast(`Loaded “${template.name}”. Click Save Changes to apply it account-wide.`)
  }
  const replace = ({ id, name: old }: ThemeTemplate) => {
    if (confirmAction(`Replace “${old}” with the appearance currently in the editor?`))
      void run(String(id), () => replaceTemplate(id, lookIn(edits.now())), `Updated “${old}”.`)
  }
  const rename = ({ id, name: old }: ThemeTemplate) => {
    const given = promptUser('Theme template name', old)?.trim()
    if (given && given !== old)
      void run(String(id), () => renameTemplate(id, given), `Renamed template to “${given}”.`)
  }
  const remove = ({ id, name: old }: ThemeTemplate) => {
    const question = `Delete the saved theme “${old}”? This does not change the active account theme.`
    const others = () => templates.filter((other) => other.id !== id)
    if (confirmAction(question))
      void run(
        `delete ${id}`,
        async () => (await deleteTemplate(id)) ?? others(),
        `Deleted “${old}”.`,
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
          field="templateName"
          readOnly={action.isBusy('create')}
          value={newName.name}
          onChange={newName.type}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            // Enter saves the template instead of all settings.
            event.preventDefault()
            void save()
          }}
        />
        <Button busy={action.isBusy('create')} disabled={action.busy} onClick={() => void save()}>
          {action.isBusy('create') ? 'Saving…' : 'Save current as template'}
        </Button>
      </div>
      {templates.length === 0 && <p>No saved theme templates yet.</p>}
      <Cards size="wide">
        {templates.map((template) => {
          const isLeaving = action.isBusy(`delete ${template.id}`)
          const busy = isLeaving || action.isBusy(String(template.id))
          return (
            <Card
              key={template.id}
              title={<span title={template.name}>{template.name}</span>}
              note={describeLook(template, fonts)}
              actions={
                <>
                  <Button size="small" disabled={busy} onClick={() => load(template)}>
                    Load
                  </Button>
                  <Button
                    size="small"
                    tone="quiet"
                    disabled={busy}
                    onClick={() => replace(template)}
                  >
                    Update
                  </Button>
                  <Button
                    size="small"
                    tone="quiet"
                    disabled={busy}
                    onClick={() => rename(template)}
                  >
                    Rename
                  </Button>
                  <Button
                    size="small"
                    tone="danger"
                    busy={isLeaving}
                    leaves
                    disabled={busy}
                    onClick={() => remove(template)}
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
