import { useState } from 'react'
import { Button, ModalDialog } from '../../../kit/ui/index.ts'
import { resizePage } from '../../geometry/resizePage.ts'
import { ResizedCopyForm } from '../../home/ResizedCopyForm.tsx'
import { useOpenDesignState, useStudio, useStudioCore } from '../../panel/useStudio.ts'
import { getCurrentPage } from '../session/objects.ts'
import { saveDesign } from '../session/saving.ts'

const COPIED =
  'Created a separate draft. The original saved design is unchanged. Review text wrapping and image crops before saving.'

/** Copies the current page to a new design with another format. */
export function ResizedCopyButton() {
  const { busy, design, startEditableLayout } = useStudio()
  const core = useStudioCore()
  const [isOpen, setOpen] = useState(false)
  const { isSaved, readOnly } = useOpenDesignState((state) => ({
    isSaved: state.saved !== null && !state.dirty,
    readOnly: state.readOnly,
  }))
  const createResizedPageCopy = (format: { name: string; width: number; height: number }) => {
    const state = design.getState()
    const page = getCurrentPage(state)
    if (!page || !state.document) return
    const { width, height, name } = format
    // Leave out the other pages and the mockup of the whole design. Also leave out the animation
    // and the guides: they belong to the first page, but the user may be copying another one.
    const {
      pages: _pages,
      prototype: _prototype,
      mockup_file_id: _mockupFileId,
      animation: _animation,
      editor: _editor,
      ...document
    } = state.document
    setOpen(false)
    const resized = resizePage(page, width, height, `${document.title} · ${name}`)
    void startEditableLayout({ ...document, ...resized }, COPIED)
  }
  return (
    <>
      <Button size="small" disabled={readOnly} onClick={() => setOpen(true)}>
        Create a resized copy…
      </Button>
      {isOpen && (
        <ModalDialog title="Create a resized copy" size="small" onClose={() => setOpen(false)}>
          <p>
            Keep the original and create a separate draft from this page, with its artwork scaled to
            fit.
          </p>
          <ResizedCopyForm
            disabled={busy}
            isSaved={isSaved}
            onSave={() => void saveDesign(core)}
            onCopy={createResizedPageCopy}
          />
        </ModalDialog>
      )}
    </>
  )
}
