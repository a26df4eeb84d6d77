import { SlidersHorizontal } from 'lucide-react'
import { useRef } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useForm, useLoad, useDeferClickWhileBusy } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { Button, Notice, PanelFrame, Skeleton, useToast } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { ToolChoices, ToolMenu } from '../../lib/toolMenu.ts'
import {
  canSaveToolMenu,
  changeToolMenuChoices,
  loadToolMenu,
  saveToolMenu,
  TOOLS_ENDPOINT,
  WORKSPACE_ENDPOINT,
} from './menus.ts'
import { ToolMenuGroupsEditor } from './ToolMenuGroupsEditor.tsx'

interface CustomizeToolsPanelProps extends PanelProps {
  /** The menus that the app has already loaded. If one is null, it is loaded here. */
  tools: ToolMenu | null
  workspace: ToolMenu | null
  onToolsSaved: (menu: ToolMenu) => void
  onWorkspaceSaved: (menu: ToolMenu) => void
}

/** Lets the user choose which tools their menus contain. */
export default function CustomizeToolsPanel(props: CustomizeToolsPanelProps) {
  const { tools, workspace, onToolsSaved, onWorkspaceSaved, ...frame } = props
  const action = useActionRunner()
  const toast = useToast()
  const menuEditors = [
    useToolMenuEditor({
      name: 'Workspace choices',
      endpoint: WORKSPACE_ENDPOINT,
      loadedMenu: workspace,
      onSaved: onWorkspaceSaved,
    }),
    useToolMenuEditor({
      name: 'Tool choices',
      endpoint: TOOLS_ENDPOINT,
      loadedMenu: tools,
      onSaved: onToolsSaved,
    }),
  ]
  const [workspaceEditor, toolEditor] = menuEditors
  const loading = menuEditors.some((editor) => editor.load.loading)
  const disabled = loading || !menuEditors.some(({ menu }) => canSaveToolMenu(menu))
  usePanelAdapter({ view: 'tool_menu_settings', loading, dirty: action.busy })

  // A click on "Save menu" during a save is queued. It then saves the changes made in the meantime.
  const queueClick = useDeferClickWhileBusy<'save'>(action.busy, () => {
    if (menuEditors.some(({ form }) => form.dirty)) saveMenus()
  })
  const cancelQueuedClick = () => queueClick(null)

  function saveMenus() {
    if (action.isBusy('save')) queueClick('save')
    if (action.busy) return
    const changedEditors = menuEditors.filter(
      ({ menu, form }) => canSaveToolMenu(menu) && form.dirty,
    )
    void action.run('save', async () =>
      showResult(await runForEachMenu(changedEditors, 'save'), 'Tool menu updated.'),
    )
  }

  function resetMenus() {
    if (action.busy) return
    const editors = menuEditors.filter(({ menu }) => canSaveToolMenu(menu))
    void action.run('reset', async () =>
      showResult(await runForEachMenu(editors, 'reset'), 'Default choices restored.'),
    )
  }

  function showResult({ savedNames, errors }: MenuResults, successMessage: string) {
    if (errors.length > 0) {
      cancelQueuedClick()
      const savedText = savedNames.length > 0 ? `${savedNames.join(' and ')} saved. ` : ''
      toast(`${savedText}${errors.join(' ')}`, 'error')
    } else toast(savedNames.length > 0 ? successMessage : 'No changes to save.')
  }

  return (
    <PanelFrame
      {...frame}
      toolGroup="admin"
      icon={<SlidersHorizontal />}
      title="Customize Tools"
      note="Keep the right menu focused on the work you use."
      closeLabel="Close"
      footer={
        <div className="qv-tool-footer">
          <Button
            busy={action.isBusy('reset')}
            disabled={disabled || action.isBusy('save')}
            onClick={resetMenus}
          >
            Restore defaults
          </Button>
          <Button
            type="submit"
            tone="primary"
            busy={action.isBusy('save')}
            disabled={disabled || action.isBusy('reset')}
            onClick={saveMenus}
          >
            Save menu
          </Button>
        </div>
      }
    >
      {menuEditors.map(({ name, menu, load, form }) => {
        if (!menu)
          return load.error ? (
            <Notice
              key={name}
              tone="error"
              retryLabel="Retry"
              retrying={load.refreshing}
              onRetry={() => void load.reload()}
            >
              {load.error}
            </Notice>
          ) : (
            <Skeleton key={name} />
          )
        return (
          <ToolMenuGroupsEditor
            key={name}
            menu={menu}
            values={form.values}
            onChange={form.change}
            // Disable the menu during a reset, because changes would be lost.
            disabled={!canSaveToolMenu(menu) || action.isBusy('reset')}
            collapsible
            // The workspace editor also lists the fixed tools of the other menu.
            workspaceFixedMenu={name === workspaceEditor?.name ? toolEditor?.menu : null}
          />
        )
      })}
    </PanelFrame>
  )
}

interface MenuResults {
  savedNames: string[]
  /** An error message for each menu that couldn't be saved. */
  errors: string[]
}

/** Saves or resets one menu after the other. If one fails, continues with the next. */
async function runForEachMenu(
  editors: readonly MenuEditor[],
  operation: 'save' | 'reset',
): Promise<MenuResults> {
  const results: MenuResults = { savedNames: [], errors: [] }
  for (const editor of editors) {
    // oxlint-disable-next-line no-await-in-loop
    const error = await editor[operation]()
    if (error === null) results.savedNames.push(editor.name)
    else results.errors.push(`${editor.name}: ${error}`)
  }
  return results
}

interface MenuOptions {
  name: string
  endpoint: string
  loadedMenu: ToolMenu | null
  onSaved: (menu: ToolMenu) => void
}

const NO_CHOICES: ToolChoices = {}

type MenuEditor = ReturnType<typeof useToolMenuEditor>

function useToolMenuEditor({ name, endpoint, loadedMenu, onSaved }: MenuOptions) {
  const load = useLoad(
    ['tool menu', endpoint],
    (signal) => loadToolMenu(endpoint, `${name} could not be loaded.`, signal),
    { enabled: !loadedMenu },
  )
  const menu = loadedMenu ?? load.data ?? null
  // `form.submit` only returns whether it was successful, so its error is passed on in this ref.
  const saveError = useRef('')
  const applySavedToolMenu = (saved: ToolMenu) => {
    load.setData(() => saved)
    onSaved(saved)
    return saved.effective
  }
  const form = useForm<ToolChoices>(menu?.effective ?? NO_CHOICES, async (chosen, _, before) => {
    try {
      return applySavedToolMenu(await changeToolMenuChoices(endpoint, chosen, before))
    } catch (failure) {
      saveError.current = getErrorMessage(failure)
      throw failure
    }
  })
  return {
    name,
    menu,
    load,
    form,
    /** `save` and `reset` return an error message, or null if they have succeeded. */
    save: async () => ((await form.submit()) ? null : saveError.current),
    async reset() {
      try {
        applySavedToolMenu(await saveToolMenu(endpoint, { use_recommended_defaults: true }))
        form.discard()
        return null
      } catch (failure) {
        return getErrorMessage(failure)
      }
    },
  }
}
