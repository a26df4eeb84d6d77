import { useRef } from 'react'
import { useForm, useLoad } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { ToolChoices, ToolMenu } from '../../lib/toolMenu.ts'
import { changeToolMenuChoices, loadToolMenu, saveToolMenu } from './menus.ts'

interface MenuOptions {
  name: string
  endpoint: string
  /** The menu if the app has already loaded it. If it's null, it is loaded here. */
  loadedMenu: ToolMenu | null
  onSaved: (menu: ToolMenu) => void
}

const NO_CHOICES: ToolChoices = {}

export type ToolMenuEditor = ReturnType<typeof useToolMenuEditor>

/** Loads a tool menu, and holds and saves the user's changes to it. */
export function useToolMenuEditor({ name, endpoint, loadedMenu, onSaved }: MenuOptions) {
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
