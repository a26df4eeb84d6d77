/*
 * Shows one section per asset category and lets the user fill it by upload or from the file
 * library. All sections share a single library picker, and `pickerPurpose` records what the next
 * selected file is for: a new asset of some category, or the preview of an existing asset.
 * Sections and cards open the picker by setting that purpose, and the selection handler turns it
 * into a change of the kit. Every section receives the full asset list, because assets are
 * addressed by their position in it and the size limit counts all categories together.
 */
import { useCallback, useState } from 'react'
import { FileLibraryPicker, FileUploadButton, type FileRecord } from '../../../files/index.ts'
import { Button, Cards, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isBrandImageFile, type BrandAsset, type BrandAssetCategory } from '../../document/brand.ts'
import { useStudio } from '../../panel/useStudio.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import { useFileDetails } from '../../references/useFileDetails.ts'
import { useBrandAssets, useBrandKitActions } from '../brandKitEditor.ts'
import {
  appendFilesToBrandKit,
  ASSET_CATEGORIES,
  changeBrandKitAsset,
  MAX_ASSETS,
  type ChosenFile,
} from './brandKitChanges.ts'
import { BrandDesignPicker } from './BrandDesignPicker.tsx'
import { TextFields } from './TextFields.tsx'
import { BrandAssetCard } from './BrandAssetCard.tsx'

/**
 * The key order of `ASSET_CATEGORIES` is the order of the sections on the page. The cast is needed
 * because `Object.keys` is typed as returning plain strings.
 */
const CATEGORIES = Object.keys(ASSET_CATEGORIES) as BrandAssetCategory[]
/**
 * Upload formats for the logo and identity sections. EPS is accepted here as an asset, but it
 * isn't among the formats that the preview message below asks for.
 */
const PICTURE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'webp', 'svg', 'eps']

/** What the file that the user is choosing will become. */
type FilePickerPurpose =
  | { type: 'asset'; category: BrandAssetCategory }
  | { type: 'preview'; assetIndex: number }

/** The logos and all other approved files of the brand kit, grouped by category. */
export function BrandAssetSections() {
  const { editor } = useBrandKitActions()
  const assets = useBrandAssets()
  // Assets without a file ID contribute an empty array and so drop out: IDs 4, undefined and 9
  // become [4, 9].
  const files = useFileDetails(assets.flatMap(({ file_id }) => file_id ?? []))
  // Null means that the picker is closed, so there is no separate open flag that could disagree
  // with the purpose.
  const [pickerPurpose, setPickerPurpose] = useState<FilePickerPurpose | null>(null)
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  // This function must be stable, so that typing in one card doesn't re-render the others.
  const choosePreview = useCallback(
    (assetIndex: number) => setPickerPurpose({ type: 'preview', assetIndex }),
    [],
  )
  // Resets the error together with the purpose, otherwise the next opening of the picker would
  // start with the old message.
  const closeFilePicker = () => {
    setErrorMessage(null)
    setPickerPurpose(null)
  }
  // Leaves the picker open on failure, so that the user sees the message there and can select
  // another file.
  const handleFileSelected = (file: FileRecord) => {
    // Besides ignoring a selection without a purpose, this narrows the type for the code below.
    if (!pickerPurpose) return
    // Checked before the kit is touched. Files chosen as assets skip this test, since an asset
    // doesn't have to be a picture.
    if (pickerPurpose.type === 'preview' && !isBrandImageFile(file)) {
      setErrorMessage('Choose a PNG, JPEG, WebP or SVG visual preview.')
      return
    }
    try {
      // A preview sets one field of the existing asset and leaves the list's length alone, while
      // the other purpose adds an entry to the list.
      editor.change((kit) =>
        pickerPurpose.type === 'preview'
          ? changeBrandKitAsset(kit, pickerPurpose.assetIndex, { preview_file_id: file.id })
          : appendFilesToBrandKit(kit, pickerPurpose.category, [file]),
      )
      // Comes after the change inside the `try`, so a change that throws skips it and the picker
      // stays open.
      closeFilePicker()
    } catch (failure) {
      // The brand kit already has the maximum number of files.
      setErrorMessage(getErrorMessage(failure))
    }
  }
  return (
    <>
      {CATEGORIES.map((category) => (
        <AssetCategorySection
          key={category}
          category={category}
          assets={assets}
          files={files}
          onChooseFile={() => setPickerPurpose({ type: 'asset', category })}
          onChoosePreview={choosePreview}
        />
      ))}
      <FileLibraryPicker
        isOpen={pickerPurpose !== null}
        title={
          pickerPurpose?.type === 'preview'
            ? 'Choose a visual preview'
            : 'Choose approved brand files'
        }
        initialView="grid"
        selectionError={errorMessage}
        onSelect={handleFileSelected}
        onClose={closeFilePicker}
      />
    </>
  )
}

interface AssetSectionProps {
  category: BrandAssetCategory
  /**
   * All assets of the kit, not just those of this category.
   */
  assets: readonly BrandAsset[]
  files: readonly FileDetails[]
  onChooseFile: () => void
  onChoosePreview: (assetIndex: number) => void
}

function AssetCategorySection({
  category,
  assets,
  files,
  onChooseFile,
  onChoosePreview,
}: AssetSectionProps) {
  const { busy, setTabStatus } = useStudio()
  const { editor } = useBrandKitActions()
  const { title, uploadLabel } = ASSET_CATEGORIES[category]
  // Filters by category but keeps each asset's position in the full list. With the categories
  // logo, collateral, logo, the logo section gets positions 0 and 2. A plain `filter` would
  // renumber them 0 and 1, and editing the second logo would change the collateral file.
  const sectionAssets = assets.flatMap((asset, assetIndex) =>
    asset.category === category ? [{ asset, assetIndex }] : [],
  )
  // The limit applies to the kit as a whole, so a full kit disables adding in every section, even
  // in an empty one. Below the limit, the upload button takes at most the number of places left:
  // with three left, three files.
  const isFull = assets.length >= MAX_ASSETS
  // These two categories restrict uploads to picture formats. For the others, `allowedExtensions`
  // isn't passed at all.
  const isPictureCategory = category === 'logo' || category === 'identity'
  // This throws if the brand kit already has the maximum number of files. `FileUploadButton` shows
  // the error.
  const addUploadedFilesToBrandKit = (uploaded: readonly ChosenFile[]) =>
    editor.change((kit) => appendFilesToBrandKit(kit, category, uploaded))
  return (
    <Section title={`${title} · ${sectionAssets.length}`}>
      <Toolbar>
        <FileUploadButton
          label={uploadLabel}
          tone="secondary"
          multiple
          maxFiles={MAX_ASSETS - assets.length}
          {...(isPictureCategory && { allowedExtensions: PICTURE_EXTENSIONS })}
          disabled={busy || isFull}
          onBusyChange={(isBusy) => setTabStatus('Brand kits', { busy: isBusy })}
          onUploaded={addUploadedFilesToBrandKit}
        />
        <Button size="small" icon="folder" disabled={busy || isFull} onClick={onChooseFile}>
          Choose from Files
        </Button>
      </Toolbar>
      {category === 'logo' && (
        <HintText>
          Keep the primary, stacked, sub-mark and monochrome versions together. PNG keeps its
          transparency and simplified SVG stays vector; EPS files are for download only, so add a
          PNG or SVG preview. Up to 1 MB for SVG and 8 MB for EPS; other files follow the limits of
          My Files.
        </HintText>
      )}
      {sectionAssets.length > 0 && (
        <Cards size="medium" aria-label={title}>
          {sectionAssets.map(({ asset, assetIndex }) => (
            <BrandAssetCard
              key={assetIndex}
              asset={asset}
              assetIndex={assetIndex}
              onChoosePreview={onChoosePreview}
              file={files.find(({ id }) => id === asset.file_id)}
            />
          ))}
        </Cards>
      )}
      {category === 'identity' && <TextFields group="identity" />}
      {category === 'collateral' && <BrandDesignPicker isFull={isFull} />}
    </Section>
  )
}
