import { SlidersHorizontal } from 'lucide-react'
import { useRef } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useAction, useForm, useLoad, useQueuedClick } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { Button, Notice, PanelFrame, Skeleton, useToast } from '../../kit/ui/index.ts'
import { messageOf } from '../../lib/messageOf.ts'
import type { ToolChoices, ToolMenu } from '../../lib/toolMenu.ts'
import { canSaveMenu, changeMenu, loadMenu, saveMenu, TOOLS, WORKSPACE } from './menus.ts'
import { ToolMenuGroupsEditor } from './ToolMenuGroupsEditor.tsx'

interface CustomizeToolsPanelProps extends PanelProps {
  /** The menus that the app has already loaded. If one is null, it is loaded here. */
  tools: ToolMenu | null
  workspace: ToolMenu | null
  onToolsSaved: (menu: ToolMenu) => void
  onWorkspaceSaved: (menu: ToolMenu) => void
}

/** Lets the user choose what their menus show. */
export default function CustomizeToolsPanel(props: CustomizeToolsPanelProps) {
  const { tools, workspace, onToolsSaved, onWorkspaceSaved, ...frame } = props
  const action = useAction()
  const toast = useToast()
  const sides = [
    useMenu({
      name: 'Workspace choices',
      address: WORKSPACE,
      known: workspace,
      onSaved: onWorkspaceSaved,
    }),
    useMenu({ name: 'Tool choices', address: TOOLS, known: tools, onSaved: onToolsSaved }),
  ]
  const [workspaceSide, toolSide] = sides
  const loading = sides.some((side) => side.load.loading)
  const disabled = loading || !sides.some(({ menu }) => canSaveMenu(menu))
  usePanelAdapter({ view: 'tool_menu_settings', loading, dirty: action.busy })

  const pressNext = useQueuedClick<'save'>(action.busy, () => {
    if (sides.some(({ form }) => form.dirty)) save(false)
  })

  function save(isReset: boolean) {
    if (action.isBusy('save')) pressNext('save')
    if (action.busy) return
    void action.run(isReset ? 'reset' : 'save', async () => {
      const saved: string[] = []
      const failed: string[] = []
      // Save one menu after the other. If one fails, the next is still saved.
      for (const side of sides) {
        if (!canSaveMenu(side.menu) || !(isReset || side.form.dirty)) continue
        // oxlint-disable-next-line no-await-in-loop
        const reason = await (isReset ? side.reset() : side.save())
        if (reason === null) saved.push(side.name)
        else failed.push(`${side.name}: ${reason}`)
      }
      if (failed.length > 0) {
        pressNext(null)
        const others = saved.length > 0 ? `${saved.join(' and ')} saved. ` : ''
        toast(`${others}${failed.join(' ')}`, 'error')
      } else if (saved.length === 0) toast('No changes to save.')
      else toast(isReset ? 'Default choices restored.' : 'Tool menu updated.')
    })
  }

  return (
    <PanelFrame
      {...frame}
      family="admin"
      icon={<SlidersHorizontal />}
      title="Customize Tools"
      note="Keep the right menu focused on the work you use."
      closeLabel="Close"
      footer={
        <div className="qv-tool-footer">
          <Button
            busy={action.isBusy('reset')}
            disabled={disabled || action.isBusy('save')}
            onClick={() => save(true)}
          >
            Restore defaults
          </Button>
          <Button
            type="submit"
            tone="primary"
            busy={action.isBusy('save')}
            disabled={disabled || action.isBusy('reset')}
            onClick={() => save(false)}
          >
            Save menu
          </Button>
        </div>
      }
    >
      {sides.map(({ name, menu, load, form }) => {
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
            // Changes during a reset would be lost.
            disabled={!canSaveMenu(menu) || action.isBusy('reset')}
            collapsible
            workspaceFixedMenu={name === workspaceSide?.name ? toolSide?.menu : null}
          />
        )
      })}
    </PanelFrame>
  )
}

interface MenuOptions {
  name: string
  address: string
  known: ToolMenu | null
  onSaved: (menu: ToolMenu) => void
}

const NOTHING: ToolChoices = {}

function useMenu({ name, address, known, onSaved }: MenuOptions) {
  const load = useLoad(
    ['tool menu', address],
    (signal) => loadMenu(address, `${name} could not be loaded.`, signal),
    { when: !known },
  )
  const menu = known ?? load.data ?? null
  const reason = useRef('')
  const show = (saved: ToolMenu) => {
    load.change(() => saved)
    onSaved(saved)
    return saved.effective
  }
  const form = useForm<ToolChoices>(menu?.effective ?? NOTHING, async (chosen, _, before) => {
    try {
      return show(await changeMenu(address, chosen, before))
    } catch (failure) {
      reason.current = messageOf(failure)
      throw failure
    }
  })
  return {
    name,
    menu,
    load,
    form,
    /** Both functions return an error message, or null if they have succeeded. */
    save: async () => ((await form.submit()) ? null : reason.current),
    async reset() {
      try {
        show(await saveMenu(address, { use_recommended_defaults: true }))
        form.discard()
        return null
      } catch (failure) {
        return messageOf(failure)
      }
    },
  }
}
