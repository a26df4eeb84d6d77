import { createRoot } from 'react-dom/client'
import { Button } from '../controls/Button.tsx'
import { getPageLayerStack } from '../../page/layers.ts'
import { DialogFooter, ModalDialog } from '../layers/ModalDialog.tsx'
import { openShareSheet } from './downloadOrShareBlob.ts'

/**
 * Shows a dialog with a "Save" button for a file that took long to create. Phones only open the
 * share sheet right after a tap, so the user has to tap again.
 */
export async function showSaveFileDialog(file: File): Promise<void> {
  const container = document.createElement('div')
  getPageLayerStack().getHostElement().append(container)
  const root = createRoot(container)
  try {
    await new Promise((resolve, reject) => {
      root.render(
        <ModalDialog title="Your file is ready" size="small" onClose={() => resolve(null)}>
          <p>{file.name}</p>
          <DialogFooter>
            <Button tone="primary" onClick={() => void openShareSheet(file).then(resolve, reject)}>
              Save
            </Button>
          </DialogFooter>
        </ModalDialog>,
      )
    })
  } finally {
    root.unmount()
    container.remove()
  }
}
