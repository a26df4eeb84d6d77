import { useDesign, useStudioCore } from '../panel/useStudio.ts'
import { placeLibraryArtwork } from '../designs/session/artwork.ts'
import { AssetLibraryDialog } from './AssetLibrary.tsx'

/** The asset library, displayed while the user chooses a picture for the open design. */
export function ArtworkPicker() {
  const core = useStudioCore()
  const picking = useDesign((open) => open.picking)
  if (!picking) return null
  const { target } = picking
  const fills = target !== null && target.type !== 'image'
  return (
    <AssetLibraryDialog
      {...(target && {
        title: `${fills ? 'Fill' : 'Replace'} “${target.name}”`,
        note: fills
          ? 'Choose a picture to fill this shape. Adjust the crop in Object after placing it.'
          : 'Choose a picture. Position, size and styling stay in place.',
        choose: fills ? 'Fill this shape' : 'Use this replacement',
      })}
      onChoose={(file) => placeLibraryArtwork(core, file)}
      onClose={() => core.design.setPicking(null)}
    />
  )
}
