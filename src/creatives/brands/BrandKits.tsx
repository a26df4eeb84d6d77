import { useEffect, useState } from 'react'
import { confirmAction } from '../../kit/ui/index.ts'
import type { BrandKit } from '../document/brand.ts'
import { useItemNews } from '../items/useItemNews.ts'
import { useNewest } from '../items/useNewest.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { useExclusiveRun } from '../panel/useExclusiveRun.ts'
import { BrandList } from './BrandList.tsx'
import { BrandEditor } from './editor/BrandEditor.tsx'
import { BrandsContext, createBrandEditor, useBrands, useKitState } from './useKit.ts'
import './brands.css'

/** What designs should look like: a kit for each business or client. */
export default function BrandKits({ isShown }: TabProps) {
  const { scope } = useStudio()
  const run = useExclusiveRun('Brand kits')
  const [editor] = useState(() => createBrandEditor(scope))
  const editorNow = useNewest(`brand ${scope}`, editor)
  /** Grows with each kit that is opened. */
  const [opened, setOpened] = useState(0)
  const [isOpening, setOpening] = useState(false)
  useEffect(() => void editor.recover(), [editor])

  const confirmDiscard = () =>
    !editorNow().store.getState().dirty || confirmAction('Discard unsaved brand changes?')
  const start = (kit: BrandKit) => {
    editorNow().start(kit)
    setOpened((count) => count + 1)
  }
  const open = async (id: number) => {
    if (!confirmDiscard()) return
    await run(async () => {
      setOpening(true)
      try {
        if (await editor.open(id)) setOpened((count) => count + 1)
      } finally {
        setOpening(false)
      }
    })
  }
  const draftNow = () => editorNow().store.getState().draft
  return (
    <BrandsContext value={{ editor, draftNow, run, confirmDiscard, start, open }}>
      <BrandList />
      {/* Another one is about to take its place: what is typed now would go. */}
      <div inert={isOpening}>
        <OpenKit opened={opened} />
      </div>
      <Background isShown={isShown} />
    </BrandsContext>
  )
}

function OpenKit({ opened }: { opened: number }) {
  const isOpen = useKitState(({ draft }) => draft !== null)
  return isOpen && <BrandEditor key={opened} comesIntoView={opened > 0} />
}

/** Tells the studio and the assistant of the open kit. It draws nothing, so a key draws nothing either. */
function Background({ isShown }: TabProps) {
  const { report, describe } = useStudio()
  const { editor } = useBrands()
  const { dirty, id, revision } = useKitState(({ saved, dirty: isDirty }) => ({
    dirty: isDirty,
    id: saved?.id ?? null,
    revision: saved?.revision ?? null,
  }))
  // At once: "×" may wait for a save, and asks then about what is left.
  useEffect(() => {
    const tell = () => report('Brand kits', { unsaved: editor.store.getState().dirty })
    tell()
    return editor.store.subscribe(tell)
  }, [report, editor])
  useEffect(() => {
    const facts = {
      section: 'Brand kits',
      resource_id: id,
      resource_kind: id && 'brand',
      resource_revision: revision,
      dirty,
    }
    describe('Brand kits', facts, () => {
      const { draft } = editor.store.getState()
      return { brand: draft && { ...draft, asset_ids: draft.asset_ids.slice(0, 100) } }
    })
  }, [describe, editor, id, revision, dirty])
  useItemNews(editor, isShown)
  return null
}
