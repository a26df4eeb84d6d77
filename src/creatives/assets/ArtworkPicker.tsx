import { useOpenDesignState, useStudio } from '../panel/useStudio.ts'
import { placeLibraryArtwork } from '../designs/session/artwork.ts'
import { AssetLibraryDialog } from './AssetLibrary.tsx'

/** The asset library, displayed while the user chooses a picture for the open design. */
export function ArtworkPicker() {
  const { core } = useStudio()
  const artworkPicker = useOpenDesignState((state) => state.artworkPicker)
  if (!artworkPicker) return null
  const { target } = artworkPicker
  const isFillingShape = target !== null && target.type !== 'image'
  return (
    <AssetLibraryDialog
      {...(target && {
        title: `${isFillingShape ? 'Fill' : 'Replace'} “${target.name}”`,
        note: isFillingShape
          ? 'Choose a picture to fill this shape. Adjust the crop in Object after placing it.'
          : 'Choose a picture. Position, size and styling stay in place.',
        chooseLabel: isFillingShape ? 'Fill this shape' : 'Use this replacement',
      })}
      onChoose={(file) => placeLibraryArtwork(core, file)}
      onClose={() => core.design.setArtworkPicker(null)}
    />
  )
}
