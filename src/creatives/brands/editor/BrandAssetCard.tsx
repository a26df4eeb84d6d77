/*
 * Draws one asset of the open brand kit as a card with a picture, file actions and editable
 * fields. The card keeps no copy of the asset: an edit goes to the shared editor as a function
 * from kit to kit, and the new values come back through the props. Download and preview actions
 * need a stored file, and the primary logo button also needs the logo category. That button is a
 * component of its own because it reads another part of the draft and holds its own error message.
 */
import { memo, useState } from 'react'
import {
  Button,
  Card,
  ActionError,
  SelectField,
  ServiceDownload,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { BRAND_ASSET_ROLES, type BrandAsset } from '../../document/brand.ts'
import { useStudio } from '../../panel/useStudio.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import { BrandAssetPicture } from '../BrandAssetPicture.tsx'
import { useBrandKitActions, useKitDraft } from '../brandKitEditor.ts'
import { changeBrandKitAsset, removeBrandKitAsset } from './brandKitChanges.ts'
import { setPrimaryLogoIfValid } from './primaryLogo.ts'

interface AssetCardProps {
  asset: BrandAsset
  /**
   * Position in the kit's whole asset list, not in the category section that shows the card.
   * Changes and removals address the asset by this number.
   */
  assetIndex: number
  /**
   * Undefined while no details are found for the asset's file, in which case the picture gets a
   * null `mime`.
   */
  file: FileDetails | undefined
  onChoosePreview: (assetIndex: number) => void
}

/** A file of the brand kit, with its name, use, and notes. */
export const BrandAssetCard = memo((props: AssetCardProps) => {
  const { asset, assetIndex, file, onChoosePreview } = props
  const { busy } = useStudio()
  const { editor } = useBrandKitActions()
  const { file_id, title, category, role, notes } = asset
  // Passes just the edited fields, and the editor supplies the kit to apply them to. An edit to
  // the notes therefore can't write back an outdated title from this render.
  const updateAsset = (changes: Partial<BrandAsset>) =>
    editor.change((kit) => changeBrandKitAsset(kit, assetIndex, changes))
  // An empty title would leave the button labels without an object, so they fall back to, for
  // example, "Download this asset".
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
              <Button size="small" disabled={busy} onClick={() => onChoosePreview(assetIndex)}>
                Choose visual preview
              </Button>
            </>
          )}
          {file_id && category === 'logo' && <PrimaryLogoButton fileId={file_id} />}
          <Button
            tone="quiet"
            size="small"
            aria-label={`Remove ${name} from kit`}
            onClick={() => editor.change((kit) => removeBrandKitAsset(kit, assetIndex))}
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
// The component is an unnamed arrow function inside `memo`, so developer tools need this name to
// identify it.
BrandAssetCard.displayName = 'BrandAssetCard'

function PrimaryLogoButton({ fileId }: { fileId: number }) {
  const { busy } = useStudio()
  const { editor, runExclusive } = useBrandKitActions()
  // The kit holds a single primary logo ID, so choosing another logo also turns this button back
  // to "Set as primary logo".
  const isChosen = useKitDraft(({ logo_file_id }) => logo_file_id === fileId)
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const selectPrimaryLogo = () =>
    runExclusive(async () => {
      // Clears the message of an earlier attempt first, so that it isn't on display while the new
      // check runs.
      setErrorMessage(null)
      // The check resolves to a message to show, or to null if there is nothing to report.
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
