import { useState } from 'react'
import { FileLibraryPicker } from '../../../../files/index.ts'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { Button, Card, Cards, SelectFilesButton, HintText } from '../../../../kit/ui/index.ts'
import { ARTWORK_SLOTS } from '../page/design.ts'
import type { OpenTemplate } from '../records.ts'
import type { ArtworkChange } from './appearance.ts'
import { CreativeArtworkDialog } from './CreativeArtworkDialog.tsx'
import type { Appearance } from './useTemplateAppearance.ts'

interface ArtworkCardsProps {
  companyId: number
  templateId: number
  appearance: Appearance
  /** Whether the account has the Creatives studio, whose designs can be used as images. */
  hasCreatives: boolean
  /** Saves the change when the user has uploaded, chosen or removed an image. */
  onArtworkChange: (change: ArtworkChange) => void
  /**
   * Called after a design from the Creatives studio was added as an image. It's already saved, so
   * this gets the updated template.
   */
  onCreativesArtworkSaved: (template: OpenTemplate) => void
}

/** The image for which the user is choosing a file or a design. */
type PickerTarget = (typeof ARTWORK_SLOTS)[number] & { source: 'files' | 'creatives' }

/**
 * Cards for the images of a document template, such as its logo. Changing an image immediately
 * saves the template's whole appearance.
 */
export function TemplateArtworkCards(props: ArtworkCardsProps) {
  const { companyId, templateId, appearance, hasCreatives, onArtworkChange } = props
  const [pickerTarget, setPickerTarget] = useState<PickerTarget | null>(null)
  const { design, dirty } = appearance
  // Don't reload the panel while the user is choosing an image.
  usePanelAdapter({ dirty: pickerTarget !== null })
  return (
    <>
      <Cards size="small">
        {ARTWORK_SLOTS.map((artworkSlot) => {
          const { slot, label } = artworkSlot
          const artwork = design[slot]
          return (
            <Card
              key={slot}
              title={label}
              picture={artwork && <img src={artwork.data_uri} alt={label} />}
              className="qv-artwork-card"
              actions={
                <>
                  <SelectFilesButton
                    tone="quiet"
                    size="small"
                    accept="image/png,image/jpeg,image/webp"
                    aria-label={`Upload ${label.toLowerCase()}`}
                    onFiles={([file]) => file && onArtworkChange({ slot, fields: { file } })}
                  >
                    Upload
                  </SelectFilesButton>
                  <Button
                    tone="quiet"
                    size="small"
                    aria-label={`${label} from My Files`}
                    onClick={() => setPickerTarget({ ...artworkSlot, source: 'files' })}
                  >
                    My Files
                  </Button>
                  {hasCreatives && (
                    <Button
                      tone="quiet"
                      size="small"
                      disabled={dirty}
                      aria-label={`${label} from Creatives`}
                      title={
                        dirty ? 'Save appearance before choosing Creatives artwork' : undefined
                      }
                      onClick={() => setPickerTarget({ ...artworkSlot, source: 'creatives' })}
                    >
                      Creatives
                    </Button>
                  )}
                  {artwork && (
                    <Button
                      tone="quiet"
                      size="small"
                      aria-label={`Remove ${label.toLowerCase()}`}
                      onClick={() => onArtworkChange({ slot, fields: { remove: 1 } })}
                    >
                      Remove
                    </Button>
                  )}
                </>
              }
            />
          )
        })}
      </Cards>
      <HintText>
        {dirty &&
          hasCreatives &&
          'Save your appearance changes before choosing artwork from Creatives. '}
        PNG, JPEG or WebP · up to 3 MB. Saved artwork stays with this template.
      </HintText>
      <FileLibraryPicker
        isOpen={pickerTarget?.source === 'files'}
        title={`Choose ${pickerTarget?.label.toLowerCase()}`}
        imagesOnly
        onClose={() => setPickerTarget(null)}
        onSelect={({ id }) => {
          if (pickerTarget) onArtworkChange({ slot: pickerTarget.slot, fields: { file_id: id } })
          setPickerTarget(null)
        }}
      />
      {pickerTarget?.source === 'creatives' && (
        <CreativeArtworkDialog
          companyId={companyId}
          templateId={templateId}
          slot={pickerTarget.slot}
          onClose={() => setPickerTarget(null)}
          onSaved={(template) => {
            props.onCreativesArtworkSaved(template)
            setPickerTarget(null)
          }}
        />
      )}
    </>
  )
}
