import { createRoot } from 'react-dom/client'
import { Button } from '../controls/Button.tsx'
import { pageLayers } from '../../page/layers.ts'
import { DialogFooter, ModalDialog } from '../layers/ModalDialog.tsx'
import { share } from './saveBlob.ts'

/** Phones only share a file right after a tap, so this dialog asks for one. */
export async function offerFile(file: File): Promise<void> {
  const place = document.createElement('div')
  pageLayers().host().append(place)
  const root = createRoot(place)
  try {
    await new Promise((resolve, reject) => {
      root.render(
        <ModalDialog title="Your file is ready" size="small" onClose={() => resolve(null)}>
          <p>{file.name}</p>
          <DialogFooter>
            <Button tone="primary" onClick={() => void share(file).then(resolve, reject)}>
              Save
            </Button>
          </DialogFooter>
        </ModalDialog>,
      )
    })
  } finally {
    root.unmount()
    place.remove()
  }
}
