/*
 * Shows one card per artwork slot of a template and collects a new image for it from an upload,
 * the file library or Creatives. Uploads, library files and removals leave through `onChange` as a
 * slot plus a `with` part that says where the image comes from. Artwork from Creatives takes
 * another path: the dialog applies it to the template itself, and the updated template comes back
 * through `onSaved`. A single state value decides which of the two choosers is open and for which
 * slot.
 */
import { useState } from 'react'
import { FileLibraryPicker } from '../../../../files/index.ts'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { Button, Card, Cards, FileButton, Hint } from '../../../../kit/ui/index.ts'
import { ARTWORK_SLOTS } from '../page/design.ts'
import type { OpenTemplate } from '../records.ts'
import type { ArtworkChange } from './appearance.ts'
import { CreativeArtworkDialog } from './CreativeArtworkDialog.tsx'
import type { Appearance } from './useAppearance.ts'

interface ArtworkCardsProps {
  companyId: number
  templateId: number
  appearance: Appearance
  /** The account has Creatives, so its designs can be used as artwork. */
  creatives: boolean
  /**
   * Receives the slot with one of `{ file }`, `{ file_id }` or `{ remove: 1 }`, depending on the
   * button used.
   */
  onChange: (change: ArtworkChange) => void
  /** Called with the updated template after artwork from Creatives was applied. */
  onSaved: (template: OpenTemplate) => void
}

/**
 * One entry of `ARTWORK_SLOTS`: `slot` is its key in the design, and `label` is the text shown on
 * the card.
 */
type Slot = (typeof ARTWORK_SLOTS)[number]

/** Images of the page. Changing one immediately saves the whole appearance. */
export function ArtworkCards(props: ArtworkCardsProps) {
  const { companyId, templateId, appearance, creatives, onChange, onSaved } = props
  // Null means that no chooser is open. Source and slot are kept together, so the library and the
  // Creatives dialog can't be open at the same time.
  const [picking, pick] = useState<{ from: 'files' | 'creatives'; slot: Slot } | null>(null)
  const { design, dirty } = appearance
  // An open chooser counts as unfinished work of the panel, even if the appearance itself has no
  // unsaved changes.
  usePanelAdapter({ dirty: picking !== null })
  return (
    <>
      <Cards size="small">
        {ARTWORK_SLOTS.map((entry) => {
          const { slot, label } = entry
          // An empty slot has neither a picture nor a Remove button.
          const artwork = design[slot]
          return (
            <Card
              key={slot}
              title={label}
              picture={artwork && <img src={artwork.data_uri} alt={label} />}
              className="qv-artwork-card"
              actions={
                <>
                  <FileButton
                    tone="quiet"
                    size="small"
                    accept="image/png,image/jpeg,image/webp"
                    aria-label={`Upload ${label.toLowerCase()}`}
                    onFiles={([file]) => file && onChange({ slot, with: { file } })}
                  >
                    Upload
                  </FileButton>
                  <Button
                    tone="quiet"
                    size="small"
                    aria-label={`${label} from My Files`}
                    onClick={() => pick({ from: 'files', slot: entry })}
                  >
                    My Files
                  </Button>
                  {creatives && (
                    <Button
                      tone="quiet"
                      size="small"
                      disabled={dirty}
                      aria-label={`${label} from Creatives`}
                      title={
                        dirty ? 'Save appearance before choosing Creatives artwork' : undefined
                      }
                      onClick={() => pick({ from: 'creatives', slot: entry })}
                    >
                      Creatives
                    </Button>
                  )}
                  {artwork && (
                    <Button
                      tone="quiet"
                      size="small"
                      aria-label={`Remove ${label.toLowerCase()}`}
                      onClick={() => onChange({ slot, with: { remove: 1 } })}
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
      <Hint>
        {dirty &&
          creatives &&
          'Save your appearance changes before choosing artwork from Creatives. '}
        PNG, JPEG or WebP · up to 3 MB. Saved artwork stays with this template.
      </Hint>
      <FileLibraryPicker
        isOpen={picking?.from === 'files'}
        title={`Choose ${picking?.slot.label.toLowerCase()}`}
        imagesOnly
        onClose={() => pick(null)}
        onSelect={({ id }) => {
          // Report the file while `picking` still names the slot, then close the picker. The check
          // also covers a selection that arrives when no slot is being picked.
          if (picking) onChange({ slot: picking.slot.slot, with: { file_id: id } })
          pick(null)
        }}
      />
      {picking?.from === 'creatives' && (
        <CreativeArtworkDialog
          companyId={companyId}
          templateId={templateId}
          slot={picking.slot.slot}
          onClose={() => pick(null)}
          onSaved={(template) => {
            // Hand over the template first; clearing `picking` then unmounts the dialog.
            onSaved(template)
            pick(null)
          }}
        />
      )}
    </>
  )
}
