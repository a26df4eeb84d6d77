import { useState } from 'react'
import { Button, ModalDialog } from '../../../kit/ui/index.ts'
import type { CreativeDocument } from '../../document/records.ts'
import { resizePage } from '../../geometry/resizePage.ts'
import { ResizedCopyForm } from '../../home/ResizedCopyForm.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { getCurrentPage } from '../session/objects.ts'
import { saveDesign } from '../session/saving.ts'

const COPIED =
  'Created a separate draft. The original saved design is unchanged. Review text wrapping and image crops before saving.'

/** Copies the current page to a new design with another format. */
export function ResizedCopyButton() {
  const { busy, design, startEditableLayout, core } = useStudio()
  const [isOpen, setOpen] = useState(false)
  const { isSaved, readOnly } = useOpenDesignState((state) => ({
    isSaved: state.saved !== null && !state.dirty,
    readOnly: state.readOnly,
  }))
  const createResizedPageCopy = (format: { name: string; width: number; height: number }) => {
    const state = design.getState()
    const page = getCurrentPage(state)
    if (!page || !state.document) return
    setOpen(false)
    const { width, height, name } = format
    const resizedPage = resizePage(page, width, height, `${state.document.title} · ${name}`)
    void startEditableLayout({ ...keepSharedFields(state.document), ...resizedPage }, COPIED)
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

/**
 * Returns the fields of a design that also apply to a copy of a single page. Leaves out the other
 * pages and the mockup of the whole design. Also leaves out the animation and the guides of the first
 * page, because the user may be copying another one.
 */
function keepSharedFields(document: CreativeDocument) {
  const {
    pages: _pages,
    prototype: _prototype,
    mockup_file_id: _mockupFileId,
    animation: _animation,
    editor: _editor,
    ...sharedFields
  } = document
  return sharedFields
}
