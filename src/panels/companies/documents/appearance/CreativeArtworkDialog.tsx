/*
 * Lists the saved designs, loads the pages of the selected one and applies the chosen page to an
 * artwork slot of the template. Selecting a card sets `selectedId`, which starts the second load;
 * the page field and the apply button appear only when that design's data is there. Applying sends
 * the design, its revision, the page and the slot, and passes the resulting template to `onSaved`.
 * The dialog doesn't close itself after that, but leaves it to its parent.
 */
import { useState } from 'react'
import { useActionRunner, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  DialogFooter,
  ErrorNotices,
  HintText,
  ListOrStatus,
  ModalDialog,
  SelectField,
  ToolWelcome,
  useMediaFile,
} from '../../../../kit/ui/index.ts'
import { ARTWORK_WELCOME } from '../intro.ts'
import type { ArtworkSlot } from '../page/design.ts'
import type { OpenTemplate } from '../records.ts'
import {
  applyArtworkToTemplate,
  loadDesignWithPageTitles,
  loadCreativeDesigns,
  getDesignThumbnailUrl,
  type CreativeDesign,
} from './creativeArtwork.ts'

interface CreativeArtworkDialogProps {
  companyId: number
  templateId: number
  slot: ArtworkSlot
  onSaved: (template: OpenTemplate) => void
  onClose: () => void
}

/**
 * Lets the user choose a page of a design from the Creatives studio as an image for the document.
 */
export function CreativeArtworkDialog(props: CreativeArtworkDialogProps) {
  const { companyId, templateId, slot, onSaved, onClose } = props
  const designs = useLoad(['creative designs'], loadCreativeDesigns)
  const [selectedId, setSelectedId] = useState<number | null>(null)
  // The selected id is part of the key, so that each design has its own load. The fallback id 0
  // only satisfies the type, as loading is disabled while nothing is selected.
  const design = useLoad(
    ['creative design', selectedId],
    (signal) => loadDesignWithPageTitles(selectedId ?? 0, signal),
    { enabled: selectedId !== null },
  )
  // Zero-based index into the design's pages. Index 0 is labeled "1" in the page field.
  const [page, setPage] = useState(0)
  const action = useActionRunner()
  const applyArtwork = () =>
    action.run('apply', async () => {
      // Narrows the type; the button is rendered only when the design is loaded.
      if (!design.data) return
      // Take the id and revision from the loaded design, so that they match the pages the user
      // chose from.
      const { id: design_id, revision } = design.data
      // If the request fails, `onSaved` isn't called and the dialog stays open.
      onSaved(
        await applyArtworkToTemplate(companyId, templateId, { design_id, revision, page, slot }),
      )
    })
  return (
    <ModalDialog title="Choose from Creatives" size="large" busy={action.busy} onClose={onClose}>
      <div className="qv-doc-chooser">
        <HintText>
          Choose saved artwork for this document. Customer details and pricing stay editable in
          Company Documents.
        </HintText>
        <ErrorNotices loadState={design} actionRunner={action} />
        <ListOrStatus
          loadState={designs}
          count={designs.data?.length}
          empty={<ToolWelcome content={ARTWORK_WELCOME} />}
        >
          <Cards size="small">
            {designs.data?.map((entry) => (
              <Card
                key={entry.id}
                className="qv-artwork-card"
                title={entry.title}
                picture={<CreativeDesignThumbnail design={entry} />}
                selected={entry.id === selectedId}
                onOpen={() => {
                  setSelectedId(entry.id)
                  // The index belongs to the previous design. Page index 4, for example, would not
                  // exist in a design with two pages.
                  setPage(0)
                }}
              />
            ))}
          </Cards>
        </ListOrStatus>
        {design.data && (
          <SelectField
            label="Page"
            value={page}
            options={design.data.pages.map((title, value) => ({
              value,
              label: `${value + 1} · ${title}`,
            }))}
            onChange={setPage}
          />
        )}
      </div>
      {design.data && (
        <DialogFooter>
          <Button tone="primary" busy={action.busy} onClick={() => void applyArtwork()}>
            {action.busy ? 'Applying artwork…' : 'Use this artwork'}
          </Button>
        </DialogFooter>
      )}
    </ModalDialog>
  )
}

/**
 * Shows nothing as long as there is no image source. The alternative text is empty because the
 * card's title already names the design.
 */
function CreativeDesignThumbnail({ design }: { design: CreativeDesign }) {
  const { src } = useMediaFile(getDesignThumbnailUrl(design), { accept: 'image/*' })
  return src && <img src={src} alt="" />
}
