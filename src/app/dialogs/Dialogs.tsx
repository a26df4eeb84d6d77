import { useEffect, useState, type ComponentType } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { Dialog, DialogName, DialogProps, PanelHost } from '../../kit/panels/index.ts'
import { tellOfMissingCode, useLayer } from '../../kit/ui/index.ts'
import { OpeningNote } from '../layout/OpeningNote.tsx'
import { useApp } from '../state/useApp.ts'

/** Those that are open, the latest on top. */
export function Dialogs({ host }: { host: PanelHost }) {
  const { dialogs } = useApp()
  const open = useStore(dialogs, (state) => state.open)
  return open.map((dialog) => (
    <OpenDialog
      key={dialog.name}
      dialog={dialog}
      host={host}
      // Another one of this name may be open when an answer comes.
      onClose={() => dialogs.getState().open.includes(dialog) && dialogs.close(dialog.name)}
    />
  ))
}

function OpenDialog(props: { dialog: Dialog; host: PanelHost; onClose: () => void }) {
  const { dialogs } = useApp()
  const { name } = props.dialog
  const [Loaded, setLoaded] = useState<ComponentType<DialogProps<DialogName>>>()
  // Whoever goes back while it is on its way doesn't want it any longer.
  useLayer(!Loaded, props.onClose)
  useEffect(() => {
    let isCurrent = true
    dialogs
      .definition(name)
      ?.load()
      .then(
        (module) => isCurrent && setLoaded(() => module.default),
        (error: unknown) => {
          if (!isCurrent) return
          console.error(`The dialog ${name} could not be loaded:`, error)
          dialogs.close(name)
          tellOfMissingCode(error)
        },
      )
    return () => {
      isCurrent = false
    }
  }, [name, dialogs])
  return Loaded ? <Loaded {...props} /> : <OpeningNote />
}
