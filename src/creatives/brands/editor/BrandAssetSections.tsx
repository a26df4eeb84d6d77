import { memo, useState } from 'react'
import { FileLibraryPicker, FileUploadButton, type FileRecord } from '../../../files/index.ts'
import {
  Button,
  Card,
  Cards,
  HintText,
  ActionError,
  Section,
  SelectField,
  ServiceDownload,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import {
  BRAND_ASSET_ROLES,
  isBrandImageFile,
  type BrandAsset,
  type BrandAssetCategory,
} from '../../document/brand.ts'
import { useStudio } from '../../panel/useStudio.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import { useFileDetails } from '../../references/useFileDetails.ts'
import { BrandAssetPicture } from '../BrandAssetPicture.tsx'
import { useBrandAssets, useBrands, useKit } from '../useKit.ts'
import {
  appendFilesToBrandKit,
  ASSET_CATEGORIES,
  changeBrandKitAsset,
  MAX_ASSETS,
  removeBrandKitAsset,
  type ChosenFile,
} from './library.ts'
import { setPrimaryLogoIfValid } from './primaryLogo.ts'
import { BrandDesignPicker } from './BrandDesignPicker.tsx'
import { TextFields } from './TextFields.tsx'

const CATEGORIES = Object.keys(ASSET_CATEGORIES) as BrandAssetCategory[]
const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'svg', 'eps']

/**
 * Where the brand kit will use the file that the user is choosing: as a new asset of this category,
 * or as the preview of the asset at this index.
 */
type FileChoice = { category: BrandAssetCategory } | { previewOf: number }

/** The logos and all other approved files of the brand kit, grouped by category. */
export function BrandAssetSections() {
  const { editor } = useBrands()
  const assets = useBrandAssets()
  const files = useFileDetails(assets.flatMap(({ file_id }) => file_id ?? []))
  const [fileChoice, setFileChoice] = useState<FileChoice | null>(null)
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const closeFilePicker = () => {
    setErrorMessage(null)
    setFileChoice(null)
  }
  const handleFileSelected = (file: FileRecord) => {
    if (!fileChoice) return
    try {
      if ('category' in fileChoice)
        editor.change((kit) => appendFilesToBrandKit(kit, fileChoice.category, [file]))
      else if (isBrandImageFile(file))
        editor.change((kit) =>
          changeBrandKitAsset(kit, fileChoice.previewOf, { preview_file_id: file.id }),
        )
      else throw new Error('Choose a PNG, JPEG, WebP or SVG visual preview.')
      closeFilePicker()
    } catch (failure) {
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
          // This function must be stable, so that typing in one card doesn't re-render the others.
          onChoose={setFileChoice}
        />
      ))}
      <FileLibraryPicker
        isOpen={fileChoice !== null}
        title={
          fileChoice && 'previewOf' in fileChoice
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
  assets: readonly BrandAsset[]
  files: readonly FileDetails[]
  onChoose: (choice: FileChoice) => void
}

function AssetCategorySection({ category, assets, files, onChoose }: AssetSectionProps) {
  const { busy, report } = useStudio()
  const { editor } = useBrands()
  const { title, upload } = ASSET_CATEGORIES[category]
  const sectionAssets = assets.flatMap((asset, index) =>
    asset.category === category ? [{ asset, index }] : [],
  )
  const isFull = assets.length >= MAX_ASSETS
  const isPictureCategory = category === 'logo' || category === 'identity'
  const addUploadedFilesToBrandKit = (uploaded: readonly ChosenFile[]) =>
    editor.change((kit) => appendFilesToBrandKit(kit, category, uploaded))
  return (
    <Section title={`${title} · ${sectionAssets.length}`}>
      <Toolbar>
        <FileUploadButton
          label={upload}
          tone="secondary"
          multiple
          maxFiles={MAX_ASSETS - assets.length}
          {...(isPictureCategory && { allowedExtensions: PICTURES })}
          disabled={busy || isFull}
          onBusyChange={(isBusy) => report('Brand kits', { busy: isBusy })}
          onUploaded={addUploadedFilesToBrandKit}
        />
        <Button
          size="small"
          icon="folder"
          disabled={busy || isFull}
          onClick={() => onChoose({ category })}
        >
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
          {sectionAssets.map(({ asset, index }) => (
            <AssetCard
              key={index}
              asset={asset}
              index={index}
              onChoose={onChoose}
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

interface AssetCardProps {
  asset: BrandAsset
  index: number
  file: FileDetails | undefined
  onChoose: (choice: FileChoice) => void
}

const AssetCard = memo(({ asset, index, file, onChoose }: AssetCardProps) => {
  const { busy } = useStudio()
  const { editor } = useBrands()
  const { file_id, title, category, role, notes } = asset
  const updateAsset = (part: Partial<BrandAsset>) =>
    editor.change((kit) => changeBrandKitAsset(kit, index, part))
  const name = title || 'this asset'
  return (
    <Card
      picture={<BrandAssetPicture asset={{ ...asset, mime: file?.mime ?? null }} />}
      title={title}
      actions={
        <>
          {file_id && (
            <>
              <ServiceDownload
                size="small"
                href={path`/api/files/${file_id}/download`}
                aria-label={`Download ${name}`}
              >
                Download original
              </ServiceDownload>
              <Button size="small" disabled={busy} onClick={() => onChoose({ previewOf: index })}>
                Choose visual preview
              </Button>
            </>
          )}
          {file_id && category === 'logo' && <PrimaryLogoButton fileId={file_id} />}
          <Button
            tone="quiet"
            size="small"
            aria-label={`Remove ${name} from kit`}
            onClick={() => editor.change((kit) => removeBrandKitAsset(kit, index))}
          >
            Remove from kit
          </Button>
        </>
      }
    >
      <TextField
        label="Asset name"
        maxLength={190}
        value={title}
        onChange={(title) => updateAsset({ title })}
      />
      <SelectField
        label="Use as"
        value={role}
        onChange={(chosen) => updateAsset({ role: chosen })}
        options={Object.entries(BRAND_ASSET_ROLES[category]).map(([value, label]) => ({
          value,
          label,
        }))}
      />
      <TextAreaField
        label="Usage notes"
        rows={2}
        maxLength={2000}
        value={notes}
        onChange={(notes) => updateAsset({ notes })}
      />
    </Card>
  )
})
AssetCard.displayName = 'AssetCard'

function PrimaryLogoButton({ fileId }: { fileId: number }) {
  const { busy } = useStudio()
  const { editor, run } = useBrands()
  const isChosen = useKit(({ logo_file_id }) => logo_file_id === fileId)
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const selectPrimaryLogo = () =>
    run(async () => {
      setErrorMessage(null)
      setErrorMessage(await setPrimaryLogoIfValid(editor, fileId))
    })
  return (
    <>
      <Button
        size="small"
        aria-pressed={isChosen}
        disabled={busy}
        onClick={() => void selectPrimaryLogo()}
      >
        {isChosen ? 'Primary logo selected' : 'Set as primary logo'}
      </Button>
      <ActionError>{errorMessage}</ActionError>
    </>
  )
}
