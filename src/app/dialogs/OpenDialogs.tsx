import { useEffect, useState, type ComponentType } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { Dialog, DialogName, DialogProps, PanelHost } from '../../kit/panels/index.ts'
import { alertCodeLoadErrorOrUpdate, useEscapeHandler } from '../../kit/ui/index.ts'
import { OpeningNote } from '../layout/OpeningNote.tsx'
import { useApp } from '../state/useApp.ts'

/** Renders all open dialogs, the latest one on top. */
export function OpenDialogs({ host }: { host: PanelHost }) {
  const { dialogs } = useApp()
  const open = useStore(dialogs, (state) => state.open)
  return open.map((dialog) => (
    <LazyDialog
      key={dialog.name}
      dialog={dialog}
      host={host}
      // A late response must not close another dialog of the same name that was opened since.
      onClose={() => {
        if (dialogs.getState().open.includes(dialog)) dialogs.close(dialog.name)
      }}
    />
  ))
}

function LazyDialog(props: { dialog: Dialog; host: PanelHost; onClose: () => void }) {
  const { dialogs } = useApp()
  const { name } = props.dialog
  const [Loaded, setLoaded] = useState<ComponentType<DialogProps<DialogName>>>()
  // Let Escape and back navigation cancel a dialog whose code is still loading.
  useEscapeHandler(!Loaded, props.onClose)
  useEffect(() => {
    let isCurrent = true
    dialogs
      .getDefinition(name)
      ?.load()
      .then(
        (module) => {
          if (isCurrent) setLoaded(() => module.default)
        },
        (error: unknown) => {
          if (!isCurrent) return
          console.error(`The dialog ${name} could not be loaded:`, error)
          dialogs.close(name)
          alertCodeLoadErrorOrUpdate(error)
        },
      )
    return () => {
      isCurrent = false
    }
  }, [name, dialogs])
  return Loaded ? <Loaded {...props} /> : <OpeningNote />
}
