/*
 * Edits two tool menus side by side, each held by its own `useToolMenuEditor`, while a single
 * action runner covers saving and resetting for both. A click goes to `saveMenus` or `resetMenus`,
 * which choose the editors concerned and hand them to `runForEachMenu`; the names and errors it
 * collects go to `showResult`, which turns them into one toast. The editors themselves report a
 * stored menu to the host through the two callbacks in the props. The footer buttons and the
 * fields read the same action state, so a save and a reset don't overlap.
 */
import { SlidersHorizontal } from 'lucide-react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useDeferClickWhileBusy } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { Button, Notice, PanelFrame, Skeleton, useToast } from '../../kit/ui/index.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import { canSaveToolMenu, TOOLS_ENDPOINT, WORKSPACE_ENDPOINT } from './menus.ts'
import { ToolMenuGroupsEditor } from './ToolMenuGroupsEditor.tsx'
import { useToolMenuEditor, type ToolMenuEditor } from './useToolMenuEditor.ts'

interface CustomizeToolsPanelProps extends PanelProps {
  /** The menus that the app has already loaded. If one is null, it is loaded here. */
  tools: ToolMenu | null
  workspace: ToolMenu | null
  /**
   * Receives the menu as the service returned it, after a reset as well as after a save.
   */
  onToolsSaved: (menu: ToolMenu) => void
  onWorkspaceSaved: (menu: ToolMenu) => void
}

/** Lets the user choose which tools their menus contain. */
export default function CustomizeToolsPanel(props: CustomizeToolsPanelProps) {
  const { tools, workspace, onToolsSaved, onWorkspaceSaved, ...frame } = props
  const action = useActionRunner()
  const toast = useToast()
  const workspaceEditor = useToolMenuEditor({
    name: 'Workspace choices',
    endpoint: WORKSPACE_ENDPOINT,
    loadedMenu: workspace,
    onSaved: onWorkspaceSaved,
  })
  const toolEditor = useToolMenuEditor({
    name: 'Tool choices',
    endpoint: TOOLS_ENDPOINT,
    loadedMenu: tools,
    onSaved: onToolsSaved,
  })
  // The order matters: it is the order in which the menus are saved or reset, and in which their
  // names appear in the toast.
  const menuEditors = [workspaceEditor, toolEditor]
  const loading = menuEditors.some((editor) => editor.load.loading)
  // One menu that can be changed is enough to enable the buttons. A menu that failed to load is
  // null and doesn't block the other one, but while either is still loading, both buttons wait.
  const disabled = loading || !menuEditors.some(({ menu }) => canSaveToolMenu(menu))
  usePanelAdapter({ view: 'tool_menu_settings', loading, dirty: action.busy })

  // A click on "Save menu" during a save is queued. It then saves the changes made in the meantime.
  const queueClick = useDeferClickWhileBusy<'save'>(action.busy, () => {
    // Checked again when the queued click is carried out. Without this, a second click with no
    // further edits would end in the toast "No changes to save."
    if (menuEditors.some(({ form }) => form.dirty)) saveMenus()
  })
  const cancelQueuedClick = () => queueClick(null)

  function saveMenus() {
    // During a save, both lines apply: the click is queued, then this call ends. During a reset,
    // the click is dropped, because only a running save queues it.
    if (action.isBusy('save')) queueClick('save')
    if (action.busy) return
    // May be empty. The action then sends nothing, and `showResult` reports that there was nothing
    // to save.
    const changedEditors = menuEditors.filter(
      ({ menu, form }) => canSaveToolMenu(menu) && form.dirty,
    )
    void action.run('save', async () =>
      showResult(await runForEachMenu(changedEditors, 'save'), 'Tool menu updated.'),
    )
  }

  function resetMenus() {
    if (action.busy) return
    // Unlike saving, this doesn't ask whether a form is dirty: defaults are restored in each menu
    // that the user can change, and unsaved edits to it are discarded.
    const editors = menuEditors.filter(({ menu }) => canSaveToolMenu(menu))
    void action.run('reset', async () =>
      showResult(await runForEachMenu(editors, 'reset'), 'Default choices restored.'),
    )
  }

  // Combines partial success and failure in one message. If the workspace menu was saved and the
  // other failed with "Could not save.", the toast reads "Workspace choices saved. Tool choices:
  // Could not save."
  function showResult({ savedNames, errors }: MenuResults, successMessage: string) {
    if (errors.length > 0) {
      // A click queued during the failed save must not start another attempt by itself. The user
      // decides whether to try again.
      cancelQueuedClick()
      const savedText = savedNames.length > 0 ? `${savedNames.join(' and ')} saved. ` : ''
      toast(`${savedText}${errors.join(' ')}`, 'error')
    } else toast(savedNames.length > 0 ? successMessage : 'No changes to save.')
  }

  // Each button is busy during its own operation and disabled during the other. The save button
  // isn't disabled by its own save, since a click at that time is meant to be queued. The
  // workspace fields also get the menu of the other editor, to list its fixed tools.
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
      <LoadedMenuFields
        editor={workspaceEditor}
        isResetting={action.isBusy('reset')}
        workspaceFixedMenu={toolEditor.menu}
      />
      <LoadedMenuFields editor={toolEditor} isResetting={action.isBusy('reset')} />
    </PanelFrame>
  )
}

interface LoadedMenuFieldsProps {
  editor: ToolMenuEditor
  isResetting: boolean
  /** Menu whose fixed tools are also listed here. */
  workspaceFixedMenu?: ToolMenu | null
}

/** The tools of one menu, once it has loaded. */
function LoadedMenuFields({ editor, isResetting, workspaceFixedMenu }: LoadedMenuFieldsProps) {
  const { menu, load, form } = editor
  // A menu takes precedence over the load state, so the fields stay visible even if `load` has an
  // error.
  if (menu)
    return (
      <ToolMenuGroupsEditor
        menu={menu}
        values={form.values}
        onChange={form.change}
        // Changes during a reset would be lost.
        disabled={!canSaveToolMenu(menu) || isResetting}
        collapsible
        workspaceFixedMenu={workspaceFixedMenu}
      />
    )
  if (!load.error) return <Skeleton />
  return (
    <Notice
      tone="error"
      retryLabel="Retry"
      retrying={load.refreshing}
      onRetry={() => void load.reload()}
    >
      {load.error}
    </Notice>
  )
}

/**
 * Each processed editor adds to exactly one of the two lists, so both are empty only if there was
 * no editor to process.
 */
interface MenuResults {
  savedNames: string[]
  /** An error message for each menu that couldn't be saved. */
  errors: string[]
}

/** Saves or resets one menu after the other. If one fails, continues with the next. */
async function runForEachMenu(
  editors: readonly ToolMenuEditor[],
  operation: 'save' | 'reset',
): Promise<MenuResults> {
  const results: MenuResults = { savedNames: [], errors: [] }
  for (const editor of editors) {
    // oxlint-disable-next-line no-await-in-loop
    const error = await editor[operation]()
    // Only null means success. Any string, even an empty one, counts as a failure.
    if (error === null) results.savedNames.push(editor.name)
    else results.errors.push(`${editor.name}: ${error}`)
  }
  return results
}
