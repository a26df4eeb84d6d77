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
    if (menuEditors.some(({ form }) => form.dirty)) saveOrResetMenus(false)
  })

  function saveOrResetMenus(shouldReset: boolean) {
    if (action.isBusy('save')) queueClick('save')
    if (action.busy) return
    void action.run(shouldReset ? 'reset' : 'save', async () => {
      const saved: string[] = []
      const failed: string[] = []
      // Save one menu after the other. If one fails, the next is still saved.
      for (const editor of menuEditors) {
        if (!canSaveToolMenu(editor.menu) || !(shouldReset || editor.form.dirty)) continue
        // oxlint-disable-next-line no-await-in-loop
        const reason = await (shouldReset ? editor.reset() : editor.save())
        if (reason === null) saved.push(editor.name)
        else failed.push(`${editor.name}: ${reason}`)
      }
      if (failed.length > 0) {
        queueClick(null)
        const savedText = saved.length > 0 ? `${saved.join(' and ')} saved. ` : ''
        toast(`${savedText}${failed.join(' ')}`, 'error')
      } else if (saved.length === 0) toast('No changes to save.')
      else toast(shouldReset ? 'Default choices restored.' : 'Tool menu updated.')
    })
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
            onClick={() => saveOrResetMenus(true)}
          >
            Restore defaults
          </Button>
          <Button
            type="submit"
            tone="primary"
            busy={action.isBusy('save')}
            disabled={disabled || action.isBusy('reset')}
            onClick={() => saveOrResetMenus(false)}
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

interface MenuOptions {
  name: string
  endpoint: string
  loadedMenu: ToolMenu | null
  onSaved: (menu: ToolMenu) => void
}

const NO_CHOICES: ToolChoices = {}

function useToolMenuEditor({ name, endpoint, loadedMenu, onSaved }: MenuOptions) {
  const load = useLoad(
    ['tool menu', endpoint],
    (signal) => loadToolMenu(endpoint, `${name} could not be loaded.`, signal),
    { enabled: !loadedMenu },
  )
  const menu = loadedMenu ?? load.data ?? null
  const lastError = useRef('')
  const applySavedToolMenu = (saved: ToolMenu) => {
    load.setData(() => saved)
    onSaved(saved)
    return saved.effective
  }
  const form = useForm<ToolChoices>(menu?.effective ?? NO_CHOICES, async (chosen, _, before) => {
    try {
      return applySavedToolMenu(await changeToolMenuChoices(endpoint, chosen, before))
    } catch (failure) {
      lastError.current = getErrorMessage(failure)
      throw failure
    }
  })
  return {
    name,
    menu,
    load,
    form,
    /** `save` and `reset` return an error message, or null if they have succeeded. */
    save: async () => ((await form.submit()) ? null : lastError.current),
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
