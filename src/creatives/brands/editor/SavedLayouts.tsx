import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, Failures, Hint, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { loadDesigns } from '../../designs/library/loadDesigns.ts'
import { loadDesign } from '../../designs/session/saving.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrands } from '../useKit.ts'
import { addDesign } from './library.ts'

/** Option value for "no design". */
const NONE = 0

/** Adds saved designs of the user to the kit, each in its current version. */
export function SavedLayouts({ isFull }: { isFull: boolean }) {
  const { busy } = useStudio()
  const { editor, run } = useBrands()
  const [isBrowsing, setBrowsing] = useState(false)
  const [chosen, choose] = useState(NONE)
  const designs = useLoad(['designs for brands'], loadDesigns, {
    when: isBrowsing,
    reloadOn: ['creatives'],
  })
  const add = () =>
    run(async () => {
      const isOpen = editor.createSameItemCheck()
      const { id, revision, document } = await loadDesign(chosen)
      if (!isOpen()) return
      editor.change((kit) => addDesign(kit, { id, revision, title: document.title }))
      choose(NONE)
    })
  const browse = () => {
    if (isBrowsing) void designs.reload()
    setBrowsing(true)
  }
  return (
    <>
      <div>
        <Button size="small" disabled={busy} busy={designs.refreshing} onClick={browse}>
          Browse saved QV designs
        </Button>
      </div>
      <Failures load={designs} />
      {designs.data?.length === 0 && <Hint>Save a design in Designs first, then add it here.</Hint>}
      {isBrowsing && designs.data?.length !== 0 && (
        <Toolbar>
          <SelectField
            label="Saved design for brand library"
            value={chosen}
            disabled={!designs.data}
            onChange={choose}
            options={[
              { value: NONE, label: designs.data ? 'Choose a saved design…' : 'Loading designs…' },
              ...(designs.data ?? []).map(({ id, title }) => ({ value: id, label: title })),
            ]}
          />
          <Button disabled={busy || chosen === NONE || isFull} onClick={() => void add()}>
            Add saved layout
          </Button>
        </Toolbar>
      )}
    </>
  )
}
