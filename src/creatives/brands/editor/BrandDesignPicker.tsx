/*
 * Adds a saved design to the brand kit as an asset. The list of designs is loaded when the user
 * first asks for it, and the selected design is then loaded by its ID to get its current revision
 * and title. Since that request takes time, the code checks afterwards that the same kit is still
 * open before it changes anything.
 */
import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, HintText, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { loadDesigns } from '../../designs/library/loadDesigns.ts'
import { loadDesign } from '../../designs/session/designRequests.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrandKitActions } from '../brandKitEditor.ts'
import { appendDesignToBrandKit } from './brandKitChanges.ts'

/** Value of the design selection while no design is selected. */
const NO_DESIGN = 0

/**
 * Lets the user add saved designs to the brand kit. The kit keeps referring to the version that was
 * added, even if the design is changed later.
 */
export function BrandDesignPicker({ isFull }: { isFull: boolean }) {
  const { busy } = useStudio()
  const { editor, runExclusive } = useBrandKitActions()
  const [isBrowsing, setBrowsing] = useState(false)
  // Holds a design ID, or `NO_DESIGN`, which keeps the add button disabled.
  const [selectedId, setSelectedId] = useState(NO_DESIGN)
  // Nothing is requested until browsing starts, so opening the editor doesn't cost a load of all
  // designs.
  const designs = useLoad(['designs for brands'], loadDesigns, {
    enabled: isBrowsing,
    reloadOn: ['creatives'],
  })
  const addSelectedDesignToBrand = () =>
    runExclusive(async () => {
      // Has to be created before the `await`, while the kit that the user clicked in is the open
      // one.
      const isSameKitOpen = editor.createSameItemCheck()
      const { id, revision, document } = await loadDesign(selectedId)
      // Without this, switching kits during the request would add the design to the wrong kit. The
      // loaded design is simply dropped.
      if (!isSameKitOpen()) return
      // Storing the revision beside the ID is what ties the kit to this version of the design.
      editor.change((kit) => appendDesignToBrandKit(kit, { id, revision, title: document.title }))
      // Reached after a successful change, so a failed request keeps the selection and the user
      // can try again.
      setSelectedId(NO_DESIGN)
    })
  // The first click just enables loading. Later clicks find `isBrowsing` already true and reload
  // the list, for which setting it again has no effect.
  const showOrReloadDesigns = () => {
    if (isBrowsing) void designs.reload()
    setBrowsing(true)
  }
  return (
    <>
      <div>
        <Button
          size="small"
          disabled={busy}
          busy={designs.refreshing}
          onClick={showOrReloadDesigns}
        >
          Browse saved QV designs
        </Button>
      </div>
      <ErrorNotices loadState={designs} />
      {designs.data?.length === 0 && (
        <HintText>Save a design in Designs first, then add it here.</HintText>
      )}
      {isBrowsing && designs.data?.length !== 0 && (
        <Toolbar>
          <SelectField
            label="Saved design for brand library"
            value={selectedId}
            disabled={!designs.data}
            onChange={setSelectedId}
            options={[
              {
                value: NO_DESIGN,
                label: designs.data ? 'Choose a saved design…' : 'Loading designs…',
              },
              ...(designs.data ?? []).map(({ id, title }) => ({ value: id, label: title })),
            ]}
          />
          <Button
            disabled={busy || selectedId === NO_DESIGN || isFull}
            onClick={() => void addSelectedDesignToBrand()}
          >
            Add saved layout
          </Button>
        </Toolbar>
      )}
    </>
  )
}
