import { Gem } from 'lucide-react'
import { useState } from 'react'
import { Button, ModalDialog } from '../../../kit/ui/index.ts'
import { placeLibraryArtwork } from '../../designs/session/artwork.ts'
import { isBrandImageFile, type ResolvedBrandAsset } from '../../document/brand.ts'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { applyBrandToOpenDesign } from '../applyBrandToOpenDesign.ts'
import BrandKitPicker from './BrandKitPicker.tsx'

/**
 * Shows the brand kit of the open design. Opens a dialog to apply another kit or to place its
 * assets.
 */
export function DesignBrandKitButton() {
  const { busy, showTab, toast, core } = useStudio()
  const catalog = useFontCatalog()
  const [isOpen, setOpen] = useState(false)
  const name = useOpenDesignState(({ document }) => document?.brand?.name)
  const placeAssetInDesign = (asset: ResolvedBrandAsset) => {
    if (!asset.file_id) throw new Error('This asset has no image.')
    placeLibraryArtwork(core, { id: asset.file_id, name: asset.title })
    setOpen(false)
  }
  return (
    <>
      <Button
        size="small"
        icon={<Gem />}
        aria-haspopup="dialog"
        title="Choose / change the brand kit"
        onClick={() => setOpen(true)}
      >
        {name ? `Brand kit: ${name}` : 'Choose a brand kit'}
      </Button>
      {isOpen && (
        <ModalDialog title="Brand kit" onClose={() => setOpen(false)}>
          <BrandKitPicker
            disabled={busy}
            currentName={name}
            acceptAsset={isBrandImageFile}
            onAsset={placeAssetInDesign}
            onApply={async ({ data }) => {
              await applyBrandToOpenDesign(core, data, catalog)
              setOpen(false)
              toast('Brand applied to this draft. Review the pages, then save.')
            }}
          />
          <Button
            tone="quiet"
            size="small"
            disabled={busy}
            onClick={() => {
              setOpen(false)
              showTab('Brand kits')
            }}
          >
            Manage brand kits
          </Button>
        </ModalDialog>
      )}
    </>
  )
}
