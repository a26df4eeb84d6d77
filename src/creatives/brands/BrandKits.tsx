import { useEffect, useState } from 'react'
import { useRefreshItemWhenShownOrChanged } from '../items/useRefreshItemWhenShownOrChanged.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { BrandKitList } from './BrandKitList.tsx'
import { BrandEditor } from './editor/BrandEditor.tsx'
import {
  BrandKitActionsContext,
  createBrandEditor,
  useBrandKitActions,
  useKitEditorState,
} from './brandKitEditor.ts'
import { useBrandKitOpening } from './useBrandKitOpening.ts'
import './brands.css'

/** The "Brand kits" tab. A kit defines how the designs for a business or client look. */
export default function BrandKits({ isShown }: TabProps) {
  const { scope } = useStudio()
  const [editor] = useState(() => createBrandEditor(scope))
  const { openCount, isOpening, ...actions } = useBrandKitOpening(editor)
  useEffect(() => void editor.recover(), [editor])
  return (
    <BrandKitActionsContext value={{ editor, ...actions }}>
      <BrandKitList />
      {/* Input typed while another kit is opening would be lost, so block it. */}
      <div inert={isOpening}>
        <CurrentBrandKitEditor openCount={openCount} />
      </div>
      <BrandKitStatusReporter isShown={isShown} />
    </BrandKitActionsContext>
  )
}

function CurrentBrandKitEditor({ openCount }: { openCount: number }) {
  const isOpen = useKitEditorState(({ draft }) => draft !== null)
  const wasOpenedByUser = openCount > 0
  // The key resets the form for each opened kit.
  return isOpen && <BrandEditor key={openCount} shouldScrollIntoView={wasOpenedByUser} />
}

/**
 * Tells the Creatives panel and the assistant which kit is open and whether it has unsaved changes.
 * This is a separate component, so that typing doesn't re-render the whole tab.
 */
function BrandKitStatusReporter({ isShown }: TabProps) {
  const { setTabStatus, describeTab } = useStudio()
  const { editor } = useBrandKitActions()
  const { dirty, id, revision } = useKitEditorState((state) => ({
    dirty: state.dirty,
    id: state.saved?.id ?? null,
    revision: state.saved?.revision ?? null,
  }))
  // Report unsaved changes immediately, not after the next render: if the user closes the panel
  // during a save, the panel checks for them as soon as the save has finished.
  useEffect(() => {
    const reportUnsavedStatus = () =>
      setTabStatus('Brand kits', { unsaved: editor.store.getState().dirty })
    reportUnsavedStatus()
    return editor.store.subscribe(reportUnsavedStatus)
  }, [setTabStatus, editor])
  useEffect(() => {
    const facts = {
      section: 'Brand kits',
      resource_id: id,
      resource_kind: id && 'brand',
      resource_revision: revision,
      dirty,
    }
    describeTab('Brand kits', facts, () => {
      const { draft } = editor.store.getState()
      return { brand: draft && { ...draft, asset_ids: draft.asset_ids.slice(0, 100) } }
    })
  }, [describeTab, editor, id, revision, dirty])
  useRefreshItemWhenShownOrChanged(editor, isShown)
  return null
}
